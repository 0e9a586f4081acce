#pragma once
// The replies of the quote service and of the funds' association.

#include <optional>
#include <string_view>

#include "platform/text/Dates.h"
#include "portfolio/store/box.h"

namespace portfolio {

/// The day of a time; 0 when the time is unknown.
inline std::int64_t dayOf(const std::optional<Moment>& time)
{
    return time ? text::days(*time) : 0;
}

/// What the service calls a name: "ACC.NS" for ACC, "^NSEI" for ^NIFTY.
std::string symbolOf(std::string_view name);
/// The suite's name for a symbol of the service: "ACC" for ACC.NS and ACC.BO, "^NIFTY" for ^NSEI.
std::string nameOf(std::string symbol);

/// The quotes by the suite's names, with two decimals. Empty for anything but a good reply. Records without a price are
/// left out; of two for one name the first counts.
Quotes readQuotes(std::string_view reply);

/// The net asset values by scheme code. Funds without a value are left out.
Quotes readFundValues(std::string_view list);

}
