// How prices reach the portfolio window: from the quote service, the fund list and the broker's holdings.

#include "platform/files/Files.h"
#include "portfolio/boxes/frmBox.h"
#include "portfolio/store/Names.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Holdings.h"
#include "shared/stock/OutsideQuotes.h"

namespace portfolio {

using namespace std::chrono_literals;

namespace {

constexpr double absurdPrice = 500'000;

/// Leaves out quotes that can't be those of a held stock.
Quotes checked(Quotes quotes)
{
    std::erase_if(quotes,
                  [](const auto& entry) { return !isQuotedInBoxes(entry.first) || entry.second.price >= absurdPrice; });
    return quotes;
}

}

void frmBox::showQuotes(const Quotes& quotes)
{
    for (Position& position : m_trades.positions()) {
        if (const auto found = quotes.find(position.iname); found != quotes.end())
            position.setQuote(found->second);
        else
            position.loseQuote();
    }
    pricesChanged();
}

void frmBox::pricesChanged()
{
    findLastDay(m_trades.positions(), database().lastPriceDay(), m_suite.config);
    lv->refresh();
    showPannel();
}

void frmBox::showTimeOfQuotes()
{
    showTime(stamp, m_session.quotes.cachedAt(QuoteCache::boxes));
}

Task<void> frmBox::UpdateUsingYahoo2(bool useCache)
{
    if (!useCache) {
        co_await fetchPrices();
        co_return;
    }
    const Quotes quotes = checked(m_session.quotes.cached(QuoteCache::boxes));
    if (quotes.empty())
        co_return StatusText("Ready...");
    showQuotes(quotes);
    showTimeOfQuotes();
}

Task<bool> frmBox::fetchPrices()
{
    database().addTradedStocks(); // An import adds trades without their stocks.
    Names names = database().GetStockNames();
    std::optional<Quotes> quotes = co_await fetchQuotes(std::move(names), QuoteCache::boxes);
    if (!quotes)
        co_return false;
    const Quotes good = checked(std::move(*quotes));
    StatusText("Updating Stocks Table...");
    database().storePrices(good, box::NewNames::skip, box::Averages::store);
    m_suite.common.WriteIniValue(holdingsTimeKey, "", "Settings");
    showQuotes(good);
    PopulateBoxList();
    showTimeOfQuotes();
    co_return true;
}

Task<void> frmBox::UpdateUsingYahoo(bool useCache)
{
    const bool needsQuotes = !useCache || m_session.quotes.cached(QuoteCache::boxes).empty();
    if (needsQuotes && !co_await fetchPrices())
        co_return;
    refreshLists();
    showTimeOfQuotes();
}

Task<void> frmBox::UpdateUsingTickSource(bool save)
{
    const Quotes prices = co_await m_trades.updateEach(m_session.sibling.scripts, quotes::yahooChart,
                                                       [this](std::string_view step) { StatusText(step); });
    if (save)
        database().storePrices(prices, box::NewNames::skip);
    pricesChanged();
    StatusText("Last Refreshed: " + text::format(m_suite.marketTime.now(), "hh:mm:ss") + (save ? " - Saved..." : ""));
}

void frmBox::updateEquities()
{
    startRefresh([this] { return UpdateUsingYahoo2(false); });
}

void frmBox::startAutoRefresh()
{
    Timer1.start(40s);
    startRefresh([this] { return tick(); });
}

Task<void> frmBox::tick()
{
    if (co_await isMarketOpen(Timer1, "Auto Refresh"))
        co_await UpdateUsingYahoo2(false);
}

/// A fund's change is measured against its value before. The same value of the same day, fetched again, keeps its
/// change.
Task<void> frmBox::updateFunds()
{
    StatusText("Refreshing MF Navs...");
    Quotes funds;
    try {
        funds = co_await m_session.quotes.fetchFunds();
    } catch (const Error&) {
        StatusText("No fund values came");
        throw;
    }
    box db = database();
    for (auto& [name, fund] : funds) {
        const Quote last = db.lastPrice(name);
        const bool isNew = fund.price != last.price || (last.day > 0 && fund.day > last.day);
        fund.changePerc = isNew ? Perc(fund.price, last.price) : last.changePerc;
    }
    db.storePrices(funds, box::NewNames::add);
    refreshLists();
    StatusText(funds.empty() ? "No fund of mf-mapping.ini is in the list" : "Ready...");
}

void frmBox::refreshFromHoldings()
{
    const std::string path = m_suite.config.fireDir() + holdingsFileName;
    try {
        const std::optional<Moment> exported = files::changed(path);
        // On a Saturday the broker writes Friday's prices.
        const MarketTime& time = m_suite.marketTime;
        const std::optional<Moment> ofPrices = exported ? std::min(time.at(*exported), time.timeOfQuotes()) : exported;
        if (exported) {
            Quotes held;
            for (const Holding& holding : holdingsIn(files::read(path)))
                held.emplace(CleanSymbol(holding.symbol), Quote{holding.lastPrice, holding.dayChange, dayOf(ofPrices)});
            if (held.empty())
                throw Error(errors::typeMismatch, std::string(holdingsFileName) + " has no holdings");
            // The broker writes 0 where it has no price. Stored, that would show as a loss of everything.
            std::erase_if(held, [](const auto& entry) { return entry.second.price <= 0; });
            database().storePrices(held, box::NewNames::ifTraded);
            m_suite.common.WriteIniValue(
                holdingsTimeKey, ofPrices ? text::format(*ofPrices, "yyyy-mm-dd hh:mm:ss") : "unknown", "Settings");
            Common::DeleteFile(path);

            for (Position& position : m_trades.positions())
                if (const auto found = held.find(position.iname); found != held.end())
                    position.setPrice(found->second);
        }
        PopulateBoxList();
        pricesChanged();
        if (exported)
            showTime(stamp, ofPrices);
        else
            showNoPrices("No new prices: there is no " + std::string(holdingsFileName));
    } catch (const Error& error) {
        StatusText("Erl: 0 (" + error.description() + ")");
    }
}

Task<void> frmBox::buildMapping()
{
    Names names = database().GetStockNames();
    co_await m_session.quotes.buildMapping(std::move(names));
    StatusText("yo-mappings.ini build successfully...");
}

}
