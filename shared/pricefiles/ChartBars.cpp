#include "shared/pricefiles/ChartBars.h"

#include <algorithm>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/ChartReply.h"

namespace {

void widen(dRow& row, const dRow& next)
{
    row.ihigh = std::max(row.ihigh, next.ihigh);
    row.ilow = std::min(row.ilow, next.ilow);
    row.iclose = next.iclose;
    row.ivolume += next.ivolume;
}

/// Each dated at its end; the last may be unfinished.
std::vector<dRow> barsOfMinutes(const drows& minuteRows, int minutes)
{
    // Not so many rows a bar: a minute without a trade has none, and would shift all bars after it.
    std::vector<dRow> bars;
    for (const dRow& minute : minuteRows) {
        const std::int64_t end = (minute.idate + minutes - 1) / minutes * minutes;
        if (!bars.empty() && bars.back().idate == end)
            widen(bars.back(), minute);
        else
            bars.emplace_back(minute).idate = end;
    }
    return bars;
}

}

std::vector<dRow> readChart(std::string_view reply, int interval, int closeMinute)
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

    const std::int64_t toDate = barFrame(interval).toDate;
    std::vector<dRow> bars;
    for (std::size_t i = 0; i < volumes.size(); ++i) {
        if (opens[i] == 0 || closes[i] == 0)
            continue;
        const double high = highs[i] == 0 ? std::max(opens[i], closes[i]) : highs[i];
        const double low = lows[i] == 0 ? std::min(opens[i], closes[i]) : lows[i];
        const double date = begins[i] + static_cast<double>(ChartReply::indiaSeconds + toDate * 60);
        dRow bar{text::whole(date / 60), text::round2(opens[i]),  text::round2(high),
                 text::round2(low),      text::round2(closes[i]), volumes[i]};
        // After the day's bars comes an entry with the official close, which belongs into the last of them. An evening
        // session begins later, and keeps its times.
        const std::int64_t begin = (text::whole(begins[i]) + ChartReply::indiaSeconds) / 60;
        const std::int64_t close = begin / 1440 * 1440 + closeMinute;
        const bool isClosing = begin <= close && bar.idate > close;
        if (isClosing)
            bar.idate = close;
        if (isClosing && !bars.empty() && bars.back().idate == close)
            widen(bars.back(), bar);
        else
            bars.push_back(bar);
    }
    return bars;
}

void addBars(drows& rows, const std::vector<dRow>& bars, int minutes, bool isIndex)
{
    for (const dRow& bar : bars) {
        const std::int64_t last = rows.LastUpdated();
        if (bar.idate < last)
            continue;
        // The first bar of a day often comes without volume: it is no part of the day before.
        const bool begins = &bar == &bars.front() || rows.Count() == 0 || bar.day() != rows.LastRow().day();
        const bool counts = bar.ivolume != 0 || isIndex || begins;
        if (counts && bar.idate >= last + minutes)
            rows.Add(bar);
        else if (counts && bar.idate == last)
            rows.LastRow() = bar;
        else
            widen(rows.LastRow(), bar);
    }
}

std::optional<dRow> rebuildDay(drows& rows, const drows& minuteRows, int minutes, std::int64_t day, std::int64_t now)
{
    if (minuteRows.Count() == 0)
        return std::nullopt;
    while (rows.Count() > 0 && rows.LastRow().day() == day)
        rows.Remove(rows.Count());
    for (const dRow& bar : barsOfMinutes(minuteRows, minutes)) {
        if (bar.idate <= rows.LastUpdated())
            continue;
        if (bar.idate > minuteRows.LastUpdated() && bar.idate >= now)
            return bar;
        rows.Add(bar);
    }
    return std::nullopt;
}
