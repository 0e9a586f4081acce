#include <gmock/gmock.h>

#include "main/hooks/Hooks.h"
#include "main/refresh/FeedRecords.h"
#include "main/refresh/test/Watch.h"
#include "testing/Unplugged.h"

using testing::ElementsAre;
using testing::StartsWith;

namespace {

struct LiveRefreshTest : WatchTest {
    LiveRefreshTest() { open("10:30"); }

    /// Each refresh gets prices that differ from those before.
    bool pricesMove()
    {
        double before = 0, after = 0;
        for (const Script& stock : scripts)
            before += stock.ActualVolume;
        pass(10s);
        for (const Script& stock : scripts)
            after += stock.ActualVolume;
        return after > before;
    }
};

}

TEST_F(LiveRefreshTest, GoesOnByItselfAfterTheServerWasDown)
{
    refresh.RefreshInterval(30);
    pass(30s);
    EXPECT_THAT(window.panels[StatusPanel::status], StartsWith("last updated 10:30:30"));
    server.stop();
    pass(30s);
    EXPECT_EQ(window.panels[StatusPanel::status], "quotes are not available...");
    EXPECT_TRUE(refresh.running());
    window.statuses.clear();
    pass(10min);
    EXPECT_THAT(window.statuses, testing::Each("quotes are not available..."))
        << "the warning stays while it is tried again";
    EXPECT_EQ(window.panels[StatusPanel::clock], "10:41 AM");

    window.statuses.clear();
    server.start();
    pass(5s);
    EXPECT_THAT(window.statuses, ElementsAre("last updated 10:41:05", "Internet Connected..."));
    EXPECT_TRUE(refresh.running());
    EXPECT_EQ(refresh.pace(), 30);
    EXPECT_EQ(scripts.Item("M&M").Price, quote("M&M").price);
    server.clearLog();
    pass(60s);
    EXPECT_EQ(requests(), 2);
}

TEST_F(LiveRefreshTest, StaysStoppedWhenTheUserStoppedItMeanwhile)
{
    server.fail("*", server::Fault::errorPage()); // which comes as if it were quotes
    pass(1min);
    EXPECT_EQ(window.panels[StatusPanel::status], "quotes are not available...");
    EXPECT_FALSE(refresh.running());
    refresh.RefreshInterval(0);
    server.heal();
    pass(1min);
    EXPECT_EQ(refresh.pace(), 0);
    EXPECT_FALSE(pricesMove());
    refresh.RefreshInterval(10);
    EXPECT_TRUE(pricesMove());
}

TEST_F(LiveRefreshTest, AStalledServerIsAskedOnce)
{
    server.fail("/190/feed1.php", server::Fault::stall(1min));
    server.fail("/190/feed2.php", server::Fault::stall(1min));
    server.clearLog();
    clock.advance(7s);
    while (requests() == 0)
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    for (int second = 0; second < 9; ++second) {
        clock.advance(1s);
        refresh.RefreshSheet();
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    }
    EXPECT_TRUE(refresh.refreshing());
    EXPECT_EQ(window.panels[StatusPanel::status], "refreshing...");
    EXPECT_EQ(requests(), 1);
    server.heal();
    while (busy()) { // It gives up after two tries of ten seconds.
        clock.advance(1s);
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    }
    server.setTime(clock.now());
    EXPECT_TRUE(pricesMove());
}

TEST_F(LiveRefreshTest, GoesOnByItselfAtTheSamePaceAfterTheConnectionWasLost)
{
    refresh.RefreshInterval(20);
    // On this machine's own server a program is always on line.
    suite.common.WriteIniValue("WebUrl", "http://brackmoor.invalid/", "Addresses");
    {
        Unplugged unplugged;
        if (!unplugged)
            GTEST_SKIP() << "Only root may pull the plug";
        pass(10s);
        EXPECT_EQ(window.panels[StatusPanel::status], "Brackmoor Disconnected...");
        EXPECT_EQ(refresh.pace(), 0);
        refresh.RefreshSheet();
        refresh.RefreshInterval(60);
        EXPECT_THAT(screen.boxes, testing::SizeIs(1));
        pass(2min);
        EXPECT_EQ(window.panels[StatusPanel::status], "Brackmoor Disconnected...");
    }
    pass(5s);
    EXPECT_EQ(window.panels[StatusPanel::status], "Internet Connected...");
    EXPECT_EQ(refresh.pace(), 20);
    EXPECT_TRUE(pricesMove());
}

TEST_F(LiveRefreshTest, ARefreshSoonAfterTheLastOneWaits)
{
    clock.advance(2s);
    window.statuses.clear();
    refresh.RefreshSheet();
    for (int i = 0; i < 4; ++i)
        clock.advance(1s);
    EXPECT_THAT(window.statuses,
                ElementsAre("refreshing in next 4 seconds...", "refreshing in next 3 seconds...",
                            "refreshing in next 2 seconds...", "refreshing in next 1 seconds...", "refreshing..."));
    settle();

    suite.config.AdminUser = true;
    refresh.start();
    window.statuses.clear();
    refresh.RefreshSheet();
    EXPECT_EQ(window.statuses.at(0), "refreshing...");
}

