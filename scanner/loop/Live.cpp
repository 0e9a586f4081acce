#include "scanner/loop/Live.h"

#include "shared/settings/Suite.h"
#include "shared/stock/Feed.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

bool hasPrices(std::string_view feed)
{
    FeedReader reader(feed);
    for (FeedRecord record; reader.next(record);)
        if (record.price > 0)
            return true;
    return false;
}

void addRow(CRows& table, dRow bar, CRows::Profile profile)
{
    // Before the first trade there is nothing but the last close.
    for (double* price : {&bar.iopen, &bar.ihigh, &bar.ilow})
        *price = *price > 0 ? *price : bar.iclose;
    CRow& row = table.Add(1);
    row.setBar(bar);
    if (profile == CRows::Profile::averages)
        table.UpdateCRow2(row);
    else if (profile == CRows::Profile::calls)
        table.UpdateCRow3(row);
    else
        table.UpdateCRow(row);
}

}

bool needsLivePrices(const Configuration& config)
{
    return config.RefreshON || config.DOxa123Date1 < config.Files123Date;
}

Task<bool> fetchLivePrices(Scripts& scripts, Records records)
{
    std::string feed;
    try {
        feed = co_await scripts.GetDataString();
    } catch (const Error&) {
        co_return false;
    }
    if (!hasPrices(feed))
        co_return false;
    if (records == Records::reload)
        scripts.LoadFiles();
    scripts.applyFeed(feed, true);
    co_return true;
}

bool isWeekOf(std::int64_t week, std::int64_t day)
{
    return week == Configuration::GetWeeks(Configuration::GetDate(day));
}

bool addLiveDay(CRows& days, const Script& stock, std::int64_t today, CRows::Profile profile)
{
    if (stock.Price <= 0 || today <= days.Item(1).idate)
        return false;
    addRow(days, {today, stock.dOpen, stock.dHigh, stock.dLow, stock.Price, stock.dVolume}, profile);
    return true;
}

bool addLiveWeek(CRows& weeks, const Script& stock, std::int64_t today, CRows::Profile profile)
{
    // The stored weeks have week numbers, so any day number is larger.
    if (stock.Price <= 0 || today <= weeks.Item(1).idate)
        return false;
    if (isWeekOf(weeks.Item(1).idate, today))
        weeks.Remove(1);
    addRow(weeks, {today, stock.wOpen, stock.wHigh, stock.wLow, stock.Price, stock.wVolume()}, profile);
    return true;
}

int MinutesOfDay(Moment when)
{
    return text::hour(when) * 60 + text::minute(when);
}

MarketClock::MarketClock(Suite& suite) : m_suite(suite)
{
    read();
}

void MarketClock::read()
{
    m_reading = text::fromMinutes(m_suite.config.ServerTime);
    m_readAt = m_suite.clock.elapsed();
}

Task<void> MarketClock::sync()
{
    if (co_await m_suite.config.SyncServerTime())
        read();
}

Moment MarketClock::now() const
{
    return m_reading + (m_suite.clock.elapsed() - m_readAt);
}

}
