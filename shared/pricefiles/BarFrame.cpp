#include "shared/pricefiles/BarFrame.h"

#include <algorithm>
#include <string>

#include "platform/text/Error.h"

std::int64_t BarFrame::dateAt(std::int64_t minute, const Configuration& config) const
{
    const std::int64_t open = config.Files123OpenTime(), close = config.Files123CloseTime();
    const std::int64_t begun = std::max(open, std::min(minute, close - 1)) - open;
    return std::min(open + begun / interval * interval + toDate, close);
}

bool isCharted(int interval)
{
    return std::ranges::find(chartFrames, interval, &BarFrame::interval) != chartFrames.end();
}

const BarFrame& barFrame(int interval)
{
    const auto frame = std::ranges::find(barFrames, interval, &BarFrame::interval);
    if (frame == std::end(barFrames))
        throw Error(errors::invalidArgument, "There are no price files of interval " + std::to_string(interval));
    return *frame;
}
