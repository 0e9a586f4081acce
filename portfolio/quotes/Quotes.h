#pragma once
// The replies of the quote service and of the funds' association.

#include <optional>
#include <string_view>

#include "platform/text/Dates.h"
#include "portfolio/store/box.h"

namespace portfolio {

/// Figures with two decimals; 0, or none, where the reply doesn't tell.
struct Quote {
    double price = 0;
    double changePerc = 0;
    double change = 0;
    std::optional<double> i50Perc; // a young stock has no averages
    std::optional<double> i200Perc;
    std::optional<double> i52Perc;
    std::int64_t day = 0; // that the price is of
    bool operator==(const Quote&) const = default;
};

/// Of prices of that time; 0 when nobody knows it.
inline std::int64_t dayOf(const std::optional<Moment>& time)
{
    return time ? text::days(*time) : 0;
}

/// By the suite's names: "ACC" for ACC.NS and ACC.BO, "^NIFTY" for ^NSEI.
using Quotes = ByName<Quote>;

/// The suite's name for a symbol of the service.
std::string nameOf(std::string symbol);

/// Empty for anything but a good reply. A record without a price is none; of two for one name the first counts.
Quotes readQuotes(std::string_view reply);

struct FundValue {
    double value = 0;
    std::int64_t day = 0; // 0 when the list doesn't tell
    bool operator==(const FundValue&) const = default;
};

/// The net asset values by scheme code. Funds without a value are left out.
ByName<FundValue> readFundValues(std::string_view list);

}
