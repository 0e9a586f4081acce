#include "shared/stock/PriceTime.h"

#include <algorithm>

#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr int longestPause = 2; // minutes between two prices, at the slowest pace of the refresh

std::int64_t newestOf(const Scripts& stocks)
{
    std::int64_t newest = 0;
    for (const Script& stock : stocks)
        newest = std::max(newest, stock.PriceMinute);
    return newest;
}

}

/// Before the bell the quote services repeat the last close, so a price of that time isn't of the day.
PriceTime::PriceTime(const Suite& suite, std::int64_t minute)
    : m_suite(suite), m_minute(minute >= suite.config.Files123OpenTime() ? minute : 0)
{
}

PriceTime::PriceTime(const Suite& suite, const Script& stock) : PriceTime(suite, stock.PriceMinute) {}

PriceTime::PriceTime(const Suite& suite, const Scripts& stocks) : PriceTime(suite, newestOf(stocks)) {}

bool PriceTime::isFinal() const
{
    return m_minute >= m_suite.marketTime.minuteOfClosingPrices();
}

bool PriceTime::isOld() const
{
    const Configuration& config = m_suite.config;
    const MarketTime& time = m_suite.marketTime;
    const std::int64_t now = std::min(time.likelyMinute(), time.minuteOfClosingPrices());
    return !isFinal() && !config.Simulating && now - std::max(m_minute, config.Files123OpenTime()) > longestPause;
}

bool PriceTime::isOfPastDay() const
{
    return m_suite.marketTime.today() > m_suite.config.Files123Date;
}

std::int64_t PriceTime::shownMinute() const
{
    return std::min({m_minute, m_suite.config.Files123CloseTime(), text::minutes(m_suite.marketTime.now())});
}

std::string PriceTime::text() const
{
    if (m_minute == 0)
        return {};
    return text::format(Configuration::GetDate(shownMinute()), isOfPastDay() ? "DD-MM hh:mm" : "hh:mm");
}

std::string PriceTime::stamp() const
{
    const Configuration& config = m_suite.config;
    // In the evening the server's newest day is the files' own, and the day before comes second.
    const std::int64_t dayBefore =
        config.DOxa123Date1 < config.Files123Date ? config.DOxa123Date1 : config.DOxa123Date2;
    const std::int64_t lastClose = dayBefore * 1440 + config.MARKET_CLOSE_MINUTE;
    const std::int64_t minute = m_minute > 0 ? shownMinute() : lastClose;
    const bool isOfToday = minute / 1440 == m_suite.marketTime.today();
    return text::format(text::fromMinutes(minute), isOfToday ? "hh:mm AMPM" : "DD-MM hh:mm AMPM");
}

std::string PriceTime::oldNotice() const
{
    if (!isOld())
        return {};
    return m_minute == 0 ? "Old prices: none of today yet" : "Old prices: none since " + text();
}

std::string PriceTime::notice(std::string_view refreshedAt) const
{
    if (std::string old = oldNotice(); !old.empty())
        return old;
    return m_minute > 0 && !isOfPastDay() ? std::string(refreshedAt) + " " + text() : "Prices of the last close";
}
