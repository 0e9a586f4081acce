#include "server/market/World.h"

#include <algorithm>
#include <cmath>

#include "platform/text/Numbers.h"
#include "server/market/Random.h"

namespace server {

namespace {

constexpr WorldIndex indices[] = {
    {"^N225", "Japan", "TOKYO", 38000, true},
    {"^HSI", "Hong Kong", "HONGKONG", 23500},
    {"^SSEC", "China", "SHANGHAI", 3400},
    {"^KS11", "South Korea", "SEOUL", 2850},
    {"^STI", "Singapore", "SINGAPORE", 3900},
    {"^AORD", "Australia", "SYDNEY", 8700},
    {"^FTSE", "Britain", "LONDON", 8800, true},
    {"^GDAXI", "Germany", "FRANKFURT", 23900},
    {"^FCHI", "France", "PARIS", 7750},
    {"^DJI", "US Industrials", "NEWYORK", 42800, true},
    {"^GSPC", "US 500", "NEWYORK", 6000},
    {"^IXIC", "US Technology", "NEWYORK", 19600},
    {"USDINR", "US Dollar", "CURRENCY", 85, true},
    {"EURINR", "Euro", "CURRENCY", 98},
};

constexpr int minutesOfADay = 1440;

std::int64_t weekdayUpTo(std::int64_t day)
{
    const int weekday = text::weekday(text::fromDays(day));
    return day - (weekday == 1 ? 2 : weekday == 7 ? 1 : 0);
}

double closeOf(const WorldIndex& index, std::int64_t day)
{
    Chance chance(seed(index.symbol), static_cast<std::uint64_t>(day));
    return text::round2(index.level * (1 + 0.04 * std::sin(static_cast<double>(day) / 30) + 0.004 * chance.normal()));
}

}

std::span<const WorldIndex> worldIndices()
{
    return indices;
}

Quote worldQuote(const WorldIndex& index, Moment when)
{
    const std::int64_t day = weekdayUpTo(text::days(when));
    const std::int64_t minutes = std::min<std::int64_t>(text::minutes(when) - day * minutesOfADay, minutesOfADay);
    Quote quote;
    quote.lastClose = closeOf(index, weekdayUpTo(day - 1));
    const double close = closeOf(index, day);

    // From the last close to the day's own, straying most at noon.
    Chance chance(seed(index.name), static_cast<std::uint64_t>(day));
    double astray = 0;
    for (std::int64_t minute = 0; minute <= minutes; ++minute) {
        const double part = static_cast<double>(minute) / minutesOfADay;
        astray += 0.0002 * chance.normal();
        quote.price = text::round2((quote.lastClose + (close - quote.lastClose) * part) * (1 + astray * (1 - part)));
        if (minute == 0)
            quote.open = quote.high = quote.low = quote.price;
        quote.high = std::max(quote.high, quote.price);
        quote.low = std::min(quote.low, quote.price);
    }
    return quote;
}

}
