// What a live refresh does most: 2,000 stocks with 60 percentages each, rounded and written.

#include <random>
#include <vector>

#include <benchmark/benchmark.h>

#include "platform/text/Numbers.h"

namespace {

constexpr int figures = 120'000;

std::vector<double> percentages()
{
    std::minstd_rand random(1);
    std::vector<double> values(figures);
    for (double& value : values) {
        const double price = 10 + static_cast<double>(random() % 500'000) / 100;
        const double level = 10 + static_cast<double>(random() % 500'000) / 100;
        value = (price / level - 1) * 100;
    }
    return values;
}

void round2(benchmark::State& state)
{
    const auto values = percentages();
    for (auto _ : state) {
        double sum = 0;
        for (const double value : values)
            sum += text::round2(value);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(round2)->Unit(benchmark::kMillisecond);

void format(benchmark::State& state)
{
    const auto values = percentages();
    char buffer[340];
    for (auto _ : state) {
        for (const double value : values) {
            benchmark::DoNotOptimize(text::format(value, text::Pattern::decimals2, buffer));
            benchmark::ClobberMemory();
        }
    }
}
BENCHMARK(format)->Unit(benchmark::kMillisecond);

void read(benchmark::State& state)
{
    std::string line;
    for (const double value : percentages())
        line.append(text::format(value, text::Pattern::decimals2)).append("|");
    for (auto _ : state) {
        double sum = 0;
        for (std::string_view rest = line; !rest.empty(); rest.remove_prefix(1))
            sum += text::takeNumber(rest);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(read)->Unit(benchmark::kMillisecond);

void fromNumber(benchmark::State& state)
{
    const auto values = percentages();
    for (auto _ : state) {
        for (const double value : values)
            benchmark::DoNotOptimize(text::fromNumber(text::round2(value)));
    }
}
BENCHMARK(fromNumber)->Unit(benchmark::kMillisecond);

}
