// What `box` reads for the lists.

#include <algorithm>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "portfolio/store/Names.h"
#include "portfolio/store/box.h"

namespace portfolio {

using database::Statement;

namespace {

// All lists stand on the same tables, so that a condition that suits one suits all.
const std::string fromTrades =
    " from trades t left join stocks s using (iname) left join cal c on c.idate = t.tradedate ";

// In the order of `tradesOf`: a trade's own columns, then those of its quote.
const std::string single = "select id, pid, t.iname, quantity, tradeprice, tradedate, tradeid, status, closeprice,"
                           " closedays, account, ";
const std::string quoted = std::string("ltp, ldcperc, i52Perc, i50Perc, i200Perc, ") + dayOfPrice;
const std::string unquoted = "0, 0, null, null, null, 0";

/// Of several targets the highest counts; what several closed trades fetched is their average. A quantity of 0 makes a
/// null, which is read as 0.
const std::string consolidated =
    "select 0, 0, t.iname, sum(quantity), sum(quantity * tradeprice) / sum(quantity), max(tradedate), max(tradeid),"
    " status, iif(status = 2, sum(quantity * closeprice) / sum(quantity), max(closeprice)), max(closedays),"
    " max(account), ";

std::vector<trade> tradesOf(Statement row)
{
    // Days are added up and compared, and a file that another program has written may hold anything.
    const auto days = [&](int column) { return std::clamp<std::int64_t>(row.whole(column), -3'000'000, 3'000'000); };
    const auto average = [&](int column) {
        return row.isNull(column) ? std::nullopt : std::optional(row.number(column));
    };
    std::vector<trade> trades;
    while (row.next())
        trades.push_back({row.whole(0), row.whole(1), row.text(2), row.number(3), row.number(4), days(5), row.whole(6),
                          static_cast<int>(row.whole(7)), row.number(8), days(9), row.text(10), row.number(11),
                          row.number(12), average(13), average(14), average(15), days(16)});
    return trades;
}

trade theOne(Statement row)
{
    std::vector<trade> found = tradesOf(std::move(row));
    if (found.empty())
        throw Error(database::failed, "The trade has been deleted meanwhile.");
    return found.front();
}

std::vector<trade> onPaper(std::vector<trade> trades)
{
    for (trade& position : trades)
        position.status = trade::paper;
    return trades;
}

Names namesOf(Statement row)
{
    Names names;
    while (row.next())
        names.push_back(row.text(0));
    return names;
}

struct Grouping {
    std::string key;
    std::string order;
};

Grouping groupingOf(ViewBy view)
{
    const Grouping all[] = {
        {"t.pid", "1"},         {"c.idate", "1 desc"}, {"c.iweek", "1 desc"},
        {"c.imonth", "1 desc"}, {"c.iyear", "1 desc"}, {"t.iname", "max(tradedate) desc, 1"},
    };
    return all[static_cast<int>(view)];
}

/// Gives the groups the names of their boxes, and appends the boxes without totals.
void nameBoxes(std::vector<Group>& groups, const std::vector<BoxEntry>& boxes)
{
    for (Group& group : groups)
        group.name = "(no box)";
    for (const auto& [pid, name] : boxes) {
        const std::string key = text::fromNumber(pid);
        if (auto group = std::ranges::find(groups, key, &Group::key); group != groups.end())
            group->name = name;
        else
            groups.push_back({key, name});
    }
}

}

Condition inGroup(ViewBy view, const std::string& key)
{
    return {groupingOf(view).key + " = ?", {key}}; // SQLite compares the text with a column of numbers as a number.
}

std::vector<trade> box::GetList(const Condition& where)
{
    return tradesOf(m_db.query(
        single + quoted + fromTrades + "where " + where.sql + " order by tradedate desc, id desc", where.values));
}

std::vector<trade> box::GetConsolidatedList(const Condition& where)
{
    std::vector<trade> trades = tradesOf(m_db.query(consolidated + quoted + fromTrades + "where " + where.sql +
                                                        " group by t.iname, status order by max(tradedate) desc",
                                                    where.values));
    for (trade& position : trades)
        if (position.status == trade::paper)
            position.LTP = position.tradePrice;
    return trades;
}

std::vector<trade> box::GetPaperList()
{
    return onPaper(tradesOf(m_db.query(single + unquoted + " from paper t order by tradedate desc, id desc")));
}

std::vector<trade> box::GetConsolidatedPaperList()
{
    return onPaper(tradesOf(m_db.query(consolidated + unquoted + " from paper t group by iname order by iname")));
}

trade box::GetTrade(std::int64_t id)
{
    return theOne(m_db.query(single + quoted + fromTrades + "where id = ?", {id}));
}

trade box::GetPaperTrade(std::int64_t id)
{
    return theOne(m_db.query(single + unquoted + " from paper t where id = ?", {id}));
}

Groups box::GetGroups(ViewBy view, const Condition& where)
{
    const auto [key, order] = groupingOf(view);
    const std::string sql = "select " + key + ", count(*), total(quantity), total(quantity * tradeprice)," +
                            " total(quantity * case when status = 2 then closeprice when ltp > 0 then ltp else"
                            " tradeprice end)" +
                            fromTrades + "where " + where.sql + " group by 1 order by " + order;
    Groups groups;
    for (Statement row = m_db.query(sql, where.values); row.next();) {
        groups.each.push_back(
            {row.text(0), row.text(0), row.number(view == ViewBy::names ? 2 : 1), row.number(3), row.number(4)});
        groups.all.count += row.number(1);
        groups.all.invested += row.number(3);
        groups.all.value += row.number(4);
    }
    if (view == ViewBy::boxes)
        nameBoxes(groups.each, boxes());
    return groups;
}

ByName<PriceRange> box::GetMaxMinList()
{
    ByName<PriceRange> ranges;
    for (Statement row = m_db.query("select iname, max(tradeprice), min(tradeprice) from trades where tradeprice > 0"
                                    " group by iname");
         row.next();)
        ranges[row.text(0)] = {row.number(1), row.number(2)};
    return ranges;
}

void box::check(const Condition& where)
{
    m_db.query("select count(*)" + fromTrades + "where " + where.sql, where.values).next();
}

Names box::accounts()
{
    return namesOf(m_db.query("select distinct account from trades order by 1"));
}

std::vector<BoxEntry> box::boxes()
{
    std::vector<BoxEntry> entries;
    for (Statement row = m_db.query("select pid, pname from ports order by pname"); row.next();)
        entries.push_back({row.whole(0), row.text(1)});
    return entries;
}

Names box::GetStockNames()
{
    return namesOf(m_db.query("select iname from stocks where length(iname) < ?"
                              " and iname not in ('LAKSHMIEFL', 'LAKSHVILAS') union select iname from paper",
                              {boxFundLength}));
}

}
