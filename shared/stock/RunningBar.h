#pragma once
// The running day and week of a stock as a bar, from its live record: what charts, tables, scans and feeds put behind
// the finished ones.

#include <optional>

#include "shared/stock/Script.h"

class Scripts;

struct RunningBar {
    double open = 0;
    double high = 0;
    double low = 0;
    double close = 0;
    double volume = 0; // in lakhs of shares

    bool operator==(const RunningBar&) const = default;
};

/// Whether the record's figures come from trades of the day. Before the first one a service passes the last close off
/// as the day's open, high and low.
bool hasTraded(const Script& stock);
bool haveTraded(const Scripts& stocks); // any of them

/// Nothing before the day's first trade.
std::optional<RunningBar> barOfDay(const Script& stock);
/// Nothing before the week's first trade.
std::optional<RunningBar> barOfWeek(const Script& stock);
