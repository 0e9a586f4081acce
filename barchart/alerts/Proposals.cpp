#include "barchart/alerts/Proposals.h"

#include "barchart/chart/Chart.h"
#include "platform/text/Numbers.h"

namespace barchart {

Proposal belowHigh(const Bar& bar)
{
    return {text::round2(text::round2(bar.high) * 0.97), "3% Down From High", 2};
}

Proposal aboveLow(const Bar& bar)
{
    return {text::round2(text::round2(bar.low) * 1.03), "3% Up From Low", 2};
}

Proposal atGannPrice(const Chart& chart, double price)
{
    price = text::round2(price);
    return {price, std::string(price < chart.bars().back().high ? "Sell" : "Buy") + " Price Alert - Gann"};
}

Proposal atLevel(const Chart& chart, const Level& level, std::int64_t filesDay)
{
    if (level.isNumber())
        return atGannPrice(chart, level.price);
    return {level.price, text::format(text::fromDays(filesDay), "dd MMM") + " - " + level.caption};
}

Proposal atLine(const Chart& chart, const DrawnLine& line)
{
    const int length = chart.interval();
    const Bar& bar = chart.bars()[std::size_t(chart.barOf(line.key).value())];
    const std::string date = text::format(bar.time, isIntraday(length) ? "DD-MMM hh:mm" : "DD-MMM");
    const std::string kind = isIntraday(length) ? intervalText(length) : length == interval::daily ? "Daily" : "Weekly";
    return {chart.anchorPrice(line), line.atHigh ? "Buy - " + date + " - Higher Line Corss in " + kind
                                                 : "Sell - " + date + " - Lower Line Corss in " + kind};
}

}
