#include "shared/stock/BarFrame.h"

#include <algorithm>

#include "platform/text/Numbers.h"

std::int64_t BarFrame::dateAt(std::int64_t minute, const Configuration& config) const
{
    const std::int64_t open = config.Files123OpenTime(), close = config.Files123CloseTime();
    const std::int64_t begun = std::max(open, std::min(minute, close - 1)) - open;
    return std::min(open + begun / interval * interval + toDate, close);
}

std::string BarFrame::caption() const
{
    return isIntraday(interval) ? text::format(interval, text::Pattern::twoDigits) + " MIN" : intervalText(interval);
}

bool isCharted(int interval)
{
    return std::ranges::find(chartFrames, interval, &BarFrame::interval) != chartFrames.end();
}
