#pragma once
// Who is on the sample market, and how each of them behaves.

#include <cstdint>
#include <vector>

#include "server/market/Market.h"

namespace server {

enum class Sector : std::uint8_t {
    bank,
    finance,
    technology,
    medicine,
    building,
    steel,
    power,
    motor,
    chemicals,
    textile,
    food,
    paper,
    none, // an index of the whole market
};
inline constexpr int sectors = static_cast<int>(Sector::none);

struct Company {
    Stock stock;
    Sector sector = Sector::none;
    double price = 0;      // around which it swings over the years; 0: it has never traded
    double volatility = 0; // of a day, beside what the market and the sector do
    double market = 1;     // how strongly it follows them
    double volume = 0;     // shares on an ordinary day
    bool thin = false;     // many minutes pass without a trade
    std::int64_t listed = 0;
};

/// The special names first, beginning with the main index, then the others by the alphabet.
std::vector<Company> universe(std::int64_t firstDay);

}
