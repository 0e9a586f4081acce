// The rows of the end-of-day table that the server doesn't have yet.

#include <algorithm>
#include <unordered_map>

#include "main/Program.h"
#include "main/maintenance/Maintenance.h"
#include "platform/files/Files.h"
#include "shared/exchange/EndOfDay.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace maintenance {

namespace {

constexpr int rowsPerBreath = 2000;

struct Row {
    std::int64_t id;
    std::int64_t day;
    std::string line;
};
using RowsByName = std::unordered_map<std::string, std::vector<Row>, text::NoCaseHash, text::NoCaseEqual>;

/// Reads the rows that weren't exported yet, of all names that `rows` has. One pass serves all of them: the table is
/// ordered by days, not by names.
Task<void> readUnexported(database::Connection& db, RowsByName& rows)
{
    database::Statement row = db.query("SELECT iname, idate, iopen, ihigh, ilow, iclose, ixclose, iv, idv, iweek, "
                                       "rowid, iexported FROM EQ");
    constexpr int id = 10, exported = 11;
    for (int seen = 1; row.next(); ++seen) {
        if (const auto stock = row.whole(exported) == 1 ? rows.end() : rows.find(row.text(0)); stock != rows.end()) {
            std::string line;
            for (int column = 0; column < id; ++column)
                line += row.text(column) + (column + 1 < id ? "," : "\r\n");
            stock->second.push_back({row.whole(id), row.whole(1), std::move(line)});
        }
        if (seen % rowsPerBreath == 0)
            co_await events::nextTurn();
    }
}

Task<void> writeFile(Program& program)
{
    program.watch().ShowMessage("Opening MS Access Connection...");
    database::Connection db = openEndOfDay(program.suite);
    // No import gets in between, and the marks count only once the file is on the disk.
    database::Transaction transaction(db);

    program.watch().ShowMessage("retrieving Records to Export...");
    std::vector<std::string> names;
    RowsByName rows;
    for (const Script& stock : program.scripts)
        if (rows.try_emplace(stock.iName).second)
            names.push_back(stock.iName);
    co_await readUnexported(db, rows);

    std::string file;
    database::Statement mark = db.prepare("UPDATE EQ SET iexported = 1 WHERE rowid = ?");
    for (const std::string& name : names) {
        program.watch().ShowMessage("Exporting " + name);
        std::vector<Row>& own = rows[name];
        std::ranges::stable_sort(own, {}, &Row::day);
        for (const Row& row : own) {
            file += row.line;
            mark.run({row.id});
        }
        if (!own.empty())
            co_await events::nextTurn();
    }
    files::save(program.suite.config.fireDir() + "eq123.csv", file);
    transaction.commit();
}

}

Task<void> exportEndOfDay(Program& program)
{
    co_await writeFile(program);
    program.watch().ShowMessage("Ready...");
    co_await program.suite.tell("Export Process has been finished. ");
}

}
