#include "server/market/Market.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <unordered_map>

#include "server/market/Calendar.h"
#include "server/market/History.h"
#include "server/market/Universe.h"

namespace server {

Bar joined(const Bar& first, const Bar& next)
{
    if (first.open == 0 || next.open == 0)
        return first.open == 0 ? next : first;
    return {first.date,
            first.open,
            std::max(first.high, next.high),
            std::min(first.low, next.low),
            next.close,
            first.volume + next.volume};
}

struct Market::Series {
    Company company;
    std::vector<Day> days; // one a trading day

    // The minutes of the day that was asked for last: the live feed asks for the same day all the time.
    std::int64_t minutesDay = 0;
    std::shared_ptr<const std::vector<Bar>> minutes;
};

struct Market::Parts {
    std::vector<std::int64_t> days;
    std::vector<Series> series;
    std::unordered_map<std::string_view, std::size_t> places;
    std::mutex minutes;
};

namespace {

Bar bar(std::int64_t date, const Day& day)
{
    return {date,
            day.open / ticksPerRupee,
            day.high / ticksPerRupee,
            day.low / ticksPerRupee,
            day.close / ticksPerRupee,
            day.volume};
}

/// A minute of which `part` has passed: from the open over one end of the bar and the other to the close.
Bar within(const Bar& minute, double part)
{
    const bool rising = minute.close >= minute.open;
    const double ways[] = {minute.open, rising ? minute.low : minute.high, rising ? minute.high : minute.low,
                           minute.close};
    const int passed = std::min(2, static_cast<int>(part * 3));
    const double price = ways[passed] + (ways[passed + 1] - ways[passed]) * (part * 3 - passed);

    Bar bar = minute;
    bar.close = std::round(price * ticksPerRupee) / ticksPerRupee;
    bar.high = std::max(bar.close, *std::max_element(ways, ways + passed + 1));
    bar.low = std::min(bar.close, *std::min_element(ways, ways + passed + 1));
    bar.volume = static_cast<std::int64_t>(std::ceil(static_cast<double>(minute.volume) * part));
    return bar;
}

/// Minutes of trading until then, with the part of the one under way.
double minutesTraded(Moment when)
{
    const Moment midnight = text::fromDays(text::days(when));
    const double minutes = std::chrono::duration<double, std::ratio<60>>(when - midnight).count() - marketOpen;
    return std::min<double>(minutes, minutesOfTrading);
}

}

Market::Market(std::int64_t firstDay, int stocks) : m(std::make_unique<Parts>())
{
    std::vector<Company> companies = universe(firstDay);
    if (stocks > 0 && static_cast<std::size_t>(stocks) < companies.size())
        companies.resize(static_cast<std::size_t>(stocks));

    m->days = tradingDays(firstDay);
    const std::vector<Tide> tide = tides(m->days);
    for (const Company& company : companies) {
        m_stocks.push_back(company.stock);
        m->series.push_back({company, history(company, m->days, tide), 0, {}});
        if (company.stock.name == names::quietToday) {
            const auto today = std::lower_bound(m->days.begin(), m->days.end(), firstDay) - m->days.begin();
            m->series.back().days[static_cast<std::size_t>(today)] = {};
        }
    }
    for (std::size_t i = 0; i < m_stocks.size(); ++i)
        m->places[m_stocks[i].name] = i;
}

Market::~Market() = default;

const Stock* Market::find(std::string_view name) const
{
    const auto place = m->places.find(name);
    return place == m->places.end() ? nullptr : &m_stocks[place->second];
}

std::int64_t Market::numberOfDay(std::int64_t day) const
{
    return std::lower_bound(m->days.begin(), m->days.end(), day) - m->days.begin();
}

Market::Series& Market::series(const Stock& stock) const
{
    return m->series[m->places.at(stock.name)];
}

std::vector<Bar> Market::days(const Stock& stock, std::int64_t last, int count) const
{
    const std::vector<Day>& all = series(stock).days;
    auto i = static_cast<std::size_t>(std::upper_bound(m->days.begin(), m->days.end(), last) - m->days.begin());
    std::vector<Bar> bars;
    while (i-- > 0 && static_cast<int>(bars.size()) < count)
        if (all[i].open > 0)
            bars.push_back(bar(m->days[i], all[i]));
    return bars;
}

std::vector<Bar> Market::weeks(const Stock& stock, std::int64_t last, int count) const
{
    std::vector<Bar> bars;
    for (const Bar& day : days(stock, last * 7 + 2, count * 5 + 5)) { // up to the Saturday of that week
        const std::int64_t number = week(day.date);
        const bool same = !bars.empty() && bars.back().date == number;
        if (!same && static_cast<int>(bars.size()) == count)
            break;
        if (same)
            bars.back() = joined(day, bars.back());
        else
            bars.push_back(day);
        bars.back().date = number;
    }
    return bars;
}

std::vector<Bar> Market::minutes(const Stock& stock, std::int64_t day) const
{
    const Series& one = series(stock);
    const auto place = std::lower_bound(m->days.begin(), m->days.end(), day);
    if (place == m->days.end() || *place != day)
        return {};
    const auto number = static_cast<std::size_t>(place - m->days.begin());
    const Day& index = m->series.front().days[number];
    return minuteBars(one.company, day, one.days[number], index.close >= index.open);
}

std::shared_ptr<const std::vector<Bar>> Market::keptMinutes(const Stock& stock, std::int64_t day) const
{
    Series& one = series(stock);
    const std::lock_guard lock(m->minutes);
    if (one.minutesDay != day) {
        one.minutes = std::make_shared<const std::vector<Bar>>(minutes(stock, day));
        one.minutesDay = day;
    }
    return one.minutes;
}

std::vector<Bar> Market::minutesUntil(const Stock& stock, Moment when) const
{
    const double traded = minutesTraded(when);
    std::vector<Bar> bars = minutes(stock, text::days(when));
    if (bars.empty() || traded < 0)
        return {};
    const auto whole = static_cast<std::size_t>(traded);
    if (whole < bars.size()) {
        bars[whole] = within(bars[whole], traded - static_cast<double>(whole));
        bars.resize(whole + 1);
    }
    return bars;
}

Quote Market::quote(const Stock& stock, Moment when) const
{
    const std::int64_t day = text::days(when);
    Quote quote;
    if (const std::vector<Bar> before = days(stock, day - 1, 1); !before.empty())
        quote.lastClose = before.front().close;

    const double traded = minutesTraded(when);
    const auto minutes = keptMinutes(stock, day);
    if (minutes->empty() || traded < 0)
        return quote;

    const auto add = [&quote](const Bar& bar) {
        quote.high = std::max(quote.high, bar.high);
        quote.low = std::min(quote.low, bar.low);
        quote.price = bar.close;
        quote.volume += bar.volume;
    };
    const auto whole = static_cast<std::size_t>(traded);
    quote.open = quote.high = quote.low = minutes->front().open;
    for (std::size_t i = 0; i < whole; ++i)
        add((*minutes)[i]);
    if (whole < minutes->size())
        add(within((*minutes)[whole], traded - static_cast<double>(whole)));
    return quote;
}

}
