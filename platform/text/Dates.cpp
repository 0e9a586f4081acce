#include "platform/text/Dates.h"
namespace text {
Moment moment(int year, int month, int day, int hour, int minute, int second)
{
    return std::chrono::local_days(std::chrono::year(year) / month / day) + std::chrono::hours(hour) +
           std::chrono::minutes(minute) + std::chrono::seconds(second);
}
}
