#include "scanner/replies/WeeklySignals.h"

#include <algorithm>

#include "platform/text/Numbers.h"
#include "shared/stock/Script.h"

namespace scanner {

namespace {

/// Weeks in a row on one side of the 5-week average.
struct Run {
    int weeks = 0;         // negative below it
    double crossPrice = 0; // the high, or low, of the week in which it began; 0 when that is too long ago
};

Run runUpTo(const CRows& table, int lastWeek)
{
    constexpr int oldestWeek = 60;
    const auto above = [&](int position) { return table.Item(position).iclose >= table.Item(position).i5DMA; };
    Run run;
    for (int position = std::min(oldestWeek, table.Count() - 1); position >= lastWeek; --position) {
        const int side = above(position) ? 1 : -1;
        if (above(position) == above(position + 1))
            run.weeks += side;
        else
            run = {side, side > 0 ? table.Item(position).ihigh : table.Item(position).ilow};
    }
    return run;
}

}

std::vector<WeeklySignal> weeklySignals(const CRows& weeks, int lastWeek, const Script& stock)
{
    if (stock.Price <= 0)
        return {};
    const CRow& row = weeks.Item(1);
    const std::string fastK = "FK: " + text::fromNumber(row.iFK);
    std::vector<WeeklySignal> signals;

    const Run run = runUpTo(weeks, lastWeek);
    if (run.crossPrice > 0 && row.has(CRow::averages)) {
        const std::string length = std::to_string(std::abs(run.weeks));
        if (run.weeks > 0 && row.iclose > row.i5DMA && row.iclose < run.crossPrice)
            signals.push_back({run.crossPrice, Alert::north, "BUY - 5WMA+" + length + " HIGH+ & " + fastK});
        if (run.weeks < 0 && row.iclose < row.i5DMA && row.iclose > run.crossPrice)
            signals.push_back({run.crossPrice, Alert::south, "SELL - 5WMA-" + length + " LOW- & " + fastK});
    }

    if (row.iCP > 0) {
        const double distance = stock.Diff(row.iCP, stock.Price); // in percent
        if (row.iCall == "Buy" && stock.Price < row.iCP && distance < 4)
            signals.push_back({row.iCP, Alert::north, "BUY - MACD BUY CP+ " + fastK});
        if (row.iCall == "Sell" && stock.Price > row.iCP && distance < 8)
            signals.push_back({row.iCP, Alert::none, "SELL - MACD SELL CP- " + fastK});
    }
    return signals;
}

}
