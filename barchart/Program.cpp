#include "barchart/Program.h"

#include "barchart/chart/Chart.h"
#include "barchart/windows/frmStockList.h"
#include "barchart/windows/frmWendle3.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace barchart {

namespace {

constexpr auto quickOpening = 300ms; // needs no loading window
constexpr int loadingAboveBottom = 1800;

std::vector<std::string> captions(const start::Command& command)
{
    const std::string& name = command.text(1);
    const int interval = command.number(2);
    return {windowCaption(name, interval, true), windowCaption(name, interval, false)};
}

Task<void> openChart(start::Sibling& sibling, start::Command command)
{
    return OpenChartWindow(sibling.keep<Program>(sibling), command.text(1), command.number(2));
}

void prepare(start::Sibling& sibling)
{
    sibling.actions.show({"PELMAR"});
    sibling.actions.hide({"SCREENER", "TRADINGVIEW", "YAHOOFINANCE", "GOOGLEFINANCE"});
}

constexpr start::Word words[] = {{.word = "BAR", .run = openChart, .captions = captions}};

}

const start::Program wendle{.name = "wendle", .words = words, .prepare = prepare};

Program::Program(start::Sibling& program)
    : sibling(program), suite(program.suite), scripts(program.scripts), gann(suite.config.GannFile())
{
}

std::shared_ptr<Chart> Program::newChart(std::string name, int interval)
{
    return std::make_shared<Chart>(suite, scripts, gann, std::move(name), interval);
}

Task<void> OpenChartWindow(Program& program, std::string name, int interval)
{
    Suite& suite = program.suite;
    // The window has its caption from the first moment, so that a second click finds it instead of opening another.
    const auto window = desktop::makeWindow<frmWendle3>(program);
    window->load();
    window->setCaption(windowCaption(name, interval, false));
    const std::string message = "  " + name + ":   Loading " + intervalText(interval) + " WENDLE - Live ";
    window->ShowMessage(message);

    std::unique_ptr<LoadingWindow> loading;
    const int top = int(window->screenSize().y) - loadingAboveBottom;
    events::Timer slow(suite.clock, [&] {
        if (!loading)
            loading = suite.common.ShowLoading(message, 0, top);
    });
    slow.start(quickOpening);

    if (!program.stockList)
        program.scripts.LoadFiles({}, {}, name);
    const std::shared_ptr<Chart> chart = program.newChart(name, interval);
    const std::optional<Error> error = co_await errorOf(chart->OpenChart());
    slow.stop();
    loading.reset();
    suite.common.PostServerLog("BarC - " + name + " - " + intervalText(interval), 3);

    if (!window)
        co_return;
    if (error) {
        window->unload();
        co_return co_await suite.tell(error->description());
    }
    window->showChart(chart);
    window->fitToChart();
    window->toFront();
}

}
