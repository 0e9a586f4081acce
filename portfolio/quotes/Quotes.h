#pragma once
// The replies of the quote service and of the funds' association.

#include <optional>
#include <string_view>

#include "portfolio/store/box.h"

namespace portfolio {

/// Each with two decimals; 0 where the reply doesn't tell.
struct Quote {
    double price = 0;
    double changePerc = 0;
    double change = 0;
    double i50Perc = 0;
    double i200Perc = 0;
    double i52Perc = 0;
    bool operator==(const Quote&) const = default;
};

/// By the suite's names: "ACC" for ACC.NS and ACC.BO, "^NIFTY" for ^NSEI.
using Quotes = ByName<Quote>;

/// Empty for anything but a good reply. A record without a price is none; of two for one name the first counts.
Quotes readQuotes(std::string_view reply);

/// The net asset values by scheme code. Funds without a value are left out.
ByName<double> readFundValues(std::string_view list);

}
