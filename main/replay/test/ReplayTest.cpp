#include "main/replay/Replay.h"

#include <gmock/gmock.h>

#include "main/handover/Replies.h"
#include "main/hooks/Hooks.h"
#include "main/notifications/Notifications.h"
#include "main/test/MainWindowTest.h"
#include "shared/alerts/Alerts.h"
#include "shared/stock/PriceTime.h"

using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::Not;

namespace {

struct ReplayTest : MainWindowTest {
    /// The program at that time of 11 June, with the last trading day backfilled.
    explicit ReplayTest(std::string at = "16:00", std::int64_t day = server::sampleDay)
        : MainWindowTest({.at = std::move(at), .stocks = 20}), day(day)
    {
        if (day == server::sampleDay)
            events::runToEnd(scripts.UpdateFromGoogle(true));
        open();
        std::string reply;
        for (const server::Stock& stock : server.market().stocks()) {
            std::string bars;
            std::int64_t traded = 0;
            for (const server::Bar& bar : minutesOf(stock.name))
                bars += text::join({text::fromNumber(bar.close), text::fromNumber(bar.high), text::fromNumber(bar.low),
                                    text::fromNumber(bar.volume), text::fromNumber(traded += bar.volume)},
                                   "'") +
                        "~";
            const std::string opening = std::to_string(day * 1440 + 556);
            if (!bars.empty())
                reply += "\r\n" + stock.name + "&&" + bars + "&&" + opening + "&&" + opening;
        }
        files::replace(folder / "fire/back1.txt", reply);
        events::runToEnd(LoadBackFill(program));
        SaveFiles(program);
        liveFiles = dataFiles();
        livePrice = nifty.Price;
    }

    std::vector<server::Bar> minutesOf(std::string_view name) const
    {
        return server.market().minutes(*server.market().find(name), day);
    }
    std::string dataFiles() const
    {
        return files::readBytes(config.DailyFile()) + files::readBytes(config.WeeklyFile());
    }
    void simulate() { events::runToEnd(program.replay.Simulate()); }
    void replayMinutes(int count)
    {
        for (; count > 0; --count)
            program.refresh.RefreshSheet();
    }
    std::string lastBox() const { return screen.boxes.empty() ? "" : screen.boxes.back().text; }
    void expectLive()
    {
        EXPECT_FALSE(config.Simulating);
        EXPECT_EQ(menu("mnuSimulate").caption(), "Simulate");
        EXPECT_NE(suite.common.ReadIniValue("Simulating", "Settings"), "1");
        EXPECT_EQ(nifty.Price, livePrice);
        EXPECT_EQ(config.ServerTime, text::minutes(clock.now()));
        EXPECT_TRUE(dataFiles() == liveFiles);
        EXPECT_TRUE(SaveFiles(program));
    }

