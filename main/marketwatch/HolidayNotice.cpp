#include "main/marketwatch/HolidayNotice.h"

#include "platform/text/Text.h"
#include "shared/settings/Configuration.h"

std::string holidayNotice(const Configuration& config)
{
    auto holiday = text::date(config.NextHoliday);
    if (!holiday)
        return {};
    std::int64_t daysUntil = text::days(*holiday) - config.ServerDate;
    if (daysUntil < 0 || daysUntil > 4)
        return {};
    std::string when = daysUntil == 0   ? "Today is"
                       : daysUntil == 1 ? "Tomorrow is"
                                        : text::format(*holiday, "dddd ") +
                                              text::upper(text::format(*holiday, "dd-MMM-YYYY")) + "\nIs";
    return when + " Market Holiday on account of " + config.HolidayDesc +
           "\n\nClick Browser - Market - Holidays for all holiday list for this year";
}
