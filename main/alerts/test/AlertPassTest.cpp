#include "main/alerts/AlertPass.h"

#include <filesystem>
#include <gmock/gmock.h>

#include "shared/alerts/Alerts.h"
#include "shared/settings/windows/ColorSettings.h"
#include "testing/Exchange.h"
#include "testing/Installation.h"
#include "testing/Waiting.h"

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct AlertPassTest : testing::Test, Exchange {
    AlertPassTest()
    {
        suite.config.AlertON(1);
        acc.Price = 99;
        start();
    }
    ~AlertPassTest() override { events::setFaultHandler({}); }

    void start()
    {
        pass.emplace(suite, scripts, alerts, [this](const Script& stock, const Alert& alert) {
            shown.push_back(stock.iName + ": " + alert.Text1);
            last = alert;
        });
    }
    /// One refresh in which ACC moves. What fired, as "stock: text".
    std::vector<std::string> move(double from, double to)
    {
        acc.xPrice = from;
        acc.Price = to;
        pass->DisplayAlerts(onlyFutures);
        return std::exchange(shown, {});
    }
    void store(const std::vector<std::string>& lines)
    {
        files::replaceLines(root() + "/fox/alerts.db", lines);
        alerts.LoadAlerts(true);
    }

    Script& acc = add("ACC");
    Alerts alerts{suite, scripts};
    bool onlyFutures = false;
    std::vector<std::string> shown;
    Alert last;
    std::optional<AlertPass> pass;
};

TEST_F(AlertPassTest, APriceAlertFiresWhenThePriceComesToItFromItsSide)
{
    const struct {
        int cross;
        double from, to;
        const char* text;
    } cases[] = {
        {1, 99, 100, "North..."}, {1, 100, 100, "North..."},  {1, 101, 102, ""},         {1, 0, 100, ""},
        {1, 101, 99, ""},         {2, 101, 100, "South..."},  {2, 100, 100, "South..."}, {2, 99, 98, ""},
        {2, 99, 101, ""},         {0, 101, 99.5, "South..."}, // the scanner's, of some signals
    };
    for (const auto& row : cases) {
        store({"K1~~~1~~~ACC~~~100~~~20248~~~1~~~" + std::to_string(row.cross) + "~~~ ~~~BUY~~~0~~~20240~~~0~~~~~~"});
        EXPECT_EQ(text::join(move(row.from, row.to), ""),
                  *row.text ? std::string("ACC: ACC: Price Crossed 100 In ") + row.text + ": BUY" : "")
            << row.cross << ": " << row.from << " to " << row.to;
    }
    EXPECT_EQ(last.Caption, "S.ALERT - ACC - 99.5");
    EXPECT_EQ(last.TextColor, std::to_string(GridColors().RedColor));
}

TEST_F(AlertPassTest, ItRestsTenMinutesAndIsOffAfterItsTenthFiring)
{
    constexpr const char* lastTime = " (for the last time: the alert is OFF now)";
    alerts.AddAlert("ACC", 100, "my own words", 0);
    suite.config.AlertON(0);
    EXPECT_THAT(move(99, 101), IsEmpty());
    suite.config.AlertON(1);
    for (int firing = 1; firing <= 10; ++firing) {
        EXPECT_THAT(move(99, 101), ElementsAre("ACC: North Cross 100.00 - Alert: my own words" +
                                               std::string(firing == 10 ? lastTime : "")));
        alerts.LoadAlerts(true);
        EXPECT_EQ(alerts.Item(1).StatusText(20250), firing < 10 ? "Fired & ON" : "OFF");
        clock.advance(10min);
        EXPECT_THAT(move(99, 101), IsEmpty());
        clock.advance(1min);
    }
    EXPECT_THAT(move(99, 101), IsEmpty());
    EXPECT_EQ(alerts.Item(1).Text2, "my own words");
    EXPECT_EQ(alerts.Item(1).Text1, "North Cross 100.00 - Alert");
}

