#include "portfolio/Words.h"

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "portfolio/boxes/frmBox.h"
#include "portfolio/sheetfeed/frmTupka.h"
#include "portfolio/trackers/frmTracker.h"
#include "shared/settings/Suite.h"

namespace portfolio {

namespace {

using start::Command;
using start::Sibling;
using start::Stocks;

Task<void> openFeed(Sibling& sibling, Command)
{
    Suite& suite = sibling.suite;
    auto& office = sibling.keep<spreadsheet::Office>(suite.clock, suite.config.foxDir(), spreadsheet::Whose::users);
    desktop::makeWindow<frmTupka>(sibling, office)->LoadMe();
    co_return;
}

Task<void> openBoxes(Sibling& sibling, Command)
{
    desktop::makeWindow<frmBox>(sibling.keep<Session>(sibling))->LoadMe();
    co_return;
}

template <Tracker tracker>
Task<void> openTracker(Sibling& sibling, Command)
{
    desktop::makeWindow<frmTracker>(sibling.keep<Session>(sibling), tracker)->LoadMe();
    co_return;
}

constexpr start::Word words[] = {
    {.word = "#EXCELFEED", .stocks = Stocks::all, .run = openFeed},
    {.word = "#PORT", .stocks = Stocks::names, .run = openBoxes, .loading = "Opening Box..."},
    {.word = "#TRACKER1",
     .stocks = Stocks::names,
     .run = openTracker<Tracker::portfolio>,
     .loading = "Opening Tracker..."},
    {.word = "#TRACKER2",
     .stocks = Stocks::names,
     .run = openTracker<Tracker::market>,
     .loading = "Opening Tracker..."},
};

// The admin tool's end-of-day tables.

void startAdminTool(Suite& suite, std::string_view word, std::string_view name, std::string_view kind)
{
    if (!files::exists(suite.config.HarnockExe()))
        throw Error(errors::fileNotFound,
                    "The admin tool is not installed. The market watch's \"Download - Admin Exe\" fetches it.");
    suite.common.StartScrambled(suite.config.HarnockExe(), suite.common.stampedCommand(word, name, kind),
                                programs::WindowStyle::hidden);
}

Task<void> EQDaily(Suite& suite, std::string name)
{
    suite.common.PostServerLog("BrackmoorB - EQTable - " + name, 3);
    startAdminTool(suite, "EQTABLE", name, "WEB");
    co_return;
}

Task<void> EQ2(Suite& suite, std::string period, std::string name)
{
    if (co_await suite.config.InternetCheck())
        startAdminTool(suite, "EQ2", name, period);
}

void prepare(Sibling& sibling)
{
    sibling.actions.set("EQDAY", std::bind_front(EQDaily, std::ref(sibling.suite)));
    for (auto [tag, period] : {std::pair("EQWEEK", "W"), {"EQMONTH", "M"}, {"EQYEAR", "Y"}})
        sibling.actions.set(tag, std::bind_front(EQ2, std::ref(sibling.suite), period));
}

}

const start::Program tupka{
    .name = "tupka", .form = start::Form::plain, .words = words, .prepare = prepare, .errorPrefix = "222"};

}
