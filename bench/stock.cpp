// The stocks of a whole exchange: loaded from the files of the day, and moved by one live feed.

#include <benchmark/benchmark.h>

#include "bench/Exchange.h"
#include "shared/stock/DataFiles.h"

namespace {

void load(benchmark::State& state)
{
    Exchange exchange;
    for (auto _ : state)
        exchange.scripts.LoadFiles();
}
BENCHMARK(load)->Unit(benchmark::kMillisecond);

void check(benchmark::State& state)
{
    Exchange exchange;
    const Configuration& config = exchange.suite.config;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            datafiles::areWhole(files::read(config.DailyFile()), files::read(config.WeeklyFile())));
}
BENCHMARK(check)->Unit(benchmark::kMillisecond);

void refresh(benchmark::State& state)
{
    Exchange exchange;
    const std::string feeds[] = {exchange.feed(0), exchange.feed(0.05)};
    int tick = 0;
    for (auto _ : state) {
        exchange.scripts.applyFeed(feeds[++tick % 2], true);
        for (Script& record : exchange.scripts)
            record.RefreshPriceVolumeTree();
    }
}
BENCHMARK(refresh)->Unit(benchmark::kMillisecond);

}
