// GetBhavCopies: stocks and futures into the database.

#include <algorithm>
#include <set>

#include "charttable/exchange/DayFiles.h"
#include "charttable/exchange/GetBhavCopies.h"
#include "charttable/exchange/eq.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Perc.h"
#include "platform/text/Text.h"
#include "shared/exchange/EndOfDay.h"
#include "shared/settings/Suite.h"

using database::Connection;
using database::Transaction;

namespace charttable {

namespace {

constexpr std::string_view storedSeries[] = {"EQ", "BE", "BZ", "SM", "ST"};
constexpr std::string_view fnoIndices[] = {"BANKNIFTY", "NIFTY",       "NIFTYCPSE",  "NIFTYINFRA",
                                           "NIFTYIT",   "NIFTYPHARMA", "NIFTYMID50", "NIFTYPSE"};

std::string FnOIndexName(std::string_view symbol)
{
    const std::string name = text::upper(symbol);
    return std::ranges::count(fnoIndices, name) ? "^" + name : name;
}

void deleteStocks(Connection& db, std::int64_t day)
{
    db.execute("DELETE FROM EQ WHERE idate = ? AND iname NOT LIKE '^%'", {day});
}

// These two write within the caller's transaction.

void storeCash(Connection& db, std::int64_t day, const std::string& folder)
{
    const std::string name = cashFile.name(day), text = text::replace(files::read(folder + name), " ", "");
    database::Statement insertion = eq::insertion(db);
    std::set<std::int64_t> replaced;
    for (const std::string_view line : cashFile.rows(text, name)) {
        if (!std::ranges::count(storedSeries, Fields(line)[1]))
            continue;
        eq row;
        row.Update_sec_bhavdata_full_data(line);
        if (replaced.insert(row.idate).second)
            deleteStocks(db, row.idate);
        row.InsertData(insertion);
    }
}

void storeFutures(Connection& db, std::int64_t day, const std::string& folder, std::string_view table)
{
    const std::string name = fnoFile.name(day), text = files::read(folder + name);
    const std::string quoted = '"' + text::replace(table, "\"", "\"\"") + '"';
    db.execute("DELETE FROM " + quoted);
    database::Statement insertion = db.prepare("INSERT INTO " + quoted + " VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)");
    for (const std::string_view line : fnoFile.rows(text, name)) {
        if (const std::string_view kind = text::piece(line, ',', 0); kind != "FUTIDX" && kind != "FUTSTK")
            continue;
        const Fields fields(line);
        if (text::leadingNumber(fields[5]) < 0 || fields[3] != "0")
            continue;
        const double interest = fields.number(12);
        insertion.run({FnOIndexName(fields[1]), Configuration::GetDays(fields.date(2)), fields.number(5),
                       fields.number(6), fields.number(7), fields.number(8), std::min(interest, largestCount),
                       text::Perc(interest, interest - fields.number(13)), Configuration::GetDays(fields.date(14))});
    }
}

}

void GetBhavCopies::ImportCashCopy(std::int64_t day, const std::string& folder)
{
    importDay(day, folder, {.cash = true}, {});
}

void GetBhavCopies::ImportFnOBhavcopy(std::int64_t day, const std::string& folder, std::string_view table)
{
    Connection db = openEndOfDay(m_suite);
    Transaction transaction(db);
    storeFutures(db, day, folder, table);
    transaction.commit();
}

void GetBhavCopies::importDay(std::int64_t day, const std::string& folder, Steps steps, const Status& status)
{
    Connection db = openEndOfDay(m_suite);
    std::optional<Transaction> transaction(std::in_place, db);
    if (steps.deleteFirst && steps.cash) // No other import brings the day's stocks back.
        deleteStocks(db, day);
    if (steps.cash)
        storeCash(db, day, folder);
    if (steps.cash && steps.fno) {
        transaction->commit();
        transaction.emplace(db);
    }
    if (steps.fno) {
        status("importing nfo bhavcopy file...");
        storeFutures(db, day, folder, "FNO");
    }
    transaction->commit();
}

bool GetBhavCopies::ImportBSECashCopy(std::int64_t day, const std::string& folder)
{
    const DayFile& kind = files::exists(folder + oldBseFile.name(day)) ? oldBseFile : bseFile;
    const std::string name = kind.name(day);
    if (!files::exists(folder + name))
        return false;
    const std::string text = files::read(folder + name);

    Connection db = openBseEndOfDay(m_suite);
    Transaction transaction(db);
    db.execute("DELETE FROM Q WHERE idate = ?", {day});
    database::Statement insertion = eq::bseInsertion(db);
    for (const std::string_view line : kind.rows(text, name)) {
        const std::string padded = std::string(line) + ",,,,,"; // Older files have no ISIN.
        const Fields fields(padded);
        if (fields[3] != "Q" || fields[9].empty())
            continue;
        eq row{.iname = std::string(text::trim(fields[1])),
               .iseries = std::string(text::trim(fields[2])),
               .iopen = fields.rounded(4),
               .ihigh = fields.rounded(5),
               .ilow = fields.rounded(6),
               .iclose = fields.rounded(7),
               .ilast = fields.rounded(8),
               .ixclose = fields.rounded(9),
               .ivolume = fields.rounded(11),
               .ivalue = fields.rounded(12),
               .itotaltrades = fields.rounded(10),
               .isin = std::string(text::trim(fields[14]))};
        row.setDay(text::fromDays(day));
        row.insertBseData(insertion, fields.number(0));
    }
    transaction.commit();
    files::remove(folder + name);
    return true;
}

void GetBhavCopies::UpdateEQ3()
{
    const std::int64_t day = m_suite.config.Files123Date;
    const int year = Configuration::GetYear(text::fromDays(day));
    Connection db = openEndOfDay(m_suite);
    Transaction transaction(db);
    db.execute("DELETE FROM EQ3 WHERE iYear = ?", {year});
    // First and last go by the date, in whatever order the days were imported; the files' day counts as the last.
    db.execute(R"(
        INSERT INTO EQ3 (iName, iOpen, iHigh, iLow, iClose, iVol, iYear)
        SELECT iname, opened, MAX(ihigh), MIN(ilow), closed, TOTAL(iv) / 100000, ?1
        FROM (SELECT iname, ihigh, ilow, iv,
                     FIRST_VALUE(iopen) OVER (PARTITION BY iname ORDER BY idate) AS opened,
                     FIRST_VALUE(iclose) OVER (PARTITION BY iname ORDER BY idate = ?2 DESC, idate DESC) AS closed
              FROM EQ WHERE iyear = ?1)
        GROUP BY iname)",
               {year, day});
    transaction.commit();
}

}
