#include "shared/pricefiles/dfile.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <limits>

#include "platform/files/FileName.h"
#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/files/Replacement.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"

namespace {

UpdateError::Cause causeOf(const NoPage& error)
{
    constexpr int busy[] = {429, 502, 503, 504}; // too many requests, or nobody behind the gateway
    if (error.status() == 0)
        return UpdateError::Cause::network;
    return std::ranges::find(busy, error.status()) != std::end(busy) ? UpdateError::Cause::busy
                                                                     : UpdateError::Cause::stock;
}

}

bool DeadNetwork::isSeenAfter(std::optional<Cause> failure)
{
    constexpr int mostBusy = 3;
    m_busy = failure == Cause::busy ? m_busy + 1 : 0;
    return failure == Cause::network || m_busy == mostBusy;
}

// --- The stock and its files

void dfile::iname(const std::string& name)
{
    m_name = files::safeName(name);
    const std::string letter = name.starts_with('.') ? "#" : name.substr(0, 1);
    m_folder = m_suite.config.DBDir() + "/" + letter + "/";
    files::makeFolder(m_folder);

    std::string webName = m_suite.common.GetGoogleSymbol(name);
    if (webName.empty())
        webName = "NSE:" + name;
    gExchange = text::piece(webName, ':', 0);
    gName = text::replace(text::replace(text::piece(webName, ':', 1), "^", ""), "&", "%26");
    m_symbol = m_suite.common.GetYahooSymbol(name);
}

std::string dfile::path(std::string_view extension) const
{
    if (m_name.empty())
        throw Error(errors::invalidArgument, "No stock is chosen");
    return m_folder + m_name + std::string(extension);
}

std::string dfile::FilePath(int interval) const
{
    return path("." + std::string(barFrame(interval).ending));
}

std::int64_t dfile::LastUpdated(const std::string& path)
{
    std::ifstream file(files::find(path));
    std::string line;
    while (line.find_first_not_of("\r ") == std::string::npos)
        if (!std::getline(file, line))
            return 0;
    return text::whole(text::leadingNumber(line));
}

void dfile::DeleteDB() const
{
    bool had = false;
    for (const BarFrame& frame : chartFrames) {
        const std::string path = FilePath(frame.interval);
        const files::Replacement turn(path); // locks the file: else an update that has compared it would bring it back
        had |= files::remove(path);
        files::remove(path + ".C");
    }
    if (had) // The percentage trackers keep the figures of all stocks together.
        files::removeMatching(m_suite.config.fireDir(), "Tracking-*");
}

bool dfile::dropOtherVersion() const
{
    constexpr const char *common = "Default", *own = "Version";
    const std::string server = m_suite.config.VersionsFile(), here = m_suite.config.DBIniFile();
    if (files::iniSections(server).empty()) // missing, or damaged by a power cut
        return false;
    const std::string usual = files::readIni(server, "Settings", common, "1000");
    const std::string version = files::readIni(server, "Settings", m_name, usual);
    // Files without a noted version of their own are of the default noted here, also when the server's default changes
    // later.
    if (!files::readIni(here, own, common))
        files::writeIni(here, own, common, usual);
    if (version == files::readIni(here, own, m_name, files::readIni(here, own, common, usual)))
        return false;
    for (const BarFrame& frame : chartFrames) {
        const std::string path = FilePath(frame.interval), name = files::fileName(path);
        // A row that no chart has taken yet is of the lines' own prices, whatever has changed since.
        if (!files::exists(m_suite.config.DBIniDir() + name) || dRow::read(files::readIni(here, oldPrices, name, "")))
            continue;
        const std::string prices = files::readOrEmpty(path);
        // The newest rows may have come after the change, as on a split's morning, so it is an older one.
        if (const auto rows = files::linesIn(prices, files::EmptyLines::skip); !rows.empty())
            files::writeIni(here, oldPrices, name, rows[std::min<std::size_t>(rows.size() - 1, 20)]);
    }
    DeleteDB();
    files::writeIni(here, own, m_name, version);
    return true;
}

Task<void> dfile::update(int interval, Stored stored)
{
    const Configuration& config = m_suite.config;
    switch (barFrame(interval).interval) {
    case interval::daily:
        return update(daily, "", config.DOxa123Date2, stored);
    case interval::weekly:
        return update(weekly, "", config.WOxa123Date2, stored);
    default:
        return updateMinutes(interval, stored);
    }
}

Task<void> dfile::FetchAnew(int interval)
{
    const std::string cache = FilePath(interval) + ".C";
    co_await update(interval, Stored::replace);
    files::remove(cache);
}

void dfile::failed(const std::string& member, const std::string& place, const Error& error) const
{
    const auto* noPage = dynamic_cast<const NoPage*>(&error);
    const std::string status =
        noPage && noPage->status() != 0 ? " (status " + std::to_string(noPage->status()) + ")" : "";
    const std::string text =
        error.description() + status + ". The prices of " + m_name + " stay as they were. " + place;
    const std::string program = program_invocation_short_name; // Qt's application name is the whole suite's.
    m_suite.common.PostServerLog(program + " - " + member + " - Error - " + text, 3);
    throw UpdateError(noPage ? causeOf(*noPage) : UpdateError::Cause::stock, text);
}

// --- The daily and the weekly file, from the maker's server