    const std::int64_t day;
    Configuration& config = suite.config;
    Script& nifty = scripts.Item("^NIFTY");
    std::string liveFiles;
    double livePrice = 0;
};

TEST_F(ReplayTest, AWholeDayRunsWithTheBackfillsCloses)
{
    simulate();
    ASSERT_EQ(status(), "Simulating - Start Refresh Or Press SpaceBar to Refresh...") << lastBox();
    EXPECT_EQ(nifty.Price, nifty.dClose);
    EXPECT_EQ(nifty.xOpenBrokenTime, config.Files123OpenTime());
    EXPECT_EQ(menu("mnu60Seconds").caption(), "Every 10 Seconds...");
    EXPECT_TRUE(menu("mnuRefresh").visible() && menu("mnuSimulateAgain").visible());

    const std::vector<server::Bar> bars = minutesOf("M&M");
    const Script& stock = scripts.Item("M&M");
    server::Bar soFar;
    clickMenu("mnu10Seconds");
    for (const server::Bar& bar : bars) {
        clock.advance(1s);
        soFar = joined(soFar, bar);
        ASSERT_EQ(status(StatusPanel::clock), text::format(Configuration::GetDate(bar.date), "hh:mm AMPM"));
        ASSERT_EQ(std::tuple(stock.dOpen, stock.dHigh, stock.dLow, stock.Price, stock.ActualVolume),
                  std::tuple(soFar.open, soFar.high, soFar.low, bar.close, double(soFar.volume)));
    }
    EXPECT_EQ(status(), "Simulating - last refreshed 15:30:00");
    clock.advance(1s);
    EXPECT_EQ(status(), "Simulating - Market Closed");
    EXPECT_FALSE(program.refresh.running());

    simulate();
    expectLive();
    EXPECT_FALSE(menu("mnuRefresh").visible());
    EXPECT_EQ(status(StatusPanel::clock), "04:06 PM");
}

TEST_F(ReplayTest, SpaceStepsAndPausesAndAgainBeginsAnew)
{
    simulate();
    EXPECT_EQ(PriceTime(suite, scripts).notice("Refreshed at"), "Prices of the last close");
    press(Qt::Key_Space);
    EXPECT_EQ(status(StatusPanel::clock), "09:16 AM");
    EXPECT_EQ(PriceTime(suite, scripts).notice("Refreshed at"), "Refreshed at 09:15");
    clickMenu("mnu30Seconds");
    clock.advance(3s);
    press(Qt::Key_Space);
    clock.advance(10min);
    EXPECT_EQ(status(StatusPanel::clock), "09:17 AM");
    EXPECT_FALSE(SaveFiles(program));

    events::runToEnd(program.replay.SimulateAgain());
    replayMinutes(1);
    EXPECT_EQ(nifty.Price, minutesOf("^NIFTY")[0].close);
    screen.answer = false;
    simulate();
    EXPECT_TRUE(config.Simulating);
    EXPECT_TRUE(dataFiles() == liveFiles);
}

TEST_F(ReplayTest, AlertsRestByItsMinutesAndEachReplayBeginsWithoutRests)
{
    program.alerts.addCodeAlert("always", "Price > 0");
    config.AlertON(1);
    int fired = 0;
    auto firings = [&](int minutes) {
        const int before = fired;
        replayMinutes(minutes);
        return fired - before;
    };
    program.hooks.refresh.sounds = [&] { fired += std::exchange(program.notifications.NotifyShown, false); };
    for (int replay = 1; replay <= 2; ++replay) {
        replay == 1 ? simulate() : events::runToEnd(program.replay.SimulateAgain());
        EXPECT_EQ(firings(1), 1);
        EXPECT_EQ(firings(9), 0);
        EXPECT_EQ(firings(1), 1);
    }
}

TEST_F(ReplayTest, AnAlertThatIsEnteredInItWaitsForTheRealPriceAfterIt)
{
    simulate();
    replayMinutes(5);
    const double between = (nifty.Price + livePrice) / 2;
    program.alerts.AddAlert("^NIFTY", between, "", 0);
    const auto side = [&](double price) { return price < between ? Alert::north : Alert::south; };
    ASSERT_NE(side(nifty.Price), side(livePrice));
    EXPECT_EQ(program.alerts.Item(1).CROSS, side(nifty.Price));
    Alerts stored(suite, scripts); // as a next start finds them if this one is killed
    stored.LoadAlerts(true);

    simulate();
    for (const Alerts* alerts : {&stored, &program.alerts}) {
        EXPECT_EQ(alerts->Item(1).CROSS, side(livePrice));
        EXPECT_THAT(alerts->Item(1).Text1, testing::StartsWith(livePrice < between ? "North" : "South"));
    }
}

TEST_F(ReplayTest, InTheEveningItStillBeginsWithThisDaysMorning)
{
    server.setTime("20:05"); // The new files are tomorrow's by now.
    simulate();
    ASSERT_TRUE(config.Simulating) << lastBox();
    EXPECT_EQ(nifty.dClose, server.market().quote(*server.market().find("^NIFTY"), server.now()).lastClose);
}

TEST_F(ReplayTest, WhatCannotStartLeavesTheLiveState)
{
    server.fail("/190/getfile.php", server::Fault::errorPage());
    simulate();
    EXPECT_THAT(lastBox(), HasSubstr("damaged data files"));
    expectLive();
    server.heal();

    files::append(folder / "fire/back2.txt", "\r\nM&M&&cut");
    simulate();
    EXPECT_THAT(lastBox(), HasSubstr("Error Backfilling - "));
    expectLive();

    files::remove(folder / "fire/back2.txt"); // as if back1.txt were of the morning
    simulate();
    EXPECT_EQ(lastBox(), "Please Backfill Brackmoor first and try the Simulation again.");
    expectLive();
}

TEST_F(ReplayTest, ItBeginsAQuarterOfAnHourAfterTheClose)
{
    const std::int64_t newFiles = config.NewFilesUpdateTime;
    for (auto [time, allowed] : {std::pair{newFiles - 19, false}, {newFiles + 374, false}, {newFiles + 375, true}}) {
        config.ServerTime = time;
        simulate();
        EXPECT_EQ(config.Simulating, allowed) << time - newFiles;
    }
    EXPECT_EQ(screen.boxes.size(), 2u);
    EXPECT_EQ(lastBox(), "Please use Simulation after Market Close + 15 Minutes.");
}

TEST_F(ReplayTest, ItsNotesStayOutOfTheDaysFile)
{
    auto note = [&](std::string text) {
        program.notifications.Add(nifty, Alerts::GetNewAlert(4, std::move(text), "", 0, ""), false);
    };
    const std::function<void()> ends[] = {
        [&] { simulate(); },
        [&] {
            config.Simulating = false; // "Update Files" has read the settings anew.
            events::Tasks tasks;
            program.hooks.closing.run(tasks, Ending::updateFiles);
        },
    };
    note("live");
    for (const auto& end : ends) {
        simulate();
        note("replayed");
        end();
        program.notifications.save();
        EXPECT_THAT(files::read(folder / "fire/note.20250611.txt"),
                    AllOf(HasSubstr("live"), Not(HasSubstr("replayed"))));
    }
    EXPECT_EQ(nifty.Price, livePrice);
}

TEST_F(ReplayTest, WithoutTheLiveFilesNothingIsSavedAfterIt)
{
    simulate();
    replayMinutes(5);
    files::remove(config.DailyFile());
    simulate();
    EXPECT_THAT(lastBox(), HasSubstr("still shows the simulation"));
    EXPECT_FALSE(SaveFiles(program));
}

struct MorningReplayTest : ReplayTest {
    MorningReplayTest() : ReplayTest("08:00", server::sampleDay - 1) {}
};

TEST_F(MorningReplayTest, ARefusedRestartEndsIt)
{
    simulate();
    replayMinutes(30);
    server.setTime("08:55");
    clock.advance(55min);
    events::runToEnd(program.replay.SimulateAgain());
    EXPECT_EQ(lastBox(), "Please use Simulation after Market Close + 15 Minutes.");
    expectLive();
}

TEST_F(MorningReplayTest, EndsWhenTheDaysFilesAreOut)
{
    simulate();
    replayMinutes(30);
    EXPECT_EQ(nifty.Price, minutesOf("^NIFTY")[29].close) << lastBox();
    EXPECT_EQ(nifty.dOpen, minutesOf("^NIFTY")[0].open);

    server.setTime("09:08");
    clock.advance(68min);
    QTest::qWait(1);
    EXPECT_TRUE(program.replay.running());
    server.setTime("09:16");
    for (int minute = 0; minute < 8; ++minute) {
        clock.advance(1min);
        QTest::qWait(1);
    }
    EXPECT_TRUE(waitFor([&] { // The server's answers may come after those minutes: the next one goes on.
        server.setTime(server.now() + 1s);
        clock.advance(1s);
        return config.RefreshON && program.refresh.running();
    }));
    EXPECT_FALSE(config.Simulating);
    EXPECT_EQ(config.Files123Date, server::sampleDay);
}

}
