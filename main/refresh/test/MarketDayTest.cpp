#include "main/hooks/Hooks.h"
#include "main/refresh/test/Watch.h"

#include <filesystem>
#include <gmock/gmock.h>

#include "main/handover/Replies.h"
#include "shared/stock/PriceTime.h"

using testing::HasSubstr;
using testing::StartsWith;

namespace {

struct MarketDayTest : WatchTest {
    /// What an open program of the suite reads: the files' day, whether the market is open, and the user, whom only a
    /// start names.
    std::string told() const
    {
        std::string values;
        for (const char* key : {"Files123Date", "RefreshON"})
            values += (values.empty() ? "" : " ") + suite.common.ReadIniValue(key, "Settings");
        return values;
    }
    /// The computer wakes `days` trading days later at that time. Only the clocks have gone on.
    void sleepUntil(int days, std::string_view time)
    {
        for (; days > 0; --days)
            server.nextDay();
        server.setTime(time);
        clock.set(server.now());
    }
};

}

TEST_F(MarketDayTest, AWholeDayRunsByItself)
{
    open("09:05");
    EXPECT_FALSE(refresh.running());
    EXPECT_EQ(suite.config.Files123Date, server::sampleDay - 1);

    pass(6min); // The new files come at 09:10.
    EXPECT_EQ(window.panels[StatusPanel::status], "New Files Updated Successfully...");
    EXPECT_EQ(window.panels[StatusPanel::filesDate], "11.06.2025");
    EXPECT_EQ(window.panels[StatusPanel::clock], "09:11 AM");
    EXPECT_EQ(window.filled, 1);
    EXPECT_EQ(requests(), 0);
    EXPECT_EQ(told(), "20250 False");

    pass(3min);
    EXPECT_TRUE(refresh.running());
    EXPECT_TRUE(refresh.offered());
    EXPECT_EQ(refresh.pace(), 20);
    EXPECT_TRUE(window.said("Refresh Started..."));
    EXPECT_EQ(requests(), 1);
    EXPECT_EQ(told(), "20250 True");

    refresh.RefreshInterval(60);
    for (int hour = 10; hour <= 15; ++hour) {
        while (text::hour(clock.now()) < hour)
            pass(1min);
        const server::Quote now = quote("M&M");
        EXPECT_EQ(scripts.Item("M&M").Price, now.price) << hour;
        EXPECT_EQ(scripts.Item("M&M").dChangePerc, scripts.Item("M&M").Perc(now.price, now.lastClose)) << hour;
    }
    EXPECT_EQ(requests(), 1 + 5 * 60 + 46);

    pass(32min);
    EXPECT_TRUE(refresh.running()) << "The last trades are still coming in";
    pass(2min);
    EXPECT_FALSE(refresh.running());
    EXPECT_EQ(window.panels[StatusPanel::status], "Market is Closed...");
    EXPECT_EQ(scripts.Item("M&M").Price, quote("M&M").price);
    EXPECT_EQ(told(), "20250 False") << "to the other programs";
    Scripts read(suite);
    read.LoadFiles();
    EXPECT_EQ(read.Item("M&M").Price, quote("M&M").price) << "and they find the day's end";
    server.clearLog();
    pass(6min);
    EXPECT_EQ(requests(), 0);
    EXPECT_EQ(window.panels[StatusPanel::clock], "03:40 PM");
    EXPECT_EQ(suite.common.ReadIniValue("ServerTime", "Settings"), text::fromNumber(text::minutes(clock.now())));
    EXPECT_TRUE(screen.boxes.empty());
}

