#include "main/refresh/test/Watch.h"

#include <gmock/gmock.h>

#include "main/handover/Replies.h"

using testing::StartsWith;

using MarketDayTest = WatchTest;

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

    pass(3min);
    EXPECT_TRUE(refresh.running());
    EXPECT_TRUE(refresh.offered());
    EXPECT_EQ(refresh.pace(), 20);
    EXPECT_TRUE(window.said("Refresh Started..."));
    EXPECT_EQ(requests(), 1);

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
    server.clearLog();
    pass(6min);
    EXPECT_EQ(requests(), 0);
    EXPECT_EQ(window.panels[StatusPanel::clock], "03:40 PM");
    EXPECT_EQ(suite.common.ReadIniValue("ServerTime", "Settings"), text::fromNumber(text::minutes(clock.now())));
    EXPECT_TRUE(screen.boxes.empty());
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
    EXPECT_THAT(window.panels[StatusPanel::status], StartsWith("No new data from the server"));
    EXPECT_EQ(scripts.Item("M&M").dClose, close);
    EXPECT_FALSE(refresh.running()) << "today's prices would stand beside old closes";

    window.onMessage = {};
    pass(1min);
    EXPECT_TRUE(window.said("New Files Updated Successfully..."));
    EXPECT_NE(scripts.Item("M&M").dClose, close);
    EXPECT_TRUE(refresh.running());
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

TEST_F(MarketDayTest, ABackfillBeforeTheOpeningLeavesNoMinuteBehind)
{
    open("09:12");
    files::replace(suite.config.fireDir() + "back1.txt", "M&M&&~9'9'9'10'10~9'9'9'10'20&&0&&0");
    readBackFill(program);
    const Script& stock = scripts.Item("M&M");
    ASSERT_EQ(stock.MinPrices(1, 2), 9);
    pass(6min);
    EXPECT_GE(stock.MinPrices(1, 2), stock.dLow);
    EXPECT_FALSE(files::exists(suite.config.fireDir() + "back2.txt"));
}

TEST_F(MarketDayTest, ABackfillInTheMinuteBeforeTheOpeningIsRefused)
{
    open("09:13");
    pass(1min);
    ASSERT_TRUE(suite.config.RefreshON);
    files::replace(suite.config.fireDir() + "back1.txt", "M&M&&~9'9'9'10'10~9'9'9'10'20&&0&&0");
    EXPECT_THROW(readBackFill(program), Error);
    pass(4min);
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
        EXPECT_THAT(files::readOrEmpty(notice), testing::HasSubstr(row.text));
        files::remove(notice);
    }
}

TEST_F(MarketDayTest, EndsAForgottenProgram)
{
    open("10:30");
    program.minutes = 718;
    pass(1min);
    EXPECT_FALSE(window.closed);
    pass(1min);
    EXPECT_TRUE(window.closed);
    waitFor([&] { return !server.logLines().empty(); });
    EXPECT_THAT(server.logLines(), testing::ElementsAre(testing::HasSubstr("OFF - 720")));
}