TEST_F(AlertPassTest, AnEditBeginsItsTenFiringsAnew)
{
    const struct {
        int status;
        double price;
        int counted;
    } edits[] = {{0, 100, 0}, {1, 101, 0}, {1, 100, 9}}; // The last one changes only the message.
    for (const auto& edit : edits) {
        store({"1~~~0~~~ACC~~~100~~~20260~~~" + std::to_string(edit.status) + "~~~1~~~t~~~~~~5~~~20240~~~9~~~~~~"});
        alerts.changePriceAlert("1", edit.price, "new words", 20260);
        EXPECT_EQ(alerts.Item(1).FireCounter, edit.counted);
        EXPECT_EQ(alerts.Item(1).Status, 1);
    }
}

TEST_F(AlertPassTest, MovedToANewPriceItDoesNotRest)
{
    alerts.AddAlert("ACC", 100, "", 0);
    const std::string iD = alerts.Item(1).iD;
    for (bool replayed : {false, true}) {
        suite.config.Simulating = replayed;
        acc.Price = 99;
        alerts.changePriceAlert(iD, 100, "", 20260);
        EXPECT_EQ(move(99, 100.5).size(), 1u);
        alerts.changePriceAlert(iD, 100, "another message", 20260);
        EXPECT_THAT(move(99, 100.5), IsEmpty());
        alerts.changePriceAlert(iD, 102, "", 20260);
        EXPECT_EQ(move(100.5, 102).size(), 1u);
    }
    EXPECT_EQ(alerts.Item(1).FireCounter, 0) << "replayed ones don't count";
}

TEST_F(AlertPassTest, AFiringOfAnEarlierSampleMarketIsNoRest)
{
    const std::int64_t now = text::minutes(clock.now());
    for (const auto& [fired, fires] : {std::pair(now - 10, false), {now + 10, false}, {now + 11, true}}) {
        store({"1~~~0~~~ACC~~~100~~~20260~~~1~~~1~~~t~~~~~~" + text::fromNumber(fired) + "~~~20240~~~1~~~~~~"});
        EXPECT_EQ(move(99, 101).size(), fires ? 1u : 0u) << fired - now;
    }
}

