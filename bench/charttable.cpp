// A chart table's window at full HD with the local server: from the command to the painted table, and a live price
// without its request. A frame is 16 ms. Needs a display (or QT_QPA_PLATFORM=offscreen).

#include <benchmark/benchmark.h>

#include "bench/Screen.h"
#include "charttable/table/frmOxa3.h"
#include "shared/stock/Scripts.h"
#include "testing/ServedInstallation.h"

namespace {

using charttable::frmOxa3;

struct Program {
    Program()
    {
        Configuration& config = suite.config;
        events::runToEnd(config.Start());
        config.Files123Date = config.NewFilesDate;
        events::runToEnd(suite.request.GetTextInFile(config.aspUrl() + "getfile.php", "id=11", config.DailyFile(), 60));
        scripts.LoadFiles({}, {}, "M&M");
    }

    frmOxa3& open(int interval)
    {
        events::runToEnd(charttable::OpenChartTable(sibling, "M&M", interval, "Settings"));
        auto& window = static_cast<frmOxa3&>(*desktop::loadedWindows().back());
        showAtFullHD(window);
        paintNow(window);
        return window;
    }

    static void close(frmOxa3& window)
    {
        window.unload();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    BenchApplication application;
    ServedInstallation installation;
    Suite suite{installation.root(), installation.clock};
    Scripts scripts{suite};
    start::Sibling sibling{suite, scripts};
};

void opening(benchmark::State& state)
{
    Program program;
    for (auto _ : state)
        Program::close(program.open(int(state.range())));
}
BENCHMARK(opening)->Arg(5)->Arg(interval::daily)->Unit(benchmark::kMillisecond)->Iterations(20);

void livePrice(benchmark::State& state)
{
    Program program;
    frmOxa3& window = program.open(5);
    Script& stock = program.scripts.Item("M&M");
    const double close = window.table().Rows().Item(1).iclose;
    int tick = 0;
    for (auto _ : state) {
        stock.Price = close + ++tick % 7;
        window.table().prices().takePrice();
        paintNow(window);
    }
    Program::close(window);
}
BENCHMARK(livePrice)->Unit(benchmark::kMillisecond)->Iterations(500);

}