TEST_F(MarketDayTest, WhereTheDayStandsFollowsFromTheFilesAndTheHour)
{
    using enum LiveRefresh::Day;
    const struct {
        int day; // after the sample day, a Wednesday
        const char* at;
        LiveRefresh::Day opened, aMinuteLater;
    } cases[] = {
        {0, "08:00", resting, resting}, {0, "09:08", resting, resting}, {0, "09:10", early, early},
        {0, "09:13", early, running},   {0, "10:30", running, running}, {0, "15:31", running, running},
        {0, "16:00", closed, closed},   {0, "21:00", resting, resting}, {1, "08:00", resting, resting},
        {3, "12:00", resting, resting},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(std::to_string(row.day) + " " + row.at);
        server.setTime(text::fromDays(server::sampleDay + row.day));
        open(row.at);
        EXPECT_EQ(refresh.day(), row.opened);
        EXPECT_EQ(suite.config.RefreshON, row.opened == running);
        pass(1min);
        EXPECT_EQ(refresh.day(), row.aMinuteLater);
        EXPECT_EQ(suite.config.RefreshON, row.aMinuteLater == running);
        EXPECT_EQ(suite.common.ReadIniValue("RefreshON", "Settings") == "True", row.aMinuteLater == running);
    }
}

TEST_F(MarketDayTest, PricesGoOnWhenTheDaysFilesCannotBeReplaced)
{
    open("10:30");
    pass(1min);
    server.fail("/190/getfile.php", server::Fault::status(500));
    server.fail("/190/back.php", server::Fault::status(500));
    for (const Fetch fetch : {Fetch::always, Fetch::whenOutdated}) {
        if (fetch == Fetch::whenOutdated)
            server.newFilesVersion(); // The start finds a corrected edition.
        open("10:40", fetch);
        pass(1min);
        EXPECT_TRUE(refresh.running());
        EXPECT_NEAR(scripts.Item("M&M").Price, quote("M&M").price, 0.5);
    }
}

TEST_F(MarketDayTest, FilesThatCannotBeLoadedAreNoSuccess)
{
    open("09:05");
    const double close = scripts.Item("M&M").dClose;
    window.onMessage = [this](std::string_view text) {
        if (text == "Loading New Files...")
            files::replace(suite.config.DailyFile(), "");
    };
    pass(10min);
    EXPECT_FALSE(window.said("New Files Updated Successfully..."));
    EXPECT_THAT(window.panels[StatusPanel::status], StartsWith("No new data ("));
    EXPECT_EQ(scripts.Item("M&M").dClose, close);
    EXPECT_FALSE(refresh.running()) << "today's prices would stand beside old closes";

    window.onMessage = {};
    pass(1min);
    EXPECT_TRUE(window.said("New Files Updated Successfully..."));
    EXPECT_NE(scripts.Item("M&M").dClose, close);
    EXPECT_TRUE(refresh.running());
}

TEST_F(MarketDayTest, FilesOfANewDayThatLoadAtTheSecondTryLeaveNoMinutesOfTheLastOne)
{
    open("11:00");
    pass(70s);
    const Script& stock = scripts.Item("ACC");
    ASSERT_GT(stock.Prices(1101), 0);
    sleepUntil(1, "11:10");
    window.onMessage = [this](std::string_view text) {
        if (text == "Loading New Files...")
            files::replace(suite.config.DailyFile(), "");
    };
    pass(70s);
    ASSERT_FALSE(window.said("New Files Updated Successfully..."));
    window.onMessage = {};
    pass(70s);
    EXPECT_TRUE(window.said("New Files Updated Successfully..."));
    EXPECT_EQ(stock.Prices(1101), 0);
}

TEST_F(MarketDayTest, TheListStaysUntilTheNewFilesAreWhole)
{
    open("09:05");
    const double close = scripts.Item("M&M").dClose;
    server.fail("/190/getfile.php?id=12", server::Fault::errorPage());
    pass(10min);
    EXPECT_THAT(window.panels[StatusPanel::status], StartsWith("No new data from the server"));
    EXPECT_EQ(window.filled, 0);
    EXPECT_EQ(scripts.Item("M&M").dClose, close);
    EXPECT_EQ(suite.config.Files123Date, server::sampleDay - 1);
    EXPECT_EQ(requests(), 0) << "Today's prices don't belong beside yesterday's closes";

    server.heal();
    pass(65s);
    EXPECT_TRUE(window.said("New Files Updated Successfully..."));
    EXPECT_EQ(window.filled, 1);
    EXPECT_TRUE(refresh.running());
    EXPECT_EQ(scripts.Item("M&M").dClose, quote("M&M").lastClose);
}

