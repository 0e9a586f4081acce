#include "barchart/chart/Bars.h"

#include "platform/text/Numbers.h"
#include "shared/settings/Configuration.h"

namespace barchart {

std::int64_t barKey(Moment time, int interval)
{
    if (isIntraday(interval))
        return Configuration::GetMinutes(time);
    return interval == interval::daily ? Configuration::GetDays(time) : Configuration::GetWeeks(time);
}

std::string windowCaption(std::string_view name, int interval, bool live)
{
    return std::string(name) + " - " + intervalText(interval) + " WENDLE" + (live ? " - LIVE" : "") + " - Brackmoor";
}

std::string readout(const Bar& bar, int interval)
{
    return text::format(bar.time, isIntraday(interval) ? "dd-mm-yyyy, hh:mm" : "dd-mm-yyyy") +
           " - O:" + text::fixed(bar.open, 2) + " - H:" + text::fixed(bar.high, 2) + " - L:" + text::fixed(bar.low, 2) +
           " - C:" + text::fixed(bar.close, 2) + " - V:" + text::fromNumber(bar.volume);
}

std::optional<TimeMark> timeMark(const Bar& bar, const Bar* previous, int interval)
{
    if (!isIntraday(interval)) {
        const auto period = [interval](Moment time) {
            return interval == interval::daily ? text::months(time) : text::year(time);
        };
        if (previous && period(previous->time) == period(bar.time))
            return std::nullopt;
        return TimeMark{text::format(bar.time, "mmm-yy")};
    }

    const std::int64_t minute = text::minutes(bar.time) % 1440;
    const bool newDay = !previous || text::days(previous->time) != text::days(bar.time);
    // Two-minute bars meet the full hour or the minute after it; five-minute bars are marked from 10:30 to 14:30.
    const bool isHour = interval == 2 ? minute >= 600 && minute <= 901 && minute % 60 <= 1
                                      : interval == 5 && !newDay && minute >= 630 && minute <= 870 && minute % 60 == 30;
    if (isHour)
        return TimeMark{text::format(bar.time, "hh:mm"), true};
    if (interval == 2 ? !previous : newDay)
        return TimeMark{text::format(bar.time, "dd.mm")};
    return std::nullopt;
}

}
