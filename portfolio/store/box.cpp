#include "portfolio/store/box.h"

#include <numeric>

#include "platform/text/Error.h"
#include "shared/settings/Configuration.h"

namespace portfolio {

using database::Statement;
using database::Transaction;

namespace {

std::string tables()
{
    const std::string trade = ", pid integer, iname text collate nocase, quantity real, tradeprice real,"
                              " tradedate integer, tradeid integer, status integer, closeprice real,"
                              " closedays integer, account text collate nocase)";
    const std::string tracker =
        " (iname text collate nocase unique,"
        " d1 integer, p1 real, r1 real, d2 integer, p2 real, r2 real, d3 integer, p3 real, r3 real,"
        " d4 integer, p4 real, r4 real, d5 integer, p5 real, r5 real)";
    const std::string all[] = {
        "trades (id integer primary key autoincrement" + trade,
        "paper (id integer primary key autoincrement" + trade,
        "deleted (id integer" + trade,
        "stocks (iname text collate nocase primary key, ltp real, ldcperc real, i52Perc real, i50Perc real,"
        " i200Perc real) without rowid",
        "pricedays (iname text collate nocase primary key, price real, day integer) without rowid",
        "ports (pid integer primary key autoincrement, pname text collate nocase)",
        "cal (idate integer primary key, iweek integer, imonth integer, iyear integer)",
        tableOf(Tracker::portfolio) + tracker,
        tableOf(Tracker::market) + tracker,
    };
    std::string script;
    for (const std::string& table : all)
        script += "create table if not exists " + table + ";";
    return script + "create index if not exists tradesByDay on trades (tradedate, tradeid);";
}

database::Value orNull(const std::optional<double>& figure)
{
    return figure ? database::Value(*figure) : nullptr;
}

}

box::box(const std::string& database) : m_db(database, tables()) {}

void box::needPortfolio(const std::string& database)
{
    database::Connection file(database);
    const bool isEmpty = !file.query("select 1 from sqlite_schema").next();
    if (!isEmpty && !file.query("select 1 from sqlite_schema where name = 'ports' collate nocase").next())
        throw Error(database::failed, database + " is no portfolio.");
}

std::string box::tidy(std::string_view typed)
{
    return text::replace(text::trim(typed), "\r\n", " - ");
}

// --- Trades

std::int64_t box::store(const std::string& table, const trade& t)
{
    const std::string columns =
        " (pid, iname, quantity, tradeprice, tradedate, tradeid, status, closeprice, closedays, account) ";
    const std::string places = "(?, ?, ?, ?, ?, ?, ?, ?, ?, ?)";
    database::Values values{t.Pid,     tidy(t.iname), t.quantity,   t.tradePrice, t.tradeDate,
                            t.tradeID, t.status,      t.closePrice, t.closeDays,  tidy(t.account)};
    if (t.iD == 0) {
        m_db.execute("insert into " + table + columns + "values " + places, values);
        return m_db.lastId();
    }
    values.emplace_back(t.iD);
    if (m_db.execute("update " + table + " set" + columns + "= " + places + " where id = ?", values) == 0)
        throw Error(database::failed, "The trade has been deleted meanwhile.");
    return t.iD;
}

std::int64_t box::UpdateTrade(const trade& position)
{
    Transaction transaction(m_db);
    addDays({position.tradeDate});
    const std::int64_t id = store("trades", position);
    transaction.commit();
    return id;
}

std::int64_t box::UpdatePaperTrade(const trade& position)
{
    return store("paper", position);
}

bool box::editTrade(const trade& read, const trade& edited)
{
    Transaction transaction(m_db);
    if (!GetTrade(read.iD).isStoredAs(read))
        return false;
    UpdateTrade(edited);
    transaction.commit();
    return true;
}

bool box::editPaperTrade(const trade& read, const trade& edited)
{
    Transaction transaction(m_db);
    if (!GetPaperTrade(read.iD).isStoredAs(read))
        return false;
    UpdatePaperTrade(edited);
    transaction.commit();
    return true;
}

void box::addPosition(const trade& position)
{
    Transaction transaction(m_db);
    UpdateTrade(position);
    m_db.execute("insert or ignore into stocks (iname) values (?)", {tidy(position.iname)});
    transaction.commit();
}

bool box::TradeExists(std::int64_t tradeDate, std::int64_t tradeID)
{
    return m_db.query("select 1 from trades where tradedate = ? and tradeid = ?", {tradeDate, tradeID}).next();
}

void box::deleteTrades(const Ids& ids)
{
    Transaction transaction(m_db);
    forEach("insert into deleted select * from trades where id = ?", ids);
    forEach("delete from trades where id = ?", ids);
    transaction.commit();
}

void box::deletePaperTrades(const Ids& ids)
{
    forEach("delete from paper where id = ?", ids);
}

void box::deletePaperTrades(const Names& names)
{
    forEach("delete from paper where iname = ?", names);
}

int box::moveTrades(const Ids& ids, std::int64_t to)
{
    return forEach("update trades set pid = ?1 where pid <> ?1 and id = ?2", ids, {to});
}

int box::moveTrades(const Names& names, std::int64_t from, std::int64_t to)
{
    return forEach("update trades set pid = ?1 where pid <> ?1 and pid = ?2 and iname = ?3", names, {to, from});
}

void box::renameStock(std::string_view from, std::string_view to)
{
    m_db.execute("update trades set iname = ? where iname = ?", {tidy(to), from});
}

void box::changeTrades(const Ids& ids, const std::function<void(trade&)>& change)
{
    Transaction transaction(m_db);
    for (std::int64_t id : ids) {
        trade position = GetTrade(id);
        change(position);
        UpdateTrade(position);
    }
    transaction.commit();
}

void box::addBonus(std::string_view name, std::int64_t day, double shares)
{
    Transaction transaction(m_db);
    double held = 0;
    for (auto sum = m_db.query("select total(quantity) from trades where iname = ? and tradedate <= ? and status = 1",
                               {name, day});
         sum.next();)
        held = sum.number(0);
    if (held == 0)
        throw Error(errors::divisionByZero, "No shares were held on that date.");
    if (!((held + shares) / held > 0))
        throw Error(errors::invalidArgument, "That would leave no shares.");
    // Multiplied first, so that 1 share for 3 gives exactly 4.
    m_db.execute("update trades set quantity = quantity * ?1 / ?2, tradeprice = tradeprice * ?2 / ?1"
                 " where iname = ?3 and tradedate <= ?4 and status <> 2",
                 {held + shares, held, name, day});
    transaction.commit();
}

std::vector<bool> box::importTrades(const std::vector<trade>& trades, Known known)
{
    Transaction transaction(m_db);
    std::vector<bool> stored;
    for (const trade& position : trades) {
        stored.push_back(known == Known::store || !TradeExists(position.tradeDate, position.tradeID));
        if (stored.back())
            UpdateTrade(position);
    }
    transaction.commit();
    return stored;
}

std::vector<bool> box::updateAccounts(const std::vector<trade>& trades)
{
    Transaction transaction(m_db);
    Statement update = m_db.prepare("update trades set account = ? where tradedate = ? and tradeid = ?");
    std::vector<bool> found;
    for (const trade& position : trades)
        found.push_back(update.run({tidy(position.account), position.tradeDate, position.tradeID}) > 0);
    transaction.commit();
    return found;
}

// --- Boxes

void box::addBox(std::string_view name)
{
    m_db.execute("insert into ports (pname) select ?1 where not exists (select 1 from ports where pname = ?1)",
                 {tidy(name)});
}

void box::renameBox(std::int64_t pid, std::string_view name)
{
    m_db.execute("update ports set pname = ? where pid = ?", {tidy(name), pid});
}

bool box::holdsTrades(std::int64_t pid)
{
    return m_db.query("select 1 from trades where pid = ?", {pid}).next();
}

void box::deleteBox(std::int64_t pid)
{
    Transaction transaction(m_db);
    m_db.execute("delete from trades where pid = ?", {pid});
    m_db.execute("delete from ports where pid = ?", {pid});
    transaction.commit();
}

// --- Prices and days

void box::storePrices(const Quotes& quotes, NewNames newNames, Averages averages)
{
    Transaction transaction(m_db);
    Statement add = m_db.prepare(newNames == NewNames::ifTraded
                                     ? "insert or ignore into stocks (iname) select iname from trades where iname = ?"
                                     : "insert or ignore into stocks (iname) values (?)");
    Statement setPrice = m_db.prepare("update stocks set ltp = ?, ldcperc = ? where iname = ?");
    Statement setDay =
        m_db.prepare("insert or replace into pricedays select iname, ltp, ? from stocks where iname = ?");
    Statement setAverages = m_db.prepare("update stocks set i52Perc = ?, i50Perc = ?, i200Perc = ? where iname = ?");
    for (const auto& [name, quote] : quotes) {
        if (newNames != NewNames::skip)
            add.run({name});
        setPrice.run({quote.price, quote.changePerc, name});
        setDay.run({quote.day, name});
        if (averages == Averages::store)
            setAverages.run({orNull(quote.i52Perc), orNull(quote.i50Perc), orNull(quote.i200Perc), name});
    }
    transaction.commit();
}

Quote box::lastPrice(std::string_view name)
{
    Statement row =
        m_db.query(std::string("select ltp, ldcperc, ") + dayOfPrice + " from stocks s where iname = ?", {name});
    return row.next() ? Quote{row.number(0), row.number(1), row.whole(2)} : Quote();
}

std::int64_t box::lastPriceDay()
{
    Statement row = m_db.query(std::string("select max(") + dayOfPrice + ") from stocks s");
    return row.next() ? row.whole(0) : 0;
}

void box::addTradedStocks()
{
    m_db.execute("insert or ignore into stocks (iname) select distinct iname from trades");
}

void box::rebuildStocksTable()
{
    Transaction transaction(m_db);
    m_db.execute("delete from stocks where iname not in (select iname from trades)");
    addTradedStocks();
    transaction.commit();
}

void box::addDays(const std::vector<std::int64_t>& days)
{
    Statement insert = m_db.prepare("insert or ignore into cal (idate, iweek, imonth, iyear) values (?, ?, ?, ?)");
    for (std::int64_t day : days) {
        const Moment date = text::fromDays(day);
        insert.run({day, Configuration::GetWeeks(date), Configuration::GetMonths(date), text::year(date)});
    }
}

void box::rebuildCalendar(std::int64_t firstDay, std::int64_t lastDay)
{
    std::vector<std::int64_t> days(static_cast<std::size_t>(std::max<std::int64_t>(lastDay - firstDay + 1, 0)));
    std::iota(days.begin(), days.end(), firstDay);
    Transaction transaction(m_db);
    for (auto row = m_db.query("select distinct tradedate from trades"); row.next();)
        days.push_back(row.whole(0));
    m_db.execute("delete from cal");
    addDays(days);
    transaction.commit();
}

}