TEST_F(MarketDayTest, NewFilesWhoseReplacementWasCutOffAreLoadedWhenItIsDone)
{
    open("09:05");
    const std::string inTheWay = suite.config.WeeklyFile() + "/folder";
    window.onMessage = [&](std::string_view text) {
        if (text != "Downloading New Files...")
            return;
        files::remove(suite.config.WeeklyFile());
        files::makeFolder(inTheWay);
    };
    pass(10min);
    EXPECT_THAT(window.panels[StatusPanel::status], StartsWith("No new data ("));

    std::filesystem::remove_all(suite.config.WeeklyFile());
    pass(65s);
    EXPECT_EQ(window.filled, 1);
    EXPECT_EQ(scripts.Item("M&M").dClose, quote("M&M").lastClose);
    EXPECT_TRUE(refresh.running());
}

TEST_F(MarketDayTest, AListFileComesLateWhileThePricesRun)
{
    open("09:09");
    files::replace(suite.config.FuturesFile(), "Older lists\r\n|ACC|\r\n");
    server.fail("/190/in/futures.txt", server::Fault::errorPage());
    pass(6min + 5s);
    EXPECT_TRUE(window.said("The server did not send futures.txt, trying again in a minute..."));
    EXPECT_TRUE(refresh.running());
    EXPECT_TRUE(scripts.Item("ACC").inFuture);
    EXPECT_FALSE(scripts.Item("SBIN").inFuture);

    server.heal();
    pass(65s);
    EXPECT_TRUE(scripts.Item("SBIN").inFuture);
    EXPECT_EQ(window.filled, 1) << "the day's prices are not loaded over";
    server.clearLog();
    pass(2min);
    EXPECT_EQ(server.count("/190/in/futures.txt"), 0);
}

TEST_F(MarketDayTest, AStartWithoutTheServerCatchesUp)
{
    server.stop();
    open("10:30");
    pass(3min);
    EXPECT_THAT(window.panels[StatusPanel::status], StartsWith("No new data from the server"));
    EXPECT_EQ(window.panels[StatusPanel::clock], "10:33 AM");
    server.setTime("10:40");
    server.start();
    pass(65s);
    EXPECT_EQ(window.panels[StatusPanel::clock], "10:41 AM");
    EXPECT_TRUE(refresh.running());
    EXPECT_TRUE(refresh.offered());
    EXPECT_GT(scripts.Item("M&M").ActualVolume, 0);
}

TEST_F(MarketDayTest, ABackfillBeforeTheFirstMinuteIsRefused)
{
    open("09:12");
    const std::string yesterday = std::to_string((server::sampleDay - 1) * 1440 + 600);
    files::replace(suite.config.fireDir() + "back1.txt",
                   "M&M&&~9'9'9'10'10~9'9'9'10'20&&" + yesterday + "&&" + yesterday);
    for (int minute : {12, 14}) { // The refresh starts in the minute before the opening.
        ASSERT_EQ(text::minute(clock.now()), minute);
        events::runToEnd(LoadBackFill(program));
        EXPECT_THAT(screen.boxes.back().text, HasSubstr("There are no minutes of 11-Jun-2025 yet."));
        pass(2min);
    }
    pass(2min);
    EXPECT_GE(scripts.Item("M&M").MinPrices(1, 2), scripts.Item("M&M").dLow);
}

TEST_F(MarketDayTest, APaceChosenBeforeTheOpeningDoesNotKeepThePricesAway)
{
    open("09:12");
    refresh.RefreshInterval(60);
    pass(8min);
    EXPECT_EQ(refresh.pace(), 60);
    EXPECT_GT(scripts.Item("M&M").dOpen, 0);
    EXPECT_THAT(window.panels[StatusPanel::status], StartsWith("last updated"));
}

