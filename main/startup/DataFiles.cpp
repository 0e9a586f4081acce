#include "main/startup/DataFiles.h"

#include <algorithm>
#include <string>
#include <vector>

#include "platform/files/FileName.h"
#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/DataFiles.h"

using namespace std::chrono_literals;

namespace {

using Fields = ConfigurationFields;

struct Edition {
    std::string_view daily, weekly; // as the server's file page knows them
    std::int64_t Fields::*date;
    std::string Fields::*version;
    std::string_view status;
    std::string_view kind; // as the settings file notes it: a day's two editions may have the same version
};
constexpr Edition newDay{"id=11", "id=12", &Fields::NewFilesDate, &Fields::NewFilesVersion, "Downloading New Files...",
                         "New"};
constexpr Edition endOfDay{
    "id=21", "id=22", &Fields::EODFilesDate, &Fields::EODFilesVersion, "Downloading EOD Files...", "EOD"};
constexpr std::string_view kindKey = "LocalFilesKind";

// --- What a file has to look like. Servers in trouble send error pages as if they were what was asked for.

bool everyLine(std::string_view text, bool (*fits)(std::string_view line))
{
    std::vector<std::string_view> lines = files::linesIn(text, files::EmptyLines::skip);
    return !lines.empty() && std::ranges::all_of(lines, fits);
}

bool isContracts(std::string_view text)
{
    return everyLine(text, [](std::string_view line) { return std::ranges::count(line, '\'') + 1 >= 22; });
}

bool isNumbers(std::string_view text)
{
    return everyLine(text, [](std::string_view line) { return text::number(line).has_value(); });
}

bool isLists(std::string_view text)
{
    std::vector<std::string_view> lines = files::linesIn(text, files::EmptyLines::keep);
    return lines.size() > 1 && lines[1].starts_with('|');
}

bool isIniFile(std::string_view text)
{
    if (text::trim(text).starts_with('<') || text::containsNoCase(text, "<html"))
        return false; // The scripts of a page have lines that begin with a bracket, too.
    return std::ranges::any_of(files::linesIn(text, files::EmptyLines::skip),
                               [](std::string_view line) { return text::trim(line).starts_with('['); });
}

bool isVersions(std::string_view text)
{
    return isIniFile(text) && text::containsNoCase(text, "[Settings]");
}

// --- Downloads

struct Download {
    std::string address;
    std::string query;
    std::string file;                    // where it belongs
    bool (*fits)(std::string_view text); // null: it is judged together with another
    bool useBackAddress = false;

