#include "scanner/replies/DayLines.h"

#include <algorithm>

#include "platform/text/Numbers.h"

using text::fromNumber;

namespace scanner {

namespace {

std::string entry(double close, double high, double low, double volume, double total)
{
    return text::join({fromNumber(close), fromNumber(high), fromNumber(low), fromNumber(volume), fromNumber(total)},
                      "'") +
           "~";
}

}

std::string backFillLine(const std::string& name, const drows& rows, int firstMinute)
{
    const dRow& first = rows.Item(1);
    std::string bars;
    std::int64_t next = first.day() * 1440 + firstMinute;
    double price = first.iopen;
    double total = 0;
    for (const dRow& row : rows) {
        for (; next < row.idate; ++next)
            bars += entry(price, price, price, 0, total);
        total += row.ivolume;
        bars += entry(row.iclose, row.ihigh, row.ilow, row.ivolume, total);
        price = row.iclose;
        next = row.idate + 1;
    }
    // Of equal highs or lows, these find the earliest.
    const std::int64_t highTime = std::ranges::max_element(rows, {}, &dRow::ihigh)->idate;
    const std::int64_t lowTime = std::ranges::min_element(rows, {}, &dRow::ilow)->idate;
    return text::join({name, bars, fromNumber(highTime), fromNumber(lowTime)}, "&&");
}

std::string levelsLine(const std::string& name, const drows& rows, Opening opening, int firstMinute)
{
    // Rows aren't counted, since a minute without trades has none.
    const auto end =
        std::ranges::find_if(rows, [&](const dRow& row) { return row.idate % 1440 >= firstMinute + opening.minutes; });
    double buy = 0;
    double sell = 100000;
    if (end != rows.begin() && opening.loadClose) {
        buy = sell = std::prev(end)->iclose;
    } else if (end != rows.begin()) {
        buy = std::ranges::max_element(rows.begin(), end, {}, &dRow::ihigh)->ihigh;
        sell = std::ranges::min_element(rows.begin(), end, {}, &dRow::ilow)->ilow;
    }
    return text::join({name, fromNumber(buy), fromNumber(sell)}, ",");
}

std::string quoteLine(const std::string& name, const drows& rows)
{
    // A file is read from its newest row on, so of equal highs and lows these name the latest.
    return text::join({name, fromNumber(rows.Item(1).iopen), fromNumber(rows.MaxPrice), fromNumber(rows.MinPrice),
                       fromNumber(rows.LastRow().iclose), fromNumber(rows.AllVolume), fromNumber(rows.OpenCrossDate),
                       fromNumber(rows.maxDate), fromNumber(rows.MinDate), fromNumber(rows.LastUpdated())},
                      ",");
}

}
