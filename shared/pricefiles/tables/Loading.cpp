// How rows come into a chart table: from a price file, from its cache, and line by line.

#include <algorithm>
#include <vector>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/PriceFile.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/settings/Suite.h"

void CRows::add(const dRow& bar, Profile profile, bool notify)
{
    ::CRow& row = Add(1);
    row.setBar(bar);
    compute(row, profile, notify);
}

void CRows::loadNewer(const std::string& path, int rows, Profile profile, bool notify)
{
    std::vector<dRow> bars;
    PriceFile file(path);
    while (const dRow* bar = file.next()) {
        if (Count() > 0 && !isLater(bar->idate, Item(1).idate))
            break;
        bars.push_back(*bar);
        if (static_cast<int>(bars.size()) >= rows)
            break;
    }
    std::for_each(bars.rbegin(), bars.rend(), [&](const dRow& bar) { add(bar, profile, notify); });
}

void CRows::LoadFile(const std::string& path, int rows, bool bNotify)
{
    loadNewer(path, rows, Profile::full, bNotify);
}

void CRows::LoadFile2(const std::string& path, int rows)
{
    loadNewer(path, rows, Profile::averages, false);
}

void CRows::LoadFile3(const std::string& path, int rows)
{
    loadNewer(path, rows, Profile::calls, false);
}

void CRows::LoadRow(std::string_view line)
{
    add(dRow::strict(line), Profile::full, false);
}

void CRows::LoadRow2(std::string_view line)
{
    add(dRow::strict(line), Profile::averages, false);
}

void CRows::LoadRow3(std::string_view line)
{
    add(dRow::strict(line), Profile::calls, false);
}

void CRows::Load(const std::string& priceFile, int rows, int cachedRows, Profile profile)
{
    if (cachedRows > 0)
        LoadFileC(priceFile + ".C", cachedRows);
    if (!continues(priceFile, rows))
        m_rows.clear();
    loadNewer(priceFile, rows, profile, false);
}

/// Whether newer rows of the price file can be computed on top of the table's. For that there must be enough of these,
/// and the newest must be among the file's newest `rows` with the same prices: they change when a stock is split, and
/// the last bar may have been stored before it was over.
bool CRows::continues(const std::string& priceFile, int rows) const
{
    if (partsOfRow(Count() + 1) != ::CRow::allParts)
        return false;
    const ::CRow& newest = Item(1);
    PriceFile file(priceFile);
    const dRow* bar = file.next();
    for (int newer = 0; bar && newer < rows && isLater(bar->idate, newest.idate); ++newer)
        bar = file.next();
    const auto same = [](double price, double cached) { return text::round2(price) == cached; };
    return bar && bar->idate == newest.idate && same(bar->iopen, newest.iopen) && same(bar->ihigh, newest.ihigh) &&
           same(bar->ilow, newest.ilow) && same(bar->iclose, newest.iclose) && bar->ivolume == newest.ivolume;
}

// --- The cache file: a line with the newest date and the data version, then a line for each row.

void CRows::LoadFileC(const std::string& path, int rows)
{
    if (!files::exists(path))
        return;
    const std::string file = files::readOrEmpty(path);
    const std::vector<std::string_view> lines = files::linesIn(file, files::EmptyLines::skip);
    const std::size_t before = m_rows.size();
    bool whole = !lines.empty() && text::piece(lines[0], ',', 1) == m_market->suite.config.DBVersion();
    for (std::size_t i = 1; whole && i < lines.size(); ++i) {
        whole = m_rows.emplace_back().readLine(lines[i]);
        if (static_cast<int>(i) >= rows)
            break;
    }
    if (!whole) {
        m_rows.resize(before);
        files::remove(path);
    }
}

void CRows::WriteFileC(const std::string& path, int rows) const
{
    if (m_rows.empty()) {
        files::remove(path);
        return;
    }
    std::string lines = text::fromNumber(Item(1).idate) + "," + m_market->suite.config.DBVersion() + "\r\n";
    int written = 0;
    for (const ::CRow& row : m_rows) {
        if (!row.has(::CRow::allParts))
            continue;
        row.appendLine(lines);
        lines += "\r\n";
        if (++written == rows)
            break;
    }
    files::replace(path, lines);
}
