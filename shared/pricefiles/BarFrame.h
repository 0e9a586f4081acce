#pragma once
// The intervals of price files: how their bars divide the market's day, and the minute by which a file, a chart and a
// drawn line know each bar.

#include <cstdint>

#include "shared/stock/Interval.h"

class Configuration;

struct BarFrame {
    int interval; // of minutes: their number
    int toDate; // from a bar's beginning to its date. Bars of two minutes are dated in their middle, as the files have
                // always had it.

    /// The date of the bar of minutes that runs in that minute of the files' day: the first one's before the open, the
    /// last one's from the close on.
    std::int64_t dateAt(std::int64_t minute, const Configuration& config) const;
};

inline constexpr BarFrame barFrames[] = {{1, 1}, {2, 1}, {5, 5}, {15, 15}, {interval::daily, 0}, {interval::weekly, 0}};

/// An unknown interval is an error.
const BarFrame& barFrame(int interval);
