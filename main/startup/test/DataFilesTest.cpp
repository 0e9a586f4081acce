#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <map>

#include "main/startup/DataFiles.h"
#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "server/SampleServer.h"
#include "server/market/DataFiles.h"
#include "testing/HastyClock.h"
#include "testing/Installation.h"

using namespace std::chrono_literals;

namespace {

using events::runToEnd;
using server::Edition;
using server::Fault;
using server::sampleDay;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr std::string_view dataFiles[] = {"dtessap",     "wtessap",  "futures.in", "Join.ini",
                                          "futures.txt", "Gann.txt", "primes.txt", "dbVersion.ini"};

struct Trouble {
    const char* name;
    Fault fault;
};
const Trouble troubles[] = {{"refused", Fault::status(500)}, {"stalled", Fault::stall(200ms)},
                            {"cut", Fault::cut()},           {"error page", Fault::errorPage()},
                            {"empty", Fault::empty()},       {"one line of text", Fault::body("Too many connections")}};

class DataFiles : public testing::Test
{
protected:
    DataFiles() { server.writeSettings(installation.iniFile()); }

    /// The program starts anew, and has asked the server for the values of the day.
    void start()
    {
        suite.config.reload();
        runToEnd(suite.config.Start());
    }
    void check(Fetch fetch = Fetch::whenOutdated)
    {
        statuses.clear();
        runToEnd(CheckAndUpdateFiles(
            suite, [this](std::string_view status) { statuses.emplace_back(status); }, fetch));
    }
    std::string checkFails()
    {
        try {
            check();
        } catch (const Error& error) {
            return error.description();
        }
        return "";
    }

    std::string data(std::string_view name) const
    {
        return files::readOrEmpty(suite.config.fireDir() + std::string(name));
    }
    std::map<std::string_view, std::string> all() const
    {
        std::map<std::string_view, std::string> files;
        for (std::string_view name : dataFiles)
            files[name] = data(name);
        return files;
    }
    std::string stored(std::string_view key) const
    {
        return files::readIni(installation.iniFile(), "Settings", key, "-");
    }

