// How rows come into a chart table: from a price file, from its cache, and line by line.

#include <algorithm>
#include <cmath>
#include <fstream>
#include <vector>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/PriceFile.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/settings/Suite.h"

namespace {

/// Whether the values are the same, as far as the cache's two decimals tell.
bool isSame(double value, double cached)
{
    return std::abs(value - cached) < 0.00501;
}

bool isSameBar(const dRow& bar, const CRow& cached)
{
    return bar.idate == cached.idate && isSame(bar.iopen, cached.iopen) && isSame(bar.ihigh, cached.ihigh) &&
           isSame(bar.ilow, cached.ilow) && isSame(bar.iclose, cached.iclose) && bar.ivolume == cached.ivolume;
}

}

void CRows::add(const dRow& bar, Profile profile, bool bNotify)
{
    ::CRow& row = Add(1);
    row.setBar(bar);
    switch (profile) {
    case Profile::full:
        return UpdateCRow(row, bNotify);
    case Profile::averages:
        return UpdateCRow2(row);
    case Profile::calls:
        return UpdateCRow3(row);
    }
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

void CRows::Load(const std::string& priceFile, int rows, int cachedRows, Profile profile)
{
    // The cache has none of the tracker's averages.
    if (profile == Profile::averages || !takeCache(priceFile, rows, cachedRows))
        m_rows.clear();
    loadNewer(priceFile, rows, profile, false);
}

/// Reads the cache. True when its rows are those that computing would give, and enough to compute newer ones on.
bool CRows::takeCache(const std::string& priceFile, int rows, int cachedRows)
{
    constexpr int mostNewer = 200;
    if (cachedRows <= 0 || !tp.AreBuildParams())
        return false;
    LoadFileC(priceFile + ".C", cachedRows);
    return Count() > 0 && keepRowsOf(priceFile, std::min(rows, mostNewer)) && followsFromPeriods();
}

/// Drops the rows that are older than the price file. True when the others have its prices, which change when a stock
/// is split or a bar was stored before it was over.
bool CRows::keepRowsOf(const std::string& priceFile, int mostNewer)
{
    PriceFile file(priceFile);
    const dRow* bar = file.next();
    for (int newer = 0; bar && newer < mostNewer && isLater(bar->idate, Item(1).idate); ++newer)
        bar = file.next();
    std::size_t kept = 0;
    for (; bar && kept < m_rows.size(); bar = file.next()) {
        if (!isSameBar(*bar, m_rows[kept++]))
            return false;
    }
    m_rows.resize(kept);

    // Whether the bars before the cached ones have changed shows in the oldest row's average.
    constexpr int averaged = 20;
    double sum = 0;
    int older = 0;
    for (; bar && older < averaged; bar = file.next(), ++older)
        sum += bar->iclose;
    return older < averaged || isSame(sum / averaged, m_rows.back().i20DMA);
}

/// Whether the newest rows come out the same when they are computed again. The cache file doesn't name the periods that
/// it was built with, and the database's note of them may be newer than the file. A few rows would not do: in a trend,
/// two periods agree for weeks.
bool CRows::followsFromPeriods() const
{
    const int longest =
        std::max({tp.period(&TechParams::iK), tp.period(&TechParams::iD), tp.period(&TechParams::iRSI), 20});
    constexpr int enough = 60;
    const int repeated = std::min(Count() - longest - 2, enough);
    if (repeated < 1)
        return false;
    CRows again(*m_market);
    again.tp = tp;
    again.m_rows.assign(m_rows.begin() + repeated, m_rows.begin() + repeated + longest + 2);
    for (int position = repeated; position >= 1; --position) {
        const ::CRow& cached = Item(position);
        ::CRow& row = again.m_rows.emplace_front(cached);
        again.UpdateCRow3(row);
        for (double ::CRow::*value : {&::CRow::i12EMA, &::CRow::i26EMA, &::CRow::iSignal, &::CRow::i5EMA,
                                      &::CRow::i20EMA, &::CRow::iRSI, &::CRow::iFK, &::CRow::iSK}) {
            if (!isSame(row.*value, cached.*value))
                return false;
        }
    }
    return true;
}

// --- The cache file: a line with the newest date and the data version, then a line for each row.

void CRows::LoadFileC(const std::string& path, int rows)
{
    std::ifstream file(files::find(path)); // Most callers want a part of it only.
    if (!file)
        return;
    std::string line;
    const auto next = [&] {
        const bool found = static_cast<bool>(std::getline(file, line));
        if (line.ends_with('\r'))
            line.pop_back();
        return found;
    };
    const std::size_t before = m_rows.size();
    bool whole = next() && text::piece(line, ',', 1) == m_market->suite.config.DBVersion();
    for (int i = 0; whole && i < rows && next(); ++i)
        whole = m_rows.emplace_back().readLine(line);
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
