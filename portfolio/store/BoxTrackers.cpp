// The two tracker tables of `box`.

#include "portfolio/store/box.h"

namespace portfolio {

using database::Statement;
using database::Transaction;

namespace {

bool isTracked(std::string_view name)
{
    return !name.ends_with('2');
}

/// "@" stands for the table, "#" for the point's number.
std::string written(std::string_view sql, Tracker tracker, int point = 0)
{
    return text::replace(text::replace(sql, "@", tableOf(tracker)), "#", std::to_string(point));
}

}

std::string tableOf(Tracker tracker)
{
    return "tracker" + std::to_string(static_cast<int>(tracker));
}

std::vector<TrackedStock> box::GetTrackerList(Tracker tracker)
{
    Statement row = m_db.query(written("select t.iname, ltp, ldcperc, d1, p1, r1, d2, p2, r2, d3, p3, r3, d4, p4, r4,"
                                       " d5, p5, r5 from @ t left join stocks s using (iname) order by t.rowid",
                                       tracker));
    std::vector<TrackedStock> stocks;
    while (row.next()) {
        TrackedStock stock{row.text(0), row.number(1), row.number(2)};
        int column = 3;
        for (auto& point : stock.points) {
            if (!row.isNull(column))
                point = {row.whole(column), row.number(column + 1), row.whole(column + 2)};
            column += 3;
        }
        stocks.push_back(std::move(stock));
    }
    return stocks;
}

bool box::SaveInTracker(int point, Names names, Tracker tracker)
{
    std::erase_if(names, [](const std::string& name) { return !isTracked(name); });
    const std::string price =
        std::string("select ltp, ") + dayOfPrice + " day from stocks s where iname = ?1 and ltp > 0";
    Transaction transaction(m_db);
    forEach(written("insert or ignore into @ (iname) values (?)", tracker), names);
    const int priced = forEach(
        written("update @ set d# = day, p# = ltp from (" + price + ") where day > 0 and iname = ?1", tracker, point),
        names);
    transaction.commit();
    return priced == std::ssize(names);
}

void box::SaveTrackerRank(int point, const Names& ranked, Tracker tracker)
{
    Transaction transaction(m_db);
    Statement save = m_db.prepare(written("update @ set r# = ? where iname = ?", tracker, point));
    for (std::size_t place = 0; place < ranked.size(); ++place)
        if (isTracked(ranked[place]))
            save.run({place + 1, ranked[place]});
    transaction.commit();
}

void box::clearTrackPoint(int point, Tracker tracker)
{
    m_db.execute(written("update @ set r# = null, d# = null, p# = null", tracker, point));
}

bool box::addToTracker(std::string_view name, Tracker tracker)
{
    return m_db.execute(written("insert or ignore into @ (iname) values (?)", tracker), {tidy(name)}) > 0;
}

void box::DeleteFromTracker(const Names& names, Tracker tracker)
{
    forEach(written("delete from @ where iname = ?", tracker), names);
}

}
