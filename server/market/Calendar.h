#pragma once
// The exchange's calendar: which days trade, and to which week a day belongs.

#include <cstdint>
#include <string>

namespace server {

// Minutes of the day, and seconds by which the market's clock is ahead of UTC.
inline constexpr int marketOpen = 555;
inline constexpr int marketClose = 930;
inline constexpr int minutesOfTrading = marketClose - marketOpen;
inline constexpr int indiaSeconds = 19800;

/// What is celebrated when the exchange is closed on a working day; empty on every other day.
std::string holiday(std::int64_t day);
std::int64_t nextHoliday(std::int64_t day); // on or after

bool trades(std::int64_t day);
std::int64_t tradingDayFrom(std::int64_t day); // on or after
std::int64_t tradingDayUpTo(std::int64_t day); // on or before

/// When the contracts of a month (counted from 1970) end: its last Thursday, or the trading day before it.
std::int64_t expiry(std::int64_t month);

/// Weeks begin on Sunday; 1 January 1970 was a Thursday.
inline std::int64_t week(std::int64_t day)
{
    return (day + 4) / 7;
}

}
