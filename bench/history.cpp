// What formulas ask of the past bars: 2,000 stocks with 250 days and weeks each, and ten words over them.

#include <random>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "platform/expression/Expression.h"
#include "shared/stock/Primes.h"
#include "shared/stock/history/ScriptHistory.h"
#include "shared/stock/history/members.h"

namespace {

const Primes primes;

std::string prices(std::minstd_rand& random)
{
    std::string list;
    double price = 100 + static_cast<double>(random() % 100'000) / 100;
    for (int i = 0; i < 250; ++i) {
        price *= 0.97 + static_cast<double>(random() % 600) / 10'000;
        list += (i ? "'" : "") + text::fromNumber(text::round2(price));
    }
    return list;
}

std::vector<ScriptHistory>& stocks()
{
    static std::vector<ScriptHistory> stocks = [] {
        std::minstd_rand random(1);
        std::vector<ScriptHistory> all(2'000, ScriptHistory(primes));
        for (ScriptHistory& stock : all) {
            for (std::string* list :
                 {&stock.DayOpens, &stock.DayHighs, &stock.DayLows, &stock.DayCloses, &stock.DayVolumes,
                  &stock.WeekOpens, &stock.WeekHighs, &stock.WeekLows, &stock.WeekCloses, &stock.WeekVolumes})
                *list = prices(random);
            stock.loadHistory();
        }
        return all;
    }();
    return stocks;
}

void loadHistory(benchmark::State& state)
{
    std::vector<ScriptHistory>& all = stocks();
    for (auto _ : state) {
        for (ScriptHistory& stock : all)
            stock.loadHistory();
    }
}
BENCHMARK(loadHistory)->Unit(benchmark::kMillisecond);

void evaluate(benchmark::State& state, const std::vector<const char*>& formulas)
{
    static const std::vector<expression::Member> members = [] {
        std::vector<expression::Member> all;
        for (const auto family : historyMembers())
            all.insert(all.end(), family.begin(), family.end());
        return all;
    }();
    const expression::Class record = {"Script", members};
    const expression::Named scope[] = {{"S", &record}};
    std::vector<expression::Expression> conditions;
    for (const char* formula : formulas)
        conditions.emplace_back(formula, scope);

    double price = 500;
    for (auto _ : state) {
        price += 0.05; // Nothing that holds today's price may be served from before.
        int found = 0;
        for (ScriptHistory& stock : stocks()) {
            stock.Price = price;
            for (const expression::Expression& condition : conditions)
                found += condition.holds(stock);
        }
        benchmark::DoNotOptimize(found);
    }
}

void completedPeriods(benchmark::State& state)
{
    evaluate(state,
             {"P > DMA(20, 2)", "P > EMA(20, 2)", "P > DayMaxHigh(2, 21)", "P > WeekMinLow(2, 53)", "P > DayR1(2)",
              "P > WMA(10, 2)", "RSI(9, 2) > 50", "P > VWAP(5, 2)", "EMACross(5, 20, 2)", "P > WeekPi(2)"});
}
BENCHMARK(completedPeriods)->Unit(benchmark::kMillisecond);

void withToday(benchmark::State& state)
{
    evaluate(state, {"P > DMA(20)", "P > EMA(20)", "P >= DayMaxHigh(1, 20)", "P > WeekMinLow(1, 52)", "P > DayR1(1)",
                     "P > WMA(10)", "RSI(9, 1) > 50", "P > VWAP(5, 1)", "EMACross(5, 20, 1)", "DayChangePerc(1) > 1"});
}
BENCHMARK(withToday)->Unit(benchmark::kMillisecond);

}
