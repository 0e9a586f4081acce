#pragma once
// The intervals of price files: their files, how their bars divide the market's day, the minute by which a file, a
// chart and a drawn line know each bar, and what the price database calls them. Code that lists intervals takes them
// from this table.

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "platform/text/Error.h"
#include "shared/settings/Configuration.h"
#include "shared/stock/Interval.h"

struct BarFrame {
    int interval; // a number of minutes, interval::daily or interval::weekly
    /// Minutes from a bar's beginning to its date. Bars of two minutes are dated in their middle, as the files have
    /// always had it.
    int toDate;
    std::string_view ending;            // of its files; also the key of their newest date in the database's ini file
    std::string_view label;             // "5 MIN"
    int number = 0;                     // its number in the scanner's commands
    int settingsRow = 0;                // its row in the database's settings dialog, and the end of that row's keys
    int Configuration::*days = nullptr; // how many days a new file of minutes reaches back; null for one day
    int shownDays = 1;                  // days that a bar chart of minutes shows

    /// The date of the bar to which `minute` belongs, on any day. The day's last bar takes the official close as well;
    /// an evening session, which begins later, has bars of its own.
    std::int64_t dateOf(std::int64_t minute, const Configuration& config) const;
    /// The date of the bar that runs at `minute` of the files' day. Before the open that is the day's first bar, and
    /// from the close on the last one.
    std::int64_t dateAt(std::int64_t minute, const Configuration& config) const;
    std::string caption() const; // in menus: "05 MIN", "DAILY"
};

// clang-format off
inline constexpr BarFrame barFrames[] = {
    {1,                1,  "1",    "1 MIN"},
    {2,                1,  "2",    "2 MIN",  5, 4, &Configuration::NumberOfDays2,  1},
    {5,                5,  "5",    "5 MIN",  4, 3, &Configuration::NumberOfDays5,  3},
    {15,               15, "15",   "15 MIN", 3, 2, &Configuration::NumberOfDays15, 8},
    {interval::daily,  0,  "doxa", "Daily",  1, 1},
    {interval::weekly, 0,  "woxa", "Weekly", 2, 0},
};
// clang-format on

/// The intervals that have charts and tables: all but the single minutes.
inline constexpr std::span chartFrames = std::span(barFrames).subspan<1>();
bool isCharted(int interval);

/// An unknown interval is an error.
constexpr const BarFrame& barFrame(int interval)
{
    for (const BarFrame& frame : barFrames)
        if (frame.interval == interval)
            return frame;
    throw Error(errors::invalidArgument, "There are no price files of interval " + std::to_string(interval));
}

/// The intervals of `chartFrames` in the order of their numbers, in which the scanner updates and builds them.
inline constexpr auto databaseFrames = [] {
    std::array<BarFrame, chartFrames.size()> frames{};
    std::ranges::copy(chartFrames, frames.begin());
    std::ranges::sort(frames, {}, &BarFrame::number);
    return frames;
}();

/// Whether `number` counts the intervals of `databaseFrames` from `first` on, each once.
consteval bool areNumbered(int BarFrame::*number, int first)
{
    auto frames = databaseFrames;
    std::ranges::sort(frames, {}, number);
    return std::ranges::all_of(frames, [&](const BarFrame& frame) { return frame.*number == first++; });
}
static_assert(areNumbered(&BarFrame::number, 1) && areNumbered(&BarFrame::settingsRow, 0));
