// The scans and trackers on the whole sample market, with price files and caches that are up to date: their
// computations after the close, and their windows while the market is open. It needs a display.

#include <QElapsedTimer>
#include <QTimer>
#include <benchmark/benchmark.h>

#include "scanner/database/Build.h"
#include "scanner/scans/IndicatorScan.h"
#include "scanner/scans/frmScanResult.h"
#include "scanner/test/Watching.h"
#include "scanner/trackers/CallRefresh.h"
#include "scanner/trackers/frmCallTracker.h"
#include "scanner/trackers/frmPercTracker2.h"

using namespace std::chrono_literals;

namespace {

bool everyStock(const Script&)
{
    return true;
}

void showNothing(const std::string&) {}

struct Database : WithDayValues<ServedInstallation> {
    explicit Database(const char* at) : WithDayValues({.at = at, .administrator = true})
    {
        scanner::StockLoop loop(suite, scripts, showNothing);
        for (const BarFrame& frame : databaseFrames)
            events::runToEnd(loop.run("", [&](Script&, dfile& file) { return file.Update(frame.interval); }), 10min);
        scanner::Build build(suite, scripts);
        build.parameters.SetBuildParameters();
        events::runToEnd(build.all(showNothing), 10min);
    }
};

void needApplication()
{
    static int argc = 0;
    static auto* application = new QApplication(argc, nullptr); // It can't be destroyed after main().
    application->setQuitOnLastWindowClosed(false);
}

Database& database()
{
    needApplication();
    static Database one("16:00");
    return one;
}

scanner::ScanQuestion dailyQuestion(TechParams tp)
{
    tp.iMinutes = interval::daily, tp.iFrom = 1, tp.iTo = 6;
    tp.Notifications = "|1|2|3|4|";
    return {tp, scanner::rewriteScan("1.Close > 1.20DMA & 1.RSI > 50", tp), ""};
}

/// With an argument of 1 the periods are those of the caches.
void indicatorScan(benchmark::State& state)
{
    TechParams tp(database().suite);
    if (state.range(0) == 1)
        tp.SetBuildParameters();
    const scanner::ScanQuestion question = dailyQuestion(tp);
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
        scanner::PriceWatch prices(database().scripts);
        scanner::CallRefresh calls(database().scripts, prices);
        events::runToEnd(calls.run(everyStock, showNothing));
    }
}
BENCHMARK(callTracker)->Unit(benchmark::kMillisecond);

// --- With windows

struct OpenMarket : Database {
    OpenMarket() : Database("12:00") { suite.config.RefreshON = true; }

    NotingScreen& screen = NotingScreen::install(suite);
    start::Sibling sibling{suite, scripts};
    scanner::Scans scans{sibling};
};

OpenMarket& openMarket()
{
    needApplication();
    static OpenMarket one;
    return one;
}

/// Measures the time until the window that `open` leads to is filled and painted. "deaf_ms" is the longest time without
/// a turn of the event loop.
template <class Form>
void timeWindow(benchmark::State& state, void (*open)(OpenMarket&))
{
    OpenMarket& market = openMarket();
    events::SystemClock realClock;
    QElapsedTimer sinceTurn;
    QTimer turns;
    double& deaf = state.counters["deaf_ms"];
    QObject::connect(&turns, &QTimer::timeout, [&] { deaf = std::max(deaf, double(sinceTurn.restart())); });
    turns.start(1);
    for (auto _ : state) {
        sinceTurn.start();
        open(market);
        Form& form = Watching::window<Form>();
        events::runToEnd(events::until(
                             realClock, [&] { return !form.isWorking(); }, 1ms),
                         10min);
        form.repaint();
        state.counters["rows"] = form.lv->count();
        form.unload();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

void scanWindow(benchmark::State& state)
{
    timeWindow<scanner::frmScanResult>(state, [](OpenMarket& market) {
        events::runToEnd(market.scans.ScanOxa2(dailyQuestion(TechParams(market.suite)),
                                               scanner::IndicatorScan::MinuteFiles::update));
    });
}
BENCHMARK(scanWindow)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);

void dailyTrackerWindow(benchmark::State& state)
{
    timeWindow<scanner::frmPercTracker2>(state, [](OpenMarket& market) {
        scanner::Tracking::clearFiles(market.suite.config);
        desktop::makeWindow<scanner::frmPercTracker2>(market.sibling, scanner::Period::daily)->toFront();
    });
}
BENCHMARK(dailyTrackerWindow)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);

/// Refreshes the tracker's largest group. Before the close every minute file costs a request.
void callTrackerWindow(benchmark::State& state)
{
    timeWindow<scanner::frmCallTracker>(state, [](OpenMarket& market) {
        const auto tracker = desktop::makeWindow<scanner::frmCallTracker>(market.sibling);
        tracker->toFront();
        tracker->menus()("mnuRefreshFuturesOnly").click();
    });
}
BENCHMARK(callTrackerWindow)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);

}