TEST_F(LiveRefreshTest, AFeedOfOtherStocksIsNoQuotes)
{
    while (scripts.Count() > 0)
        scripts.Remove(1);
    scripts.Add("OTHER", "OTHER");
    pass(7s);
    EXPECT_EQ(window.panels[StatusPanel::status], "quotes are not available...");
}

TEST_F(LiveRefreshTest, StepsRunInTheirOrderWhenTheirFiguresMeanSomething)
{
    std::string ran;
    RefreshSteps& steps = program.hooks.refresh;
    steps.engine = [&](Script& stock) {
        ran += stock.iName == "SBIN" ? "engine " : "";
        throw Error(errors::overflow, "Overflow");
    };
    steps.filter = [&](Script& stock) { ran += stock.iName == "SBIN" ? "filter " : ""; };
    steps.filteredCount = [&] { ran += "count "; };
    steps.customView = [&](const RefreshResult&) { ran += "view "; };
    steps.alerts = [&] { ran += "alerts "; };
    steps.sounds = [&] { ran += "sounds"; };
    refresh.stop();
    refresh.start(); // as in a new window
    refresh.RefreshInterval(0);

    const struct {
        std::chrono::seconds after, asleep, marketMoves;
        std::string_view steps;
        bool isLoaded = false; // from new files, or after a replay
    } rows[] = {
        {10s, 0s, 60s, "count view alerts sounds"},         {120s, 0s, 60s, "engine filter count view alerts sounds"},
        {121s, 0s, 60s, "filter count view alerts sounds"}, {10s, 0s, 0s, "count view sounds"},
        {10s, 4h, 4h, "filter count view alerts sounds"},   {10s, 0s, 60s, "filter count view alerts sounds", true},
    };
    for (const auto& row : rows) {
        ran.clear();
        if (row.isLoaded)
            refresh.stop();
        server.setTime(server.now() + row.marketMoves);
        clock.advance(row.after);
        clock.set(clock.now() + row.asleep);
        events::runToEnd(refresh.refreshAndWait());
        EXPECT_EQ(ran, row.steps);
    }
}

TEST_F(LiveRefreshTest, WhatAFeedDoesToARecord)
{
    Script& abc = scripts.Add("ABC", "ABC");
    abc.dLDV = 1;
    refreshRecords(scripts, "OK~ABC'100'105'99'102'5000~");
    EXPECT_EQ(abc.Price, 102);
    EXPECT_EQ(abc.dOpen, 100);
    EXPECT_EQ(abc.dHigh, 105);
    EXPECT_EQ(abc.wLow, 99);
    EXPECT_EQ(abc.ActualVolume, 5000);
    EXPECT_EQ(abc.dVolume, 0.05);
    EXPECT_EQ(abc.dLDVPerc, 5);

    // A new price after each row's feed: `found`, `changed`, the price, and the one before.
    const struct {
        std::string_view feed;
        bool found, changed;
        double price, before;
    } rows[] = {
        {"OK~ABC'100'105'99'103'6000~", true, true, 103, 102},
        {"OK~ABC'100'105'99'103'6000~", true, false, 103, 103},
        {"OK~ABC'100'105'99'103'7000~", true, true, 103, 103},
        {"OK~ABC'100'105'99'0'8000~'1'1'1'1'1~NOBODY'1'1'1'1'1~ABC''''9'~ABC'1", false, false, 103, 103},
        {"OK~ABC'1'1'1'1'1e25~ABC'100'105'99'104'8000", true, true, 104, 103},
        {"OK~ABC'100'105'99'999999999'9000~ABC'100'105'99'1'9000", false, false, 104, 103},
        {"OK~ABC'100'105'99'126'8100", true, true, 126, 104}, // a fifth beyond, and beyond no high or low
        {"OK~ABC'100'0'0'200'8200", true, true, 200, 126},
        {"OK~ABC'100'105'99'104'8000", true, true, 104, 200},
    };
    for (const auto& row : rows) {
        const RefreshResult result = refreshRecords(scripts, row.feed);
        EXPECT_EQ(result.found, row.found) << row.feed;
        EXPECT_EQ(result.changed, row.changed) << row.feed;
        EXPECT_EQ(abc.Price, row.price) << row.feed;
        EXPECT_EQ(abc.xPrice, row.before) << row.feed;
    }
    EXPECT_EQ(abc.dLDVPerc, 8) << "The last word holds";

    abc.xHigh = 103.5; // while the feed's was 105, since nobody saw it
    refreshRecords(scripts, "OK~ABC'100'106'95'104.5'9000~", {.afterGap = true});
    EXPECT_EQ(abc.xHigh, 106);
    refreshRecords(scripts, "OK~ABC'100'107'94'96'9100~", {.afterGap = true});
    EXPECT_EQ(abc.xHigh, 107);
    EXPECT_EQ(abc.xlow, 94);
    EXPECT_THROW(refreshRecords(scripts, "<html>"), Error);

    suite.config.ServerTime += 5;
    EXPECT_FALSE(refreshRecords(scripts, "OK~ABC'100'107'94'96'9100~").changed);
    EXPECT_EQ(abc.PriceMinute, suite.config.ServerTime) << "Nobody trades it, and its price still holds";
}
