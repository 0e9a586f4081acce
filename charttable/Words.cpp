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

// EXCEL|name|interval|section
Task<void> openTable(Sibling& sibling, Command command)
{
    return OpenChartTable(sibling, command.text(1), command.number(2), command.text(3));
}

std::vector<std::string> tableCaptions(const Command& command)
{
    const std::string caption = tableCaption(command.text(1), command.number(2));
    return {caption + std::string(liveMark), caption};
}

// DMAOXA|name|0|0
Task<void> openTracker(Sibling& sibling, Command command)
{
    return OpenDMATracker(sibling, command.text(1));
}

std::vector<std::string> trackerCaptions(const Command& command)
{
    return {trackerCaption(command.text(1))};
}

// PREOPEN|0|0|0
Task<void> openPreOpen(Sibling& sibling, Command)
{
    const auto loading = showLoading(sibling.suite, "Loading Pre-Open");
    const auto window = desktop::makeWindow<frmPreOpen>(sibling.suite, sibling.scripts);
    window->LoadScripts();
    co_return window->toFront();
}

std::vector<std::string> preOpenCaptions(const Command&)
{
    return {std::string(frmPreOpen::title)};
}

// BHAVCOPY|NULL|0|0
Task<void> openDownloads(Sibling& sibling, Command)
{
    co_return desktop::makeWindow<frmDownloads>(sibling.suite)->toFront();
}

constexpr start::Word words[] = {
    {.word = "EXCEL", .stocks = Stocks::named, .run = openTable, .captions = tableCaptions},
    {.word = "DMAOXA", .stocks = Stocks::named, .run = openTracker, .captions = trackerCaptions},
    {.word = "PREOPEN", .stocks = Stocks::all, .run = openPreOpen, .captions = preOpenCaptions},
    {.word = "BHAVCOPY", .run = openDownloads},
};

void prepare(Sibling& sibling)
{
    sibling.actions.setAddAlert(std::bind_front(AddAlert, std::ref(sibling)));
}

}

const start::Program oxa{.name = "oxa", .words = words, .prepare = prepare};

}
