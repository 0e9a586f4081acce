#include "shared/stock/BarFrame.h"

#include <algorithm>

#include "platform/text/Numbers.h"

std::int64_t BarFrame::dateOf(std::int64_t minute, const Configuration& config) const
{
    const std::int64_t date = minute - (minute - config.MARKET_OPEN_MINUTE) % interval + toDate;
    const std::int64_t close = minute / 1440 * 1440 + config.MARKET_CLOSE_MINUTE;
    return minute <= close ? std::min(date, close) : date;
}

std::int64_t BarFrame::dateAt(std::int64_t minute, const Configuration& config) const
{
    return dateOf(std::max(config.Files123OpenTime(), std::min(minute, config.Files123CloseTime() - 1)), config);
}

std::string BarFrame::caption() const
{
    return isIntraday(interval) ? text::format(interval, text::Pattern::twoDigits) + " MIN" : intervalText(interval);
}

bool isCharted(int interval)
{
    return std::ranges::find(chartFrames, interval, &BarFrame::interval) != chartFrames.end();
}