    std::string name() const { return files::fileName(file); }
    bool takes(std::string_view text) const { return !fits || (datafiles::isText(text) && fits(text)); }
};
using Downloads = std::vector<Download>;

/// How long a start waits for files that it can do without.
constexpr events::milliseconds shortWait = 8s;

Downloads dayAndWeek(const Configuration& config, const Edition& edition, std::string day, std::string week)
{
    std::string page = config.aspUrl() + "getfile.php";
    return {{page, std::string(edition.daily), std::move(day), nullptr},
            {page, std::string(edition.weekly), std::move(week), nullptr}};
}

Downloads listFiles(const Configuration& config)
{
    std::string lists = config.FilesUrl();
    return {{config.aspUrl() + "getfile.php", "id=23", config.fireDir() + "futures.in", isContracts},
            {lists + "Join.txt", "a=b", config.JoinFile(), isIniFile, true},
            {lists + "futures.txt", "a=b", config.FuturesFile(), isLists, true},
            {lists + "Gann.txt", "a=b", config.GannFile(), isNumbers, true},
            {lists + "primes.txt", "a=b", config.PrimesFile(), isNumbers, true},
            {lists + "dbVersion.txt", "a=b", config.VersionsFile(), isVersions, true}};
}

/// Fetches the files into `folder`, where they wait until all that belongs together is there.
Task<void> fetch(Suite& suite, Downloads downloads, std::string folder)
{
    files::makeFolder(folder);
    for (const Download& download : downloads) {
        std::string path = folder + download.name();
        co_await suite.request.GetTextInFile(download.address, download.query, path, 60, "", download.useBackAddress);
        if (download.fits && !download.takes(files::read(path)))
            throw Error(errors::server, "The server sent something else than " + download.name() + ".");
    }
}

Task<void> fetchDayAndWeek(Suite& suite, Downloads both, std::string folder)
{
    co_await fetch(suite, both, folder);
    if (!datafiles::areWhole(files::read(folder + both[0].name()), files::read(folder + both[1].name())))
        throw Error(errors::server, "The server sent damaged data files.");
}

Task<void> fetchAndReplace(Suite& suite, Downloads downloads, decltype(fetch)* fetchAll = fetch)
{
    std::string folder = suite.config.fireDir() + "copies/";
    co_await fetchAll(suite, downloads, folder);
    for (const Download& download : downloads)
        files::move(folder + download.name(), download.file);
}

/// Files that don't depend on each other, all on their way at once: one that fails or stalls costs only itself.
class Errands
{
public:
    /// Gives those that arrived within `patience` (0: within their tries).
    static Task<Downloads> run(Suite& suite, Downloads downloads, events::milliseconds patience)
    {
        if (downloads.empty())
            co_return downloads;
        Errands errands(downloads.size());
        events::Timer limit(suite.clock, [over = errands.m_over] { over.give(true); });
        limit.start(patience);
        for (const Download& download : downloads)
            errands.m_tasks.start(errands.bring(suite, download));
        co_await errands.m_over;
        co_return errands.m_arrived;
    }

private:
    explicit Errands(std::size_t count) : m_left(count) {}

    Task<void> bring(Suite& suite, Download download)
    {
        try {
            co_await fetchAndReplace(suite, Downloads(1, download));
            m_arrived.push_back(download);
        } catch (const Error& error) {
            suite.common.PostServerLog(download.name() + ": " + error.description(), 3);
        }
        if (--m_left == 0)
            m_over.give(true);
    }