TEST_F(MarketDayTest, TheClockShowsTheMinuteThatRunsWheneverTheProgramWasStarted)
{
    open("10:30");
    clock.advance(40s);
    day = std::make_unique<MarketDay>(program);
    for (auto later : {20s, 45s}) {
        clock.advance(later);
        EXPECT_EQ(window.panels[StatusPanel::clock], "10:31 AM");
    }
}

TEST_F(MarketDayTest, AReadingBetweenTwoTicksCountsNoMinuteTwice)
{
    open("10:30");
    pass(45s);
    events::runToEnd(suite.config.SyncServerTime());
    pass(20s);
    EXPECT_EQ(window.panels[StatusPanel::clock], "10:31 AM");
    pass(1min);
    EXPECT_EQ(window.panels[StatusPanel::clock], "10:32 AM");
}

TEST_F(MarketDayTest, TheClockSurvivesJumpsOfTheComputers)
{
    open("10:30");
    pass(1min);
    for (auto jump : {3min, -3min, 60min * 24 * 365, -60min * 24 * 365}) {
        clock.set(clock.now() + jump);
        pass(1min);
        EXPECT_EQ(suite.config.ServerTime, text::minutes(server.now())) << jump.count();
        EXPECT_TRUE(refresh.running());
    }
    EXPECT_EQ(window.panels[StatusPanel::clock], "10:35 AM");
}

TEST_F(MarketDayTest, GoesOnAfterTheComputerSlept)
{
    const struct {
        std::chrono::minutes sleep;
        const char* clock;
        bool running;
        int filled;
    } cases[] = {
        {40min, "11:10 AM", true, 0},
        {23h, "10:10 AM", true, 1}, // the next day, with new files
        {6h, "04:10 PM", false, 1},
    };
    open("10:30");
    for (const auto& row : cases) {
        server.setTime(server.now() + row.sleep);
        clock.set(server.now());
        pass(10s);
        EXPECT_EQ(window.panels[StatusPanel::clock], row.clock);
        EXPECT_EQ(refresh.running(), row.running) << row.clock;
        EXPECT_EQ(window.filled, row.filled) << row.clock;
        EXPECT_EQ(scripts.Item("M&M").dClose, quote("M&M").lastClose);
        EXPECT_NEAR(scripts.Item("M&M").Price, quote("M&M").price, 0.5) << row.clock;
    }
    EXPECT_EQ(window.panels[StatusPanel::status], "Market is Closed...");
}

TEST_F(MarketDayTest, APriceFromBeforeASleepIsNoneOfTheMinuteAfterIt)
{
    for (const auto& [wakes, minute] : {std::pair("14:00", 286), {"16:10", 375}}) {
        open("11:00");
        pass(30s);
        const Script& stock = scripts.Item("ACC");
        const double before = stock.Price;
        sleepUntil(0, wakes);
        pass(10s);
        EXPECT_EQ(stock.MaxPrices(minute, minute), stock.Price) << wakes;
        EXPECT_NE(stock.Price, before);
    }
}

TEST_F(MarketDayTest, AlertsLearnOfACloseThatOnlyTheEveningsFilesBring)
{
    std::pair<double, double> seen;
    open("11:00");
    pass(30s);
    const Script& stock = scripts.Item("ACC");
    const double before = stock.Price;
    program.hooks.refresh.alerts = [&] { seen = {stock.xPrice, stock.Price}; };
    sleepUntil(0, "20:30");
    pass(70s);
    EXPECT_EQ(seen, std::pair(before, quote("ACC").price));
    EXPECT_EQ(stock.BPPerc, stock.Perc(stock.Price, stock.BP));
    EXPECT_TRUE(PriceTime(suite, stock).isFinal());
}

