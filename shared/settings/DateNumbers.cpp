// Dates as whole numbers, their unit told by their size.

#include <algorithm>

#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::int64_t firstSecond = 1230768000; // 2009-01-01
constexpr std::int64_t firstMinute = 20512800;   // 2009-01-01
constexpr std::int64_t firstDay = 10000;         // 1997-05-19
constexpr std::int64_t firstWeek = 1565;         // 1999-12-30

constexpr std::int64_t firstMonth = -1969 * 12; // of the year 1
constexpr int friday = 6;

}

Moment Configuration::GetDate(std::int64_t number)
{
    if (number >= firstSecond)
        return text::fromSeconds(number);
    if (number >= firstMinute)
        return text::fromMinutes(number);
    if (number >= firstDay)
        return text::fromDays(number);
    if (number >= firstWeek)
        return text::fromDays(number * 7);
    auto month = std::chrono::year(1970) / 1 / 1 + std::chrono::months(std::max(number, firstMonth));
    return std::chrono::local_days(month);
}

std::int64_t Configuration::GetWeeks(Moment when)
{
    return text::weeks(when + std::chrono::days(4)); // Weeks begin on Sunday, and 1970-01-01 was a Thursday.
}

std::int64_t Configuration::GetTime() const
{
    Moment now = m_suite.clock.now();
    return text::seconds(now) - text::days(now) * 86400;
}

std::string Configuration::GetRandom() const
{
    // An installation that the server has not numbered yet counts as user 0.
    const std::int64_t user = text::whole(std::clamp(text::leadingNumber(UID), 0.0, 1e12));
    return text::fromNumber(user * 86400 + GetTime());
}

Moment Configuration::GetLastFriday() const
{
    Moment day = text::fromDays(text::days(m_suite.clock.now()) - 1);
    while (text::weekday(day) != friday)
        day -= std::chrono::days(1);
    return day;
}
