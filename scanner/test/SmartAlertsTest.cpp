#include <array>

#include "platform/text/Numbers.h"
#include "scanner/loop/Live.h"
#include "scanner/replies/WeeklySignals.h"
#include "scanner/test/Scanner.h"

namespace {

using namespace testing;

struct Signalling : Scanner {
    Signalling() : Scanner({.stocks = 60}) {}

    /// Weeks that close at these prices, the newest first, around an average of 100; highs and lows lie 5 away.
    CRows weeksOf(const std::vector<double>& closes)
    {
        CRows weeks(scripts.market());
        for (double close : closes) {
            CRow& row = weeks.Add(0);
            row.setBar({2900 - weeks.Count(), close, close + 5, close - 5, close, 1});
            row.i5DMA = 100;
            row.iFK = 71.25;
        }
        return weeks;
    }
    std::string signalsOf(const CRows& weeks, int lastWeek, double price)
    {
        stock.Price = price;
        std::string found;
        for (const auto& signal : scanner::weeklySignals(weeks, lastWeek, stock))
            found += text::fromNumber(signal.price) + " " + std::to_string(signal.cross) + " " + signal.text;
        return found;
    }

    Script& stock = scripts.Item("ACC");
};

TEST_F(Signalling, ARunOnOneSideOfTheAverageThatHasNotPassedItsFirstWeek)
{
    const struct {
        std::vector<double> closes;
        int lastWeek;
        const char* signal;
    } cases[] = {
        {{103, 100, 102, 98, 104}, 1, "107 1 BUY - 5WMA+3 HIGH+ & FK: 71.25"},
        {{103, 100, 102, 98, 104}, 2, "107 1 BUY - 5WMA+2 HIGH+ & FK: 71.25"},
        {{107, 100, 102, 98}, 1, ""},
        {{96, 98, 101}, 1, "93 2 SELL - 5WMA-2 LOW- & FK: 71.25"},
        {{93, 98, 101}, 1, ""},
        {{96, 102, 98}, 2, ""},    // the live week is on the other side
        {{96, 97, 98, 99}, 1, ""}, // no crossing in sight
    };
    for (const auto& row : cases)
        EXPECT_EQ(signalsOf(weeksOf(row.closes), row.lastWeek, row.closes[0]), row.signal) << row.closes[0];
}

TEST_F(Signalling, APriceNearTheChangePriceOfTheCall)
{
    const struct {
        const char* call;
        double changePrice, price;
        const char* signal;
    } cases[] = {
        {"Buy", 104, 100.5, "104 1 BUY - MACD BUY CP+ FK: 71.25"},
        {"Buy", 104, 100, ""},
        {"Buy", 104, 105, ""},
        {"Buy", 104, 0, ""},
        {"Sell", 100, 107.9, "100 0 SELL - MACD SELL CP- FK: 71.25"},
        {"Sell", 100, 108, ""},
        {"Sell", 0, 5, ""},
    };
    for (const auto& row : cases) {
        CRows weeks = weeksOf({100});
        weeks.Item(1).iCall = row.call;
        weeks.Item(1).iCP = row.changePrice;
        EXPECT_EQ(signalsOf(weeks, 1, row.price), row.signal) << row.call << row.price;
    }
}

TEST_F(Signalling, TheLiveDayAndWeekAreInTheTableOnceWithTheirOwnFigures)
{
    const auto newest = [](const CRows& table) {
        const CRow& row = table.Item(1);
        return std::array{row.iopen, row.ihigh, row.ilow, row.iclose, row.ivolume};
    };
    stock.Price = 105;
    stock.dOpen = 102, stock.dHigh = 107, stock.dLow = 99, stock.dVolume = 3;
    stock.wOpen = 101, stock.wHigh = 110, stock.wLow = 95;
    constexpr std::int64_t monday = 2899 * 7 - 3; // of the newest stored week
    for (const auto& [today, rows] : {std::pair(monday + 4, 3), {monday + 7, 4}}) {
        suite.config.Files123Date = today;
        CRows weeks = weeksOf({101, 102, 103});
        EXPECT_TRUE(scanner::addLiveRow(weeks, interval::weekly, stock, suite));
        EXPECT_EQ(weeks.Count(), rows);
        EXPECT_EQ(newest(weeks), (std::array{101., 110., 95., 105., stock.wVolume()}));
        CRows days = weeksOf({101, 102, 103});
        EXPECT_TRUE(scanner::addLiveRow(days, interval::daily, stock, suite));
        EXPECT_EQ(newest(days), (std::array{102., 107., 99., 105., 3.}));
    }
}

TEST_F(Signalling, AlertsOfTheFuturesStocksThatHaveAWeeklyCache)
{
    EXPECT_THAT(run("LOADSMART|NULL"), ElementsAre(AllOf(StartsWith("Error: "), HasSubstr("no weekly chart"))));
    EXPECT_THAT(started.rest(), IsEmpty());

    set("DBUPDATESET", "1");
    suite.config.useYahoo = false;
    run("UPDATEDB|NULL");
    run("BUILDOXA2|2");
    files::remove(path("^NIFTY", interval::weekly) + ".C");
    started.rest();
    EXPECT_THAT(run("LOADSMART|NULL"), ElementsAre(StartsWith("Smart alerts loaded, but 1 stock failed. ^NIFTY: ")));
    EXPECT_THAT(started.rest(), ElementsAre("Brackmoor LOADSMARTALERTS|0"));

    const std::vector<std::string> encoded = lines(folder / "fire/SAlerts.txt");
    ASSERT_THAT(encoded, Not(IsEmpty()));
    int number = 100000;
    for (const std::string& line : encoded) {
        Alert alert;
        alert.Row(suite.common.DecodeText(line));
        EXPECT_EQ(line.size(), encoded.front().size());
        EXPECT_EQ(alert.iD, "K" + std::to_string(++number));
        EXPECT_TRUE(scripts.Item(alert.aName).inFuture);
        EXPECT_EQ(alert.Expired, alert.Created + 2);
        EXPECT_EQ(alert.Text1,
                  (alert.CROSS == 1 ? "North Cross " : "South Cross ") + text::fromNumber(alert.Price) + " - SAlert");
    }

    for (const server::Fault& fault : {server::Fault::status(500), server::Fault::errorPage()}) {
        files::remove(folder / "fire/uwtuwtr.txt"); // the feed's last reply
        server.fail("/190/feed1.php", fault);
        EXPECT_THAT(run("LOADSMART|NULL"), ElementsAre(StartsWith("Error: ")));
        EXPECT_THAT(started.rest(), IsEmpty());
    }
}

TEST_F(Signalling, ACacheThatIsWeeksBehindGivesTheAlertsOfACurrentOne)
{
    const auto build = [&] {
        run("UPDATEDB|NULL");
        run("BUILDOXA2|2");
    };
    const auto alerts = [&] {
        EXPECT_THAT(run("LOADSMART|NULL"), IsEmpty());
        std::vector<std::string> found;
        for (const std::string& line : lines(folder / "fire/SAlerts.txt")) {
            Alert alert;
            alert.Row(suite.common.DecodeText(line));
            found.push_back(alert.aName + " " + alert.Text1 + " " + alert.Text2);
        }
        return found;
    };
    set("DBUPDATESET", "1");
    suite.config.useYahoo = false;
    build();

    server.setTime(server.now() + std::chrono::days(21));
    startDay();
    suite.config.useYahoo = false;
    started.rest();
    server.fail("/190/getoxa123.php", server::Fault::empty());
    EXPECT_THAT(run("LOADSMART|NULL"), ElementsAre(StartsWith("Error: The server has sent no new prices")));
    EXPECT_THAT(started.rest(), IsEmpty());
    server.heal();
    const std::vector<std::string> behind = alerts();
    build();
    EXPECT_THAT(behind, Not(IsEmpty()));
    EXPECT_EQ(behind, alerts());
}

}