namespace {

/// The rows of a price text as its lines, newest first; nothing when any of them is no row, or out of that order.
std::optional<std::vector<std::string_view>> priceLines(std::string_view text)
{
    std::vector<std::string_view> lines = files::linesIn(text, files::EmptyLines::skip);
    std::optional<dRow> newer;
    for (const std::string_view line : lines) {
        const std::optional<dRow> row = dRow::read(line);
        if (!row || (newer && !isLater(newer->idate, row->idate)))
            return std::nullopt;
        newer = row;
    }
    return lines;
}

/// The price text with the newer ones of `fresh` above the known lines, `most` in all; empty when none is newer.
std::string onTop(std::vector<std::string_view> fresh, const std::vector<std::string_view>& known, std::size_t most)
{
    const std::int64_t newest = dRow::strict(known.front()).idate;
    std::erase_if(fresh, [newest](std::string_view line) { return !isLater(dRow::strict(line).idate, newest); });
    if (fresh.empty())
        return {};
    fresh.insert(fresh.end(), known.begin(), known.end());
    fresh.resize(std::min(fresh.size(), most));
    std::string text;
    for (std::string_view line : fresh)
        text.append(line).append("\r\n");
    return text;
}

}

/// What differs between the daily and the weekly file.
struct dfile::Table {
    std::string_view name; // on the server
    std::string_view extension;
    std::int64_t ConfigurationFields::*newest; // date on the server
    std::size_t lines;                         // that a file may have after an update
    const char* member;                        // as the log names it
    const char* place;
};

constexpr dfile::Table dfile::daily{"doxa123", ".doxa", &Configuration::DOxa123Date1, 721, "UpdateDOxa", "UDOXA"};
constexpr dfile::Table dfile::weekly{"woxa123", ".woxa", &Configuration::WOxa123Date1, 501, "UpdateWOxa", "UWOXA"};

Task<void> dfile::update(const Table& table, std::string row, std::int64_t priorDate, Stored stored)
{
    const dfile file = *this; // a copy: `iname` may move this object on to another stock before the server answers
    const Configuration& config = m_suite.config;
    const std::string path = file.path(table.extension);
    int step = 1;
    try {
        for (;;) {
            file.dropOtherVersion();
            // A file that is missing, empty or damaged comes anew.
            const std::string before = files::readOrEmpty(path);
            std::vector<std::string_view> known;
            if (stored == Stored::keep)
                known = priceLines(before).value_or(known);
            const std::int64_t newest = known.empty() ? 0 : dRow::strict(known.front()).idate;
            if (!known.empty() && (newest >= config.*table.newest || newest > priorDate))
                co_return;

            step = known.empty() ? 2 : 3;
            const bool rowFollows = !row.empty() && !known.empty() && newest == priorDate; // with none in between
            const std::string reply = rowFollows ? row : co_await file.rowsSince(newest, table);
            step = 4;
            const std::optional<std::vector<std::string_view>> fresh = priceLines(reply);
            if (!fresh)
                throw Error(errors::typeMismatch, "The server sent no price rows in the order of their dates");
            if (fresh->empty() && stored == Stored::replace)
                throw Error(errors::server, "The server has no prices");
            step = 5;
            const std::string text = known.empty() ? reply : onTop(*fresh, known, table.lines);
            // A stock that never traded has no history.
            if (fresh->empty() || text.empty() || files::replaceUnchanged(path, before, text))
                co_return;
        }
    } catch (const Error& error) {
        file.failed(table.member, std::string(table.place) + "(" + std::to_string(step) + ")", error);
    }
}

/// The server's rows after `date`, for 0 all of them.
Task<std::string> dfile::rowsSince(std::int64_t date, const Table& table) const
{
    const std::string page = m_suite.config.aspUrl() + "getoxa123.php";
    const std::string query =
        "table=" + std::string(table.name) + "&name=" + Common::URLEncode(m_name) + "&date=" + std::to_string(date);
    std::string rows = date == 0 ? text::decode(co_await m_suite.request.GetFile(page, query))
                                 : co_await m_suite.request.GetText(page, query, 60);
    // A reply that was cut off can still look like price rows: the last one's number is a shorter one then.
    if (!rows.empty() && !rows.ends_with('\n'))
        throw Error(errors::network, "The server's prices end in the middle of a row");
    co_return rows;
}

// --- The rows of the daily and the weekly file

drows dfile::rowsWith(const Table& table, std::string_view row) const
{
    drows rows(m_suite);
    rows.LoadFileDWOxa(path(table.extension));
    if (row.empty())
        return rows;
    const dRow live = dRow::strict(row);
    if (rows.Count() == 0 || isLater(live.idate, rows.Item(1).idate))
        rows.Add(live, {}, 1);
    return rows;
}

drows dfile::GetDOxaRowsFromDate(std::int64_t firstDay, std::int64_t lastDay) const
{
    drows rows(m_suite);
    if (!files::exists(FilePathDOxa()))
        return rows;
    PriceFile file(FilePathDOxa());
    for (const dRow* row = file.next(); row && row->idate >= firstDay; row = file.next())
        if (row->idate <= lastDay)
            rows.Add(*row);
    return rows;
}

drows dfile::GetDOxaRowsWithKey(std::int64_t firstDay) const
{
    drows rows(m_suite);
    for (const dRow& row : GetDOxaRowsFromDate(firstDay, std::numeric_limits<std::int64_t>::max()))
        rows.Add(row, "K" + std::to_string(row.idate));
    return rows;
}
