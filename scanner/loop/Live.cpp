#include "scanner/loop/Live.h"

#include "shared/settings/Suite.h"
#include "shared/stock/Feed.h"
#include "shared/stock/Interval.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

namespace scanner {

bool needsLivePrices(const Suite& suite)
{
    return suite.config.DOxa123Date1 < suite.config.Files123Date &&
           suite.marketTime.session() != MarketTime::Session::before;
}

Task<bool> dataIsOld(Suite& suite)
{
    co_await suite.marketTime.confirm();
    co_return suite.marketTime.dataIsOld();
}

std::int64_t dayOfMinutes(const Suite& suite)
{
    return suite.marketTime.session() == MarketTime::Session::before ? 0 : suite.config.Files123Date;
}

std::string noMinutes(const Suite& suite)
{
    return "There are no minutes of " + text::format(Configuration::GetDate(suite.config.Files123Date), "DD-MMM") + ".";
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

PriceTime PriceWatch::timeOfRecords() const
{
    return {m_scripts.market().suite, m_scripts};
}

bool PriceWatch::isDue() const
{
    return m_scripts.market().suite.marketTime.session() != MarketTime::Session::before && !timeOfRecords().isFinal();
}

Task<bool> PriceWatch::take()
{
    m_failed = !timeOfRecords().isFinal() && !co_await fetchLivePrices(m_scripts);
    co_return !m_failed;
}

std::string PriceWatch::time() const
{
    return m_failed && isDue() ? "No live prices" : timeOfRecords().stamp();
}

std::string PriceWatch::oldNotice() const
{
    const PriceTime time = timeOfRecords();
    if (!isDue() || (!m_failed && !time.text().empty()))
        return {};
    return "Old prices: those of " + time.stamp() + ". Refresh for newer ones.";
}

bool isWeekOf(std::int64_t week, std::int64_t day)
{
    return week == Configuration::GetWeeks(Configuration::GetDate(day));
}

bool addLiveRow(CRows& table, int interval, const Script& stock, const Suite& suite, CRows::Profile profile)
{
    const bool weekly = interval == interval::weekly;
    std::optional<RunningBar> bar = weekly ? barOfWeek(stock) : barOfDay(stock);
    // In a session that has begun, a stock that hasn't traded stands where it closed last.
    if (!bar && stock.Price > 0 && suite.marketTime.session() != MarketTime::Session::before)
        bar = RunningBar{stock.Price, stock.Price, stock.Price, stock.Price, 0};

    // The stored weeks have week numbers, so any day number is larger.
    const std::int64_t today = suite.config.Files123Date;
    if (!bar || today <= table.Item(1).idate)
        return false;
    if (weekly && isWeekOf(table.Item(1).idate, today))
        table.Remove(1);
    table.add({today, bar->open, bar->high, bar->low, bar->close, bar->volume}, profile);
    return true;
}

}
