#include "main/startup/DataFiles.h"

#include <algorithm>
#include <string>
#include <vector>

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace {

using Fields = ConfigurationFields;

struct Edition {
    std::string_view daily, weekly; // as the server's file page knows them
    std::int64_t Fields::*date;
    std::string Fields::*version;
    std::string_view status;
};
constexpr Edition newDay{"id=11", "id=12", &Fields::NewFilesDate, &Fields::NewFilesVersion, "Downloading New Files..."};
constexpr Edition endOfDay{"id=21", "id=22", &Fields::EODFilesDate, &Fields::EODFilesVersion,
                           "Downloading EOD Files..."};

// --- What a file has to look like. Servers in trouble send error pages as if they were what was asked for.

bool everyLine(std::string_view text, bool (*fits)(std::string_view line))
{
    std::vector<std::string_view> lines = files::linesIn(text, files::EmptyLines::skip);
    return !lines.empty() && std::ranges::all_of(lines, fits);
}

template <char separator, int fields>
bool isTable(std::string_view text)
{
    return everyLine(text, [](std::string_view line) { return std::ranges::count(line, separator) >= fields - 1; });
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
    return std::ranges::any_of(files::linesIn(text, files::EmptyLines::skip),
                               [](std::string_view line) { return text::trim(line).starts_with('['); });
}

// --- Downloads

struct Download {
    std::string address;
    std::string query;
    std::string file; // where it belongs
    bool (*fits)(std::string_view text);
    bool useBackAddress = false;
};
using Downloads = std::vector<Download>;

Downloads dayAndWeek(const Configuration& config, const Edition& edition, std::string day, std::string week)
{
    std::string page = config.aspUrl() + "getfile.php";
    return {{page, std::string(edition.daily), std::move(day), isTable<',', 44>},
            {page, std::string(edition.weekly), std::move(week), isTable<',', 23>}};
}

Downloads dataFiles(const Configuration& config, const Edition& edition)
{
    Downloads all = dayAndWeek(config, edition, config.DailyFile(), config.WeeklyFile());
    all.push_back({config.aspUrl() + "getfile.php", "id=23", config.fireDir() + "futures.in", isTable<'\'', 22>});
    std::string lists = config.FilesUrl();
    all.push_back({lists + "Join.txt", "a=b", config.JoinFile(), isIniFile, true});
    all.push_back({lists + "futures.txt", "a=b", config.FuturesFile(), isLists, true});
    all.push_back({lists + "Gann.txt", "a=b", config.GannFile(), isNumbers, true});
    all.push_back({lists + "primes.txt", "a=b", config.PrimesFile(), isNumbers, true});
    return all;
}

/// Where `file` waits until all that belongs together is there.
std::string waiting(const std::string& folder, const std::string& file)
{
    return folder + file.substr(file.rfind('/') + 1);
}

Task<void> fetch(Suite& suite, Downloads downloads, std::string folder)
{
    files::makeFolder(folder);
    for (const Download& download : downloads) {
        std::string path = waiting(folder, download.file);
        co_await suite.request.GetTextInFile(download.address, download.query, path, 60, "", download.useBackAddress);
        if (!download.fits(files::readBytes(path)))
            throw Error(errors::server, "The server sent something else than " + path.substr(folder.size()) + ".");
    }
}

Task<void> fetchAndReplace(Suite& suite, Downloads downloads)
{
    std::string folder = suite.config.fireDir() + "copies/";
    co_await fetch(suite, downloads, folder);
    for (const Download& download : downloads)
        files::move(waiting(folder, download.file), download.file);
}

// --- Replacing the data files of the day. A new edition waits in a folder of its own. The file with its date and
// version is written when all others are there, and goes last: while it is there, the edition is on its way into use.

std::string editionFolder(const Configuration& config)
{
    return config.fireDir() + "edition/";
}

constexpr std::string_view editionFile = "edition.ini";

/// Takes a complete edition into use. Whatever ended the program in the middle of it, this goes on from there.
void useEdition(Suite& suite)
{
    Configuration& config = suite.config;
    std::string folder = editionFolder(config), ini = folder + std::string(editionFile);
    files::IniEntries edition = files::iniSection(ini, "Settings");
    if (edition.empty())
        return;
    for (const std::string& name : files::list(folder))
        if (name != editionFile)
            files::move(folder + name, config.fireDir() + name);
    files::remove(config.WorldFile()); // Whoever needs the world's indices fetches that day's.

    files::writeIni(suite.common.DefaultIniFile(), "Settings", edition);
    config.LocalFilesDate = text::whole(text::leadingNumber(files::readIni(ini, "Settings", "LocalFilesDate", "")));
    config.LocalFilesVersion = files::readIni(ini, "Settings", "LocalFilesVersion", "");
    config.Files123Date = config.LocalFilesDate;
    files::remove(ini);
}

Task<void> update(Suite& suite, const Edition& edition)
{
    const Configuration& config = suite.config;
    if (config.*edition.date == 0)
        throw Error(errors::server, "The server announces no data files.");
    std::string folder = editionFolder(config);
    files::IniEntries name;
    name.emplace_back("LocalFilesDate", text::fromNumber(config.*edition.date));
    name.emplace_back("LocalFilesVersion", config.*edition.version);

    files::removeMatching(folder, "*"); // An earlier download may have ended halfway.
    co_await fetch(suite, dataFiles(config, edition), folder);
    files::writeIni(folder + std::string(editionFile), "Settings", name);
    useEdition(suite);
}

bool isHere(const Configuration& config, const Edition& edition)
{
    return files::size(config.DailyFile()) > 0 && files::size(config.WeeklyFile()) > 0 &&
           config.LocalFilesDate == config.*edition.date && config.LocalFilesVersion == config.*edition.version;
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
    return update(suite, newDay);
}

Task<void> UpdateEODFiles(Suite& suite)
{
    return update(suite, endOfDay);
}

Task<void> CheckAndUpdateFiles(Suite& suite, std::function<void(std::string_view)> showStatus, Fetch wish)
{
    Configuration& config = suite.config;
    config.RefreshON = false;
    config.RequireFilesUpdate = true; // If they don't arrive now, a later minute brings them.
    useEdition(suite);
    if (!config.NetStarted)
        throw Error(errors::network, "The server doesn't answer." + whatIsHere(config));

    bool newFilesAreOut = config.ServerTime >= config.NewFilesUpdateTime;
    const Edition& edition = newFilesAreOut ? newDay : endOfDay;
    if (wish == Fetch::always || !isHere(config, edition)) {
        showStatus(edition.status);
        co_await update(suite, edition);
    }
    config.RequireFilesUpdate = !newFilesAreOut;
    config.Files123Date = config.LocalFilesDate;
    if (config.LocalFilesDate == config.NewFilesDate) {
        config.RequireRefreshStart = config.ServerTime < config.MarketStartTime;
        config.RefreshON = !config.RequireRefreshStart;
    }
}

Task<void> DownloadLayoutFiles(Suite& suite)
{
    const Configuration& config = suite.config;
    Downloads layout;
    layout.push_back({config.WebUrl() + "theme/Black.txt", "", config.ColorsIniFile(), isIniFile});
    layout.push_back(columnProfiles(config));
    for (const Download& file : layout) {
        if (files::size(file.file) > 0)
            continue;
        try {
            co_await fetchAndReplace(suite, Downloads(1, file));
        } catch (const Error& error) {
            suite.common.PostServerLog("Layout files: " + error.description(), 3);
        }
    }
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
    return std::ranges::any_of(dataFiles(config, newDay), [&](const Download& download) {
        return text::equalNoCase(download.file, config.fireDir() + std::string(name));
    });
}

Task<void> DownloadBackupFiles(Suite& suite)
{
    Configuration& config = suite.config;
    constexpr Edition morning{"id=31", "id=32", {}, {}, {}};
    co_await fetchAndReplace(suite, dayAndWeek(config, morning, config.BakDailyFile(), config.BakWeeklyFile()));
    config.LocalFilesDate = config.Files123Date;
    config.LocalFilesVersion = config.NewFilesVersion;
}

Task<void> DownloadSimulationFiles(Suite& suite)
{
    std::string folder = suite.config.fireDir();
    return fetchAndReplace(suite, dayAndWeek(suite.config, newDay, folder + "newdtessap", folder + "newwtessap"));
}