    Installation installation;
    server::SampleServer server{{.stocks = 20}};
    HastyClock clock;
    Suite suite{installation.root(), clock};
    Configuration& config = suite.config;
    std::vector<std::string> statuses;
};

TEST_F(DataFiles, TheHourSaysWhichEditionIsFetched)
{
    struct Case {
        std::int64_t today; // 0 is the sample day, a Wednesday
        const char* at;
        const char* status;
        std::int64_t files;
        Edition edition;
    };
    const char* const newFiles = "Downloading New Files...";
    const char* const evenings = "Downloading EOD Files...";
    const Case cases[] = {
        {0, "08:00", evenings, -1, Edition::evening},
        {0, "09:10", newFiles, 0, Edition::morning},
        {0, "09:15", nullptr, 0, Edition::morning},
        {0, "19:59", nullptr, 0, Edition::morning},
        // The server gives both editions of a day the same version.
        {0, "21:00", evenings, 0, Edition::evening},
        {1, "08:00", nullptr, 0, Edition::evening},
        {2, "10:30", newFiles, 2, Edition::morning},
        {3, "12:00", evenings, 2, Edition::evening}, // on Saturday
        {5, "09:09", nullptr, 2, Edition::evening},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(std::to_string(each.today) + " " + each.at);
        server.setTime(text::fromDays(sampleDay + each.today));
        server.setTime(each.at);
        start();
        check();
        EXPECT_EQ(statuses, each.status ? std::vector<std::string>{each.status} : std::vector<std::string>());
        EXPECT_TRUE(filesOfThisHourAreHere(suite));
        const std::int64_t day = sampleDay + each.files;
        EXPECT_EQ(config.LocalFilesDate, day);
        EXPECT_EQ(config.Files123Date, day);
        EXPECT_EQ(stored("LocalFilesDate"), text::fromNumber(day));
        EXPECT_EQ(data("dtessap"), server::dailyFile(server.market(), day, each.edition));
    }

    // An older program's files may be a morning's.
    files::removeIniKey(installation.iniFile(), "Settings", "LocalFilesKind");
    check();
    EXPECT_THAT(statuses, ElementsAre(evenings));
}

TEST_F(DataFiles, ANewVersionOrAnEmptyFileIsFetched)
{
    start();
    check();
    server.newFilesVersion();
    start();
    check();
    EXPECT_THAT(statuses, ElementsAre("Downloading New Files..."));
    EXPECT_EQ(stored("LocalFilesVersion"), config.NewFilesVersion);

    std::string weekly = data("wtessap");
    files::replace(config.WeeklyFile(), "");
    start();
    check();
    EXPECT_EQ(data("wtessap"), weekly);

    start();
    check();
    EXPECT_THAT(statuses, IsEmpty());
    check(Fetch::always);
    EXPECT_THAT(statuses, ElementsAre("Downloading New Files..."));
}

// Whatever happens to the daily or the weekly file: the old edition stays whole, and the next start brings the new one
// whole.
TEST_F(DataFiles, AFailedDownloadLeavesTheOldEdition)
{
    server.setTime("08:00");
    start();
    check();
    files::replace(config.WorldFile(), "computed");
    const auto old = all();
    const std::string oldVersion = stored("LocalFilesVersion");
    server.setTime("10:30");
    start();

    for (const char* page : {"/190/getfile.php?id=11", "/190/getfile.php?id=12"}) {
        for (const Trouble& trouble : troubles) {
            SCOPED_TRACE(std::string(page) + " " + trouble.name);
            server.fail(page, trouble.fault);
            server.fail("/190/back.php", Fault::status(500));
            clock.speed(trouble.fault.kind == Fault::Kind::stall ? 1200 : 1);
            EXPECT_NE(checkFails(), "");
            clock.speed(1);
            server.heal();
            EXPECT_EQ(all(), old);
            EXPECT_EQ(data("dworld"), "computed");
            EXPECT_EQ(stored("LocalFilesDate"), text::fromNumber(sampleDay - 1));
            EXPECT_EQ(stored("LocalFilesVersion"), oldVersion);
            EXPECT_EQ(config.LocalFilesDate, sampleDay - 1);
        }
    }

    check();
    EXPECT_EQ(data("dtessap"), server::dailyFile(server.market(), sampleDay, Edition::morning));
    EXPECT_EQ(data("wtessap"), server::weeklyFile(server.market(), sampleDay, Edition::morning));
    EXPECT_EQ(stored("LocalFilesDate"), text::fromNumber(sampleDay));
    EXPECT_FALSE(files::exists(config.WorldFile()));
}

TEST_F(DataFiles, AListFileThatFailsCostsOnlyItself)
{
    start();
    check();
    const auto old = all();
    const std::pair<const char*, const char*> lists[] = {
        {"/190/getfile.php?id=23", "futures.in"}, {"/190/in/Join.txt", "Join.ini"},
        {"/190/in/futures.txt", "futures.txt"},   {"/190/in/Gann.txt", "Gann.txt"},
        {"/190/in/primes.txt", "primes.txt"},     {"/190/in/dbVersion.txt", "dbVersion.ini"}};
    for (const auto& [page, name] : lists) {
        for (const Trouble& trouble : troubles) {
            if (trouble.fault.kind == Fault::Kind::stall)
                continue;
            SCOPED_TRACE(std::string(page) + " " + trouble.name);
            server.newFilesVersion();
            server.fail(page, trouble.fault, 2);
            server.fail("/190/back.php", Fault::status(500));
            start();
            check();
            EXPECT_EQ(stored("LocalFilesVersion"), config.NewFilesVersion);
            EXPECT_EQ(all(), old);
            EXPECT_EQ(awaitedListFiles(suite), name);

            server.heal();
            server.clearLog();
            start();
            check();
            EXPECT_EQ(awaitedListFiles(suite), "");
            EXPECT_EQ(server.count(page), 1);
            EXPECT_THAT(statuses, IsEmpty());
        }
    }
}

TEST_F(DataFiles, AStartDoesNotWaitOutFilesThatItCanDoWithout)
{
    start();
    check();
    files::remove(config.PrimesFile());
    for (const char* page : {"/theme/Black.txt", "/190/in/primes.txt"})
        server.fail(page, Fault::stall(60s));
    server.clearLog();
    clock.speed(40);
    runToEnd(DownloadLayoutFiles(suite));
    check();
    EXPECT_LE(server.count("/theme/Black.txt"), 1) << "its first try has not run out";
    EXPECT_LE(server.count("/190/in/primes.txt"), 1);
    EXPECT_EQ(awaitedListFiles(suite), "primes.txt");
}

TEST_F(DataFiles, WhatIsDamagedHereIsFetchedAgain)
{
    start();
    check();
    const auto whole = all();
    for (const auto& [name, text] : whole) {
        SCOPED_TRACE(name);
        files::replace(config.fireDir() + std::string(name), text.substr(0, text.size() / 2) + std::string(99, '\0'));
        start();
        check();
        EXPECT_TRUE(all() == whole);
    }
}

// The program was killed while the new files took the place of the old ones.
TEST_F(DataFiles, TheNextStartFinishesAReplacementThatWasCutOff)
{
    start();
    check();
    const auto whole = all();
    const std::string version = stored("LocalFilesVersion");
    const std::string folder = installation.folder / "fire/edition/";
    files::writeIni(folder + "edition.ini", "Settings",
                    {{"LocalFilesDate", text::fromNumber(sampleDay)}, {"LocalFilesVersion", version}});
    for (std::string_view name : {"wtessap"}) {
        files::move(config.fireDir() + std::string(name), folder + std::string(name));
        files::replace(config.fireDir() + std::string(name), "yesterday's");
    }
    files::writeIni(installation.iniFile(), "Settings", "LocalFilesDate", text::fromNumber(sampleDay - 1));
    server.stop();

    start();
    EXPECT_TRUE(checkFails().starts_with("The server doesn't answer."));
    config.NetFault = "Its certificate isn't trusted.";
    EXPECT_TRUE(checkFails().starts_with(config.NetFault));
    EXPECT_EQ(all(), whole);
    EXPECT_EQ(stored("LocalFilesDate"), text::fromNumber(sampleDay));
    EXPECT_EQ(config.Files123Date, sampleDay);
}

TEST_F(DataFiles, TheLayoutComesWhereItIsMissing)
{
    server.fail("/theme/Black.txt", Fault::errorPage());
    runToEnd(DownloadLayoutFiles(suite));
    EXPECT_FALSE(files::exists(config.ColorsIniFile()));
    EXPECT_THAT(files::iniSections(config.ColIniFile()), testing::Contains("View 1"));

    server.heal();
    files::replace(config.ColIniFile(), "[View 1]\r\nthe user's\r\n");
    runToEnd(DownloadLayoutFiles(suite));
    EXPECT_TRUE(files::exists(config.ColorsIniFile()));
    EXPECT_EQ(files::read(config.ColIniFile()), "[View 1]\r\nthe user's\r\n");

    server.fail("/190/in/fox/CSettings.ini.txt", Fault::cut());
    EXPECT_THROW(runToEnd(DownloadFactoryLayouts(suite)), Error);
    EXPECT_EQ(files::read(config.ColIniFile()), "[View 1]\r\nthe user's\r\n");
    server.heal();
    runToEnd(DownloadFactoryLayouts(suite));
    EXPECT_THAT(files::iniSections(config.ColIniFile()), testing::Contains("View 6"));
    EXPECT_TRUE(files::exists(config.CSettingsIni()));
}

TEST_F(DataFiles, TheSimulationsFilesLieBesideThoseInUse)
{
    start();
    check();
    const auto inUse = all();
    runToEnd(DownloadSimulationFiles(suite));
    runToEnd(DownloadBackupFiles(suite));
    EXPECT_EQ(all(), inUse);
    const server::Market& market = server.market();
    EXPECT_EQ(data("newdtessap"), server::dailyFile(market, sampleDay, Edition::morning));
    EXPECT_EQ(data("newwtessap"), server::weeklyFile(market, sampleDay, Edition::morning));
    EXPECT_EQ(data("bakdtessap"), server::dailyFile(market, sampleDay - 1, Edition::morning));
    EXPECT_EQ(data("bakwtessap"), server::weeklyFile(market, sampleDay - 1, Edition::morning));
}

}
