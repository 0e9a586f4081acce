#include "portfolio/trackers/frmTracker.h"

#include <algorithm>

#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "portfolio/store/Names.h"
#include "shared/settings/Suite.h"
#include "shared/stock/FreshQuotes.h"
#include "shared/stock/Scripts.h"

namespace portfolio {

using namespace std::chrono_literals;
using text::Pattern;

namespace {

enum Column { nameColumn, priceColumn, changeColumn, firstPointColumn };
enum PointColumn { rank, day, price, gain, columnsPerPoint };

constexpr int tooManyStocks = 300;
constexpr std::string_view stamp = "yyyy-mm-dd hh:mm:ss";

}

frmTracker::frmTracker(Session& session, Tracker tracker)
    : ListWindow(session, "frmTracker" + tableOf(tracker)), m_tracker(tracker), m_timeKey(tableOf(tracker) + "Time")
{
    setCaption(tracker == Tracker::portfolio ? "Tracker - Portfolio" : "Tracker - Brackmoor");
}

void frmTracker::LoadMe()
{
    showEachDay([this] {
        LoadList();
        showStoredTime();
    });
}

void frmTracker::onLoad()
{
    m_tools.fillWindow();
    m_tools.useColorsOf("frmTracker");
    statusBar().addPanel({.stretches = true});
    BuildColumns();
    menus().add(m_tasks, menuLines());
    addStockHandling([this] { return UpdateUsingYahoo(); });
    lv->onHeaderClick = [this](int column) { sortBy(column); };
    placeAtFirst(18'500, 8000);
    m_tools.loadLayout();
    m_tools.stopSorting();
}

void frmTracker::BuildColumns()
{
    constexpr auto right = desktop::Align::right;
    m_tools.addColumns(
        {{"enName", 1500, right, "Name"}, {"enPrice", 1150, right, "Price"}, {"enChange%", 1100, right, "Change%"}});
    for (int point = 1; point <= trackPoints; ++point) {
        const std::string n = std::to_string(point);
        m_tools.addColumns({{"r" + n, 600}, {"d" + n, 1200}, {"p" + n, 1150}, {"p" + n + "%", 1000}});
    }
    lv->computeCells<TrackedStock>(std::bind_front(&frmTracker::compute, this));
}

desktop::MenuLines frmTracker::menuLines()
{
    return {
        {0, "mnuFile", "&File"},
        {1, "mnuTrackHere", "Track Here", doesPlainly(&frmTracker::trackHere)},
        {1, "", "-"},
        {1, "mnuRankHere", "Rank Here", doesPlainly(&frmTracker::rankHere)},
        {1, "", "-"},
        {1, "mnuClearTracker", "Clear Tracker", doesPlainly(&frmTracker::clearTracker)},
        {1, "mnuAddNewStock", "Add New Stock", doesPlainly(&frmTracker::addNewStock)},
        {1, "", "-"},
        {1, "mnuShowDays", "Show Days", "Ctrl+X", does(&frmTracker::toggleDays), ticked(m_showsDays)},
        {1, "", "-"},
        {1, "mnuRefresh", "Refresh", "Ctrl+R", [this] { startRefresh([this] { return UpdateUsingYahoo(); }); }},
        {1, "", "-"},
        {1, "mnuDeleteSelected", "Delete - Selected", doesPlainly(&frmTracker::deleteSelected)},
        {1, "", "-"},
        {1, "mnuColumnsSettings", "Columns - Settings", [this] { return m_tools.chooseColumns(); }},
        {1, "mnuColumnsReset", "Columns - Reset", [this] { m_tools.loadLayout(Columns::reset); }},
        {1, "", "-"},
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "", "-"},
        {1, "mnuExit", "E&xit", [this] { unload(); }},
        {0, "mnuFilter", "Filter"},
        {1, "mnuOnlyStocks", "Only - Stocks", "Ctrl+S", does(&frmTracker::showOnly, Only::stocks),
         ticked(m_only, Only::stocks)},
        {1, "mnuOnlyFunds", "Only - Funds", "Ctrl+F", does(&frmTracker::showOnly, Only::funds),
         ticked(m_only, Only::funds)},
    };
}

// --- Rows

void frmTracker::compute(const TrackedStock& stock, int column, desktop::Cell& cell) const
{
    if (column == priceColumn && stock.ltp > 0)
        cell.set(stock.ltp, Pattern::decimals2);
    if (column == changeColumn && stock.ltp > 0)
        m_tools.setChange(cell, stock.ldcPerc, "%");
    if (column < firstPointColumn)
        return;
    const auto& point = stock.points[static_cast<std::size_t>((column - firstPointColumn) / columnsPerPoint)];
    if (!point)
        return;
    switch ((column - firstPointColumn) % columnsPerPoint) {
    case rank:
        return cell.set(text::fromNumber(point->rank));
    case day:
        return cell.set(m_showsDays ? text::fromNumber(today() - point->day)
                                    : text::format(text::fromDays(point->day), "yyyy-mm-dd"));
    case price:
        return cell.set(point->price, Pattern::decimals2);
    case gain:
        if (stock.ltp > 0)
            m_tools.setChange(cell, Perc(stock.ltp, point->price), "%");
        return;
    }
}

void frmTracker::LoadList()
{
    std::vector<TrackedStock> stocks = database().GetTrackerList(m_tracker);
    std::erase_if(stocks, [this](const TrackedStock& stock) {
        return m_only != Only::all && !(m_only == Only::stocks ? isStockInTracker : isFundInTracker)(stock.iname);
    });
    desktop::ListView::Filling filling(*lv);
    lv->clear();
    m_stocks = std::move(stocks);
    for (const TrackedStock& stock : m_stocks)
        lv->add("K" + stock.iname, stock.iname, &stock);
}

/// Each click turns the order round; who comes back to a percentage after a while wants the best first.
void frmTracker::sortBy(int column)
{
    const events::milliseconds now = m_suite.clock.elapsed();
    if (column == lv->sortColumn() && now - LastSortTime > 10s && lv->column(column).key.ends_with('%'))
        lv->sort(column, desktop::SortOrder::descending);
    else
        m_tools.sortBy(column);
    LastSortTime = now;
}

void frmTracker::toggleDays()
{
    m_showsDays = !m_showsDays;
    LoadList();
}

void frmTracker::showOnly(Only only)
{
    m_only = m_only == only ? Only::all : only;
    LoadList();
}

Task<void> frmTracker::UpdateUsingYahoo()
{
    co_await fetchPrices();
}

Task<bool> frmTracker::fetchPrices()
{
    Names names = listedNames();
    std::erase_if(names, isFundInTracker);
    const std::optional<Quotes> quotes = co_await fetchQuotes(names, QuoteCache::paper);
    if (!quotes)
        co_return false;
    Quotes prices;
    for (TrackedStock& stock : m_stocks) {
        if (const auto quote = quotes->find(stock.iname); quote != quotes->end()) {
            stock.ltp = quote->second.price;
            stock.ldcPerc = quote->second.changePerc;
            prices.emplace(stock.iname, quote->second);
        }
    }
    lv->refresh();
    StatusText("Updating Stocks Table...");
    storePrices(prices, m_session.quotes.cachedAt(QuoteCache::paper));
    co_return true;
}

void frmTracker::storePrices(const Quotes& prices, const std::optional<Moment>& time)
{
    database().storePrices(prices, box::NewNames::add);
    if (!prices.empty())
        m_suite.common.WriteIniValue(m_timeKey, time ? text::format(*time, stamp) : "", "Settings");
    showTime(stamp, time);
}

/// The stored prices are of this tracker's last refresh, or of a later one of the portfolio, which is for all stocks.
void frmTracker::showStoredTime()
{
    const std::optional<Moment> ofAll = storedAt();
    const std::string time =
        std::max(m_suite.common.ReadIniValue(m_timeKey, "Settings"), ofAll ? text::format(*ofAll, stamp) : "");
    StatusText(holdsPricesOf(text::date(time)) ? time : "");
}

// --- Commands

Task<void> frmTracker::trackHere()
{
    const std::optional<int> point = co_await askTrackPoint();
    if (!point)
        co_return;
    // By the table, not the list: a filter that hides all rows must not set the point of all of them.
    const bool isNew = m_tracker == Tracker::market && database().GetTrackerList(m_tracker).empty();
    if (isNew)
        saveInTracker(*point, co_await storeMarketPrices(), m_tracker);
    else if (co_await fetchPrices())
        saveInTracker(*point, listedNames(), m_tracker);
    LoadList();
}

/// The live prices of the main program's stocks. Returns their names.
Task<Names> frmTracker::storeMarketPrices()
{
    Scripts& scripts = m_session.sibling.scripts;
    if (scripts.Count() >= tooManyStocks)
        throw Error(errors::outOfRange, "Scripts count is more than 300. Please Update brackmoor and try again");
    co_await refreshQuotes(scripts, false);
    const std::optional<Moment> time = m_suite.marketTime.timeOfQuotes();
    Names names;
    Quotes prices;
    for (const Script& stock : scripts) {
        names.push_back(stock.iName);
        if (stock.Price > 0)
            prices.emplace(stock.iName, Quote{stock.Price, stock.dChangePerc, dayOf(time)});
    }
    if (prices.empty())
        throw Error(errors::network, "No prices came.");
    storePrices(prices, time);
    co_return names;
}

Task<void> frmTracker::rankHere()
{
    if (const std::optional<int> point = co_await askTrackPoint()) {
        database().SaveTrackerRank(*point, listedNames(), m_tracker);
        LoadList();
    }
}

Task<void> frmTracker::clearTracker()
{
    const std::optional<int> point = co_await askTrackPoint();
    if (!point || !co_await Confirm("Are you aure you want to clear tracker " + std::to_string(*point)))
        co_return;
    co_await m_suite.common.WaitSeconds(2);
    if (!co_await Confirm("Again, are you aure you want to clear tracker " + std::to_string(*point)))
        co_return;
    database().clearTrackPoint(*point, m_tracker);
    LoadList();
}

Task<void> frmTracker::addNewStock()
{
    const std::string name = co_await ask("Enter New Stock Name.");
    if (name.empty())
        co_return co_await m_suite.tell("Please enter valid Stock Name");
    if (!co_await Confirm("Are you aure you want to add Stock Name " + name))
        co_return;
    if (!database().addToTracker(name, m_tracker))
        co_return co_await m_suite.tell(name + " Stock Name already exists");
    LoadList();
}

Task<void> frmTracker::deleteSelected()
{
    const Names names = selectedNames();
    if (names.empty() || !co_await Confirm("Are you sure you want to delete selected stocks from tracking?"))
        co_return;
    database().DeleteFromTracker(names, m_tracker);
    LoadList();
}

}
