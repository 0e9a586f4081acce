// The daily and weekly files, against the local server.

#include <gmock/gmock.h>

#include <thread>

#include "platform/files/Replacement.h"
#include "shared/pricefiles/test/PriceFolder.h"
#include "testing/Waiting.h"

namespace {

using events::runToEnd;
using server::Fault;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

const std::string page = "/190/getoxa123.php";

struct History : testing::Test, PriceFolder {
    void updateAll()
    {
        for (const server::Stock& stock : server.market().stocks()) {
            file.iname(stock.name);
            runToEnd(file.Update(interval::daily));
            runToEnd(file.Update(interval::weekly));
        }
    }
    void threeDaysLater()
    {
        for (int day = 0; day < 3; ++day)
            server.nextDay();
        EXPECT_TRUE(runToEnd(suite.config.Start()));
        server.clearLog();
    }
    void store(const std::string& text) { files::replace(file.FilePathDOxa(), text); }
    std::string stored() { return files::readOrEmpty(file.FilePathDOxa()); }
};

TEST_F(History, AnEmptyFolderFillsOnceAndTakesNewDaysOnTop)
{
    updateAll();
    server.clearLog();
    updateAll();
    // Only the stock that never traded has no history to keep.
    EXPECT_EQ(server.count(page), server.count(page + "?name=" + std::string(server::names::neverTraded)));

    file.iname("M&M");
    EXPECT_EQ(file.FilePathDOxa(), suite.config.DBDir() + "/M/M&M.doxa");
    EXPECT_EQ(dfile::LastUpdated(file.FilePathDOxa()), suite.config.DOxa123Date1);
    EXPECT_EQ(dfile::LastUpdated(file.FilePathWOxa()), suite.config.WOxa123Date1);
    const std::vector<std::string> before = lines(file.FilePathDOxa());

    threeDaysLater();
    runToEnd(file.Update(interval::daily));
    ASSERT_EQ(server.count(page), 1);
    EXPECT_THAT(server.requests(page)[0].query, StartsWith("table=doxa123&name=M%26M&date=" + before[0].substr(0, 5)));
    const std::vector<std::string> after = lines(file.FilePathDOxa());
    EXPECT_EQ(dfile::LastUpdated(file.FilePathDOxa()), suite.config.DOxa123Date1);
    EXPECT_EQ(after[3], before[0]);
    EXPECT_GT(before.size(), 721U);
    EXPECT_EQ(after.size(), 721U);
}

TEST_F(History, AFailedUpdateChangesNothingAndSaysSo)
{
    using Cause = UpdateError::Cause;
    const std::pair<Fault, Cause> cases[] = {{Fault::status(500), Cause::stock},
                                             {Fault::status(404), Cause::stock},
                                             {Fault::body("20250,1,2,1,2,3\r\n20251,1,2,1,2,3\r\n"), Cause::stock},
                                             {Fault::body("20251,1,2,1,2,3\r\n20251,1,2,1,2,3\r\n"), Cause::stock},
                                             {Fault::cut(), Cause::network},
                                             {Fault::errorPage(), Cause::stock},
                                             {Fault::body("20251,1,2,1,2,3\r\n20250,1,2,1"), Cause::stock},
                                             {Fault::body("20251,1,2,1,2,3\r\n20250,1,2,1,2,3"), Cause::stock}};
    file.iname("ACC");
    for (const std::string& text : {std::string(), std::string("20240,1,2,1,2,3\r\n")}) {
        for (const auto& [fault, cause] : cases) {
            server.heal();
            server.fail(page, fault);
            store(text);
            const std::optional<UpdateError> error = errorOf(file.Update(interval::daily));
            ASSERT_TRUE(error);
            EXPECT_EQ(error->cause(), cause) << error->description();
            EXPECT_THAT(error->description(), HasSubstr("The prices of ACC stay as they were"));
            EXPECT_EQ(stored(), text);
        }
    }
    server.stop();
    const std::optional<UpdateError> error = errorOf(file.Update(interval::daily));
    ASSERT_TRUE(error);
    EXPECT_EQ(error->cause(), Cause::network);
    EXPECT_EQ(stored(), "20240,1,2,1,2,3\r\n");
    EXPECT_THAT(files::list(suite.config.DBDir() + "/A"), ElementsAre("ACC.doxa"));
}

TEST_F(History, AFileIsFetchedAnewAndSwappedOnSuccess)
{
    file.iname("ACC");
    suite.config.NumberOfRows = 2000;
    for (const int interval : {interval::daily, interval::weekly, 15}) {
        const std::string path = file.FilePath(interval);
        const std::string current = std::to_string(suite.config.Files123CloseTime()) + ",1,2,1,2,3\r\n";
        files::replace(path, current);
        files::replace(path + ".C", "cache");
        for (const Fault& fault : {Fault::status(500), Fault::body(interval == 15 ? R"({"quote":[{}]})" : "")}) {
            server.fail("*", fault);
            EXPECT_TRUE(errorOf(file.FetchAnew(interval))) << interval;
            EXPECT_EQ(files::read(path), current);
            EXPECT_TRUE(files::exists(path + ".C"));
            server.heal();
        }
        runToEnd(file.FetchAnew(interval));
        EXPECT_GT(lines(path).size(), interval == 15 ? 501U : 100U) << interval;
        EXPECT_FALSE(files::exists(path + ".C"));
    }
}

TEST_F(History, NewPricesNeverStandOnThoseOfAnotherDataVersion)
{
    const auto raise = [this](const char* version) { // as the day's files bring it
        files::replace(suite.config.VersionsFile(), std::string("[Settings]\r\nACC=") + version + "\r\n");
    };
    const std::string tracking = suite.config.fireDir() + "Tracking-LDC-DAILY-20250.txt";
    updateAll();
    raise("1000");
    updateAll();
    files::replace(tracking, "figures");
    file.iname("ACC");
    const std::string newest = std::to_string(suite.config.Files123Date - 1);
    const auto isOld = [&](int interval) {
        return text::contains(files::readOrEmpty(file.FilePath(interval)), "99999");
    };
    const auto storeOld = [&](int interval, const std::string& date) {
        files::replace(file.FilePath(interval), date + ",99999,99999,99999,99999,1\r\n");
    };

    // Also a file that has all of the server's days.
    storeOld(interval::daily, newest);
    runToEnd(file.Update(interval::daily));
    EXPECT_TRUE(isOld(interval::daily));
    EXPECT_TRUE(files::exists(tracking));
    raise("1001");
    runToEnd(file.Update(interval::daily));
    EXPECT_FALSE(isOld(interval::daily));
    EXPECT_GT(lines(file.FilePathDOxa()).size(), 1000U);
    EXPECT_FALSE(files::exists(file.FilePathWOxa()));
    EXPECT_FALSE(files::exists(tracking));
    EXPECT_TRUE(files::exists(dfile(suite, "SBIN").FilePathWOxa()));

    // Another program learns of it, and deletes the stock's files, while this one waits for the newest rows.
    const std::pair<int, std::string> cases[] = {
        {interval::daily, "20240"}, {interval::weekly, "2880"}, {15, std::to_string(20248 * 1440 + 600)}};
    for (const auto& [interval, date] : cases) {
        SCOPED_TRACE(interval);
        storeOld(interval, date);
        events::Tasks tasks;
        tasks.start(file.Update(interval));
        raise(std::to_string(2000 + interval).c_str());
        EXPECT_TRUE(dfile(suite, "ACC").dropOtherVersion());
        waitFor([&] { return tasks.idle(); });
        EXPECT_GT(lines(file.FilePath(interval)).size(), 20U);
        EXPECT_FALSE(isOld(interval));
    }
}

TEST_F(History, FilesGoOnlyIfTheyMayBeOfAnotherDataVersion)
{
    const struct {
        const char *server, *here; // null: the file is missing
        bool goes;
    } cases[] = {
        {nullptr, "[Version]\r\nACC=1001", false},
        {"", "[Version]\r\nACC=1001", false},
        {"[Sett", "[Version]\r\nACC=1001", false},
        {"[Settings]\r\nDefault=1005", nullptr, false}, // an installation that noted no versions yet
        {"[Settings]\r\nDefault=1005\r\nACC=1006", nullptr, true},
        {"[Settings]\r\nDefault=1005\r\nACC=1006", "[Version]\r\nACC=1006\r\nSBIN=1005", false},
        {"[Settings]\r\nDefault=1006", "[Version]\r\nDefault=1005", true},
        {"[Settings]\r\nDefault=1006", "[Version]\r\nDefault=1005\r\nACC=1006", false},
    };
    file.iname("ACC");
    for (const auto& [server, here, goes] : cases) {
        SCOPED_TRACE(testing::Message() << (server ? server : "") << (here ? here : ""));
        for (const auto& [path, text] :
             {std::pair(suite.config.VersionsFile(), server), {suite.config.DBIniFile(), here}}) {
            files::remove(path);
            if (text)
                files::replace(path, text);
        }
        store("20240,1,2,1,2,3\r\n");
        EXPECT_EQ(file.dropOtherVersion(), goes);
        EXPECT_EQ(stored().empty(), goes);
        EXPECT_FALSE(file.dropOtherVersion());
    }
}

TEST_F(History, AnUpdateThatIsAboutToWriteBringsNoDeletedPricesBack)
{
    file.iname("ACC");
    store("old");
    std::optional<files::Replacement> update(file.FilePathDOxa()); // It has just seen that the file is as it read it.
    std::thread other([this] { file.DeleteDB(); });
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    update->commit("new on old", files::Replacement::Flush::no);
    update.reset();
    other.join();
    EXPECT_EQ(stored(), "");
}

TEST_F(History, ADamagedFileComesAnew)
{
    file.iname("ACC");
    runToEnd(file.Update(interval::daily));
    const std::string whole = stored();
    for (const std::string& text :
         {std::string(), std::string("\r\n"), std::string("<html>"), whole.substr(0, whole.size() / 2)}) {
        store(text);
        runToEnd(file.Update(interval::daily));
        EXPECT_TRUE(stored() == whole) << text.substr(0, 20);
    }
}

TEST_F(History, ARowOfTheCallersIsTakenWhenItFollowsTheFile)
{
    struct Case {
        const char* row;
        std::int64_t priorDate;
        int requests;
        const char* newest;
    };
    const Case cases[] = {
        {"20246,9,9,9,9,9", 20245, 0, "20246,9,9,9,9,9"}, // the next day
        {"20245,9,9,9,9,9", 20245, 0, "20245,1,2,1,2,3"}, // known
        {"20248,9,9,9,9,9", 20247, 1, "20249,"},          // days are missing in between: the server has them
        {"20246,9,9,9,9,9", 20244, 0, "20245,1,2,1,2,3"}, // the file is ahead
        {"", 0, 0, "20245,1,2,1,2,3"},
    };
    file.iname("ACC");
    for (const Case& c : cases) {
        store("\r\n20245,1,2,1,2,3\r\n20244,1,2,1,2,3");
        server.clearLog();
        runToEnd(file.UpdateDOxa(c.row, c.priorDate));
        EXPECT_EQ(server.count(page), c.requests) << c.row;
        EXPECT_THAT(files::lines(file.FilePathDOxa(), files::EmptyLines::skip).front(), StartsWith(c.newest));
    }
}

TEST_F(History, LiveRowsJoinThoseOfTheFile)
{
    file.iname("ACC");
    store("20245,1,3,1,2,3\r\n20244,1,2,1,2,4.5\r\n20243,1,2,1,2,5\r\n");
    const auto dates = [](const drows& rows) {
        std::vector<std::int64_t> result;
        for (const dRow& row : rows)
            result.push_back(row.idate);
        return result;
    };
    EXPECT_THAT(dates(file.GetDOxaRows("20246,1,1,1,1,1")), ElementsAre(20246, 20245, 20244, 20243));
    EXPECT_THAT(dates(file.GetDOxaRows("20245,1,1,1,1,1")), ElementsAre(20245, 20244, 20243));
    EXPECT_THAT(dates(file.GetDOxaRowsFromDate(20244, 20244)), ElementsAre(20244));
    EXPECT_EQ(file.GetDOxaRowsWithKey(20244).Item("K20244").ivolume, 4.5);
    EXPECT_THROW(file.GetDOxaRowsWithKey(20244).Item("K20243"), Error);

    // The live week has a day number, completed ones have week numbers.
    files::replace(file.FilePathWOxa(), "2892,1,1,1,1,1\r\n2891,1,1,1,1,1\r\n");
    EXPECT_THAT(dates(file.GetWOxaRows("20250,1,1,1,1,1")), ElementsAre(20250, 2892, 2891));
}

TEST_F(History, NamesStayInThePriceFolder)
{
    for (const char* name : {"", "..", "../x", "a/b", "a\nb"})
        EXPECT_THROW(file.iname(name), Error) << name;
    file.iname(".NEW");
    EXPECT_EQ(file.FilePath(15), suite.config.DBDir() + "/#/.NEW.15");
    file.iname("^NIFTY");
    EXPECT_EQ(file.FilePath(interval::weekly), suite.config.DBDir() + "/^/^NIFTY.woxa");
    EXPECT_EQ(dfile::LastUpdated(file.FilePath1()), 0);
}

}
