#include "main/PriceTime.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr int longestPause = 2; // minutes, at the slowest pace of the refresh

}

bool haveTraded(const Scripts& stocks)
{
    for (const Script& stock : stocks) {
        if (hasTraded(stock))
            return true;
    }
    return false;
}

PriceTime::PriceTime(const Suite& suite)
    : m_config(suite.config), m_now(std::min(suite.marketTime.likelyMinute(), suite.config.Files123CloseTime())),
      m_isPastDay(suite.marketTime.today() > suite.config.Files123Date)
{
}

PriceTime::PriceTime(const Suite& suite, const Script& stock) : PriceTime(suite)
{
    m_minute = minuteOf(stock);
}

PriceTime::PriceTime(const Suite& suite, const Scripts& stocks) : PriceTime(suite)
{
    for (const Script& stock : stocks) {
        if (m_minute >= m_now - 1) // the latest feed, which had them all
            break;
        if (hasTraded(stock))
            m_minute = std::max(m_minute, minuteOf(stock));
    }
}

std::int64_t PriceTime::minuteOf(const Script& stock) const
{
    if (stock.LastMin() < MinuteSeries::lastMinute)
        return stock.LastMin() > 0 ? m_config.Files123OpenTime() + stock.LastMin() - 1 : 0;
    return m_now >= m_config.Files123CloseTime() - 1 ? m_now : 0; // A formula has set it, for want of any price.
}

std::string PriceTime::text() const
{
    return m_minute > 0 ? text::format(Configuration::GetDate(m_minute), "hh:mm") : std::string();
}

bool PriceTime::isOld() const
{
    return m_config.RefreshON && !m_config.Simulating &&
           m_now - std::max(m_minute, m_config.Files123OpenTime()) > longestPause;
}

std::string PriceTime::oldNotice() const
{
    if (!isOld())
        return {};
    if (m_minute == 0)
        return "Old prices: none of today yet";
    const std::string day = m_isPastDay ? " of " + text::format(Configuration::GetDate(m_minute), "DD-MM") : "";
    return "Old prices: none since " + text() + day;
}

std::string PriceTime::notice(std::string_view refreshedAt) const
{
    if (std::string old = oldNotice(); !old.empty())
        return old;
    return m_minute > 0 ? std::string(refreshedAt) + " " + text() : "Prices of the last close";
}
