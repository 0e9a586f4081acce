#pragma once
// The intervals of price files: their files, how their bars divide the market's day, and the minute by which a file, a
// chart and a drawn line know each bar. Who lists intervals reads this table; their commands are in StockActions.h,
// their menus in StockMenus.cpp, and what the price database calls them in the scanner's TimeFrames.h.

#include <cstdint>
#include <span>
#include <string_view>

#include "shared/settings/Configuration.h"
#include "shared/stock/Interval.h"

struct BarFrame {
    int interval; // of minutes: their number
    int toDate; // from a bar's beginning to its date. Bars of two minutes are dated in their middle, as the files have
                // always had it.
    std::string_view ending;            // of its files
    int Configuration::*days = nullptr; // that a new file of minutes reaches back; else one
    int shownDays = 1;                  // of them in a bar chart

    /// The date of the bar of minutes that runs in that minute of the files' day: the first one's before the open, the
    /// last one's from the close on.
    std::int64_t dateAt(std::int64_t minute, const Configuration& config) const;
};

// clang-format off
inline constexpr BarFrame barFrames[] = {
    {1,                1,  "1"},
    {2,                1,  "2",  &Configuration::NumberOfDays2,  1},
    {5,                5,  "5",  &Configuration::NumberOfDays5,  3},
    {15,               15, "15", &Configuration::NumberOfDays15, 8},
    {interval::daily,  0,  "doxa"},
    {interval::weekly, 0,  "woxa"},
};
// clang-format on

/// Those with charts and tables: all but the single minutes.
inline constexpr std::span chartFrames = std::span(barFrames).subspan<1>();
bool isCharted(int interval);

/// An unknown interval is an error.
const BarFrame& barFrame(int interval);
