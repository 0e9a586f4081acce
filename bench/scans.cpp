// The scans and trackers on the whole sample market, with price files and caches that are up to date.

#include <benchmark/benchmark.h>

#include "scanner/database/Build.h"
#include "scanner/scans/IndicatorScan.h"
#include "scanner/test/Scanner.h"
#include "scanner/trackers/CallRefresh.h"
#include "scanner/trackers/Tracking.h"

using namespace std::chrono_literals;

namespace {

bool everyStock(const Script&)
{
    return true;
}

void showNothing(const std::string&) {}

struct Database : WithDayValues<ServedInstallation> {
    Database() : WithDayValues({.at = "16:00", .administrator = true})
    {
        scanner::StockLoop loop(suite, scripts, showNothing);
        for (const scanner::TimeFrame& frame : scanner::timeFrames)
            events::runToEnd(loop.run("", [&](Script&, dfile& file) { return file.Update(frame.interval); }), 10min);
        scanner::Build build(suite, scripts);
        build.parameters.SetBuildParameters();
        events::runToEnd(build.all(showNothing), 10min);
    }
};

Database& database()
{
    static int argc = 0;
    static QCoreApplication application(argc, nullptr);
    static Database one;
    return one;
}

/// With an argument of 1 the periods are those of the caches.
void indicatorScan(benchmark::State& state)
{
    TechParams tp(database().suite);
    if (state.range(0) == 1)
        tp.SetBuildParameters();
    tp.iMinutes = interval::daily, tp.iFrom = 1, tp.iTo = 6;
    tp.Notifications = "|1|2|3|4|";
    const scanner::ScanQuestion question{tp, scanner::rewriteScan("1.Close > 1.20DMA & 1.RSI > 50", tp), ""};
    for (auto _ : state) {
        scanner::IndicatorScan scan(database().scripts, question, scanner::IndicatorScan::MinuteFiles::update);
        events::runToEnd(scan.run(everyStock, showNothing));
        state.counters["hits"] = double(scan.hits().size());
    }
}
BENCHMARK(indicatorScan)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void dailyTracker(benchmark::State& state)
{
    const scanner::Indicator& longest = scanner::trackerIndicators().back();
    for (database(); auto _ : state) {
        scanner::Tracking tracking(database().scripts, longest, scanner::Period::daily);
        events::runToEnd(tracking.compute(everyStock, showNothing));
        tracking.WriteTrackingFile();
    }
}
BENCHMARK(dailyTracker)->Unit(benchmark::kMillisecond);

void callTracker(benchmark::State& state)
{
    for (database(); auto _ : state) {
        scanner::CallRefresh calls(database().scripts);
        events::runToEnd(calls.run(everyStock, showNothing));
    }
}
BENCHMARK(callTracker)->Unit(benchmark::kMillisecond);

}
