#include "shared/pricefiles/BarClock.h"

#include <algorithm>
#include <utility>

#include "shared/settings/Suite.h"

namespace {

bool hasRunningBars(int interval)
{
    return interval == 5 || interval == 15;
}

}

BarClock::BarClock(const Suite& suite, int interval)
    : m_suite(suite), m_interval(interval), m_day(suite.marketTime.day()), m_lastEnd(endOfPresentBar())
{
}

bool BarClock::dayIsOver() const
{
    return m_suite.marketTime.day() > m_day || m_suite.marketTime.dataIsOld();
}

bool BarClock::awaitsBarAfter(std::int64_t newest) const
{
    const Configuration& config = m_suite.config;
    return hasRunningBars(m_interval) && newest / 1440 >= config.Files123Date && newest < config.Files123CloseTime();
}

bool BarClock::isTooLateFor(std::int64_t newest) const
{
    constexpr int mostMinutesBehind = 3; // while all is well
    const MarketTime& time = m_suite.marketTime;
    return m_interval == 2 && time.session() == MarketTime::Session::open && time.minute() > newest + mostMinutesBehind;
}

std::int64_t BarClock::endOfPresentBar() const
{
    if (!hasRunningBars(m_interval))
        return 0;
    const Configuration& config = m_suite.config;
    // Begun ones: all programs change their bars together, at the full minute.
    const std::int64_t begun = text::minutes(m_suite.marketTime.now());
    const std::int64_t minute = std::max(begun, config.Files123OpenTime());
    return std::min((minute / m_interval + 1) * m_interval, config.Files123CloseTime());
}

bool BarClock::takeTurn()
{
    const std::int64_t end = endOfPresentBar();
    return std::exchange(m_lastEnd, end) < end;
}
