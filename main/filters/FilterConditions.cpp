#include "main/filters/FilterConditions.h"

#include <algorithm>
#include <string>
#include <utility>

#include "main/filters/FilterChoice.h"
#include "platform/text/Error.h"
#include "shared/settings/Configuration.h"
#include "shared/stock/ScriptFields.h"

using S = ScriptFields;

/// Where a stock keeps the figures of its day, or those of its week.
struct PeriodFields {
    struct Average {
        double S::*level, S::*perc;
        int S::*days; // that the closes have stood above it, or below: negative
    };
    double S::*open, S::*high, S::*low;
    double S::*lastClose, S::*lastHigh, S::*lastLow;
    std::string S::*call;
    double S::*CP, S::*CCP, S::*CCPPerc;
    bool S::*lastConfirmed, S::*lastChanged;
    double S::*R1, S::*R1Perc, S::*S1, S::*S1Perc, S::*RSI;
    Average MA5, HMA5, LMA5, MA20;
};

namespace {

using P = PeriodFields;

// clang-format off
constexpr P days{
    &S::dOpen, &S::dHigh, &S::dLow, &S::dClose, &S::dLDH, &S::dLDL,
    &S::dCall, &S::dCP, &S::dCCP, &S::dCCPPerc, &S::dYCC, &S::dYCinC,
    &S::dR1, &S::dR1Perc, &S::dS1, &S::dS1Perc, &S::dRSI,
    {&S::d5DMA, &S::d5DMAPerc, &S::d5DMADays}, {&S::d5DHMA, &S::d5DHMAPerc, &S::d5DHMADays},
    {&S::d5DLMA, &S::d5DLMAPerc, &S::d5DLMADays}, {&S::d20DMA, &S::d20DMAPerc, &S::d20DMADays},
};
constexpr P weeks{
    &S::wOpen, &S::wHigh, &S::wLow, &S::wClose, &S::wLDH, &S::wLDL,
    &S::wCall, &S::wCP, &S::wCCP, &S::wCCPPerc, &S::wYCC, &S::wYCinC,
    &S::wR1, &S::wR1Perc, &S::wS1, &S::wS1Perc, &S::wRSI,
    {&S::w5DMA, &S::w5DMAPerc, &S::w5DMADays}, {&S::w5DHMA, &S::w5DHMAPerc, &S::w5DHMADays},
    {&S::w5DLMA, &S::w5DLMAPerc, &S::w5DLMADays}, {&S::w20DMA, &S::w20DMAPerc, &S::w20DMADays},
};
// clang-format on

/// A level counts as crossed a little before the price is there.
constexpr double margin = -Configuration::R1FilterNumber;

/// A figure of 0 is one that the stock doesn't have: no open yet today, or too short a history. It meets no condition,
/// and neither does the percentage of 0 that stands beside it.
template <class... Figures>
bool known(Figures... figures)
{
    return ((figures != 0) && ...);
}

bool atLeast(double figure, double level)
{
    return known(figure, level) && figure >= level;
}

bool atMost(double figure, double level)
{
    return atLeast(level, figure);
}

bool above(double figure, double level)
{
    return known(figure, level) && figure > level;
}

template <P::Average P::*average>
bool crossedNorth(const S& s, const P& p)
{
    return known(s.Price, s.*(p.*average).level) && s.*(p.*average).perc > -margin && s.*(p.*average).days < 0;
}

template <P::Average P::*average>
bool crossedSouth(const S& s, const P& p)
{
    return known(s.Price, s.*(p.*average).level) && s.*(p.*average).perc < margin && s.*(p.*average).days > 0;
}

bool callConfirmed(const S& s, const P& p)
{
    return (s.*p.call == "Buy" && above(s.*p.CP, s.*p.lastClose) && atLeast(s.Price, s.*p.CP)) ||
           (s.*p.call == "Sell" && above(s.*p.lastClose, s.*p.CP) && atMost(s.Price, s.*p.CP));
}

bool callChanged(const S& s, const P& p)
{
    return known(s.Price, s.*p.CCP) &&
           ((s.*p.call == "Buy" && s.*p.CCPPerc <= 0) || (s.*p.call == "Sell" && s.*p.CCPPerc >= 0));
}

/// Whether the value lies in the top ninth of the range.
bool IsNearHigh(double low, double value, double high)
{
    return known(low, value, high) && value >= high - (high - low) / 9;
}

bool IsNearLow(double low, double value, double high)
{
    return known(low, value, high) && value <= low + (high - low) / 9;
}

struct Texts {
    std::string_view daily;
    std::string_view weekly = daily;
};

struct Row {
    int number; // of the daily condition
    int gapAbove;
    Texts caption;
    bool (*test)(const S&, const P&);
    std::array<int, 8> clears;
    Texts toolTip = {};
};

constexpr std::array<int, 8> northward{7, 8, 10, 11, 12, 27, 32};
constexpr std::array<int, 8> southward{13, 14, 15, 17, 18, 28, 35};

#define TEST(condition) []([[maybe_unused]] const S& s, [[maybe_unused]] const P& p) { return condition; }

// clang-format off
constexpr Row rows[] = {
    {1, 0, {"MACD  - Today's Confirmed Call", "MACD  - This Week Confirmed Call"}, callConfirmed, {2, 3},
     {"Price Crossed CP today", "Price Crossed CP this week"}},
    {2, 0, {"MACD  - Today's Change In Call", "MACD  - This Week Change In Call"}, callChanged, {1},
     {"MACD Line and Signal Line cross over happened today", "MACD Line and Signal Line cross over this week"}},
    {3, 60, {"MACD  - Yesterday's Confirmed Call", "MACD  - Last Week Confirmed Call"},
     TEST(s.*p.lastConfirmed), {1, 4}, {"Price Crossed CP yesterday", "Price Crossed CP last week"}},
    {4, 0, {"MACD  - Yesterday's Change In Call", "MACD  - Last Week Change In Call"}, TEST(s.*p.lastChanged), {3},
     {"MACD Line and Signal Line cross over happened yesterday", "MACD Line and Signal Line cross over last week"}},
    {5, 60, {"MACD  - Call Buy"}, TEST(s.*p.CCPPerc > 0), {6}},
    {6, 0, {"MACD  - Call Sell"}, TEST(s.*p.CCPPerc < 0), {5}},

    {7, 80, {"R1    - Price Crossed North"}, TEST(known(s.Price, s.*p.R1) && s.*p.R1Perc > -margin), southward},
    {8, 0, {"5DMA  - Price Crossed North Today", "5WMA  - Price Crossed North This Week"},
     crossedNorth<&P::MA5>, {9, 13, 14, 15, 17, 18, 35}},
    {9, 0, {"5DMA  - Price Crossed North Yesterday", "5WMA  - Price Crossed North Last Week"},
     TEST(s.*p.MA5.days == 1), {8}},
    {10, 0, {"5DHMA - Price Crossed North Today", "5WHMA - Price Crossed North This Week"},
     crossedNorth<&P::HMA5>, southward},
    {11, 0, {"5DLMA - Price Crossed North Today", "5WLMA - Price Crossed North This Week"},
     crossedNorth<&P::LMA5>, southward},
    {12, 0, {"20DMA - Price Crossed North Today", "20WMA - Price Crossed North This Week"},
     crossedNorth<&P::MA20>, southward},

    {13, 80, {"S1    - Price Crossed South"}, TEST(known(s.Price, s.*p.S1) && s.*p.S1Perc < margin), northward},
    {14, 0, {"5DMA  - Price Crossed South Today", "5WMA  - Price Crossed South This Week"},
     crossedSouth<&P::MA5>, northward},
    {15, 0, {"5DHMA - Price Crossed South Today", "5WHMA - Price Crossed South This Week"},
     crossedSouth<&P::HMA5>, {7, 8, 10, 11, 12, 16, 32}},
    {16, 0, {"5DHMA - Price Crossed South Yesterday", "5WHMA - Price Crossed South Last Week"},
     TEST(s.*p.HMA5.days == -1), {15}},
    {17, 0, {"5DLMA - Price Crossed South Today", "5WLMA - Price Crossed South This Week"},
     crossedSouth<&P::LMA5>, northward},
    {18, 0, {"20DMA - Price Crossed South Today", "20WMA - Price Crossed South This Week"},
     crossedSouth<&P::MA20>, northward},

    // These two let a stock in five points before the bound that they name. An RSI of 0 is the most oversold of all.
    {19, 50, {"RSI   - Below 25 - Over Sold"}, TEST(known(s.*p.lastClose) && s.*p.RSI <= 30), {20}},
    {20, 0, {"RSI   - Above 75 - Over Bought"}, TEST(s.*p.RSI >= 70), {19}},

    {21, 60, {"Open  - Near High"}, TEST(IsNearHigh(s.*p.low, s.*p.open, s.*p.high)), {22}},
    {22, 0, {"Open  - Near Low"}, TEST(IsNearLow(s.*p.low, s.*p.open, s.*p.high)), {21}},
    {23, 60, {"5DMA  - Above 20DMA", "5WMA  - Above 20WMA"}, TEST(above(s.*p.MA5.level, s.*p.MA20.level)), {24}},
    {24, 0, {"5DMA  - Below 20DMA", "5WMA  - Below 20WMA"}, TEST(above(s.*p.MA20.level, s.*p.MA5.level)), {23}},
    {25, 60, {"Price - Near High"}, TEST(IsNearHigh(s.*p.low, s.Price, s.*p.high)), {26}},
    {26, 0, {"Price - Near Low"}, TEST(IsNearLow(s.*p.low, s.Price, s.*p.high)), {25}},
    {27, 60, {"Price - Bullish Bar Reversal"},
     TEST(atMost(s.*p.low, s.*p.lastLow) && atLeast(s.Price, s.*p.lastClose)), southward,
     {"When todays Low lower than LDL and Price above LDC", "When This Week Low lower than LWL and Price above LWC"}},
    {28, 0, {"Price - Bearish Bar Reversal"},
     TEST(atLeast(s.*p.high, s.*p.lastHigh) && atMost(s.Price, s.*p.lastClose)), northward,
     {"When todays High higher than LDH and Price below LDC",
      "When This Week High higher than LWH and Price below LWC"}},
    {29, 60, {"Price - Near 52WH"}, TEST(IsNearHigh(s.d52WL, s.Price, s.d52WH)), {30}},
    {30, 0, {"Price - Near 52WL"}, TEST(IsNearLow(s.d52WL, s.Price, s.d52WH)), {29}},

    {31, 50, {"Open  - Above LDH", "Open  - Above LWH"}, TEST(atLeast(s.*p.open, s.*p.lastHigh)), {34}},
    {32, 0, {"Price - Above LDH", "Price - Above LWH"}, TEST(atLeast(s.Price, s.*p.lastHigh)),
     {13, 14, 15, 17, 18, 28, 33, 35}},
    {33, 0, {"Price - Below LDH", "Price - Below LWH"}, TEST(atMost(s.Price, s.*p.lastHigh)), {32}},
    {34, 80, {"Open  - Below LDL", "Open  - Below LWL"}, TEST(atMost(s.*p.open, s.*p.lastLow)), {31}},
    {35, 0, {"Price - Below LDL", "Price - Below LWL"}, TEST(atMost(s.Price, s.*p.lastLow)), northward},
};
// clang-format on

#undef TEST

/// The number of the same condition on the weeks. The first thirty-five pairs took 1 to 70, and the picker's other
/// entries 71 to 73; since then a pair has two numbers in a row.
constexpr int weeklyNumber(int daily)
{
    return daily == 0 ? 0 : daily <= 35 ? daily + 35 : daily + 1;
}

constexpr auto conditions = [] {
    constexpr std::size_t perPeriod = std::size(rows);
    std::array<FilterCondition, 2 * perPeriod> all{};
    for (std::size_t i = 0; i < all.size(); ++i) {
        const Row& row = rows[i % perPeriod];
        const bool weekly = i >= perPeriod;
        const auto text = weekly ? &Texts::weekly : &Texts::daily;
        all[i] = {.number = weekly ? weeklyNumber(row.number) : row.number,
                  .weekly = weekly,
                  .row = int(i % perPeriod) + 1,
                  .caption = row.caption.*text,
                  .toolTip = row.toolTip.*text,
                  .gapAbove = row.gapAbove,
                  .clears = row.clears,
                  .test = row.test,
                  .period = weekly ? &weeks : &days};
        for (int& other : all[i].clears)
            other = weekly ? weeklyNumber(other) : other;
    }
    return all;
}();

constexpr bool numbersAreFree()
{
    std::array<bool, FilterCondition::highestNumber + 1> taken{};
    for (int other : {FilterChoice::stopSmartSelection, FilterChoice::onlyOne, FilterChoice::removeAll})
        taken[std::size_t(other)] = true;
    for (const FilterCondition& condition : conditions)
        if (std::exchange(taken[std::size_t(condition.number)], true))
            return false;
    return true;
}
static_assert(numbersAreFree(), "a new condition takes the next even number: 74, 76 and so on");

}

std::span<const FilterCondition> filterConditions()
{
    return conditions;
}

const FilterCondition& filterCondition(int number)
{
    const auto found = std::ranges::find(conditions, number, &FilterCondition::number);
    if (found == conditions.end())
        throw Error(errors::outOfRange, "There is no filter " + std::to_string(number));
    return *found;
}
