// Chart tables: computed from price files, read from their caches, and scanned.

#include <benchmark/benchmark.h>

#include "platform/text/Lakh.h"
#include "server/market/Market.h"
#include "shared/pricefiles/dfile.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/stock/Scripts.h"
#include "testing/Installation.h"

namespace {

constexpr int rows = 500;
constexpr std::int64_t lastDay = 20250;

struct Stocks : Installation {
    Stocks()
    {
        params.LoadParameters(suite.config.CSettingsIni(), "Settings");
        params.UpdateDBIni("Standard");
    }

    std::string path(int number) const { return folder / ("fire/" + std::to_string(number)); }

    void write(int number, const server::Stock& stock)
    {
        std::string lines;
        for (const server::Bar& bar : market.days(stock, lastDay, rows))
            lines += dRow{bar.date, bar.open, bar.high, bar.low, bar.close, bar.volume / text::lakh}.Record() + "\r\n";
        files::replace(path(number), lines);
        CRows table = load(number, 0);
        table.WriteFileC(path(number) + ".C", rows);
    }

    CRows load(int number, int cachedRows)
    {
        CRows table(scripts.market());
        table.tp = params;
        table.Load(path(number), rows, cachedRows);
        return table;
    }

    Suite suite{root(), clock};
    Scripts scripts{suite};
    TechParams params{suite};
    const server::Market market{lastDay};
};

struct WholeMarket : Stocks {
    WholeMarket()
    {
        for (const server::Stock& stock : market.stocks())
            write(count++, stock);
    }
    int count = 0;
};

struct OneStock : Stocks {
    OneStock() { write(0, *market.find("ACC")); }
};

void computed(benchmark::State& state)
{
    OneStock stock;
    for (auto _ : state)
        benchmark::DoNotOptimize(stock.load(0, 0).Count());
}
BENCHMARK(computed)->Unit(benchmark::kMicrosecond);

void cached(benchmark::State& state)
{
    OneStock stock;
    for (auto _ : state)
        benchmark::DoNotOptimize(stock.load(0, rows).Count());
}
BENCHMARK(cached)->Unit(benchmark::kMicrosecond);

/// What a bar's interval is doesn't matter here: the daily files stand for all five.
void everyStockInFiveIntervals(benchmark::State& state)
{
    WholeMarket stocks;
    for (auto _ : state) {
        for (int i = 0; i < stocks.count * 5; ++i)
            benchmark::DoNotOptimize(stocks.load(i % stocks.count, static_cast<int>(state.range(0))).Count());
    }
}
BENCHMARK(everyStockInFiveIntervals)->ArgName("cachedRows")->Arg(0)->Arg(201)->Unit(benchmark::kMillisecond);

void scanOfEveryStock(benchmark::State& state)
{
    WholeMarket stocks;
    std::vector<CRows> tables;
    for (int i = 0; i < stocks.count; ++i) {
        if (CRows table = stocks.load(i, 201); table.Count() > 60)
            tables.push_back(std::move(table));
    }
    for (auto _ : state) {
        const ScanScript script(CRows::FormatScript("1.Close > 1.20DMA\r\nRSI+(50, 5)\r\nMaxHigh(2 to 60) < 1.High"));
        int hits = 0;
        for (const CRows& table : tables)
            hits += table.ExecuteScanScript(script);
        benchmark::DoNotOptimize(hits);
    }
}
BENCHMARK(scanOfEveryStock)->Unit(benchmark::kMicrosecond);

}