    std::size_t m_left;
    Downloads m_arrived;
    events::Answer<bool> m_over;
    events::Tasks m_tasks;
};

// --- The list files follow each edition. Those that are still to come stand in the settings file, for the next start.

constexpr std::string_view awaitedSection = "AwaitedFiles";

void markLists(Suite& suite, const Downloads& lists, const char* awaited = "1")
{
    files::IniEntries names;
    for (const Download& list : lists)
        names.emplace_back(list.name(), awaited);
    suite.common.WriteIniValues(names, awaitedSection);
}

Downloads awaitedLists(const Suite& suite)
{
    Downloads lists = listFiles(suite.config);
    std::erase_if(lists,
                  [&](const Download& list) { return suite.common.ReadIniValue(list.name(), awaitedSection) != "1"; });
    return lists;
}

Task<bool> fetchLists(Suite& suite, events::milliseconds patience)
{
    Downloads arrived = co_await Errands::run(suite, awaitedLists(suite), patience);
    markLists(suite, arrived, "0");
    co_return !arrived.empty();
}

// --- The files that are here must pass the checks of a download.

/// Renames a damaged file, so that no program of the suite loads it. The main program deletes it later, with other old
/// files.
void setAside(const std::string& file)
{
    try {
        files::move(file, file + ".damaged");
    } catch (const Error&) {
        // It is missing, or the folder is read-only.
    }
}

/// Whatever fails is fetched again like a file that is missing. Gives what to tell the user if that can't be done.
std::string checkLocalFiles(Suite& suite)
{
    Configuration& config = suite.config;
    std::string damaged;
    if (!datafiles::areWhole(files::readOrEmpty(config.DailyFile()), files::readOrEmpty(config.WeeklyFile()))) {
        if (files::exists(config.DailyFile()) || files::exists(config.WeeklyFile()))
            damaged = " The data files on this computer were damaged.";
        setAside(config.DailyFile());
        setAside(config.WeeklyFile());
        config.LocalFilesDate = 0;
    }
    Downloads lists = listFiles(config);
    std::erase_if(lists, [](const Download& list) { return list.takes(files::readOrEmpty(list.file)); });
    for (const Download& list : lists) {
        if (files::exists(list.file))
            damaged += " " + list.name() + " was damaged.";
        setAside(list.file);
    }
    markLists(suite, lists);
    return damaged;
}

// --- Replacing the data files of the day. A new edition waits in a folder of its own. The file with its date and
// version is written when all others are there, and goes last: while it is there, the edition is on its way into use.

std::string editionFolder(const Configuration& config)
{
    return config.fireDir() + "edition/";
}

constexpr std::string_view editionFile = "edition.ini";

/// Takes a complete edition into use. Whatever ended the program in the middle of it, this goes on from there.
/// `Files123Date` stays that of the records until they are loaded from it.
/// True when there was one.
bool useEdition(Suite& suite)
{
    Configuration& config = suite.config;
    std::string folder = editionFolder(config), ini = folder + std::string(editionFile);
    files::IniEntries edition = files::iniSection(ini, "Settings");
    if (edition.empty())
        return false;
    for (const std::string& name : files::list(folder))
        if (name != editionFile)
            files::move(folder + name, config.fireDir() + name);
    files::remove(config.WorldFile()); // Whoever needs the world's indices fetches that day's.
    markLists(suite, listFiles(config));

    files::writeIni(suite.common.DefaultIniFile(), "Settings", edition);
    config.LocalFilesDate = text::whole(text::leadingNumber(files::readIni(ini, "Settings", "LocalFilesDate", "")));
    config.LocalFilesVersion = files::readIni(ini, "Settings", "LocalFilesVersion", "");
    files::remove(ini);
    return true;
}

Task<void> update(Suite& suite, const Edition& edition)
{
    const Configuration& config = suite.config;
    if (config.*edition.date == 0)
        throw Error(errors::server, "The server announces no data files.");
    std::string folder = editionFolder(config);
    // The evening's prices hold to the end of their day; the morning's are the last close.
    const std::int64_t pricesHoldUntil = edition.kind == endOfDay.kind ? config.*edition.date * 1440 + 1439 : 0;
    const files::IniEntries name{{"LocalFilesDate", text::fromNumber(config.*edition.date)},
                                 {"LocalFilesVersion", config.*edition.version},
                                 {std::string(kindKey), std::string(edition.kind)},
                                 {"SavedPricesTime", text::fromNumber(pricesHoldUntil)}};

    files::removeMatching(folder, "*"); // An earlier download may have ended halfway.
    co_await fetchDayAndWeek(suite, dayAndWeek(config, edition, config.DailyFile(), config.WeeklyFile()), folder);
    files::writeIni(folder + std::string(editionFile), "Settings", name);
    useEdition(suite);
}

Task<void> updateWithLists(Suite& suite, const Edition& edition)
{
    co_await update(suite, edition);
    co_await fetchLists(suite, shortWait);
    suite.config.Files123Date = suite.config.LocalFilesDate;
}

const Edition& editionOfThisHour(const Suite& suite)
{
    return suite.marketTime.minute() >= suite.config.NewFilesUpdateTime ? newDay : endOfDay;
}

/// Whether the edition is here, in whatever version.
bool isHere(const Suite& suite, const Edition& edition)
{
    const Configuration& config = suite.config;
    // Files whose kind nobody noted may be a morning's.
    return config.LocalFilesDate != 0 && config.LocalFilesDate == config.*edition.date &&
           suite.common.ReadIniValue(kindKey, "Settings", {}, newDay.kind) == edition.kind;
}

std::string whatIsHere(const Configuration& config)
{
    if (config.LocalFilesDate == 0)
        return " There are no stocks yet.";
    Moment day = Configuration::GetDate(config.LocalFilesDate);
    return " You see the data files of " + text::format(day, "DD-MMM-YYYY") + ", without live prices.";
}

Download columnProfiles(const Configuration& config)
{
    return {config.FilesUrl() + "fox/Columns.ini.txt", "a=b", config.ColIniFile(), isIniFile};
}

}

