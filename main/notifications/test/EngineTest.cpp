#include <gtest/gtest.h>

#include "main/notifications/Engine.h"
#include "main/notifications/NotifySwitches.h"
#include "shared/alerts/Alert.h"
#include "testing/Exchange.h"

namespace {

using Texts = std::vector<std::string>;

struct EngineTest : testing::Test, Exchange {
    EngineTest()
    {
        setTime(11, 0);
        stock.xHighTime = stock.xLowTime = stock.xOpenBrokenTime = now();
    }

    int now() const { return int(suite.config.ServerTime); }
    void choose(std::initializer_list<int> numbers)
    {
        switches.IndicatorsNotificationON = true;
        switches.pick(NotifySwitches::removeAll);
        for (int number : numbers)
            switches.pick(number);
    }
    void chooseAll()
    {
        choose({});
        for (int number = 1; number <= NotifyCondition::last; ++number)
            switches.pick(number);
    }
    /// The notes of one move, each after "+" for green or "-" for red.
    Texts move(double from, double to)
    {
        stock.xPrice = from;
        stock.Price = to;
        stock.dChange = to - stock.dClose;
        Texts texts;
        notes.clear();
        DisplayNotifications(stock, switches, now(), [&](const Script&, const Alert& note, bool bAlert) {
            texts.push_back((note.TextColor == "GreenColor" ? "+"
                             : note.TextColor == "RedColor" ? "-"
                                                            : "?") +
                            note.Text1);
            notes.emplace_back(note, bAlert);
        });
        return texts;
    }
    /// The day so far, with 100 shares in each minute.
    void minutes(const std::vector<double>& closes)
    {
        std::string day;
        int total = 0;
        for (double close : closes) {
            const std::string price = text::fromNumber(close) + "'";
            day += "~" + price + price + price + "100'" + std::to_string(total += 100);
        }
        stock.BackFill(day);
    }
    /// Levels 101, 102 … in the order given.
    void ladder(std::initializer_list<double Script::*> levels)
    {
        double value = 100;
        for (auto level : levels)
            stock.*level = ++value;
    }
    void setDays(int days)
    {
        for (int* count : {&stock.d5DHMADays, &stock.d5DLMADays, &stock.d20DMADays, &stock.w5DMADays, &stock.w5DLMADays,
                           &stock.w20DMADays})
            *count = 3 * days;
        stock.d5DMADays = stock.w5DHMADays = days;
    }

