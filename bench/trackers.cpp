// One pass of twenty code trackers over 2,000 stocks, after a refresh in which every price moved; a frame is 16 ms.
// Needs a display (or QT_QPA_PLATFORM=offscreen).

#include <benchmark/benchmark.h>

#include "bench/Exchange.h"
#include "bench/Screen.h"
#include "main/Program.h"
#include "main/formulas/frmSQLTracker.h"

namespace {

constexpr const char* formulas[] = {
    "Change% > 1",
    "Price > LDH & LDV% > 30",
    "RSI14 > 60 & inNifty",
    "Price > 20DMA & 5DMA > 20DMA",
    "Price > 10DH",
    "52WH% > -5",
    "OC% > 0.3 & Price > Open",
    "DMA20+",
    "EMACross(5x20, 1)",
    "Price < S1 Or LDL-",
};

/// `step` is in rupees: the larger, the more rows come and go.
void pass(benchmark::State& state, double step, bool painted)
{
    BenchApplication application;
    Exchange exchange;
    Program program(exchange.suite);
    program.scripts.LoadFiles();
    const std::string feeds[] = {exchange.feed(0), exchange.feed(step)};
    program.scripts.applyFeed(feeds[0], true);

    std::vector<std::unique_ptr<frmSQLTracker>> trackers;
    int rows = 0;
    for (std::size_t i = 0; i < 20; ++i) {
        frmSQLTracker& tracker = *trackers.emplace_back(std::make_unique<frmSQLTracker>(program));
        tracker.LoadMe(formulas[i % std::size(formulas)], "");
        tracker.setVisible(painted);
        rows += tracker.lv->count();
    }
    state.counters["rows"] = rows;

    std::size_t next = 0;
    for (auto _ : state) {
        state.PauseTiming();
        QApplication::processEvents();
        program.scripts.applyFeed(feeds[++next % 2], true);
        state.ResumeTiming();
        for (const auto& tracker : trackers)
            tracker->RefreshFilters();
        QApplication::processEvents();
    }
}
BENCHMARK_CAPTURE(pass, unpainted, 0.05, false)->Iterations(60)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pass, unpaintedStorm, 5, false)->Iterations(30)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(pass, allTwentyPainted, 0.05, true)->Iterations(30)->Unit(benchmark::kMillisecond);

}
