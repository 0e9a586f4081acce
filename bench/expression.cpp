// Ten typical conditions over 2,000 stocks: our formulas beside muParser's, which stand on the same figures.

#include <benchmark/benchmark.h>
#include <muParser.h>

#include <random>
#include <vector>

#include "platform/expression/Expression.h"

namespace {

struct Figures {
    double Price, dOpen, dHigh, dLow, dClose, dVolume, wOpen, wHigh, wLow, wClose, wLDH, wLDL, d5DMA, d20DMA, d100DMA,
        dRSI, dChangePerc, dLDV;
};

constexpr expression::Member members[] = {
#define FIGURE(name) expression::field<&Figures::name>(#name)
    FIGURE(Price), FIGURE(dOpen),  FIGURE(dHigh),   FIGURE(dLow),   FIGURE(dClose),      FIGURE(dVolume),
    FIGURE(wOpen), FIGURE(wHigh),  FIGURE(wLow),    FIGURE(wClose), FIGURE(wLDH),        FIGURE(wLDL),
    FIGURE(d5DMA), FIGURE(d20DMA), FIGURE(d100DMA), FIGURE(dRSI),   FIGURE(dChangePerc), FIGURE(dLDV),
#undef FIGURE
};
constexpr expression::Class figures = {"Figures", members};

struct Condition {
    const char* ours;
    const char* theirs;
};
constexpr Condition conditions[] = {
    {"Price > dClose", "Price > dClose"},
    {"Price > d20DMA And dVolume > dLDV", "Price > d20DMA && dVolume > dLDV"},
    {"(Price >= wLDH And dClose < wLDH)", "(Price >= wLDH && dClose < wLDH)"},
    {"dChangePerc > 2 And dRSI < 70", "dChangePerc > 2 && dRSI < 70"},
    {"Price > d5DMA And d5DMA > d20DMA And d20DMA > d100DMA", "Price > d5DMA && d5DMA > d20DMA && d20DMA > d100DMA"},
    {"(Price - dLow) / (dHigh - dLow + 0.01) > 0.8", "(Price - dLow) / (dHigh - dLow + 0.01) > 0.8"},
    {"dOpen = dLow Or dOpen = dHigh", "dOpen == dLow || dOpen == dHigh"},
    {"(Price <= wLDL And wClose > wLDL) Or Price < wLow * 1.01",
     "(Price <= wLDL && wClose > wLDL) || Price < wLow * 1.01"},
    {"dVolume > 3 * dLDV And dChangePerc > 0", "dVolume > 3 * dLDV && dChangePerc > 0"},
    {"(dHigh + dLow + dClose) / 3 < Price And Price < wHigh", "(dHigh + dLow + dClose) / 3 < Price && Price < wHigh"},
};

std::vector<Figures> market()
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> figure(1, 100);
    std::vector<Figures> stocks(2000);
    for (Figures& stock : stocks) {
        for (double* at = &stock.Price; at <= &stock.dLDV; ++at)
            *at = figure(random);
    }
    return stocks;
}

void ours(benchmark::State& state)
{
    const std::vector<Figures> stocks = market();
    const expression::Named scope[] = {{"S", &figures}};
    std::vector<expression::Expression> formulas;
    for (const Condition& condition : conditions)
        formulas.emplace_back(condition.ours, scope);
    int found = 0;
    for (auto _ : state) {
        found = 0;
        for (const Figures& stock : stocks) {
            for (const expression::Expression& formula : formulas)
                found += formula.holds(stock);
        }
    }
    state.counters["found"] = found;
}
BENCHMARK(ours)->Unit(benchmark::kMicrosecond);

void muParser(benchmark::State& state)
{
    const std::vector<Figures> stocks = market();
    Figures current;
    std::vector<mu::Parser> formulas(std::size(conditions));
    for (std::size_t i = 0; i < formulas.size(); ++i) {
        double* value = &current.Price;
        for (const expression::Member& member : members)
            formulas[i].DefineVar(std::string(member.name), value++);
        formulas[i].SetExpr(conditions[i].theirs);
    }
    int found = 0;
    for (auto _ : state) {
        found = 0;
        for (const Figures& stock : stocks) {
            current = stock;
            for (const mu::Parser& formula : formulas)
                found += formula.Eval() != 0;
        }
    }
    state.counters["found"] = found;
}
BENCHMARK(muParser)->Unit(benchmark::kMicrosecond);

}
