// GetBhavCopies: the indices' rows of the table EQ.

#include <set>

#include "charttable/exchange/DayFiles.h"
#include "charttable/exchange/GetBhavCopies.h"
#include "charttable/exchange/eq.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/exchange/EndOfDay.h"
#include "shared/pricefiles/SensexFile.h"
#include "shared/settings/ExchangePages.h"
#include "shared/settings/Suite.h"

using database::Connection;
using database::Transaction;

namespace charttable {

namespace {

constexpr std::string_view sensex = "^SENSEX";

struct Index {
    std::string_view title; // in the exchange's file
    std::string_view name;
};
constexpr Index indices[] = {
    {"Nifty 50", "^NIFTY"}, {"Nifty Bank", "^BANKNIFTY"}, {"NIFTY FINANCIAL SERVICES", "^FINNIFTY"}};

/// Empty for an index that isn't stored.
std::string_view IndexName(std::string_view title)
{
    const std::string modern = text::replace(title, "CNX", "Nifty");
    for (const Index& index : indices)
        if (text::equalNoCase(index.title, modern))
            return index.name;
    return {};
}

/// An error when the index has no row yet: nobody knows where its history should begin.
std::int64_t newestDay(Connection& db, std::string_view name)
{
    database::Statement row = db.query("SELECT idate FROM EQ WHERE iname = ? ORDER BY idate DESC LIMIT 1", {name});
    if (!row.next())
        throw Error(errors::outOfRange, "The database holds no row of " + std::string(name));
    return row.whole(0);
}

/// Puts each row in place of the stored one with its name and day.
void store(Connection& db, const std::vector<eq>& rows)
{
    Transaction transaction(db);
    database::Statement deletion = db.prepare("DELETE FROM EQ WHERE idate = ? AND iname = ?");
    database::Statement insertion = eq::insertion(db);
    for (const eq& row : rows) {
        deletion.run({row.idate, row.iname});
        row.InsertData(insertion);
    }
    transaction.commit();
}

bool isWholeIndexFile(const std::string& path)
{
    try {
        // Empty lines don't end this kind of file.
        const std::vector<std::string> lines = files::lines(path, files::EmptyLines::skip);
        indexFile.rows(text::join(lines, "\n"), path);
        return true;
    } catch (const Error&) {
        return false;
    }
}

std::vector<eq> readIndexFile(const std::string& folder, std::int64_t day)
{
    const std::string name = indexFile.name(day), text = files::read(folder + name);
    std::vector<eq> rows;
    std::set<std::string_view> done;
    for (const std::string_view line : files::linesIn(text, files::EmptyLines::skip)) {
        const std::string_view index = IndexName(text::piece(line, ',', 0));
        if (index.empty() || !done.insert(index).second)
            continue;
        const Fields fields(line);
        const auto figure = [&](std::size_t i) { return text::round2(text::leadingNumber(fields[i])); };
        rows.push_back({.iname = std::string(index),
                        .iseries = "EQ",
                        .iopen = figure(2),
                        .ihigh = figure(3),
                        .ilow = figure(4),
                        .iclose = figure(5),
                        .ilast = figure(5),
                        .ixclose = text::round2(text::leadingNumber(fields[5]) - text::leadingNumber(fields[6])),
                        .ivolume = figure(8),
                        .ivalue = figure(9)});
        rows.back().setDay(text::fromDays(day));
    }
    return rows;
}

/// The SENSEX's row for a line "date,open,high,low,close".
database::Values sensexRow(const Fields& fields, double lastClose, database::Value last = {})
{
    eq day;
    day.setDay(fields.date(0));
    return {sensex,           day.idate,        text::format(day.itimestamp, "YYYYMMDD"),
            fields.number(1), fields.number(2), fields.number(3),
            fields.number(4), std::move(last),  lastClose,
            day.iweek,        day.imonth,       day.iyear};
}

constexpr std::string_view sensexInsertion =
    "INSERT INTO EQ (iname, idate, idate2, iopen, ihigh, ilow, iclose, ilast, ixclose, iweek, imonth, iyear, iv, idv, "
    "iexported) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, 0, 0, 0)";

/// False when the page doesn't have a day's close.
Task<bool> takeSensexPage(Suite& suite, Connection& db, std::int64_t last)
{
    const std::string reply = co_await suite.request.GetText(
        suite.config.setting(defaults::Bse) + "/SensexView/SensexViewbackPage.aspx", "flag=INDEX&indexcode=16", 60);
    if (!reply.starts_with(suite.config.setting(defaults::BseWord)))
        co_return false;
    const Fields page(reply, "@"), when(page[9], "|");
    if (text::leadingNumber(text::replace(when[1], ":", "")) <= 1530)
        co_return false;
    std::string line(text::trim(when[0]));
    for (const std::size_t price : {2, 3, 4, 5})
        line += "," + text::replace(page[price], ",", "");
    const Fields fields(line);
    if (Configuration::GetDays(fields.date(0)) > last) // On a holiday the page still shows the day before.
        db.execute(sensexInsertion,
                   sensexRow(fields, text::strictNumber(text::replace(page[6], ",", "")), fields.number(4)));
    co_return true;
}

void takeSensexFile(Suite& suite, Connection& db, const std::string& path)
{
    const std::vector<std::string> lines = files::lines(path, files::EmptyLines::keep);
    if (lines.empty() || lines.front().starts_with("ERROR"))
        throw Error(errors::typeMismatch, path + " holds no prices");
    Transaction transaction(db);
    const std::int64_t last = newestDay(db, sensex);
    // A stored day is never asked for again, so one whose market hasn't closed yet must wait.
    const std::int64_t newestClosed = (suite.marketTime.minute() - suite.config.MARKET_CLOSE_MINUTE - 1) / 1440;
    double lastClose = 0;
    for (auto line = lines.begin() + 1; line != lines.end(); ++line) {
        if (text::trim(*line).empty())
            continue;
        const Fields fields(*line);
        if (const std::int64_t day = Configuration::GetDays(fields.date(0)); day > last && day <= newestClosed) {
            suite.common.WriteLog("Insert Into EQ: ^SENSEX," + *line);
            db.execute(sensexInsertion, sensexRow(fields, lastClose));
        }
        lastClose = fields.number(4);
    }
    transaction.commit();
}

}

Task<void> GetBhavCopies::ImportNSEIndexesEQ(Status status, bool allDays)
{
    const std::int64_t filesDay = m_suite.config.Files123Date;
    const std::string folder = m_suite.config.fireDir();
    Connection db = openEndOfDay(m_suite);
    std::int64_t last = newestDay(db, "^NIFTY");
    if (last == filesDay)
        --last; // The day of the files in use is always read again.
    m_suite.common.WriteLog("Last Date: " + std::to_string(last));
    m_suite.common.WriteLog("File Date: " + std::to_string(filesDay));

    bool answering = true;
    for (std::int64_t day = last + 1; day <= filesDay; ++day) {
        const std::string name = indexFile.name(day);
        status("importing or " + name);
        const bool wanted = allDays || !text::isWeekend(day);
        for (int attempt = 0; attempt < 2 && wanted && answering && !isWholeIndexFile(folder + name); ++attempt) {
            status("downloading " + name + "...");
            answering = co_await DownloadIndexFile(name);
        }
        if (isWholeIndexFile(folder + name)) {
            status("importing or " + name);
            m_suite.common.WriteLog(std::to_string(day) + " - " + name);
            store(db, readIndexFile(folder, day));
        }
        co_await events::nextTurn();
    }
}

Task<void> GetBhavCopies::ImportIndexData(std::string name, Status status)
{
    const std::string folder = m_suite.config.fireDir() + "import";
    if (!files::folderExists(folder))
        co_return co_await m_suite.tell("Create " + folder + "\r\nAdd Index files into this folder");
    const std::vector<std::string> names = files::list(folder);
    if (names.empty())
        co_return co_await m_suite.tell("Add files into " + folder + "\r\n" + m_suite.config.nseUrl +
                                        "/products/content/equities/indices/historical_index_data.htm");

    Connection db = openEndOfDay(m_suite);
    double lastClose = 0;
    for (const std::string& file : names) {
        const std::vector<std::string> lines = files::lines(folder + "/" + file, files::EmptyLines::stop);
        std::vector<eq> rows;
        for (std::size_t i = 1; i < lines.size(); ++i) {
            const std::string line = text::replace(text::replace(lines[i], " ", ""), "\"", "");
            if (line.empty())
                continue;
            const Fields fields(line);
            status(file + " => " + std::string(fields[0]));
            const auto amount = [&](std::size_t field) { return fields[field] == "-" ? 0 : fields.rounded(field); };
            rows.push_back({.iname = name,
                            .iseries = "EQ",
                            .iopen = fields.rounded(1),
                            .ihigh = fields.rounded(2),
                            .ilow = fields.rounded(3),
                            .iclose = fields.rounded(4),
                            .ilast = fields.rounded(4),
                            .ixclose = lastClose != 0 ? lastClose : fields.rounded(4),
                            .ivolume = amount(5),
                            .ivalue = amount(6)});
            rows.back().setDay(fields.date(0));
            lastClose = rows.back().iclose;
        }
        store(db, rows);
        co_await events::nextTurn();
    }
}

Task<void> GetBhavCopies::GetSENSEXFile(int days)
{
    return CreateSENSEXFile(m_suite, days);
}

Task<bool> GetBhavCopies::GetBSESN()
{
    constexpr int overlap = 10; // days
    const Configuration& config = m_suite.config;
    const std::string prepared = config.fireDir() + "^SENSEX2.txt";
    try {
        Connection db = openEndOfDay(m_suite);
        const std::int64_t last = newestDay(db, sensex);
        if (files::exists(prepared)) {
            takeSensexFile(m_suite, db, prepared);
            files::remove(prepared);
            co_return true;
        }
        const bool oneDayMissing =
            last == config.DOxa123Date1 || (config.DOxa123Date1 == config.Files123Date && last == config.DOxa123Date2);
        if (oneDayMissing && co_await takeSensexPage(m_suite, db, last))
            co_return true;
        co_await GetSENSEXFile(static_cast<int>(config.Files123Date - last) + overlap);
        takeSensexFile(m_suite, db, config.fireDir() + "^SENSEX.txt");
        co_return true;
    } catch (const Error&) {
        co_return false;
    }
}

}
