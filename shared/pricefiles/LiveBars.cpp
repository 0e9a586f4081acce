#include "shared/pricefiles/LiveBars.h"

#include <algorithm>
#include <utility>

#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/RunningBar.h"

LiveBars::LiveBars(const Suite& suite, int interval, std::vector<dRow> known)
    : m_suite(&suite), m_interval(interval), m_rows(std::move(known)),
      m_firstDay(m_rows.empty() ? 0 : m_rows.front().day()), m_day(suite.marketTime.day()),
      m_filesDay(suite.config.Files123Date), m_turn(turnOfNow())
{
}

std::size_t LiveBars::take(std::span<const dRow> fetched, bool areLate)
{
    fetched = {std::ranges::lower_bound(fetched, m_firstDay, {}, &dRow::day), fetched.end()};
    if (fetched.empty())
        return m_rows.size();
    const auto older = std::ranges::lower_bound(m_rows, fetched.front().day(), {}, &dRow::day);
    const auto later = std::ranges::upper_bound(m_rows, periodOf(fetched.back()), {},
                                                [this](const dRow& row) { return periodOf(row); });
    std::vector<dRow> rows(m_rows.begin(), older);
    rows.insert(rows.end(), fetched.begin(), fetched.end());
    if (areLate && later != m_rows.begin() && periodOf(later[-1]) == periodOf(rows.back())) {
        rows.back().ihigh = std::max(rows.back().ihigh, later[-1].ihigh);
        rows.back().ilow = std::min(rows.back().ilow, later[-1].ilow);
        rows.back().iclose = later[-1].iclose;
    }
    rows.insert(rows.end(), later, m_rows.end());
    const auto changed = std::ranges::mismatch(rows, m_rows).in1 - rows.begin();
    m_rows = std::move(rows);
    return std::size_t(changed);
}

/// The row's date in one unit for all rows: the running week is dated with a day number, finished weeks with week
/// numbers.
std::int64_t LiveBars::periodOf(const dRow& row) const
{
    return m_interval == interval::weekly ? Configuration::GetWeeks(Configuration::GetDate(row.idate)) : row.idate;
}

std::size_t LiveBars::put(const dRow& bar)
{
    if (!m_rows.empty() && (periodOf(bar) < periodOf(m_rows.back()) || bar == m_rows.back()))
        return m_rows.size();
    if (m_rows.empty() || periodOf(bar) > periodOf(m_rows.back()))
        m_rows.emplace_back();
    m_rows.back() = bar;
    return m_rows.size() - 1;
}

std::size_t LiveBars::takeLater(const LiveBars& before)
{
    const std::size_t first = m_rows.size();
    for (const dRow& bar : before.m_rows)
        if (before.m_filesDay == m_filesDay && periodOf(bar) > periodOf(m_rows.back()))
            put(bar);
    return first;
}

std::size_t LiveBars::putRunning(const std::optional<RunningBar>& bar, std::int64_t date)
{
    if (!bar)
        return m_rows.size();
    const double volume = isIntraday(m_interval) ? double(text::whole(bar->volume * text::lakh)) : bar->volume;
    return put({date, bar->open, bar->high, bar->low, bar->close, volume});
}

std::size_t LiveBars::takePrice(const Script& stock)
{
    if (!isIntraday(m_interval))
        return putRunning(m_interval == interval::weekly ? barOfWeek(stock) : barOfDay(stock), m_filesDay);
    const MarketTime::Session session = m_suite->marketTime.session();
    if (session == MarketTime::Session::before)
        return m_rows.size();
    const std::int64_t now = dateOfNow();
    const std::int64_t first = barFrame(m_interval).dateAt(0, m_suite->config);
    if (session == MarketTime::Session::after && !m_rows.empty() && m_rows.back().idate < first)
        return m_rows.size(); // One bar can't stand for a whole day whose bars are missing.
    // A day's first bar is the day so far: the record's open, high and low tell more of it than single quotes.
    if (now == first || m_rows.empty() || m_rows.back().idate < first)
        return putRunning(barOfDay(stock), first);
    const double price = stock.Price;
    dRow bar = m_rows.back();
    if (now > bar.idate) {
        // A price that is still the last bar's close tells of no trade since.
        return text::round2(price) == text::round2(bar.iclose) ? m_rows.size() : put({now, price, price, price, price});
    }
    bar.iclose = price;
    if (session != MarketTime::Session::after) { // The official close is no trade.
        bar.ihigh = std::max(bar.ihigh, price);
        bar.ilow = std::min(bar.ilow, price);
    }
    return put(bar);
}

std::int64_t LiveBars::dateOfNow() const
{
    // The minute that has begun, not the nearest one, so that all programs go on to the next bar at the full minute.
    return isIntraday(m_interval)
               ? barFrame(m_interval).dateAt(text::minutes(m_suite->marketTime.now()), m_suite->config)
               : 0;
}

std::int64_t LiveBars::turnOfNow() const
{
    return dateOfNow() + (text::minutes(m_suite->marketTime.now()) >= m_suite->config.Files123CloseTime());
}

bool LiveBars::takeTurn()
{
    const std::int64_t turn = turnOfNow();
    return std::exchange(m_turn, turn) < turn;
}

bool LiveBars::dayIsOver() const
{
    return areOfPastFiles() || m_suite->marketTime.day() > m_day || m_suite->marketTime.dataIsOld();
}

bool LiveBars::areOfPastFiles() const
{
    return m_suite->config.Files123Date != m_filesDay;
}

std::string LiveBars::oldNotice() const
{
    return areOfPastFiles() || m_suite->marketTime.dataIsOld() ? MarketTime::passingNotice(m_filesDay) : "";
}
