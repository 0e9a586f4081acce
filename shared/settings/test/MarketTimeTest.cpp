// What the market's time says through a day, a night, a weekend, a sleep and a replay.

#include <gtest/gtest.h>

#include "platform/files/IniFile.h"
#include "server/SampleServer.h"
#include "testing/Installation.h"
#include "testing/Waiting.h"

namespace {

using namespace std::chrono_literals;
using events::runToEnd;
using text::moment;
using Session = MarketTime::Session;

constexpr std::int64_t wednesday = 20250; // 11 June 2025
constexpr std::int64_t friday = wednesday + 2;

class MarketTimeTest : public testing::Test
{
protected:
    MarketTimeTest() { server.writeSettings(installation.iniFile()); }

    Installation installation;
    server::SampleServer server{{.stocks = 5}};
    events::TestClock& clock = installation.clock;
    Suite suite{installation.root(), clock};
    Configuration& config = suite.config;
    const MarketTime& time = suite.marketTime;
};

TEST_F(MarketTimeTest, SaysWhereTheMarketStandsAndWhenItsDataHasBecomeOld)
{
    struct Case {
        const char* label;
        std::int64_t data, nextOpen; // days; 0: the server has told of none later
        Moment now;
        Session session;
        bool old, beforeBell;
    };
    const Case cases[] = {
        {"before the bell", wednesday, 0, moment(2025, 6, 11, 9, 14), Session::before, false, true},
        {"at the bell", wednesday, 0, moment(2025, 6, 11, 9, 15), Session::open, false, false},
        {"at the close", wednesday, 0, moment(2025, 6, 11, 15, 30), Session::open, false, false},
        {"after it", wednesday, 0, moment(2025, 6, 11, 15, 31), Session::after, false, false},
        {"the next morning", wednesday, 0, moment(2025, 6, 12, 9, 9), Session::after, false, true},
        {"with its files", wednesday, 0, moment(2025, 6, 12, 9, 10), Session::after, true, true},
        {"at its bell", wednesday, 0, moment(2025, 6, 12, 9, 15), Session::after, true, false},
        {"after a holiday that the server knows", wednesday, friday, moment(2025, 6, 12, 14, 0), Session::after, false,
         false},
        {"on the day after it", wednesday, friday, moment(2025, 6, 13, 9, 10), Session::after, true, true},
        {"on Sunday", friday, 0, moment(2025, 6, 15, 12, 0), Session::after, false, false},
        {"on Monday", friday, 0, moment(2025, 6, 16, 9, 10), Session::after, true, true},
        {"without any data", 0, friday, moment(2025, 6, 13, 11, 0), Session::after, false, false},
    };
    for (const Case& row : cases) {
        config.Files123Date = row.data;
        config.MarketStartTime = row.nextOpen * 1440 + config.MARKET_OPEN_MINUTE;
        config.ServerTime = text::minutes(row.now);
        EXPECT_EQ(time.session(), row.session) << row.label;
        EXPECT_EQ(time.dataIsOld(), row.old) << row.label;
        EXPECT_EQ(time.isBeforeBell(), row.beforeBell) << row.label;
    }
}

TEST_F(MarketTimeTest, GoesOnByItselfAndIsInDoubtAfterASleepUntilTheServerAnswers)
{
    EXPECT_TRUE(time.inDoubt()) << "Nobody has asked the server yet";
    server.setTime("11:00");
    ASSERT_TRUE(runToEnd(config.SyncServerTime()));
    const std::int64_t eleven = wednesday * 1440 + 11 * 60;
    clock.advance(9min);
    EXPECT_EQ(time.minute(), eleven + 9);
    EXPECT_EQ(config.ServerTime, eleven + 9);
    EXPECT_FALSE(time.inDoubt());

    // Asleep for three minutes: the other programs' reading is young enough, and yet it won't do.
    clock.set(clock.now() + 3min);
    server.setTime("11:12");
    EXPECT_TRUE(time.inDoubt());
    server.fail("*", server::Fault::status(500));
    EXPECT_FALSE(runToEnd(config.SyncServerTime()));
    EXPECT_TRUE(time.inDoubt());
    Suite started(installation.root(), clock);
    started.config.GetIniSettings();
    EXPECT_TRUE(started.marketTime.inDoubt()) << "It would count on from before the sleep";

    server.heal();
    EXPECT_TRUE(runToEnd(config.SyncServerTime()));
    EXPECT_FALSE(time.inDoubt());
    EXPECT_EQ(time.minute(), eleven + 12);
}

TEST_F(MarketTimeTest, IsAmongTheDaysValuesTooWhenTheClocksPageIsDown)
{
    server.setTime("11:00");
    for (const bool outside : {false, true}) {
        config.useWorldTime = outside;
        server.fail(outside ? "/public/api/timezone/Asia/Kolkata.txt" : "/190/st.php", server::Fault::status(500));
        clock.set(clock.now() + 1h);
        EXPECT_TRUE(runToEnd(time.confirm()));
        EXPECT_EQ(time.minute(), wednesday * 1440 + 11 * 60);
    }
}

TEST_F(MarketTimeTest, AReplyThatWaitedForTheComputerToWakeTellsNoTime)
{
    server.setTime("11:00");
    server.fail("/190/st.php", server::Fault::stall(50ms), 1);
    events::Tasks tasks;
    bool answered = true;
    const auto ask = [](Configuration& config, bool& answered) -> Task<void> {
        answered = co_await config.SyncServerTime();
    };
    tasks.start(ask(config, answered));
    clock.set(clock.now() + 5h);
    ASSERT_TRUE(waitFor([&] { return tasks.idle(); }));
    EXPECT_FALSE(answered);
    EXPECT_TRUE(time.inDoubt());
}

TEST_F(MarketTimeTest, TheUsersDatesFollowTheMarketInEveryZoneAndThroughASleep)
{
    clock.set(moment(2025, 6, 10, 23, 30)); // in New York
    server.setTime(moment(2025, 6, 11, 9, 0));
    ASSERT_TRUE(runToEnd(config.SyncServerTime()));
    EXPECT_EQ(time.today(), wednesday);
    server.fail("/190/st.php", server::Fault::status(500));
    clock.set(clock.now() + 24h);
    EXPECT_EQ(time.today(), wednesday + 1);
    EXPECT_EQ(time.day(), wednesday) << "No data is believed by the computer's clock";
}

TEST_F(MarketTimeTest, APriceOfNoonIsNoCloseAfterTheNight)
{
    const std::tuple<int, int, bool> cases[] = {{10, 15, false}, {10, 8, true}, {16, 8, false}}; // asleep from, until
    for (const auto& [from, until, old] : cases) {
        const int days = until < from ? 1 : 0;
        config.Files123Date = wednesday;
        config.ServerTime = wednesday * 1440 + from * 60;
        config.FlushIni();
        files::writeIni(installation.iniFile(), "Settings", "iniLocalTime", "");
        Suite chart(installation.root(), clock);
        chart.config.GetIniSettings();
        clock.set(clock.now() + std::chrono::hours(24 * days + until - from));
        EXPECT_FALSE(chart.marketTime.dataIsOld());
        server.setTime(moment(2025, 6, 11 + days, until, 0));
        EXPECT_TRUE(runToEnd(chart.marketTime.confirm()));
        EXPECT_EQ(chart.marketTime.dataIsOld(), old) << from;
    }
}

TEST_F(MarketTimeTest, GoesOnBeneathAReplay)
{
    config.ServerTime = wednesday * 1440 + 18 * 60;
    const std::int64_t evening = time.minute();
    config.Simulating = true;
    config.ServerTime = wednesday * 1440 + config.MARKET_OPEN_MINUTE;
    clock.advance(5min);
    EXPECT_EQ(time.minute(), evening + 5);
    EXPECT_EQ(config.ServerTime, wednesday * 1440 + config.MARKET_OPEN_MINUTE);
    config.Simulating = false;
    EXPECT_EQ(time.minute(), evening + 5);
    EXPECT_EQ(config.ServerTime, evening + 5);
}

TEST_F(MarketTimeTest, AProgramOfAPastDayLearnsOfTheNewFilesAndLeavesTheNewValuesToThoseThatItStarts)
{
    ASSERT_TRUE(runToEnd(config.Start()));
    config.Files123Date = wednesday;
    config.UID = "4711";
    config.FlushIni();
    Suite chart(installation.root(), clock);
    chart.config.GetIniSettings();
    EXPECT_FALSE(chart.marketTime.dataIsOld());

    config.Files123Date = wednesday + 1;
    config.FlushIni();
    EXPECT_TRUE(chart.marketTime.dataIsOld());
    EXPECT_EQ(chart.marketTime.oldDataNotice(), "Old prices: this window is of 11-06. Open it again for today's.");

    chart.config.FlushIni();
    Suite table(installation.root(), clock);
    table.config.GetIniSettings();
    EXPECT_EQ(table.config.Files123Date, wednesday + 1);
    EXPECT_EQ(table.config.UID, "4711");
}

}