TEST_F(AlertPassTest, AStocksFirstTradedPriceCatchesUpWithAlertsAndRepeatsNone)
{
    constexpr const char* never = "0";
    const std::string today = text::fromNumber(text::minutes(clock.now()) - 5);
    const std::string yesterday = text::fromNumber(text::minutes(clock.now()) - 24 * 60);
    const struct {
        const char* what;
        std::string fired;
        int cross;
        double inTheFiles, firstTraded;
        bool fires;
        double lastSeen = 0;          // before the files came; 0 is never
        const char* version = "1000"; // of the stock's data in the new files
        bool isSameDay = false;       // as when it was seen
    } cases[] = {
        {"set and passed between two runs", never, 2, 95, 99, true},
        {"the same upwards, to the very price", never, 1, 105, 100, true},
        {"not passed", never, 2, 95, 101, false},
        {"crossed overnight", never, 2, 105, 99, true},
        {"a new listing", never, 1, 0, 101, true},
        {"fired earlier today", today, 2, 105, 99, false},
        {"fired yesterday, and crossed again", yesterday, 2, 105, 99, true},
        {"fired yesterday, and stayed beyond", yesterday, 2, 95, 99, false},
        {"crossed again while the computer slept over the close", yesterday, 2, 95, 99, true, 105},
        {"the same on the day that it fired", today, 2, 95, 99, true, 105, "1000", true},
        {"crossed again since the close, or since a price before the first trade", yesterday, 2, 105, 99, true, 95},
        {"stayed beyond since it fired, though the files' price didn't", today, 2, 105, 99, false, 95, "1000", true},
        {"the same since it was passed with the alerts off", yesterday, 2, 105, 99, false, 95, "1000", true},
        {"and with new versions", yesterday, 2, 105, 99, false, 95, "1001", true},
        {"split over night", yesterday, 2, 95, 94, false, 190, "1001"},
        {"the same for one that has never fired", never, 2, 95, 94, false, 190, "1001"},
        {"split, and crossed", yesterday, 2, 105, 99, true, 210, "1001"},
    };
    Script& another = add("SBIN");
    another.Price = another.dHigh = 800;
    const auto load = [this](const char* version) {
        files::replace(suite.config.VersionsFile(), std::string("[Settings]\r\nACC=") + version + "\r\n");
        pass->beginAnew();
    };
    for (const auto& row : cases) {
        for (const bool isClosedMeanwhile : {false, true}) {
            SCOPED_TRACE(std::string(row.what) + (isClosedMeanwhile ? ", with the program closed meanwhile" : ""));
            setTime(15, 45);
            store({"1~~~0~~~ACC~~~100~~~20260~~~1~~~" + std::to_string(row.cross) + "~~~t~~~~~~" + row.fired +
                   "~~~20240~~~1~~~~~~"});
            files::remove(suite.config.foxDir() + "alertsSeen.txt");
            start();
            load("1000");
            suite.config.Files123Date = row.isSameDay ? 20250 : 20249;
            acc.dHigh = 110;
            if (row.lastSeen > 0)
                EXPECT_THAT(move(row.lastSeen, row.lastSeen), IsEmpty());
            if (isClosedMeanwhile) {
                Alerts unreadable(suite, scripts); // in a run in between
                AlertPass(suite, scripts, unreadable, {}).DisplayAlerts(false);
                start();
            }
            load(row.version);
            suite.config.Files123Date = 20250;
            acc.dHigh = 0;
            EXPECT_THAT(move(row.inTheFiles, row.inTheFiles), IsEmpty()) << "only another stock has traded yet";
            acc.dHigh = 110;
            EXPECT_EQ(move(row.inTheFiles, row.firstTraded).size(), row.fires ? 1u : 0u);
            start();
            load(row.version);
            EXPECT_THAT(move(row.firstTraded, row.firstTraded), IsEmpty()) << "another start repeats none";

            clock.advance(11min);
            const double side = row.cross == Alert::north ? -1 : 1;
            EXPECT_EQ(move(100 + side, 100 - side).size(), 1u) << "later crossings fire as ever";
        }
    }

    move(99, 101);
    alerts.changePriceAlert("1", 100, "new words", 20260); // It waits above its price now.
    start();
    load("1000");
    clock.advance(11min);
    EXPECT_EQ(move(105, 99).size(), 1u) << "edited just before the program was closed";

    store({"2~~~0~~~ACC~~~100~~~20260~~~1~~~2~~~t~~~~~~0~~~20240~~~0~~~~~~"});
    pass->beginAnew();
    suite.config.Simulating = true;
    EXPECT_THAT(move(95, 99), IsEmpty());
    suite.config.Simulating = false;
    EXPECT_EQ(move(99, 99).size(), 1u);

    store({"3~~~0~~~ACC~~~100~~~20260~~~1~~~2~~~t~~~~~~0~~~20240~~~0~~~~~~"});
    pass->beginAnew();
    suite.config.AlertON(0);
    EXPECT_THAT(move(95, 99), IsEmpty());
    suite.config.AlertON(1);
    EXPECT_THAT(move(99, 99), IsEmpty()) << "passed while the alerts were off";
}

