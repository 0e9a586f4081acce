#include "scanner/trackers/CallRefresh.h"

#include "scanner/trackers/CallTracker.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

/// Each table must have a row.
void UpdateOS(Script& stock, const CRows& crs2, const CRows& crs5, const CRows& crs30, const CRows& crsd,
              const CRows& crsw)
{
    stock.i2Call = crs2.Item(1).iCall;
    stock.i2Callr = crs2.call_;
    stock.i2CPPerc = crs2.Item(1).iCPPerc;
    stock.i2MACD = crs2.Item(1).iMACD;
    stock.i2MACDr = crs2.macd;

    takeMinuteCalls(stock, crs5, crs30);

    stock.idCall = crsd.Item(1).iCall;
    stock.idCallr = crsd.call_;
    stock.idSK = crsd.Item(1).iSK;
    stock.idSKr = crsd.sk;
    stock.idCPPerc = crsd.Item(1).iCPPerc;

    stock.iwCall = crsw.Item(1).iCall;
    stock.iwCallr = crsw.call_;
    stock.iwCPPerc = crsw.Item(1).iCPPerc;
}

}

CallRefresh::CallRefresh(Scripts& scripts, PriceWatch& prices)
    : m_suite(scripts.market().suite), m_scripts(scripts), m_prices(prices), m_parameters(m_suite)
{
}

Task<void> CallRefresh::run(std::function<bool(const Script&)> wanted, Show show)
{
    try {
        m_parameters.SetBuildParameters();
    } catch (const Error&) {
        // Periods that can't be read have their defaults.
    }
    if (m_prices.isDue())
        m_missedLivePrices = !co_await m_prices.take();
    // Without any price of today the records are yesterday's, which the tables have already.
    m_hasRunningDay = !m_prices.isDue() || !PriceTime(m_suite, m_scripts).text().empty();
    StockLoop loop(m_suite, m_scripts, std::move(show));
    loop.keepOnly(wanted);
    co_await loop.run("Loading ", [this](Script& stock, dfile& file) { return refresh(stock, file); });
    co_await loop.requireNewest(interval::daily);
    co_await loop.requireNewest(interval::weekly);
}

Task<void> CallRefresh::refresh(Script& stock, dfile& file)
{
    co_await update(file);
    const auto table = [&](int minutes) { return tableOf(stock, file, minutes); };
    UpdateOS(stock, table(2), table(5), table(15), table(interval::daily), table(interval::weekly));
}

Task<void> CallRefresh::update(dfile& file)
{
    using Cause = UpdateError::Cause;
    std::optional<Cause> failure; // the worst
    for (int minutes : {15, 5, 2, interval::daily, interval::weekly}) {
        if (m_networkIsDead)
            co_return m_outdated.add(file.iname(), "The network doesn't answer.");
        try {
            co_await file.Update(minutes);
        } catch (const UpdateError& error) {
            m_outdated.add(file.iname(), error.description());
            failure = std::min(failure.value_or(error.cause()), error.cause());
            m_networkIsDead = error.cause() == Cause::network;
        }
    }
    m_networkIsDead = m_network.isSeenAfter(failure);
}

CRows CallRefresh::tableOf(const Script& stock, const dfile& file, int minutes) const
{
    constexpr int rows = 100;
    constexpr auto profile = CRows::Profile::calls;
    CRows table(m_scripts.market());
    table.tp = m_parameters;
    table.Load(file.FilePath(minutes), rows, rows, profile);
    if (table.Count() == 0)
        throw Error(errors::outOfRange, "There are no prices.");
    if (minutes >= interval::daily && m_hasRunningDay)
        addLiveRow(table, minutes, stock, m_suite, profile);
    table.CalcP();
    return table;
}

}
