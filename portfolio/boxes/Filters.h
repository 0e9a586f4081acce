#pragma once
// What narrows the two lists of the portfolio window.

#include <optional>

#include "portfolio/store/Condition.h"

struct ConfigurationFields;

namespace portfolio {

enum class Period {
    lastDays,
    today,
    yesterday,
    thisWeek,
    lastWeek,
    thisMonth,
    lastMonth,
    last3Months,
    last6Months,
    thisYear,
    lastYear,
};

/// Days, weeks and months count from the trading day, the longer spans from the computer's date.
Condition inPeriod(Period period, const ConfigurationFields& market, std::int64_t today, std::int64_t filterDays);

/// A condition as the user typed it, in the database's words; "$date" is today's day number. An error when a bracket, a
/// quote, a ";" or a comment in it could change the rest of the query.
std::string typedCondition(std::string_view typed, std::int64_t today);

struct Filters {
    enum class Only { all, stocks, funds };

    Only only = Only::all;
    Condition period;
    std::optional<std::string> account;
    std::string price; // as typed
    /// Narrows the trade list alone, so it is no part of `condition`.
    std::string stock;

    Condition condition(std::int64_t today) const;
};

}
