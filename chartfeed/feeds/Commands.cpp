#include "chartfeed/feeds/Commands.h"

#include <algorithm>
#include <ranges>

#include "chartfeed/Session.h"
#include "chartfeed/bars/Backfill.h"
#include "chartfeed/broker/Connecting.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/FreshQuotes.h"

namespace chartfeed {

namespace {

constexpr int noticeSeconds = 10;

/// The stocks of the suite that the charting program has under this window's tickers.
Task<std::vector<std::string>> knownStocks(Session& session)
{
    const std::string_view suffix = session.kind.tickerSuffix;
    std::vector<std::string> names;
    for (const std::string& ticker : co_await session.AB.GetTickerList())
        if (ticker.ends_with(suffix))
            names.push_back(ticker.substr(0, ticker.size() - suffix.size()));
    std::erase_if(names, [&](const std::string& name) { return !session.scripts.Exists(name); });
    co_return names;
}

Task<void> removeStock(Session& session, std::string name)
{
    if (!co_await session.AB.Remove(session.kind.ticker(name)))
        co_return co_await session.suite.tell(name + " failed to remove in AmiBroker. Please try again");
    session.LiveBarsByName.erase(name); // One snapshot would bring it back as a stock without history.
    co_await session.AB.RefreshAll();
    co_await session.suite.tell(name + " successfully removed in AmiBroker");
}

Task<void> removeLastCandles(Session& session, std::string only)
{
    if (!session.is(Feed::minute))
        session.ShowMessage("deleting last candle...");
    for (const std::string& name : co_await knownStocks(session)) {
        if (!only.empty() && name != only)
            continue;
        const std::string ticker = session.kind.ticker(name);
        if (const std::optional<Quotation> last = co_await session.AB.LastQuotation(ticker))
            co_await session.AB.RemoveQuotation(ticker, *last);
    }
    co_await session.AB.RefreshAll();
    session.ShowMessage(session.is(Feed::minute) ? "last candle deleted..." : "last candle deleted");
}

/// Puts the day's official prices into the stock's bars. False without a price, or when bars of the day are missing.
Task<bool> adjust(Session& session, std::string name)
{
    const std::int64_t today = session.config.Files123Date;
    std::vector<Quotation> bars = co_await session.AB.Quotations(name, today);
    if (bars.empty() || dayOf(bars.back()) != today || session.priceOf(name) <= 0)
        co_return false;
    if (session.Gaps.contains(name) && session.endsEarly(bars.back().idate))
        co_return false;

    const auto newestFirst = bars | std::views::reverse; // Of equal ones the newest counts.
    const Script& record = session.scripts.Item(name);
    const struct {
        Quotation& bar;
        double Quotation::*field;
        double price;
    } changes[] = {
        {*std::ranges::max_element(newestFirst, {}, &Quotation::ihigh), &Quotation::ihigh, record.dHigh},
        {*std::ranges::min_element(newestFirst, {}, &Quotation::ilow), &Quotation::ilow, record.dLow},
        {bars.back(), &Quotation::iclose, record.Price},
    };
    for (const auto& [bar, field, price] : changes) {
        if (price <= 0)
            continue;
        bar.*field = price;
        co_await session.AB.ChangeQuotation(name, bar);
    }
    co_return true;
}

}

Task<void> OpenStock(Session& session, Backfill& backfill, std::string name)
try {
    if (!co_await session.config.InternetCheck() || !session.ABConnected || name.empty())
        co_return;
    if (!session.is(Feed::minute)) {
        co_await CreateAB(session);
        session.ShowMessage("Opening " + name);
    }
    const std::string failure = co_await backfill.CheckActiveStock(name);
    // The day window opens the stock's own chart too, unless its candles are all that there is.
    const std::string ticker = co_await session.AB.LastQuotation(name) ? name : session.kind.ticker(name);
    co_await session.AB.Open(ticker);
    if (!failure.empty())
        throw Error(errors::server, name + ": " + failure);
    if (co_await session.AB.ActiveDocument() == ticker) {
        session.ShowMessage("Opened in AmiBroker");
        session.log(std::string(session.kind.openedLog) + name, 6);
    }
} catch (const Error& error) {
    session.ShowMessage("Error opening " + error.description());
}

Task<void> DeleteStock(Session& session, std::string name)
{
    if (!session.ABConnected)
        co_return co_await session.suite.tell("AmiBroker not exists in your system");
    if (co_await session.suite.confirm("Are you sure you want to delete " + name + " In AmiBroker?"))
        co_await tellingErrors(session.suite, "", removeStock(session, name));
}

Task<void> DeleteLastCandles(Session& session, std::string name, bool feedRuns)
{
    if (feedRuns && !session.is(Feed::minute))
        co_return co_await session.suite.tell(
            "You have to stop feed to remove last candle.\nPlease stop it and try again.", noticeSeconds);
    const std::string which = !name.empty() ? name : session.is(Feed::minute) ? "all stocks" : "ALL Stocks";
    if (co_await session.suite.confirm("Are you sure deleting last Candle for " + which + " in list?"))
        co_await tellingErrors(session.suite, "", removeLastCandles(session, name));
}

Task<std::vector<std::string>> stocksCutShort(Session& session)
try {
    std::vector<std::string> names;
    for (const std::string& name : co_await knownStocks(session)) {
        const std::optional<Quotation> last = co_await session.AB.LastQuotation(name);
        if (last && dayOf(*last) == session.config.Files123Date && session.endsEarly(last->idate))
            names.push_back(name);
    }
    co_return names;
} catch (const Error&) {
    co_return std::vector<std::string>(); // The adjustment tells that nobody answers.
}

Task<void> UpdateClosePrices(Session& session, Asking asking)
{
    Suite& suite = session.suite;
    if (!session.MarketClosed)
        co_return co_await suite.tell("Update the Close Prices after market hours only.", noticeSeconds);
    if (asking == Asking::first &&
        !co_await suite.confirm("Are you sure you want to update Close Prices for ALL Stocks in list?"))
        co_return;

    int step = 1;
    std::string failure;
    try {
        session.ShowMessage("updating close prices...");
        if (session.isMarketsDay())
            co_await refreshQuotes(session.scripts, false);
        step = 2;
        bool adjusted = false;
        for (const std::string& name : co_await knownStocks(session)) {
            session.ShowMessage("updating close prices for " + name);
            adjusted |= co_await adjust(session, name);
        }
        co_await session.AB.RefreshAll();
        session.ShowMessage(adjusted ? "Adjusted High, Low & Close Prices..." : "No closing prices came...");
        co_return;
    } catch (const Error& error) {
        failure = error.description() + " - " + std::to_string(step);
    }
    session.ShowMessage("Error: " + failure);
    co_await suite.tell(failure);
}

}
