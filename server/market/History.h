#pragma once
// The days of a company, and the minutes of a day. Prices are counted in ticks of 5 paise, so that every bar is exact.

#include <array>
#include <cstdint>
#include <vector>

#include "server/market/Universe.h"

namespace server {

inline constexpr double ticksPerRupee = 20;

struct Day {
    std::int32_t open = 0; // 0: no trade that day
    std::int32_t high = 0;
    std::int32_t low = 0;
    std::int32_t close = 0;
    std::int64_t volume = 0;
};

/// What moves all companies together on one day, as parts of their price.
struct Tide {
    double market = 0;
    std::array<double, sectors> sector{};
};

/// The trading days that the market knows, from 2019 to a year after its first day.
std::vector<std::int64_t> tradingDays(std::int64_t firstDay);
std::vector<Tide> tides(const std::vector<std::int64_t>& days);

/// One entry a trading day, from the first of them on.
std::vector<Day> history(const Company& company, const std::vector<std::int64_t>& days, const std::vector<Tide>& tides);

/// The way that led to a day's bar: its highest minute is the day's high, its volumes add up to the day's.
std::vector<Bar> minuteBars(const Company& company, std::int64_t date, const Day& day, bool marketRises);

}
