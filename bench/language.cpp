// A user's filter: rewritten when it is typed, then asked of 2,000 stocks at every refresh.

#include <benchmark/benchmark.h>

#include "bench/Exchange.h"
#include "shared/stock/language/Rewriting.h"

namespace {

constexpr const char* filter = "Price > 100DMA & LMH++\r\n"
                               "R1% > 0.5 n Volume > 2 * LDV n in Nifty\r\n"
                               "[High - Low] greater than 0.02 * Close";

void rewriting(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(language::FormatScript(filter, false));
}
BENCHMARK(rewriting)->Unit(benchmark::kMicrosecond);

void filtering(benchmark::State& state)
{
    const Exchange exchange;
    const std::string formula = exchange.scripts.FormatScript(filter);
    for (auto _ : state) {
        int found = 0;
        for (const Script& record : exchange.scripts)
            found += record.ExecuteSQL(formula);
        benchmark::DoNotOptimize(found);
    }
}
BENCHMARK(filtering)->Unit(benchmark::kMicrosecond);

}
