#include "server/market/Calendar.h"

#include <iterator>

#include "platform/text/Dates.h"

namespace server {

namespace {

struct Holiday {
    int month;
    int day;
    const char* name;
};

// Feasts that follow the moon are left out: their dates are announced year by year.
constexpr Holiday holidays[] = {
    {1, 26, "Republic Day"},     {4, 14, "Ambedkar Jayanti"}, {5, 1, "Maharashtra Day"},
    {8, 15, "Independence Day"}, {10, 2, "Gandhi Jayanti"},   {12, 25, "Christmas"},
};

/// Easter Sunday of the Gregorian calendar.
std::int64_t easter(int year)
{
    const int a = year % 19, b = year / 100, c = year % 100;
    const int d = (19 * a + b - b / 4 - (b - (b + 8) / 25 + 1) / 3 + 15) % 30;
    const int e = (32 + 2 * (b % 4) + 2 * (c / 4) - d - c % 4) % 7;
    const int f = d + e - 7 * ((a + 11 * d + 22 * e) / 451) + 114;
    return text::days(text::moment(year, f / 31, f % 31 + 1));
}

}

std::string holiday(std::int64_t day)
{
    if (text::isWeekend(day))
        return {};
    const Moment when = text::fromDays(day);
    for (const Holiday& one : holidays)
        if (one.month == text::month(when) && one.day == text::day(when))
            return one.name;
    return day == easter(text::year(when)) - 2 ? "Good Friday" : "";
}

std::int64_t nextHoliday(std::int64_t day)
{
    while (holiday(day).empty())
        ++day;
    return day;
}

bool trades(std::int64_t day)
{
    return !text::isWeekend(day) && holiday(day).empty();
}

std::int64_t tradingDayFrom(std::int64_t day)
{
    while (!trades(day))
        ++day;
    return day;
}

std::int64_t expiry(std::int64_t month)
{
    const int year = static_cast<int>(1970 + (month + 1) / 12);
    std::int64_t day = text::days(text::moment(year, static_cast<int>((month + 1) % 12) + 1, 1)) - 1;
    while (text::weekday(text::fromDays(day)) != 5)
        --day;
    return tradingDayUpTo(day);
}

std::int64_t tradingDayUpTo(std::int64_t day)
{
    while (!trades(day))
        --day;
    return day;
}

}
