// One snapshot of 2,000 stocks, written and imported by the stand-in (target `broker`), which holds the day so far.

#include <filesystem>

#include <QCoreApplication>
#include <benchmark/benchmark.h>

#include "bench/Exchange.h"
#include "chartfeed/Session.h"
#include "chartfeed/broker/ImportFiles.h"
#include "chartfeed/feeds/Snapshots.h"
#include "platform/programs/Programs.h"

namespace {

using namespace chartfeed;

void snapshot(benchmark::State& state)
{
    int argc = 0;
    const QCoreApplication application(argc, nullptr);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    Exchange exchange;
    std::filesystem::copy(programs::installationFolder() + "/../stage/fox/broker", exchange.folder / "fox/broker");
    Session session(exchange.suite, exchange.scripts, frmfennick3);
    Configuration& config = session.config;
    config.Files123Date = 20250;
    config.ServerTime = config.Files123OpenTime();
    config.MarketCloseTime = config.Files123CloseTime();
    CreateFormats(config);
    events::runToEnd(session.AB.create());

    std::vector<std::string> names;
    for (const Script& record : exchange.scripts) {
        names.push_back(record.iName);
        session.LiveBarsByName.emplace(record.iName, exchange.suite);
    }
    session.listed = [&](Listed) { return names; };
    const std::string feed = exchange.feed(1);
    const auto snap = [&] {
        ++config.ServerTime;
        exchange.scripts.applyFeed(feed, false);
        events::runToEnd(snapMinutes(session, ""));
    };
    for (int minute = 0; minute < state.range(0); ++minute)
        snap();
    for (auto _ : state)
        snap();

    events::SystemClock clock;
    programs::Programs siblings(clock, exchange.root(), "Bench");
    events::runToEnd(siblings.end({"broker"}));
}
BENCHMARK(snapshot)->Arg(0)->Arg(300)->Iterations(30)->UseRealTime()->Unit(benchmark::kMillisecond);

}
