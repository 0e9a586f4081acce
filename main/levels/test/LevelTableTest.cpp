#include <gtest/gtest.h>
#include <numeric>

#include "main/levels/LevelTable.h"
#include "testing/Exchange.h"

using namespace std::chrono_literals;

namespace {

std::string listing(const LevelTable& table)
{
    std::string all;
    for (const LevelRow* row : table.listed())
        all += row->level.label + "=" + text::fromNumber(row->level.value) + ";";
    return all;
}

struct LevelTableTest : testing::Test, Exchange {
    LevelTableTest()
    {
        suite.config.RefreshON = true;
        stock.Price = 99900;
        stock.dR1 = 100000.004;
        stock.dS1 = 99000;
    }
    LevelTable& open()
    {
        table.emplace(suite, scripts, "MRF", indicatorLevels(stock));
        table->onFired = [this] { ++firings; };
        return *table;
    }
    /// Sets the stock's price, and waits until the table has looked at it.
    void price(double value)
    {
        stock.Price = value;
        stock.PriceMinute = suite.marketTime.minute(); // as a refresh of the market watch
        clock.advance(11s);
    }

    Script& stock = add("MRF");
    std::optional<LevelTable> table;
    int firings = 0;
};

TEST_F(LevelTableTest, levelsStandInTheOrderOfTheirValuesWhateverTheirSize)
{
    stock.d52WH = 150000;
    stock.w5DMA = 500;
    stock.w5DMADays = 3;
    stock.dCP = 400;
    stock.dCall = "Buy";
    stock.dS2 = -5;
    EXPECT_EQ(indicatorLevels(stock).size(), 37u);
    EXPECT_EQ(listing(open()), "52WH=150000;dR1=100000;Price=99900;dS1=99000;5WMA  -  03=500;dCP  -  Buy=400;");
    price(100001);
    table->ShowLevels(PriceLevel::weekly);
    EXPECT_EQ(listing(*table), "52WH=150000;Price=100001;5WMA  -  03=500;");

    stock.Price = 0;
    EXPECT_THROW(open(), Error);
}

TEST_F(LevelTableTest, gannLevelsLieAroundTheLastClose)
{
    std::vector<double> series(30);
    std::iota(series.begin(), series.end(), 1);
    stock.Price = 15.5;
    stock.dClose = 15;
    EXPECT_EQ(listing(LevelTable(suite, scripts, "MRF", gannLevels(stock, series))),
              "TARGET 6=22;TARGET 5=21;TARGET 4=20;TARGET 3=19;TARGET 2=18;TARGET 1=17;BUY HERE=16;Price=15.5;LDC=15;"
              "SELL HERE=15;TARGET 2=14;TARGET 3=13;TARGET 4=12;TARGET 5=11;TARGET 6=10;TARGET 7=9;");
    for (auto [close, fits] : {std::pair{6.9, false}, {7, true}, {23.9, true}, {24, false}}) {
        stock.dClose = close;
        if (fits)
            EXPECT_NO_THROW(gannLevels(stock, series)) << close;
        else
            EXPECT_THROW(gannLevels(stock, series), Error) << close;
    }
}

TEST_F(LevelTableTest, aMarkFiresOnceWhenThePriceReachesIt)
{
    LevelRow& above = *open().listed().front();
    LevelRow& below = *table->listed().back();
    table->mark(above, table->price());
    table->mark(below, table->price());
    price(99999.95);
    EXPECT_EQ(above.alertText + below.alertText, "ALERT ON - HALERT ON - L");
    price(100000);
    EXPECT_EQ(above.alertText + below.alertText, "ALERT FIRED - HALERT ON - L");
    price(100100);
    EXPECT_EQ(firings, 1);
    price(99000);
    EXPECT_EQ(below.alertText, "ALERT FIRED - L");
    EXPECT_EQ(firings, 2);
}

TEST_F(LevelTableTest, theRefreshSlowsDownStopsAndGoesOnAgain)
{
    suite.config.RefreshON = false;
    open();
    price(99901);
    EXPECT_EQ(table->price(), 99900);
    suite.config.RefreshON = true; // The market opens.
    price(99902);
    EXPECT_EQ(table->price(), 99902);

    clock.advance(20min);
    int looks = 0;
    table->onChange = [&] { looks += table->priceRow().text == " Price"; };
    clock.advance(400s);
    EXPECT_EQ(looks, 10);

    table->stopRefreshing();
    stock.Price = 99903;
    clock.advance(5min);
    EXPECT_EQ(table->price(), 99902);
    EXPECT_EQ(table->priceRow().alertText, "REFRESHING OFF");
    table->refresh();
    price(99904);
    EXPECT_EQ(table->price(), 99904);
    EXPECT_EQ(table->priceRow().alertText, "");
}

TEST_F(LevelTableTest, thePriceRowSaysOnceItsPriceIsOld)
{
    open();
    price(99901);
    EXPECT_EQ(table->priceRow().alertText, "");
    clock.advance(5min);
    EXPECT_EQ(table->priceRow().alertText, "PRICE OF 09:15");
    suite.config.RefreshON = false;
    stock.Price = 99950;
    table->moveLevels(stock);
    EXPECT_EQ(table->price(), 99950) << "the close";
    EXPECT_EQ(table->priceRow().alertText, "");
}

TEST_F(LevelTableTest, overNightItSaysOfWhichDayItsLevelsAre)
{
    open();
    suite.config.RefreshON = false;
    clock.advance(6h);
    EXPECT_EQ(table->priceRow().alertText, "");
    clock.advance(17h);
    EXPECT_EQ(table->priceRow().alertText,
              "LEVELS OF " + text::format(text::fromDays(suite.config.Files123Date), "DD-MM"));
    table->takeLevels(indicatorLevels(stock));
    EXPECT_EQ(table->priceRow().alertText, "");
}

TEST_F(LevelTableTest, aReplayShowsItsClock)
{
    suite.config.RefreshON = false;
    suite.config.Simulating = true;
    suite.config.ServerTime = suite.config.Files123OpenTime() + 44;
    open();
    table->mark(*table->listed().front(), table->price());
    stock.Price = 100500;
    clock.advance(1s);
    EXPECT_EQ(table->priceRow().text + table->priceRow().alertText, "PRICE10:00");
    EXPECT_EQ(firings, 1);
}

}
