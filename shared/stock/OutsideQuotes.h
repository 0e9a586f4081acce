#pragma once
// Quotes of outside services, apart from any stock record: how their replies are read, and the entry of the join file
// by which the programs share each quote for six seconds.

#include <optional>
#include <string>
#include <string_view>

#include "platform/text/Dates.h"

namespace quotes {

/// The service that answers for a source number; 0 in the settings means the first.
enum Source { yahooSummary = 1, indexOrRediff = 2, yahooChart = 3, google = 4, index = 11 };

// --- Replies

inline constexpr const char* dayQuery = "range=1d&interval=1d";

/// What a service tells of a stock's day. What it doesn't tell is 0.
struct Day {
    std::string symbol; // with a plain "&"
    double open = 0, high = 0, low = 0, price = 0, close = 0;
    double shares = 0;
    double yearHigh = 0, yearLow = 0;
    bool isExact = false; // Its open, high and low replace the record's, even a wider range.
};
/// The chart service's answer to `dayQuery`.
Day readDay(std::string_view reply);

// --- The shared entry: a section named after the stock.

/// Nothing unless the entry is fresh, was written after `known`, and has a price.
std::optional<Day> readShared(const std::string& joinFile, std::string_view name, Moment now, Moment known = {});
/// Where the file can't be written, the others fetch their own quote.
void writeShared(const std::string& joinFile, std::string_view name, Moment now, const Day& quote);

}