TEST_F(MarketDayTest, TheEveningsFilesMendWhatAStartWithoutTheServerLoaded)
{
    open("09:12");
    std::vector<std::string> lines = files::lines(suite.config.DailyFile(), files::EmptyLines::skip);
    std::erase_if(lines, [](const std::string& line) { return line.starts_with("ACC,"); });
    files::replaceLines(suite.config.DailyFile(), lines);
    server.stop();
    open("20:30");
    ASSERT_FALSE(scripts.find("ACC"));
    int alertPasses = 0;
    program.hooks.refresh.alerts = [&] { ++alertPasses; };
    server.start();
    pass(70s);
    ASSERT_TRUE(scripts.find("ACC"));
    EXPECT_EQ(scripts.Item("ACC").Price, quote("ACC").price);
    EXPECT_EQ(alertPasses, 1);
}

TEST_F(MarketDayTest, TheEveningsFilesLeaveAReplayAlone)
{
    open("11:00");
    pass(10s);
    const double price = scripts.Item("ACC").Price;
    window.onMessage = [this](std::string_view text) { suite.config.Simulating |= text == "Downloading EOD Files..."; };
    sleepUntil(0, "20:30");
    pass(70s);
    EXPECT_TRUE(suite.config.Simulating);
    EXPECT_EQ(scripts.Item("ACC").Price, price);
}

TEST_F(MarketDayTest, AMissedCloseLeavesTheRecordsTheirMinutes)
{
    open("11:00");
    pass(70s);
    const Script& stock = scripts.Item("ACC");
    const double minute = stock.Prices(1101);
    ASSERT_GT(minute, 0);
    sleepUntil(0, "20:30");
    pass(70s);
    EXPECT_EQ(stock.Price, quote("ACC").price);
    EXPECT_EQ(stock.Prices(-1), stock.Price);
    EXPECT_EQ(stock.Prices(1101), minute) << "No file has it.";
}

TEST_F(MarketDayTest, BelievesNothingAfterASleepUntilTheDayIsConfirmed)
{
    open("14:00");
    sleepUntil(2, "10:00");
    server.stop(); // The network needs some seconds longer.
    const double price = scripts.Item("M&M").Price;
    pass(8s);
    EXPECT_EQ(scripts.Item("M&M").Price, price);
    EXPECT_FALSE(window.said("New Files Updated Successfully..."));

    server.start();
    server.clearLog();
    pass(10s);
    EXPECT_EQ(server.requests().at(0).path, "/190/st.php");
    for (const server::Request& feed : server.requests("/190/feed1.php"))
        EXPECT_EQ(feed.header, std::to_string(server::sampleDay + 2));
    EXPECT_EQ(window.panels[StatusPanel::filesDate], "13.06.2025");
    EXPECT_EQ(scripts.Item("M&M").Price, quote("M&M").price);
    EXPECT_TRUE(refresh.running());
}

TEST_F(MarketDayTest, TheMarketClosesWithItsClosingPricesOnly)
{
    const struct {
        const char* label;
        int days;
        const char* wakes;
        bool feedFails;
        const char* before; // the feed is back, or the files are out
        const char* after;
    } cases[] = {
        {"without a feed", 0, "16:10", true, "No closing prices yet, trying again in a minute...",
         "Market is Closed..."},
        {"once the day's files are out", 0, "20:30", false, "Ready...", "Ready..."},
        {"without a feed until they are", 0, "19:50", true, "No closing prices yet, trying again in a minute...",
         "Ready..."},
        {"the next morning", 1, "08:00", false, "Ready...", "Ready..."},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.label);
        server.heal();
        server.setTime(text::fromDays(server::sampleDay));
        open("11:00");
        const double close = server.market()
                                 .quote(*server.market().find("M&M"), text::fromMinutes(server::sampleDay * 1440 + 930))
                                 .price;
        ASSERT_NE(scripts.Item("M&M").Price, close);
        window.statuses.clear();
        sleepUntil(row.days, row.wakes);
        if (row.feedFails)
            for (const char* page : {"/190/feed1.php", "/190/feed2.php", "/190/feed3.php"})
                server.fail(page, server::Fault::status(500));
        pass(70s);
        EXPECT_EQ(window.panels[StatusPanel::status], row.before);
        EXPECT_EQ(scripts.Item("M&M").Price == close, !row.feedFails);
        EXPECT_EQ(window.said("Market is Closed..."), !row.feedFails);

        if (row.after == std::string_view("Market is Closed..."))
            server.heal();
        pass(11min);
        EXPECT_EQ(window.panels[StatusPanel::status], row.after);
        EXPECT_EQ(scripts.Item("M&M").Price, close);
        EXPECT_EQ(suite.config.Files123Date, server::sampleDay);
        EXPECT_FALSE(refresh.running());
    }
}

