#include "scanner/trackers/Tracking.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "scanner/loop/Live.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

namespace {

constexpr std::size_t firstDay = 3; // among headers and fields
constexpr std::size_t fieldCount = firstDay + Track::length;
constexpr int usualRows = 40;
constexpr int rowsWithoutAverages = 2; // the oldest of a table

std::optional<Track> trackIn(const std::vector<std::string_view>& fields)
{
    if (fields.size() < fieldCount || !std::all_of(&fields[1], fields.data() + fieldCount, text::isNumeric))
        return {};
    Track track{text::strictNumber(fields[1]), text::strictNumber(fields[2])};
    std::transform(&fields[firstDay], fields.data() + fieldCount, track.days.begin(), text::strictNumber);
    return track;
}

}

bool Track::crossedWithin(int count) const
{
    const auto end = days.begin() + std::min(count + 1, length);
    return std::adjacent_find(days.begin(), end, [](double a, double b) { return (a < 0) != (b < 0); }) != end;
}

Tracking::Tracking(Scripts& scripts, const Indicator& indicator, Period period)
    : headers{"Name", indicator.fastHeader(), indicator.levelHeader(period)}, m_scripts(scripts),
      m_config(scripts.market().suite.config), m_indicator(indicator), m_period(period)
{
    for (int day = 1; day <= Track::length; ++day)
        headers.push_back(std::to_string(day));
}

std::optional<Track> Tracking::of(const Script& stock) const
{
    const auto found = m_tracks.find(&stock);
    if (found == m_tracks.end())
        return {};
    Track track = found->second;
    if (m_indicator.fast == &CRow::iclose)
        track.fast = stock.Price;
    if (const auto live = m_indicator.liveLevel[m_period == Period::weekly]; live && stock.*live > 0)
        track.level = stock.*live;
    track.days[0] = CRows::Perc(track.fast, track.level);
    return track;
}

// --- Computing

Task<void> Tracking::compute(std::function<bool(const Script&)> wanted, Show show)
{
    StockLoop loop(m_scripts.market().suite, m_scripts, std::move(show));
    loop.keepOnly([&](const Script& stock) { return !m_tracks.contains(&stock) && wanted(stock); });
    const auto known = m_tracks;
    failures =
        co_await loop.run("Loading Track: ", [this](Script& stock, dfile& file) { return RefreshScript(stock, file); });
    auto tracks = std::exchange(m_tracks, known); // The new ones are dropped if the next line finds all files old.
    co_await loop.requireNewest(int(m_period));
    m_tracks = std::move(tracks);
}

Task<void> Tracking::RefreshScript(const Script& stock, dfile& file)
{
    const int interval = int(m_period);
    co_await file.Update(interval);

    constexpr auto profile = CRows::Profile::averages;
    CRows table(m_scripts.market());
    table.Load(file.FilePath(interval), m_indicator.MAPeriod + usualRows, 0, profile);
    addLiveRow(table, interval, stock, m_scripts.market().suite, profile);
    if (table.Count() < Track::length + rowsWithoutAverages)
        throw Error(errors::outOfRange, "Its history is too short.");

    const auto level = [&](int row) { return table.Item(row + m_indicator.ofRowBefore).*m_indicator.level; };
    const auto fast = [&](int row) { return table.Item(row).*m_indicator.fast; };
    Track& track = m_tracks[&stock] = {text::round2(fast(1)), text::round2(level(1))}; // as the file holds them
    for (int row = 1; row <= Track::length; ++row) {
        const auto day = std::size_t(row - 1);
        track.days[day] = CRows::Perc(fast(row), level(row));
        if (stock.iName == "^NIFTY")
            headers[firstDay + day] = text::format(Configuration::GetDate(table.Item(row).idate), "DD-MM");
    }
}

// --- The file

std::string Tracking::TrackingFilePath() const
{
    return m_config.fireDir() + "Tracking-" + std::string(m_indicator.word) +
           (m_period == Period::weekly ? "-WEEKLY-" : "-DAILY-") + std::to_string(m_config.Files123Date) + ".txt";
}

bool Tracking::ReadTrackingFile()
{
    const std::string file = files::readOrEmpty(TrackingFilePath());
    const std::vector<std::string_view> lines = files::linesIn(file, files::EmptyLines::skip);
    const std::vector<std::string_view> captions = text::split(lines.empty() ? "" : lines.front(), ",");
    if (captions.size() < fieldCount || captions.front() != "Name")
        return false;
    headers.assign(captions.begin(), captions.begin() + fieldCount);
    for (auto line = lines.begin() + 1; line != lines.end(); ++line) {
        const std::vector<std::string_view> fields = text::split(*line, ",");
        const Script* stock = m_scripts.find(fields.front());
        if (const std::optional<Track> track = trackIn(fields); track && stock)
            m_tracks[stock] = *track;
    }
    return true;
}

void Tracking::WriteTrackingFile() const
{
    std::vector<std::string> lines{text::join(headers, ",") + ",Sort"};
    for (const Script& stock : m_scripts) {
        const auto found = m_tracks.find(&stock);
        if (found == m_tracks.end())
            continue;
        const Track& track = found->second;
        std::string& line =
            lines.emplace_back(stock.iName + "," + text::fixed(track.fast, 2) + "," + text::fixed(track.level, 2));
        for (double day : track.days)
            line += "," + text::fixed(day, 2);
    }
    files::replaceLines(TrackingFilePath(), lines);
}

void Tracking::clearFiles(const Configuration& config)
{
    files::removeMatching(config.fireDir(), "*Tracking-*");
}

}
