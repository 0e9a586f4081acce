#include "charttable/Words.h"

#include "charttable/common/AddAlert.h"
#include "charttable/exchange/frmDownloads.h"
#include "charttable/exchange/frmPreOpen.h"
#include "charttable/table/frmOxa3.h"
#include "charttable/tracker/frmOxa4.h"

namespace charttable {

namespace {

using start::Command;
using start::Sibling;
using start::Stocks;

std::vector<std::string> tableCaptions(const Command& command)
{
    const std::string caption = tableCaption(command.text(1), command.number(2));
    return {caption + std::string(liveMark), caption};
}

Task<void> openPreOpen(Sibling& sibling, Command)
{
    const auto loading = showLoading(sibling.suite, "Loading Pre-Open");
    const auto window = desktop::makeWindow<frmPreOpen>(sibling.suite, sibling.scripts);
    window->LoadScripts();
    co_return window->toFront();
}

Task<void> openDownloads(Sibling& sibling, Command)
{
    co_return desktop::makeWindow<frmDownloads>(sibling.suite)->toFront();
}

// clang-format off
constexpr start::Word words[] = {
    // EXCEL|name|interval|section
    {"EXCEL", Stocks::named,
        [](Sibling& s, Command c) { return OpenChartTable(s, c.text(1), c.number(2), c.text(3)); }, tableCaptions},
    // DMAOXA|name|0|0
    {"DMAOXA", Stocks::named, [](Sibling& s, Command c) { return OpenDMATracker(s, c.text(1)); },
        [](const Command& c) { return std::vector{trackerCaption(c.text(1))}; }},
    // PREOPEN|0|0|0
    {"PREOPEN", Stocks::all, openPreOpen, [](const Command&) { return std::vector{std::string(frmPreOpen::title)}; }},
    // BHAVCOPY|NULL|0|0
    {"BHAVCOPY", Stocks::none, openDownloads},
};
// clang-format on

void prepare(Sibling& sibling)
{
    sibling.actions.setAddAlert(std::bind_front(AddAlert, std::ref(sibling)));
}

}

const start::Program oxa{.name = "oxa", .words = words, .prepare = prepare};

}
