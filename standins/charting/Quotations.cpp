#include "standins/charting/Quotations.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "standins/charting/Format.h"

namespace charting {

namespace {

constexpr std::string_view tables = R"(
    CREATE TABLE IF NOT EXISTS stocks (id INTEGER PRIMARY KEY, ticker TEXT NOT NULL UNIQUE COLLATE NOCASE);
    CREATE TABLE IF NOT EXISTS quotations (stock INTEGER, minute INTEGER, open REAL, high REAL, low REAL, close REAL,
        volume REAL, PRIMARY KEY (stock, minute)) WITHOUT ROWID;
)";

}

Quotations::Quotations(const std::string& path)
    : m_db(path, tables), m_findTicker(m_db.prepare("SELECT id FROM stocks WHERE ticker = ?"))
{
    // An import comes every few seconds and must not wait for the disk; a power cut costs the last ones only.
    m_db.execute("PRAGMA journal_mode = WAL");
    m_db.execute("PRAGMA synchronous = NORMAL");
}

std::int64_t Quotations::idOf(std::string_view ticker)
{
    std::int64_t id = 0;
    for (m_findTicker.bind({ticker}); m_findTicker.next();)
        id = m_findTicker.whole(0);
    return id;
}

void Quotations::import(const std::string& file, const std::string& formatFile)
{
    const Format format(files::read(formatFile));
    const std::string content = files::read(file);
    const std::vector<std::string_view> lines = files::linesIn(content, files::EmptyLines::keep);

    database::Transaction transaction(m_db);
    database::Statement addTicker = m_db.prepare("INSERT INTO stocks (ticker) VALUES (?)");
    database::Statement store = m_db.prepare("INSERT OR REPLACE INTO quotations VALUES (?, ?, ?, ?, ?, ?, ?)");
    std::string_view ticker;
    std::int64_t id = 0;
    for (std::size_t line = 1; line < lines.size(); ++line) {
        if (lines[line].empty())
            continue;
        const std::optional<Format::Row> row = format.read(lines[line]);
        if (!row)
            throw Error(errors::typeMismatch, "Line " + std::to_string(line + 1) + " of " + file + " can't be read");
        if (row->ticker != ticker) {
            ticker = row->ticker;
            id = idOf(ticker);
        }
        if (id == 0) {
            addTicker.run({ticker});
            id = m_db.lastId();
        }
        const Quotation& bar = row->quotation;
        store.run({id, bar.minute, bar.open, bar.high, bar.low, bar.close, bar.volume});
    }
    transaction.commit();
}

std::vector<std::string> Quotations::tickers()
{
    std::vector<std::string> result;
    for (auto row = m_db.query("SELECT ticker FROM stocks ORDER BY ticker"); row.next();)
        result.push_back(row.text(0));
    return result;
}

std::vector<Quotation> Quotations::newest(std::string_view ticker, int count, std::int64_t from)
{
    std::vector<Quotation> result;
    auto row = m_db.query("SELECT minute, open, high, low, close, volume FROM quotations "
                          "WHERE stock = ? AND minute >= ? ORDER BY minute DESC LIMIT ?",
                          {idOf(ticker), from, count});
    while (row.next())
        result.push_back({row.whole(0), row.number(1), row.number(2), row.number(3), row.number(4), row.number(5)});
    std::ranges::reverse(result);
    return result;
}

bool Quotations::change(std::string_view ticker, const Quotation& bar)
{
    return m_db.execute("UPDATE quotations SET open = ?, high = ?, low = ?, close = ?, volume = ? "
                        "WHERE stock = ? AND minute = ?",
                        {bar.open, bar.high, bar.low, bar.close, bar.volume, idOf(ticker), bar.minute}) > 0;
}

bool Quotations::remove(std::string_view ticker, std::int64_t minute)
{
    return m_db.execute("DELETE FROM quotations WHERE stock = ? AND minute = ?", {idOf(ticker), minute}) > 0;
}

bool Quotations::remove(std::string_view ticker)
{
    database::Transaction transaction(m_db);
    const std::int64_t id = idOf(ticker);
    m_db.execute("DELETE FROM quotations WHERE stock = ?", {id});
    m_db.execute("DELETE FROM stocks WHERE id = ?", {id});
    transaction.commit();
    return id != 0;
}

}
