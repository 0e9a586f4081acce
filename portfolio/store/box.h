#pragma once
// The portfolio database. A `box` is the open file for one piece of work, and is never kept while a task waits:
//
//     box(path).UpdateTrade(position);
//
// Each call that writes is one transaction. Names and accounts compare without regard to case, ids are never used
// twice, and the day of every stored trade is in the calendar table.

#include <array>
#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

#include "platform/text/Text.h"
#include "portfolio/store/Condition.h"
#include "portfolio/store/trade.h"

namespace portfolio {

template <class T>
using ByName = std::unordered_map<std::string, T, text::NoCaseHash, text::NoCaseEqual>;
using Ids = std::vector<std::int64_t>;
using Names = std::vector<std::string>;

enum class ViewBy { boxes, dates, weeks, months, years, names };

/// The totals of a box, a period or a name.
struct Group {
    std::string key;  // the box's or period's number, or the name
    std::string name; // the box's name; for all others the same as `key`
    double count = 0; // of trades; for a name, its units
    double invested = 0;
    double value = 0; // a closed trade adds what it fetched, an open one without a quote its cost
};
struct Groups {
    Group all;
    std::vector<Group> each;
};
/// The trades of the group with that key.
Condition inGroup(ViewBy view, const std::string& key);

struct PriceRange {
    double hp = 0, lp = 0;
};

struct BoxEntry {
    std::int64_t pid;
    std::string name;
};

/// What a source of prices tells of a name; 0, or none, where it doesn't.
struct Quote {
    double price = 0;
    double changePerc = 0;
    std::int64_t day = 0;          // that the price is of
    double change = 0;             // the change as an amount; the database doesn't keep it
    std::optional<double> i50Perc; // a young stock has no averages
    std::optional<double> i200Perc;
    std::optional<double> i52Perc;
    bool operator==(const Quote&) const = default;
};
using Quotes = ByName<Quote>;

/// In a query of `stocks s`: the day that `ltp` is of. Older versions write prices without one; those have none.
inline constexpr const char* dayOfPrice = "(select day from pricedays p where p.iname = s.iname and p.price = s.ltp)";

enum class Tracker { portfolio = 1, market = 2 };
std::string tableOf(Tracker tracker);
inline constexpr int trackPoints = 5;

struct TrackedStock {
    struct Point {
        std::int64_t day;
        double price;
        std::int64_t rank; // 0 until it was ranked
    };
    std::string iname;
    double ltp = 0; // 0 without a price
    double ldcPerc = 0;
    std::array<std::optional<Point>, trackPoints> points;
};

class box
{
public:
    /// A missing or empty file gets its tables.
    explicit box(const std::string& database);
    /// An error for a file that holds something else, such as the exchange's files. It stays as it is.
    static void needPortfolio(const std::string& database);

    database::Connection& Cn() { return m_db; }

    // --- Lists (BoxLists.cpp). Trades come newest first.

    std::vector<trade> GetList(const Condition& where);
    /// One row for each name and status.
    std::vector<trade> GetConsolidatedList(const Condition& where);
    std::vector<trade> GetPaperList();
    std::vector<trade> GetConsolidatedPaperList(); // by name
    /// An error when the trade no longer exists.
    trade GetTrade(std::int64_t id);
    trade GetPaperTrade(std::int64_t id);
    /// Every box, also one of which no trade passes; periods and names from the newest down.
    Groups GetGroups(ViewBy view, const Condition& where);
    ByName<PriceRange> GetMaxMinList();
    /// An error when the database can't read the lists with this condition.
    void check(const Condition& where);
    Names accounts();
    std::vector<BoxEntry> boxes(); // by name
    /// The names that the quote service is asked for.
    Names GetStockNames();

    // --- Trades

