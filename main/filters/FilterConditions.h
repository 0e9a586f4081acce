#pragma once
// The conditions that narrow the market watch: each on a stock's days, and the same on its weeks. The filter and its
// picker both read this table.

#include <array>
#include <span>
#include <string_view>

struct ScriptFields;
struct PeriodFields;

struct FilterCondition {
    static constexpr int highestNumber = 127;

    /// Users' saved sets hold the conditions by their numbers, so a number that was given out never moves.
    int number;
    bool weekly;
    int row; // its place in its column of the picker, from 1
    std::string_view caption;
    std::string_view toolTip;
    int gapAbove; // in the picker, in twips
    /// The conditions that this one clears when it is chosen, since they contradict it or say nearly the same; filled
    /// up with 0.
    std::array<int, 8> clears;

    bool (*test)(const ScriptFields& stock, const PeriodFields& period);
    const PeriodFields* period;

    bool holds(const ScriptFields& stock) const { return test(stock, *period); }
};

/// In the order of the picker: the daily ones, then the weekly ones.
std::span<const FilterCondition> filterConditions();
/// An error when no condition has that number.
const FilterCondition& filterCondition(int number);
