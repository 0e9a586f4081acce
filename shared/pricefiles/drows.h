#pragma once
// Price rows in memory, by position from 1 on, with running extremes. Which end holds the newest row depends on who
// filled them:
//
//     oldest first   LoadFile, LoadFileForChart; dfile's minute bars
//     newest first   LoadFileDWOxa; dfile's GetDOxaRows, GetWOxaRows and the readers of a range of days
//
// `LastRow`, `LastUpdated`, `IsClosed`, `Update` and `RefreshOTime` are for rows that run oldest first.

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/text/Text.h"
#include "shared/pricefiles/PriceFile.h"
#include "shared/pricefiles/dRow.h"

class Suite;

class drows
{
public:
    explicit drows(Suite& suite) : m_suite(&suite) {}

    // Running figures of every row that was ever added; removing one doesn't change them. Of equal ones the first
    // stays.
    double MaxPrice = 0;
    std::int64_t maxDate = 0;
    double MinPrice = 0; // 0: no row yet
    std::int64_t MinDate = 0;
    std::int64_t OpenCrossDate = 0; // see RefreshOTime
    double MaxVolume = 0;
    double AllVolume = 0;
    std::int64_t MaxTime = 0; // of the row added last

    /// Adds a row at the end, or before the one at `position`. A key that is there already is an error. The reference
    /// is good until the next row is added or removed.
    dRow& Add(const dRow& row, std::string_view key = {}, int position = 0);
    /// A live price with the day's volume so far: opens a row for a new minute before the market's close, else moves
    /// the last one. For rows of the current day only.
    void Update(double price, double dayVolume, std::int64_t minute);

    /// A row that isn't there is an error.
    dRow& Item(int position) { return const_cast<dRow&>(std::as_const(*this).Item(position)); }
    const dRow& Item(int position) const;
    dRow& Item(std::string_view key) { return Item(positionOf(key)); }
    int Count() const { return static_cast<int>(m_rows.size()); }
    void Remove(int position);
    void Remove(std::string_view key) { Remove(positionOf(key)); }
    std::vector<dRow>::iterator begin() { return m_rows.begin(); }
    std::vector<dRow>::iterator end() { return m_rows.end(); }
    std::vector<dRow>::const_iterator begin() const { return m_rows.begin(); }
    std::vector<dRow>::const_iterator end() const { return m_rows.end(); }

    dRow& LastRow() { return Item(Count()); }
    const dRow& LastRow() const { return Item(Count()); }
    std::int64_t LastUpdated() const { return m_rows.empty() ? 0 : m_rows.back().idate; }
    /// Whether minute rows reach the close of the files' trading day.
    bool IsClosed() const;

    // --- Price files. What can't be read is an error, but for LoadFile.

    /// False when the file is missing or has a line that is no row: the server's log tells, newer rows stay.
    bool LoadFile(const std::string& path);
    /// The newest so many days of it; 0 takes all.
    void LoadFileForChart(const std::string& path, int days);
    void LoadFileDWOxa(const std::string& path);
    /// The last `lines` + 1 rows as a file has them, the last one first.
    std::string fileText(int lines) const;

    /// The last time that the price stood at the day's open, for rows of one day.
    void RefreshOTime();

private:
    void take(std::vector<dRow> newestFirst);
    void count(const dRow& row);
    int positionOf(std::string_view key) const;

    Suite* m_suite;
    std::vector<dRow> m_rows;
    std::unordered_map<std::string, int, text::NoCaseHash, text::NoCaseEqual> m_positions; // of the keyed rows
};