    /// Inserts a trade without an id, else updates its row. Returns the id.
    std::int64_t UpdateTrade(const trade& position);
    std::int64_t UpdatePaperTrade(const trade& position);
    // Both store what became of a trade that was read a while ago. False, and nothing is stored, when it has been
    // changed since: a bonus or a move must not be written over.
    bool editTrade(const trade& read, const trade& edited);
    bool editPaperTrade(const trade& read, const trade& edited);
    /// A new trade, whose name gets quotes from now on.
    void addPosition(const trade& position);
    bool TradeExists(std::int64_t tradeDate, std::int64_t tradeID);
    /// Moves the trades to table `deleted`.
    void deleteTrades(const Ids& ids);
    void deletePaperTrades(const Ids& ids);
    void deletePaperTrades(const Names& names);
    // Both return how many trades changed their box.
    int moveTrades(const Ids& ids, std::int64_t to);
    int moveTrades(const Names& names, std::int64_t from, std::int64_t to);
    void renameStock(std::string_view from, std::string_view to);
    /// Stores each trade as `change` leaves it. A trade whose id `change` has set to 0 is stored as a further one.
    void changeTrades(const Ids& ids, const std::function<void(trade&)>& change);
    /// Spreads the shares over the name's open trades up to that day, each of which keeps its invested sum. Paper
    /// trades grow alike; what was sold gets nothing.
    void addBonus(std::string_view name, std::int64_t day, double shares);

    enum class Known { skip, store };
    /// Says for each whether it was stored.
    std::vector<bool> importTrades(const std::vector<trade>& trades, Known known);
    /// Gives the stored trades with these days and broker's ids these accounts. Says for each whether there was one.
    std::vector<bool> updateAccounts(const std::vector<trade>& trades);

    // --- Boxes

    /// Nothing happens when there is one of that name.
    void addBox(std::string_view name);
    void renameBox(std::int64_t pid, std::string_view name);
    bool holdsTrades(std::int64_t pid);
    void deleteBox(std::int64_t pid); // with its trades

    // --- Prices and days

    enum class NewNames { skip, add, ifTraded };
    enum class Averages { keep, store };
    void storePrices(const Quotes& quotes, NewNames newNames, Averages averages = Averages::keep);
    Quote lastPrice(std::string_view name); // with price 0 when there is none
    std::int64_t lastPriceDay();            // 0 when no price has a known day
    /// Adds the names of all trades to the stocks, so that they get quotes.
    void addTradedStocks();
    /// Makes the stocks exactly the names of the trades. Names that stay keep their prices.
    void rebuildStocksTable();
    /// Forgets every name and its prices.
    void UpdateStocksTable() { m_db.execute("delete from stocks"); }
    void rebuildCalendar(std::int64_t firstDay, std::int64_t lastDay);

    // --- Trackers (BoxTrackers.cpp). Points count from 1. A name that ends in "2" is neither tracked nor ranked.

    std::vector<TrackedStock> GetTrackerList(Tracker tracker);
    /// Tracks each at its stored price, under the day of that price. False when some have no price of a known day:
    /// these are added too, but their point stays as it was.
    bool SaveInTracker(int point, Names names, Tracker tracker);
    /// Stores the place of each name in `ranked` as its rank.
    void SaveTrackerRank(int point, const Names& ranked, Tracker tracker);
    void clearTrackPoint(int point, Tracker tracker);
    /// False when it is there already.
    bool addToTracker(std::string_view name, Tracker tracker);
    void DeleteFromTracker(const Names& names, Tracker tracker);

private:
    /// A text as it is stored: on one line, without blanks around it.
    static std::string tidy(std::string_view typed);
    std::int64_t store(const std::string& table, const trade& position);
    void addDays(const std::vector<std::int64_t>& days);
    /// Runs a statement once for each item, which is its last value, in one transaction. Returns the changed rows.
    template <class Item>
    int forEach(std::string_view sql, const std::vector<Item>& items, database::Values values = {})
    {
        database::Transaction transaction(m_db);
        database::Statement statement = m_db.prepare(sql);
        values.emplace_back();
        int changed = 0;
        for (const Item& item : items) {
            values.back() = item;
            changed += statement.run(values);
        }
        transaction.commit();
        return changed;
    }

    database::Connection m_db;
};

}