Task<void> UpdateNewFiles(Suite& suite)
{
    return updateWithLists(suite, newDay);
}

Task<void> UpdateEODFiles(Suite& suite)
{
    return updateWithLists(suite, endOfDay);
}

Task<bool> CheckAndUpdateFiles(Suite& suite, std::function<void(std::string_view)> showStatus, Fetch wish)
{
    Configuration& config = suite.config;
    const bool finishedOne = useEdition(suite);
    const std::string damaged = checkLocalFiles(suite);
    if (!config.NetStarted) {
        config.Files123Date = config.LocalFilesDate;
        throw Error(errors::network, config.NetFault + damaged + whatIsHere(config));
    }

    const Edition& edition = editionOfThisHour(suite);
    const bool outdated = !isHere(suite, edition) || config.LocalFilesVersion != config.*edition.version;
    const bool replaces = outdated || wish == Fetch::always;
    if (replaces) {
        showStatus(edition.status);
        try {
            co_await update(suite, edition);
        } catch (const Error& error) {
            throw Error(error.number(), error.description() + (damaged.empty() ? "" : "\n" + damaged.substr(1)));
        }
    }
    co_await fetchLists(suite, shortWait);
    // An earlier call that failed halfway may have left another day's files, which nobody has loaded yet.
    const bool isAnotherDay = std::exchange(config.Files123Date, config.LocalFilesDate) != config.LocalFilesDate;
    co_return replaces || finishedOne || isAnotherDay;
}

bool isServersFault(const Error& error)
{
    return error.number() == errors::network || error.number() == errors::server;
}

bool filesOfThisHourAreHere(const Suite& suite)
{
    return isHere(suite, editionOfThisHour(suite));
}

Task<bool> UpdateListFiles(Suite& suite)
{
    return fetchLists(suite, 0ms);
}

std::string awaitedListFiles(const Suite& suite)
{
    std::string names;
    for (const Download& list : awaitedLists(suite))
        names += (names.empty() ? "" : ", ") + list.name();
    return names;
}

Task<void> DownloadLayoutFiles(Suite& suite)
{
    const Configuration& config = suite.config;
    Downloads layout;
    layout.push_back({config.WebUrl() + "theme/Black.txt", "", config.ColorsIniFile(), isIniFile});
    layout.push_back(columnProfiles(config));
    std::erase_if(layout, [](const Download& download) { return files::size(download.file) > 0; });
    co_await Errands::run(suite, std::move(layout), shortWait);
}

Task<void> DownloadFactoryLayouts(Suite& suite)
{
    const Configuration& config = suite.config;
    return fetchAndReplace(suite,
                           {columnProfiles(config),
                            {config.FilesUrl() + "fox/CSettings.ini.txt", "a=b", config.CSettingsIni(), isIniFile}});
}

bool isDataFile(const Configuration& config, std::string_view name)
{
    const auto isIt = [&](const std::string& file) {
        return text::equalNoCase(file, config.fireDir() + std::string(name));
    };
    return isIt(config.DailyFile()) || isIt(config.WeeklyFile()) ||
           std::ranges::any_of(listFiles(config), isIt, &Download::file);
}

Task<void> DownloadBackupFiles(Suite& suite)
{
    Configuration& config = suite.config;
    constexpr Edition morning{"id=31", "id=32", {}, {}, {}, {}};
    co_await fetchAndReplace(suite, dayAndWeek(config, morning, config.BakDailyFile(), config.BakWeeklyFile()),
                             fetchDayAndWeek);
    config.LocalFilesDate = config.Files123Date;
    config.LocalFilesVersion = config.NewFilesVersion;
}

Task<void> DownloadSimulationFiles(Suite& suite)
{
    std::string folder = suite.config.fireDir();
    return fetchAndReplace(suite, dayAndWeek(suite.config, newDay, folder + "newdtessap", folder + "newwtessap"),
                           fetchDayAndWeek);
}