TEST_F(AlertPassTest, ACodeAlertFiresForEachStockAndBrokenAlertsSilenceNothing)
{
    for (auto [name, price, close] : {std::tuple{"NEW", 120, 0}, {"SBIN", 800, 700}, {"DOWN", 500, 600}}) {
        Script& stock = add(name);
        stock.Price = price;
        stock.dClose = close;
    }
    acc.dClose = 90;
    acc.inFuture = acc.inFavorite = scripts.Item("SBIN").inFuture = true;
    alerts.AddAlert("DOWN", 501, "", 0);
    scripts.Remove("DOWN");
    const NotingScreen& screen = NotingScreen::install(suite);
    bool isFault = false; // which would go to the server
    events::setFaultHandler([&](std::exception_ptr) { isFault = true; });
    alerts.addCodeAlert("broken", "Prise >");
    alerts.addCodeAlert("a column's heading", "Price > 1 & RSI > 40");
    alerts.addCodeAlert("up", "Price > 500 Or Price < 200\r\nPrice / dClose > 1.05");
    alerts.AddAlert("ACC", 100, "", 0);
    alerts.LoadAlerts(true);

    EXPECT_THAT(move(99, 101), ElementsAre("ACC: up", "SBIN: up", "ACC: North Cross 100.00 - Alert"));
    clock.advance(9min);
    EXPECT_THAT(move(101, 102), IsEmpty());
    clock.advance(1min);
    onlyFutures = true;
    suite.config.Favorite(1);
    EXPECT_THAT(move(102, 103), ElementsAre("ACC: up"));
    suite.config.Favorite(0);
    EXPECT_THAT(move(102, 103), ElementsAre("SBIN: up"));
    EXPECT_FALSE(isFault);
    ASSERT_EQ(screen.boxes.size(), 1u);
    EXPECT_EQ(screen.boxes[0].text,
              "Code alerts that can't work, and will not fire:\n\nbroken: Unknown word \"Prise\": Prise >\n\n"
              "a column's heading: \"RSI\" needs more arguments: Price > 1 And RSI > 40\nThis works: RSI14");
}

TEST_F(AlertPassTest, AReplayFiresAlertsAndLeavesThemWholeForTheRealMarket)
{
    alerts.AddAlert("ACC", 100, "", 0);
    alerts.addCodeAlert("high", "Price > 100");
    const std::string stored = files::read(root() + "/fox/alerts.db");
    const auto both = ElementsAre("ACC: North Cross 100.00 - Alert", "ACC: high");
    suite.config.Simulating = true;
    for (int firing = 1; firing <= 11; ++firing) {
        suite.config.ServerTime += 11; // A replayed minute takes a second.
        EXPECT_THAT(move(99, 101), both);
        EXPECT_THAT(move(99, 101), IsEmpty());
    }
    EXPECT_EQ(files::read(root() + "/fox/alerts.db"), stored);

    suite.config.ServerTime = text::minutes(clock.now());
    suite.config.Simulating = false;
    EXPECT_THAT(move(99, 101), both);
    EXPECT_EQ(alerts.Item(1).FireCounter, 1);
}

TEST_F(AlertPassTest, AFiringThatCannotBeSavedIsToldOnceAndSavedLater)
{
    int faults = 0;
    events::setFaultHandler([&](std::exception_ptr) { ++faults; });
    alerts.AddAlert("ACC", 100, "", 0);
    const std::string inTheWay = root() + "/fox/.alerts.db.new";
    files::makeFolder(inTheWay);
    EXPECT_EQ(move(99, 101).size(), 1u);
    EXPECT_THAT(move(99, 101), IsEmpty());
    EXPECT_EQ(faults, 1);

    std::filesystem::remove(inTheWay);
    move(101, 102);
    alerts.LoadAlerts(true);
    EXPECT_EQ(alerts.Item(1).FireCounter, 1);
}

TEST_F(AlertPassTest, WaitingNoticesStartTheNotifierWithoutAnyAlert)
{
    suite.config.AlertON(0);
    files::replace(root() + "/fire/Call.txt", "a spike\r\n");
    EXPECT_NO_THROW(move(99, 101)) << "no notifier is installed";

    files::replace(suite.config.CallExe(), "#!/bin/sh\ntouch \"$0.started\"\n");
    std::filesystem::permissions(suite.config.CallExe(), std::filesystem::perms::owner_all);
    move(99, 101);
    EXPECT_TRUE(waitFor([&] { return files::exists(suite.config.CallExe() + ".started"); }));
}

}
