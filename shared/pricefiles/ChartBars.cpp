#include "shared/pricefiles/ChartBars.h"

#include <algorithm>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/ChartReply.h"

namespace {

/// Adds `next` behind the other bars, or into the last of them when that has the same date.
void join(std::vector<dRow>& bars, const dRow& next)
{
    if (!bars.empty() && bars.back().idate == next.idate)
        bars.back().widen(next);
    else
        bars.push_back(next);
}

}

std::vector<dRow> readChart(std::string_view reply, int interval, const Configuration& config)
{
    const ChartReply chart(reply);
    if (chart.hasNoBars())
        return {};
    const auto column = [&chart](std::string_view name) {
        if (std::optional<std::vector<double>> numbers = chart.column(name))
            return *std::move(numbers);
        throw Error(errors::typeMismatch, "The chart service's answer has no " + std::string(name));
    };
    const std::vector<double> begins = column("timestamp");
    const std::vector<double> opens = column("open");
    const std::vector<double> highs = column("high");
    const std::vector<double> lows = column("low");
    const std::vector<double> closes = column("close");
    const std::vector<double> volumes = column("volume");
    for (const auto* figures : {&begins, &opens, &highs, &lows, &closes})
        if (figures->size() < volumes.size())
            throw Error(errors::typeMismatch, "The chart service's answer is incomplete");

    const BarFrame& frame = barFrame(interval);
    std::vector<dRow> bars;
    for (std::size_t i = 0; i < volumes.size(); ++i) {
        if (opens[i] == 0 || closes[i] == 0)
            continue;
        const double high = highs[i] == 0 ? std::max(opens[i], closes[i]) : highs[i];
        const double low = lows[i] == 0 ? std::min(opens[i], closes[i]) : lows[i];
        // Beside the bars, the reply has entries of a single moment: the newest price, and the official close after the
        // last bar. With minutes they get the date of the bar that they belong to.
        const std::int64_t begin = (text::whole(begins[i]) + ChartReply::indiaSeconds) / 60;
        join(bars, {isIntraday(interval) ? frame.dateOf(begin, config) : begin, text::round2(opens[i]),
                    text::round2(high), text::round2(low), text::round2(closes[i]), volumes[i]});
    }
    return bars;
}

void addBars(drows& rows, const std::vector<dRow>& bars, bool isIndex)
{
    for (const dRow& bar : bars) {
        const std::int64_t last = rows.LastUpdated();
        if (bar.idate < last)
            continue;
        // The first bar of a day often comes without volume: it is no part of the day before.
        const bool begins = &bar == &bars.front() || rows.Count() == 0 || bar.day() != rows.LastRow().day();
        const bool counts = bar.ivolume != 0 || isIndex || begins;
        if (!counts)
            rows.LastRow().widen(bar);
        else if (bar.idate > last)
            rows.Add(bar);
        else
            rows.LastRow() = bar;
    }
}

std::optional<dRow> rebuildDay(drows& rows, const drows& minuteRows, int interval, const Configuration& config,
                               std::int64_t now)
{
    if (minuteRows.Count() == 0)
        return std::nullopt;
    while (rows.Count() > 0 && rows.LastRow().day() == config.Files123Date)
        rows.Remove(rows.Count());
    // Bars are formed by the minutes' dates, not by counting rows: a minute without a trade has none, and would shift
    // all bars after it.
    std::vector<dRow> bars;
    for (dRow minute : minuteRows) {
        minute.idate = barFrame(interval).dateOf(minute.idate - 1, config);
        join(bars, minute);
    }
    for (const dRow& bar : bars) {
        if (bar.idate <= rows.LastUpdated())
            continue;
        if (bar.idate > minuteRows.LastUpdated() && bar.idate >= now)
            return bar;
        rows.Add(bar);
    }
    return std::nullopt;
}
