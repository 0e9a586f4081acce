#include "shared/pricefiles/BarClock.h"

#include <algorithm>
#include <utility>

#include "shared/settings/ServerClock.h"
#include "shared/settings/Suite.h"

namespace {

bool hasRunningBars(int interval)
{
    return interval == 5 || interval == 15;
}

/// `ServerTime` is rounded to a minute. The reading that it came from has the seconds, by which all programs change
/// their bars together.
std::chrono::seconds timeOfDay(const Suite& suite)
{
    const auto stored = [&](const char* key) {
        return settings::clockReading(suite.common.ReadIniValue(key, "Settings"));
    };
    std::int64_t time = suite.config.ServerTime * 60;
    if (const auto reading = stored("iniServerTime"), readAt = stored("iniLocalTime"); reading && readAt) {
        const std::int64_t exact = *reading + Configuration::GetSeconds(suite.clock.now()) - *readAt;
        if (std::abs(exact - time) < 120)
            time = exact;
    }
    return std::chrono::seconds(time % 86400);
}

}

BarClock::BarClock(const Suite& suite, int interval)
    : m_suite(suite), m_interval(interval), m_dayEnds(suite.clock.now() + std::chrono::days(1) - timeOfDay(suite)),
      m_lastEnd(endOfPresentBar())
{
}

bool BarClock::dayIsOver() const
{
    return m_suite.clock.now() >= m_dayEnds;
}

bool BarClock::awaitsBarAfter(std::int64_t newest) const
{
    const Configuration& config = m_suite.config;
    return hasRunningBars(m_interval) && newest / 1440 >= config.Files123Date && newest < config.Files123CloseTime();
}

std::int64_t BarClock::endOfPresentBar() const
{
    if (!hasRunningBars(m_interval))
        return 0;
    const Configuration& config = m_suite.config;
    const std::int64_t left = std::chrono::ceil<std::chrono::minutes>(m_dayEnds - m_suite.clock.now()).count();
    const std::int64_t minute = std::max((config.Files123Date + 1) * 1440 - left, config.Files123OpenTime());
    return std::min((minute / m_interval + 1) * m_interval, config.Files123CloseTime());
}

bool BarClock::takeTurn()
{
    const std::int64_t end = endOfPresentBar();
    return std::exchange(m_lastEnd, end) < end;
}