    Script& stock = add("ACC");
    NotifySwitches switches{suite};
    std::vector<std::pair<Alert, bool>> notes;
};

using S = Script;

TEST_F(EngineTest, aRiseThroughEveryLevelRaisesTheNorthCrossingsInOrder)
{
    ladder({&S::dPi, &S::wPi, &S::dR1, &S::wR1, &S::dR2, &S::wR2, &S::d5DMA, &S::w5DMA, &S::d5DHMA, &S::w5DHMA,
            &S::d5DLMA, &S::w5DLMA, &S::d20DMA, &S::w20DMA, &S::dLDH, &S::wLDH, &S::d52WH});
    stock.dPi = 101.25;
    stock.dClose = 99;
    setDays(-1);
    const std::pair<int, std::string> expected[] = {
        {5, "+North Cross Daily Pi: 101.25"},
        {29, "+North Cross Weekly Pi: 102"},
        {6, "+North Cross Daily R1: 103"},
        {30, "+North Cross Weekly R1: 104"},
        {7, "+North Cross Daily R2: 105"},
        {31, "+North Cross Weekly R2: 106"},
        {8, "+North Cross 5DMA: 107 After 1 day"},
        {32, "+North Cross 5WMA: 108 After 3 weeks"},
        {9, "+North Cross 5DHMA: 109 After 3 days"},
        {33, "+North Cross 5WHMA: 110 After 1 week"},
        {10, "+North Cross 5DLMA: 111 After 3 days"},
        {34, "+North Cross 5WLMA: 112 After 3 weeks"},
        {11, "+North Cross 20DMA: 113 After 3 days"},
        {35, "+North Cross 20WMA: 114 After 3 weeks"},
        {12, "+North Cross LDH: 115"},
        {36, "+North Cross LWH: 116"},
        {37, "+North Cross d52WH: 117"},
    };
    Texts all;
    for (const auto& [number, text] : expected) {
        choose({number});
        EXPECT_EQ(move(100, 117), Texts{text});
        all.push_back(text);
    }
    chooseAll();
    EXPECT_EQ(move(100, 117), all);
    EXPECT_FALSE(notes[0].second);
    EXPECT_EQ(notes[0].first.aType, Alert::note);
    EXPECT_EQ(move(117, 118), Texts{}) << "it stood on the level already";
    EXPECT_EQ(move(0, 117), Texts{}) << "its first price";

    stock.dClose = 117;
    EXPECT_EQ(move(100, 117), Texts{}) << "no up-day";
    stock.dClose = 106.5;
    setDays(0);
    EXPECT_EQ(move(100, 114), (Texts{all[1], all[2], all[4]}));
}

TEST_F(EngineTest, aFallThroughEveryLevelRaisesTheSouthCrossingsInOrder)
{
    ladder({&S::dPi, &S::wPi, &S::dS1, &S::wS1, &S::dS2, &S::wS2, &S::d5DMA, &S::w5DMA, &S::d5DHMA, &S::w5DHMA,
            &S::d5DLMA, &S::w5DLMA, &S::d20DMA, &S::w20DMA, &S::dLDL, &S::wLDL, &S::d52WL});
    stock.dClose = 120;
    setDays(1);
    const std::pair<int, std::string> expected[] = {
        {14, "-South Cross Daily P: 101"},
        {38, "-South Cross Weekly P: 102"},
        {15, "-South Cross Daily S1: 103"},
        {39, "-South Cross Weekly S1: 104"},
        {16, "-South Cross Daily S2: 105"},
        {40, "-South Cross Weekly S2: 106"},
        {17, "-South Cross 5DMA: 107 After 1 day"},
        {41, "-South Cross 5WMA: 108 After 3 weeks"},
        {18, "-South Cross 5DHMA: 109 After 3 days"},
        {42, "-South Cross 5WHMA: 110 After 1 week"},
        {19, "-South Cross 5DLMA: 111 After 3 days"},
        {43, "-South Cross 5WLMA: 112 After 3 weeks"},
        {20, "-South Cross 20DMA: 113 After 3 days"},
        {44, "-South Cross 20WMA: 114 After 3 weeks"},
        {21, "-South Cross LDL: 115"},
        {45, "-South Cross LWL: 116"},
        {22, "-South Cross d52WL: 117"},
    };
    Texts all;
    for (const auto& [number, text] : expected) {
        choose({number});
        EXPECT_EQ(move(118, 101), Texts{text});
        all.push_back(text);
    }
    chooseAll();
    EXPECT_EQ(move(118, 101), all);

    stock.dClose = 100.5;
    setDays(-1);
    EXPECT_EQ(move(114.5, 100), (Texts{all[2], all[3], all[4], all[5]}));
}

TEST_F(EngineTest, callsAreConfirmedAndChanged)
{
    chooseAll();
    stock.dCP = stock.wCP = stock.dCCP = stock.wCCP = 100;
    const struct {
        std::string daily, weekly;
        double close, from;
        Texts notes;
    } cases[] = {
        {"Buy", "Buy", 99, 99, {"+MACD - Confirmed Buy in Daily", "+MACD - Confirmed Buy in Weekly"}},
        {"Buy", "Buy", 100, 99, {}},
        {"Sell", "Sell", 101, 101, {"-MACD - Confirmed Sell in Daily", "-MACD - Confirmed Sell in Weekly"}},
        {"Sell", "Sell", 99, 99, {"+MACD - Call Change to Buy in Daily", "+MACD - Call Change to Buy in Weekly"}},
        {"Sell", "Sell", 101, 99, {"+MACD - Call Change to Buy in Daily"}},
        {"Buy", "Buy", 101, 101, {"-MACD - Call Change to Sell in Daily", "-MACD - Call Change to Sell in Weekly"}},
        {"Buy", "Buy", 99, 101, {"-MACD - Call Change to Sell in Daily"}},
        {"Sell", "Buy", 99, 99, {"+MACD - Confirmed Buy in Weekly", "+MACD - Call Change to Buy in Daily"}},
        {"BUY", "sell", 99, 99, {}},
    };
    for (const auto& each : cases) {
        stock.dCall = each.daily;
        stock.wCall = each.weekly;
        stock.dClose = each.close;
        EXPECT_EQ(move(each.from, 100), each.notes) << each.daily << each.weekly << each.close << " " << each.from;
    }
}

TEST_F(EngineTest, barsReverseAfterANewExtreme)
{
    choose({23, 24, 47, 48});
    stock.dClose = stock.wClose = 100;
    stock.dLow = stock.dLDL = stock.wLDL = 95;
    stock.dHigh = stock.wHigh = stock.dLDH = stock.wLDH = 105;
    EXPECT_EQ(move(99, 101), Texts{});
    EXPECT_EQ(move(101, 99), Texts{});
    stock.dLow = 94;
    stock.dHigh = stock.wHigh = 106;
    EXPECT_EQ(move(99, 101), (Texts{"+Daily Bullish Bar Reversal", "+Weekly Bullish Bar Reversal"}));
    EXPECT_EQ(move(101, 99), (Texts{"-Daily Bearish Bar Reversal", "-Weekly Bearish Bar Reversal"}));
    EXPECT_EQ(move(99, 100), Texts{"+Daily Bullish Bar Reversal"});
    EXPECT_EQ(move(101, 100), Texts{"-Daily Bearish Bar Reversal"});
}

TEST_F(EngineTest, buyAndSellPricesNeedMomentumAndFiveMinutes)
{
    choose({49, 50});
    stock.BP = 102;
    stock.SP = 98;
    std::vector<double> day(17, 100);
    minutes(day);
    EXPECT_EQ(move(101, 103), Texts{});

    day[1] = 100.2; // fifteen minutes ago
    minutes(day);
    EXPECT_EQ(move(99, 97), Texts{});
    EXPECT_EQ(move(102, 103), Texts{"+BP - Price Cross In North"});
    setTime(11, 4);
    EXPECT_EQ(move(101, 102), Texts{});
    setTime(11, 5);
    EXPECT_EQ(move(101, 102), Texts{"+BP - Price Cross In North"});

    day[1] = 99.8;
    minutes(day);
    EXPECT_EQ(move(98, 97), Texts{"-SP - Price Cross In South"});
}

TEST_F(EngineTest, spikesAreMovesBeyondTheirWindowsLimit)
{
    switches.NotifySpikes = true;
    minutes({100, 100.504});
    EXPECT_EQ(move(100, 100), Texts{});

    std::vector<double> day(16, 100);
    day.back() = 97.5;
    minutes(day);
    const Texts three{"-1 MIN SOUTH SPIKE BY -2.50%", "-2 MIN SOUTH SPIKE BY -2.50%", "-15 MIN SOUTH SPIKE BY -2.50%"};
    EXPECT_EQ(move(97.5, 97.5), three);
    EXPECT_EQ(notes[2].first.Text2, "Volume Increased By 1500");
    EXPECT_TRUE(notes[2].second);
    EXPECT_EQ(move(31, 30), Texts{});

    switches.toggle(&NotifyTicks::NotifySpikesHighLowBroken);
    minutes({100, 101});
    stock.xHigh = 101;
    stock.xlow = 99;
    EXPECT_EQ(move(100, 101), Texts{});
    EXPECT_EQ(move(100, 98), Texts{"+1 MIN NORTH SPIKE BY 1.00%"});
    EXPECT_EQ(notes[0].first.Text2, "LOW BROKEN && Volume Increased By 100");

    switches.NotifyWhenHighLowBroken = true;
    stock.xHighTime = now() - 7;
    stock.HiBC = 2;
    EXPECT_EQ(move(100, 102), (Texts{"+1 MIN NORTH SPIKE BY 1.00%", "+3 HIGH 101.00 BROKEN AFTER 7 MINUTES"}));
    EXPECT_EQ(notes[1].first.Text2, "HIGH BROKEN & Volume Increased By 100");
}

TEST_F(EngineTest, highLowAndOpenMustHaveStoodForAWhile)
{
    switches.NotifyWhenHighLowBroken = switches.NotifyWhenOpenBroken = true;
    stock.dOpen = 100;
    stock.xlow = 99;
    setTime(11, 2);
    EXPECT_EQ(move(101, 98), Texts{});
    setTime(11, 3);
    EXPECT_EQ(move(101, 98), Texts{"-1 LOW 99.00 BROKEN AFTER 3 MINUTES"});
    setTime(11, 10);
    EXPECT_EQ(move(101, 98),
              (Texts{"-1 LOW 99.00 BROKEN AFTER 10 MINUTES", "-OPEN 100.00 BROKEN IN SOUTH AFTER 10 MINUTES"}));
    EXPECT_EQ(move(99.5, 100), Texts{"+OPEN 100.00 BROKEN IN NORTH AFTER 10 MINUTES"}) << "no high is known yet";

    switches.NotifyFavoriteStocks = switches.NotifyFutureStocks = true;
    for (int lists = 0; lists < 4; ++lists) {
        stock.inFavorite = lists & 1;
        stock.inFuture = lists & 2;
        EXPECT_EQ(move(99.5, 100).size(), lists == 3 ? 1u : 0u);
    }
}

}
