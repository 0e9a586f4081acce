// A custom view of 50 columns, the server's existing ones, beside the market watch at full HD: from new prices to the
// painted screen. The argument is the number of stocks that the filters leave. Needs a display (or
// QT_QPA_PLATFORM=offscreen).

#include <benchmark/benchmark.h>
#include <set>

#include "bench/Exchange.h"
#include "bench/Screen.h"
#include "main/Program.h"
#include "main/refresh/FeedRecords.h"
#include "main/views/frmMiTupka.h"
#include "platform/desktop/Menu.h"
#include "server/pages/ColumnLibrary.h"

namespace {

struct Listing : MarketWatch {
    bool hasRow(const Script& stock) const override { return listed.contains(&stock); }
    std::set<const Script*> listed;
};

struct ViewOnScreen {
    explicit ViewOnScreen(std::int64_t stocks)
    {
        Suite& suite = exchange.suite;
        files::replace(ViewFile::path(suite, 1), text::replace(server::columnLibrary(), "$$$$$", "\r\n"));
        ViewFile file = ViewFile::read(suite, 1);
        while (file.rows.size() < ViewFile::mostColumns)
            file.rows.push_back(ColumnRow(file.rows[file.rows.size() - 20]));
        file.write(suite, 1);
        file.write(suite, 2);
        suite.common.WriteIniValue("MiTupkaAlertsON", "0", "Settings");
        program.scripts.LoadFiles();
        for (int position = 1; position <= stocks; ++position)
            watch.listed.insert(&program.scripts.Item(position));
        program.attach(watch);
        window.OpenFirst();
        showAtFullHD(window);
    }

    void paint()
    {
        QCoreApplication::processEvents();
        window.repaint(0, 0, 1, 1); // takes along what waits to be painted
    }

    BenchApplication application;
    Exchange exchange;
    Listing watch;
    Program program{exchange.suite};
    frmMiTupka window{program};
};

void refreshView(benchmark::State& state, bool painted)
{
    ViewOnScreen shown(state.range());
    const std::string feeds[] = {shown.exchange.feed(0), shown.exchange.feed(0.05)};
    for (int tick = 0; auto _ : state) {
        state.PauseTiming();
        refreshRecords(shown.program.scripts, feeds[++tick % 2]);
        state.ResumeTiming();
        shown.window.Update();
        if (painted)
            shown.paint();
    }
}
BENCHMARK_CAPTURE(refreshView, computed, false)->Arg(500)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(refreshView, painted, true)->Arg(500)->Arg(2000)->Unit(benchmark::kMillisecond);

void anotherView(benchmark::State& state)
{
    ViewOnScreen shown(state.range());
    for (int tick = 0; auto _ : state) {
        shown.window.menus()(++tick % 2 ? "mnuView2" : "mnuView1").click();
        shown.paint();
    }
}
BENCHMARK(anotherView)->Arg(2000)->Unit(benchmark::kMillisecond);

}
