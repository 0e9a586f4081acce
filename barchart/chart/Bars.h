#pragma once
// A chart's bars, and what depends on their interval alone: keys, titles, the readout, the marks of the time axis.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/text/Dates.h"
#include "shared/stock/Interval.h"

namespace barchart {

struct Bar {
    Moment time;
    double open = 0;
    double high = 0;
    double low = 0;
    double close = 0;
    double volume = 0; // shares

    bool rises() const { return open <= close; }
    bool operator==(const Bar&) const = default;
};

/// The minute, day or week number by which a bar is known, also in the lines file. Every day of a week gives the same.
std::int64_t barKey(Moment time, int interval);

/// "ACC - 5MIN WENDLE - LIVE - Brackmoor". Other programs find a chart's window by it.
std::string windowCaption(std::string_view name, int interval, bool live);

/// "05-03-2024, 10:35 - O:2543.10 - H:2550.00 - L:2540.25 - C:2548.90 - V:12345"
std::string readout(const Bar& bar, int interval);

struct TimeMark {
    std::string text;
    bool isHour = false; // else a day, a month or a year begins
};
/// The mark of the time axis at a bar; `previous` is null for the first one.
std::optional<TimeMark> timeMark(const Bar& bar, const Bar* previous, int interval);

}
