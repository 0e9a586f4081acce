#include "chartfeed/Program.h"

#include "chartfeed/Kind.h"
#include "chartfeed/windows/frmFeed.h"

namespace chartfeed {

namespace {

template <const Kind& kind>
Task<void> open(start::Sibling& sibling, start::Command)
{
    return frmFeed::open(sibling, kind);
}

/// Alerts and trades are the main program's: their entries stand in the menu, greyed.
void prepare(start::Sibling& sibling)
{
    sibling.actions.disable({"AAN", "BUY", "SELL"});
}

constexpr start::Word words[] = {
    {.word = "#Feeding", .stocks = start::Stocks::all, .run = open<frmhollet>},
    {.word = "#Feeding2", .stocks = start::Stocks::all, .run = open<frmfennick3>},
    {.word = "#Feeding3", .stocks = start::Stocks::all, .run = open<frmfennickDay>},
};

}

const start::Program fennick{.name = "fennick",
                             .form = start::Form::plain,
                             .words = words,
                             .prepare = prepare,
                             .alreadyRunning = "Feed is already opened"};

}
