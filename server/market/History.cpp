#include "server/market/History.h"

#include <algorithm>
#include <cmath>

#include "server/market/Calendar.h"
#include "server/market/Random.h"

namespace server {

namespace {

/// A price that wanders: calm and wild weeks, trends that last a few weeks, and a slow pull back to where it belongs.
class Wanderer
{
public:
    Wanderer(std::uint64_t key, double volatility) : m_chance(key), m_volatility(volatility)
    {
        m_distance = m_chance.normal() * 0.15;
    }

    /// The day's move of its own, as a part of the price. `others` is what the tide adds to it.
    double step(double others)
    {
        m_mood = 0.94 * m_mood + 0.24 * m_chance.normal();
        if (m_chance.once(0.06))
            m_trend = m_chance.normal() * 0.22 * m_volatility;
        const double move = m_volatility * wildness() * m_chance.normal() + m_trend - 0.004 * m_distance;
        m_distance += move + others;
        return move;
    }
    void jump(double move) { m_distance += move; }
    double wildness() const { return std::exp(0.5 * m_mood); }
    double distance() const { return m_distance; }
    Chance& chance() { return m_chance; }

private:
    Chance m_chance;
    double m_volatility;
    double m_mood = 0;
    double m_trend = 0;
    double m_distance;
};

std::int32_t ticks(double rupees)
{
    return std::max(1, static_cast<std::int32_t>(std::lround(rupees * ticksPerRupee)));
}

}

std::vector<std::int64_t> tradingDays(std::int64_t firstDay)
{
    std::vector<std::int64_t> days;
    for (std::int64_t day = text::days(text::moment(2019, 1, 1)); day < firstDay + 366; ++day)
        if (trades(day))
            days.push_back(day);
    return days;
}

std::vector<Tide> tides(const std::vector<std::int64_t>& days)
{
    std::vector<Tide> all(days.size());
    // Any word would do; with this one the day that tests use has rising and falling stocks, and calls of both kinds.
    Wanderer market(seed("moon"), 0.0062);
    for (Tide& tide : all)
        tide.market = market.step(0);
    for (int sector = 0; sector < sectors; ++sector) {
        Wanderer wanderer(seed("sector") + static_cast<std::uint64_t>(sector), 0.0046);
        for (Tide& tide : all)
            tide.sector[static_cast<std::size_t>(sector)] = wanderer.step(0);
    }
    return all;
}

std::vector<Day> history(const Company& company, const std::vector<std::int64_t>& days, const std::vector<Tide>& tides)
{
    std::vector<Day> all(days.size());
    if (company.price <= 0)
        return all;

    // The indices of the whole market go the same way.
    const bool whole = company.stock.index && company.sector == Sector::none;
    Wanderer wanderer(seed(whole ? names::nifty : company.stock.name), company.volatility);
    double last = company.price * std::exp(wanderer.distance());
    for (std::size_t i = 0; i < days.size(); ++i) {
        const double sector =
            company.sector == Sector::none ? 0 : tides[i].sector[static_cast<std::size_t>(company.sector)];
        const double tide = company.market * (tides[i].market + sector);
        double move = tide + wanderer.step(tide);
        Chance& chance = wanderer.chance();
        if (!company.stock.index && chance.once(0.012)) { // results, orders, news
            const double news = (chance.once(0.5) ? 1 : -1) * chance.uniform(0.03, 0.08);
            wanderer.jump(news);
            move += news;
        }

        const double spread =
            (company.stock.index ? 0.006 : company.volatility) * wanderer.wildness() + std::abs(move) / 4;
        const double open = last * (1 + tide * 0.35 + spread * 0.25 * chance.normal());
        const double close = last * (1 + move);
        const double high = std::max(open, close) * (1 + spread * 0.5 * std::abs(chance.normal()));
        const double low = std::min(open, close) * (1 - spread * 0.5 * std::abs(chance.normal()));
        Day day{ticks(open), ticks(high), ticks(low), ticks(close), 0};
        if (!company.stock.index) {
            const double busy = std::exp(0.35 * chance.normal()) * (0.8 + 12 * std::abs(move));
            day.volume = std::max(100l, std::lround(company.volume * busy / 100)) * 100;
        }
        last = day.close / ticksPerRupee;
        if (days[i] >= company.listed) // The prices don't depend on the day of the listing.
            all[i] = day;
    }
    return all;
}

namespace {

constexpr int last = minutesOfTrading;

/// The prices at the end of each minute; the first entry is the open.
using Path = std::array<double, last + 1>;

/// Bends the way from one minute to another so that it begins and ends where it must, and stays between low and high.
void bend(Path& path, const Path& noise, int from, double start, int to, double end, const Day& day)
{
    const double length = std::max(1, to - from);
    for (int i = from; i <= to; ++i) {
        const double part = (i - from) / length;
        const double straight = start + (end - start) * part;
        double price = straight + noise[i] - noise[from] - (noise[to] - noise[from]) * part;
        if (price > day.high)
            price = 2 * day.high - price;
        if (price < day.low)
            price = 2 * day.low - price;
        path[i] = std::clamp(price, static_cast<double>(day.low), static_cast<double>(day.high));
    }
}

/// Where the day turns: every company's high and low lie near the market's own, more or less.
struct Turns {
    int high;
    int low;
};

Turns turns(const Company& company, std::int64_t date, const Day& day, bool marketRises, Chance& chance)
{
    Chance common(seed("turns"), static_cast<std::uint64_t>(date));
    int early = static_cast<int>(common.uniform(3, 190));
    int late = static_cast<int>(common.uniform(195, last - 2));
    if (!company.stock.index) {
        early = std::clamp(early + static_cast<int>(40 * chance.normal()), 2, 192);
        late = std::clamp(late + static_cast<int>(40 * chance.normal()), 194, last - 2);
    }
    // A company that ends the day near where it began follows the market on its way.
    const int gain = day.close - day.open;
    const bool own = std::abs(gain) > 0.4 * (day.high - day.low);
    const bool rising = own ? gain > 0 : marketRises;
    return rising ? Turns{late, early} : Turns{early, late};
}

}

std::vector<Bar> minuteBars(const Company& company, std::int64_t date, const Day& day, bool marketRises)
{
    if (day.open == 0)
        return {};

    Chance own(seed(company.stock.name), static_cast<std::uint64_t>(date));
    Chance common(seed("minutes"), static_cast<std::uint64_t>(date));
    const double range = std::max(1, day.high - day.low);
    Path noise{};
    for (int i = 1; i <= last; ++i) {
        const double together = common.normal();
        const double alone = own.normal();
        noise[i] = noise[i - 1] + range * 0.024 * (company.stock.index ? together : 0.55 * together + 0.83 * alone);
    }

    const Turns turn = turns(company, date, day, marketRises, own);
    const int first = std::min(turn.high, turn.low), second = std::max(turn.high, turn.low);
    const double firstPrice = turn.high < turn.low ? day.high : day.low;
    const double secondPrice = turn.high < turn.low ? day.low : day.high;
    Path path{};
    bend(path, noise, 0, day.open, first, firstPrice, day);
    bend(path, noise, first, firstPrice, second, secondPrice, day);
    bend(path, noise, second, secondPrice, last, day.close, day);

    // Trading is busiest after the open and before the close.
    std::array<double, last + 1> traded{};
    for (int i = 1; i <= last; ++i) {
        const double middle = (i - 210) / 165.0;
        const bool quiet = company.thin && own.once(0.55) && i != 1 && i != first && i != second && i != last;
        traded[i] = traded[i - 1] + (quiet ? 0 : (0.5 + middle * middle) * own.uniform(0.4, 1.6));
    }

    std::vector<Bar> bars(last);
    std::int32_t before = day.open;
    std::int64_t volumeBefore = 0;
    for (int i = 1; i <= last; ++i) {
        Bar& bar = bars[static_cast<std::size_t>(i - 1)];
        const auto volume = static_cast<std::int64_t>(static_cast<double>(day.volume) * traded[i] / traded[last] + 0.5);
        bar.volume = volume - volumeBefore;
        volumeBefore = volume;
        const bool moves = company.stock.index || bar.volume > 0;
        const auto close = moves ? static_cast<std::int32_t>(std::lround(path[i])) : before;
        std::int32_t high = std::max(before, close), low = std::min(before, close);
        if (moves) {
            const double reach = range * 0.018;
            high = std::min(day.high, high + static_cast<std::int32_t>(reach * own.uniform()));
            low = std::max(day.low, low - static_cast<std::int32_t>(reach * own.uniform()));
        }
        bar.date = date * 1440 + marketOpen + i;
        bar.open = before / ticksPerRupee;
        bar.high = high / ticksPerRupee;
        bar.low = low / ticksPerRupee;
        bar.close = close / ticksPerRupee;
        before = close;
    }
    return bars;
}

}
