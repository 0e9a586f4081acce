#pragma once
// The five intervals of the price database, with each of the ways in which files, commands and windows name them.

#include <string_view>

#include "shared/pricefiles/BarFrame.h"

namespace scanner {

struct TimeFrame {
    int interval;               // as dfile, TechParams and the chart programs count it
    int number;                 // in the command BUILDOXA2
    int row;                    // of the settings dialog, and at the end of its keys
    std::string_view name;      // in that dialog
    std::string_view label;     // in progress texts
    std::string_view updated{}; // what an update of minutes says at its end

    /// Of its newest date in the database's ini file, and the ending of its price files.
    std::string_view key() const { return barFrame(interval).ending; }
    constexpr bool isIntraday() const { return interval < interval::daily; }
};

/// In the order in which they are updated and built.
// clang-format off
inline constexpr TimeFrame timeFrames[] = {
    {interval::daily,  1, 1, "DAILY",  "Daily"},
    {interval::weekly, 2, 0, "WEEKLY", "Weekly"},
    {15,               3, 2, "15MIN",  "15 MIN", "15 MIN updated successfully...."},
    {5,                4, 3, "5MIN",   "5 MIN",  "5 Minutes updated successfully...."},
    {2,                5, 4, "2MIN",   "2 MIN",  "2 MIN updated successfully...."},
};
// clang-format on

/// By any of its numbers: `findFrame(&TimeFrame::row, 0)`. Null when there is none.
constexpr const TimeFrame* findFrame(int TimeFrame::*numbering, int value)
{
    for (const TimeFrame& frame : timeFrames)
        if (frame.*numbering == value)
            return &frame;
    return nullptr;
}

}
