#include "shared/pricefiles/drows.h"

#include <algorithm>
#include <optional>

#include "platform/text/Error.h"
#include "shared/pricefiles/PriceFile.h"
#include "shared/settings/Suite.h"

// --- Rows

dRow& drows::Add(const dRow& row, std::string_view key, int position)
{
    const bool atEnd = position < 1 || m_rows.empty();
    if (!atEnd)
        Item(position); // an error unless there is a row to stand before
    const int place = atEnd ? Count() + 1 : position;
    if (m_positions.contains(key))
        throw Error(errors::duplicateKey, "There is a price row \"" + std::string(key) + "\" already");
    for (auto& [name, at] : m_positions)
        at += at >= place ? 1 : 0;
    if (!key.empty())
        m_positions.emplace(key, place);
    count(row);
    return *m_rows.insert(m_rows.begin() + (place - 1), row);
}

void drows::count(const dRow& row)
{
    if (row.ihigh > MaxPrice) {
        MaxPrice = row.ihigh;
        maxDate = row.idate;
    }
    if (MinPrice == 0 || row.ilow < MinPrice) {
        MinPrice = row.ilow;
        MinDate = row.idate;
    }
    MaxTime = row.idate;
    MaxVolume = std::max(MaxVolume, row.ivolume);
    AllVolume += row.ivolume;
}

void drows::Update(double price, double dayVolume, std::int64_t minute)
{
    const dRow tick{minute, price, price, price, price, dayVolume - AllVolume};
    if (minute > LastUpdated() && minute < m_suite->config.MarketCloseTime)
        Add(tick);
    else
        LastRow().widen(tick);
    AllVolume = dayVolume;
}

const dRow& drows::Item(int position) const
{
    if (position < 1 || position > Count())
        throw Error(errors::outOfRange, "There is no price row " + std::to_string(position));
    return m_rows[static_cast<std::size_t>(position - 1)];
}

int drows::positionOf(std::string_view key) const
{
    const auto found = m_positions.find(key);
    if (found == m_positions.end())
        throw Error(errors::outOfRange, "There is no price row \"" + std::string(key) + "\"");
    return found->second;
}

void drows::Remove(int position)
{
    Item(position);
    m_rows.erase(m_rows.begin() + (position - 1));
    std::erase_if(m_positions, [position](const auto& entry) { return entry.second == position; });
    for (auto& [key, at] : m_positions)
        at -= at > position ? 1 : 0;
}

bool drows::IsClosed() const
{
    return LastUpdated() >= m_suite->config.Files123CloseTime();
}

void drows::RefreshOTime()
{
    const auto atOpen = [this](const dRow& row) {
        return row.ihigh >= m_rows.front().iopen && row.ilow <= m_rows.front().iopen;
    };
    const auto last = std::find_if(m_rows.rbegin(), m_rows.rend(), atOpen);
    if (last != m_rows.rend())
        OpenCrossDate = last->idate;
}

// --- Price files

/// Puts a file's rows before those that are here, the oldest first.
void drows::take(std::vector<dRow> newestFirst)
{
    for (const dRow& row : newestFirst)
        count(row);
    for (auto& [key, at] : m_positions)
        at += static_cast<int>(newestFirst.size());
    std::reverse(newestFirst.begin(), newestFirst.end());
    newestFirst.insert(newestFirst.end(), m_rows.begin(), m_rows.end());
    m_rows = std::move(newestFirst);
}

bool drows::LoadFile(const std::string& path)
{
    std::vector<dRow> rows;
    std::optional<PriceFile> file;
    bool whole = true;
    try {
        file.emplace(path);
        while (const dRow* row = file->next())
            rows.push_back(*row);
    } catch (const Error& error) {
        whole = false;
        m_suite->common.PostServerLog("wendle - dRows - LoadFile - Error - " + error.description(), 3);
        m_suite->common.PostServerLog("wendle - dRows - LoadFile - " + std::string(file ? file->line() : path), 3);
    }
    take(std::move(rows));
    return whole;
}

void drows::LoadFileForChart(const std::string& path, int days)
{
    std::vector<dRow> rows;
    PriceFile file(path);
    std::int64_t day = 0;
    int begun = 0;
    while (const dRow* row = file.next()) {
        if (row->day() != day && ++begun > days && days > 0)
            break;
        day = row->day();
        rows.push_back(*row);
    }
    take(std::move(rows));
}

void drows::LoadFileDWOxa(const std::string& path)
{
    PriceFile file(path);
    while (const dRow* row = file.next())
        Add(*row);
}

std::string drows::fileText(int lines) const
{
    std::string text;
    const int first = std::max(1, Count() - lines);
    for (int position = Count(); position >= first; --position)
        text.append(Item(position).Record()).append("\r\n");
    return text;
}
