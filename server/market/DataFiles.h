#pragma once
// The files that the maker's server prepares from the market's bars.

#include <cstdint>
#include <string>

#include "server/market/Market.h"

namespace server {

/// The daily and weekly files of a trading day: as it begins, with nothing traded yet, or as it ended.
enum class Edition { morning, evening };
std::string dailyFile(const Market& market, std::int64_t day, Edition edition);
std::string weeklyFile(const Market& market, std::int64_t day, Edition edition);

/// The highs and lows of completed years and months, newest first.
std::string yearFile(const Market& market, std::int64_t day);
std::string monthFile(const Market& market, std::int64_t day);

/// The futures, index and bank lists, each on a line of its own after the first.
std::string listsFile(const Market& market);

/// The futures contracts at the end of a trading day, those of the nearest two expiries.
std::string contractsFile(const Market& market, std::int64_t day);

/// Rows of a price file, volumes in 100,000 shares.
std::string priceRows(const std::vector<Bar>& bars);

}
