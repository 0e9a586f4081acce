#pragma once
// The seventy conditions that narrow the market watch: thirty-five on a stock's days, and the same on its weeks. The
// filter and its picker both read this table.

#include <array>
#include <string_view>

struct ScriptFields;
struct PeriodFields;

struct FilterCondition {
    static constexpr int perPeriod = 35; // 1 to 35 are daily, 36 to 70 the same rows weekly
    static constexpr int last = 2 * perPeriod;

    int number; // as saved sets hold it
    std::string_view caption;
    std::string_view toolTip;
    int gapAbove; // in the picker, in twips
    /// Those that contradict it or say nearly the same; filled up with 0.
    std::array<int, 8> clears;

    bool (*test)(const ScriptFields& stock, const PeriodFields& period);
    const PeriodFields* period;

    bool holds(const ScriptFields& stock) const { return test(stock, *period); }
    /// Its place in its column of the picker, from 1.
    int row() const { return (number - 1) % perPeriod + 1; }
};

/// `number` is from 1 to `last`.
const FilterCondition& filterCondition(int number);
