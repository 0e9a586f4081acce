#include "scanner/trackers/Hours.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

constexpr double ScriptFields::*changes[Hours::count] = {
    &Script::i9Perc,  &Script::i10Perc, &Script::i11Perc, &Script::i12Perc,
    &Script::i13Perc, &Script::i14Perc, &Script::i15Perc, &Script::i16Perc,
};

/// Stores how far the price has come in this hour: from the close of the hour before, in the first from the open.
void UpdateTrackPerc(Script& stock, int hour, double price)
{
    // The open isn't known before the first trade.
    if (hour == 0)
        stock.iTC = stock.dOpen;
    stock.*changes[hour] = stock.Perc(price, stock.iTC);
}

}

bool Hours::tracks(const Script& stock)
{
    return stock.iName != "^SENSEX";
}

/// Counts from midnight of the day that the files are for: negative on the evening before.
std::int64_t Hours::minuteOf(Moment when) const
{
    return text::minutes(when) - m_scripts.market().suite.config.Files123Date * 1440;
}

int Hours::hourAt(Moment when) const
{
    return int(std::ranges::upper_bound(marks, minuteOf(when)) - marks);
}

Task<void> Hours::compute(Moment now, Show show)
{
    m_running = hourAt(now);
    m_knownFrom.clear();
    StockLoop loop(m_scripts.market().suite, m_scripts, std::move(show));
    loop.keepOnly(tracks);
    failures =
        co_await loop.run("% Hourly Tracker - ", [this](Script& stock, dfile& file) { return compute(stock, file); });
}

Task<void> Hours::compute(Script& stock, dfile& file)
{
    co_await file.Update1();
    Suite& suite = m_scripts.market().suite;
    drows bars(suite);
    if (files::exists(file.FilePath1()))
        bars.LoadFileForChart(file.FilePath1(), 1);
    const std::int64_t today = suite.config.Files123Date;
    const bool hasMinutes = bars.Count() > 0 && bars.LastRow().day() == today;

    // An hour closes with its last trade, whichever minutes are missing.
    double close = hasMinutes ? stock.dOpen : stock.Price;
    auto bar = hasMinutes ? bars.begin() : bars.end();
    for (int hour = 0; hour < m_running; ++hour) {
        for (; bar != bars.end() && bar->idate <= today * 1440 + marks[hour]; ++bar)
            close = bar->iclose;
        UpdateTrackPerc(stock, hour, close);
        stock.iTC = close;
    }
    UpdateTrackPerc(stock, m_running, stock.Price);
    m_knownFrom[&stock] = hasMinutes ? 0 : m_running;
}

Hours::Due Hours::dueAt(Moment now) const
{
    constexpr int justNow = 2; // minutes
    if (hourAt(now) <= m_running)
        return Due::nothing;
    return minuteOf(now) <= marks[m_running] + justNow ? Due::nextHour : Due::computing;
}

void Hours::takePrices()
{
    for (Script& stock : m_scripts)
        UpdateTrackPerc(stock, m_running, stock.Price);
}

void Hours::NextHourColumn()
{
    ++m_running;
    for (Script& stock : m_scripts)
        stock.iTC = stock.Price;
    takePrices();
}

std::optional<double> Hours::change(const Script& stock, int hour) const
{
    if (!has(stock) || hour > m_running || (hour > 0 && hour < m_knownFrom.at(&stock)))
        return {};
    return stock.*changes[hour];
}

}
