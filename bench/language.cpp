// A user's filter: rewritten when it is typed, then asked of 2,000 stocks at every refresh.

#include <benchmark/benchmark.h>

#include <string>

#include "shared/settings/test/Installation.h"
#include "shared/stock/Scripts.h"
#include "shared/stock/language/Rewriting.h"

namespace {

constexpr const char* filter = "Price > 100DMA & LMH++\r\n"
                               "R1% > 0.5 n Volume > 2 * LDV n in Nifty\r\n"
                               "[High - Low] / Close greater than 0.02";

void rewriting(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(language::FormatScript(filter, false));
}
BENCHMARK(rewriting)->Unit(benchmark::kMicrosecond);

void filtering(benchmark::State& state)
{
    Installation installation;
    Suite suite(installation.root(), installation.clock);
    Scripts scripts(suite);
    for (int i = 0; i < 2000; ++i) {
        const std::string name = "STOCK" + std::to_string(i);
        Script& record = scripts.Add(name, name);
        record.Price = 100 + i % 7;
        record.dClose = 100;
        record.inNifty = i % 3 == 0;
    }
    const std::string formula = scripts.FormatScript(filter);
    for (auto _ : state) {
        int found = 0;
        for (const Script& record : scripts)
            found += record.ExecuteSQL(formula);
        benchmark::DoNotOptimize(found);
    }
}
BENCHMARK(filtering)->Unit(benchmark::kMicrosecond);

}