TEST_F(MarketDayTest, TheEveningsFilesComeForTheOtherProgramsAndLeaveTheRecordsTheirMinutes)
{
    open("15:20");
    pass(14min);
    ASSERT_EQ(window.panels[StatusPanel::status], "Market is Closed...");
    const double minute = scripts.Item("M&M").Prices(370);
    ASSERT_GT(minute, 0);
    while (text::hour(clock.now()) < 20 || text::minute(clock.now()) < 30)
        pass(1min);
    EXPECT_EQ(suite.common.ReadIniValue("LocalFilesKind", "Settings"), "EOD");
    EXPECT_EQ(suite.common.ReadIniValue("DOxa123Date1", "Settings"), std::to_string(server::sampleDay));
    EXPECT_EQ(scripts.Item("M&M").Prices(370), minute);
    EXPECT_EQ(window.filled, 0);

    Scripts filed(suite);
    ASSERT_TRUE(filed.LoadFiles());
    ASSERT_GT(filed.Item("M&M").BP, 0);
    EXPECT_EQ(scripts.Item("M&M").BP, filed.Item("M&M").BP) << "The next saving would lose it";
    EXPECT_EQ(scripts.Item("M&M").SP, filed.Item("M&M").SP);
}

TEST_F(MarketDayTest, TellsOfNewMessages)
{
    const std::string notifier = suite.config.CallExe(), notice = folder / "notice";
    files::replace(notifier,
                   "#!/bin/sh\nprintf %s \"$1\" > " + notice + ".new; mv " + notice + ".new " + notice + "\n");
    std::filesystem::permissions(notifier, std::filesystem::perms::owner_all);
    suite.common.WriteIniValue("cm", "1", "Settings");
    open("10:30");
    const struct {
        int messages;
        std::chrono::minutes until;
        const char* panel;
        const char* text;
    } cases[] = {
        {0, 1min, "", ""},
        {1, 9min, "New Message", "You have one new Message."},
        {2, 10min, "New Messages", "You have 3 New Messages."},
    };
    int checks = 0;
    for (const auto& row : cases) {
        for (int i = 0; i < row.messages; ++i)
            server.sendMessage(2888, "hello");
        pass(row.until);
        ++checks;
        waitFor([&] {
            auto asked = server.requests("/190/cm.php");
            return int(asked.size()) == checks && asked.back().status == 200 &&
                   window.panels[StatusPanel::messages] == row.panel && files::exists(notice) == (row.messages > 0);
        });
        EXPECT_THAT(files::readOrEmpty(notice), HasSubstr(row.text));
        files::remove(notice);
    }
}

TEST_F(MarketDayTest, AProgramOfTheEveningBeforeStaysForTheOpening)
{
    for (const auto& [time, closes] : {std::pair("08:10", true), {"08:20", false}}) {
        open(time);
        program.minutes = 719;
        window.closed = false;
        pass(1min);
        EXPECT_EQ(window.closed, closes) << time;
    }
}

TEST_F(MarketDayTest, EndsAForgottenProgramOnceItsMarketHasClosed)
{
    open("15:30");
    program.minutes = 718;
    pass(2min);
    EXPECT_FALSE(window.closed) << "with its alerts";
    suite.common.WriteIniValue("LastUse", text::fromNumber(text::minutes(clock.now()) - 58), "Settings");
    pass(2min);
    EXPECT_FALSE(window.closed) << "Somebody used the suite less than an hour ago";
    pass(2min);
    EXPECT_TRUE(window.closed);
    waitFor([&] { return !server.logLines().empty(); });
    EXPECT_THAT(server.logLines(), testing::Each(HasSubstr("OFF - 720")));
}
