// Figures that follow from the files and from a live price.

#include <cmath>

#include "testing/Exchange.h"

namespace {

struct Figures : testing::Test, Exchange {
    Script& stock = add("ABC");

    /// A history whose days (or weeks) all have the first price, but for the newest, which are given.
    static std::string past(std::string newest, int count, const std::string& price)
    {
        for (int i = 0; i < count; ++i)
            newest += "'" + price;
        return newest;
    }
    void setBar(std::string high, std::string low, std::string close, int days)
    {
        stock.DayHighs = past(high, days - 1, high);
        stock.DayLows = past(low, days - 1, low);
        stock.DayCloses = past(close, days - 1, close);
        stock.DayOpens = stock.DayCloses;
        stock.loadHistory();
    }
};

}

TEST_F(Figures, LevelsOfTheLastDay)
{
    setBar("110", "100", "105", 20);
    stock.DayVolumes = "5'0'4'0'3'9";
    stock.loadHistory();
    stock.CalculateEOD();
    check(stock, {{"Price", "105"},   {"dPi", "105"},     {"dR1", "110"},    {"dR2", "115"},    {"dS1", "100"},
                  {"dS2", "95"},      {"dClose", "105"},  {"d5DMA", "105"},  {"d5DHMA", "110"}, {"d5DVMA", "4"},
                  {"H1", "105.9167"}, {"H2", "106.833"},  {"H3", "107.75"},  {"H4", "110.5"},   {"H5", "115.5"},
                  {"H6", "121.34"},   {"L1", "104.0833"}, {"L4", "99.5"},    {"L5", "94.5"},    {"L6", "88.66"},
                  {"fiR1", "108.82"}, {"fiR3", "115"},    {"fiS2", "98.82"}, {"LDRSI", "100"},  {"dLDV", "5"}});

    stock.Price = 107;
    stock.CalculateEOD();
    EXPECT_EQ(stock.Price, 107);
}

TEST_F(Figures, SumsOfMovesGoOnIntoTheLiveRSI)
{
    stock.DayCloses = past("10'11'10'12", 12, "12");
    stock.loadHistory();
    stock.CalculateEOD();
    EXPECT_EQ(stock.dpSum, 1);
    EXPECT_EQ(stock.dnSum, 3);

    struct {
        double ups, downs, change, rsi;
    } const cases[] = {{20, 10, 10, 75}, {20, 10, -10, 50}, {20, 0, 0, 100}, {20, 0, 5, 100}, {0, 10, -1, 0}};
    for (const auto& row : cases) {
        stock.dpSum = stock.wpSum = row.ups;
        stock.dnSum = stock.wnSum = row.downs;
        stock.dChange = stock.wChange = row.change;
        stock.CalcRSI();
        EXPECT_EQ(stock.dRSI, row.rsi) << row.change;
        EXPECT_EQ(stock.wRSI, row.rsi) << row.change;
    }
}

TEST_F(Figures, AYoungStockHasWhatItsHistoryReaches)
{
    setBar("110", "100", "105", 10);
    stock.DayCloses = "105'102'103";
    stock.WeekCloses = "104";
    stock.loadHistory();
    stock.CalculateEOD();
    stock.Refresh(stock.Price = 104);
    check(stock, {{"d20DMA", "103.33"},
                  {"LDRSI", "75"}, // +3 -1
                  {"dRSI", "60"},  // and -1 today
                  {"LWRSI", "0"},
                  {"H4", "110.5"},
                  {"wClose", "104"}}); // The week doesn't wait for fifteen days.
}

TEST_F(Figures, WithoutAWeekThereIsNoWeeklyStrengthOrChange)
{
    stock.DayCloses = "105'102'103";
    stock.loadHistory();
    stock.CalculateEOD();
    stock.Refresh(stock.Price = 104);
    check(stock, {{"dRSI", "60"}, {"wRSI", "0"}, {"wChange", "0"}});
}

TEST_F(Figures, OnlyWhatMovedIsRefreshed)
{
    stock.Price = 100;
    stock.dClose = 80;
    stock.wClose = 50;
    stock.dLDV = 4;
    stock.dVolume = 3;
    stock.wxVOL = 1;
    stock.wtVolume = 3;
    stock.wLDV = 8;
    stock.Refresh(100);
    check(stock, {{"dChange", "20"},
                  {"dChangePerc", "25"},
                  {"wChangePerc", "100"},
                  {"dLDVPerc", "75"},
                  {"wLDVPerc", "50"},
                  {"dR1Perc", "0"}}); // no level, no percentage

    stock.dClose = 50;
    stock.Refresh(100);
    EXPECT_EQ(stock.dChangePerc, 25);
    stock.dClose = 80;
    stock.dVolume = 4; // trades at the same price
    stock.Refresh(100);
    EXPECT_EQ(stock.dLDVPerc, 100);
    stock.dClose = 50;
    stock.Refresh(0);
    EXPECT_EQ(stock.dChangePerc, 25);
    stock.Refresh(100);
    EXPECT_EQ(stock.dChangePerc, 100);
    stock.dClose = 80;
    stock.Force = true;
    stock.Refresh(100);
    EXPECT_EQ(stock.dChangePerc, 25);
}

TEST_F(Figures, DayAndWeekKeepTheirExtremes)
{
    stock.wOpen = 95;
    stock.wHigh = 103;
    stock.wLow = 94;
    stock.OpenPrice(0);
    stock.OpenPrice(100);
    stock.OpenPrice(101);
    for (double price : {102.0, 104.0, 103.0})
        stock.HighPrice(price);
    for (double price : {99.0, 0.0, 98.0}) // a feed without a low
        stock.LowPrice(price);
    check(stock,
          {{"dOpen", "100"}, {"wOpen", "95"}, {"dHigh", "104"}, {"wHigh", "104"}, {"dLow", "98"}, {"wLow", "94"}});
    stock.Force = true;
    stock.LowPrice(99);
    EXPECT_EQ(stock.wLow, 99);
}

TEST_F(Figures, WhatTheNotificationsHaveSeenIsRemembered)
{
    auto look = [this](int minute, double price) {
        setTime(9, minute);
        stock.xPrice = stock.Price;
        stock.Price = price;
        stock.HighPrice(price);
        stock.LowPrice(price);
        stock.RefreshAfterNotifications();
    };
    stock.dOpen = 100;
    stock.BP = 103;
    stock.SP = 98;
    look(15, 99);
    look(16, 100); // reaches the open
    check(stock, {{"OpenCrossTime", "916"}, {"HiBC", "0"}, {"HighTime", "916"}, {"BPCrossTime", "0000"}});
    look(17, 100);
    check(stock, {{"OpenCrossTime", "916"}});
    look(18, 104);
    look(18, 105); // the same minute counts once
    look(19, 97);
    look(20, 96);
    check(stock, {{"HiBC", "1"},
                  {"LoBC", "2"},
                  {"xHigh", "105"},
                  {"BPCrossTime", "0918"},
                  {"SPCrossTime", "0919"},
                  {"OpenCrossTime", "919"},
                  {"DiffHighLowTime", "2"}});
}

TEST_F(Figures, HighsAndLowsBetweenTwoLooksAreNoNewsLater)
{
    // Each row a look at the feed, and what is known after it.
    const struct {
        int minute;
        double price, high, low;
        const char *xHigh, *highTime, *breaks;
    } looks[] = {
        {20, 100, 0, 0, "0", "0", "0"}, // the last close of a stock that hasn't traded yet
        {25, 101, 101, 101, "101", "925", "0"},
        {30, 102, 105, 101, "105", "930", "1"}, // 105 has come and gone
        {32, 103, 104, 101, "105", "930", "1"}, // The feed's sources take turns, and this one lags.
        {40, 104, 105, 101, "105", "930", "1"},
        {50, 106, 105, 101, "106", "950", "2"}, // a price that is newer than the feed's high,
        {51, 104, 105, 101, "106", "950", "2"}, // which follows later
        {55, 106, 106, 101, "106", "950", "2"},
        {56, 120, 106, 101, "120", "956", "3"}, // a wrong one,
        {58, 104, 106, 101, "106", "956", "3"}, // which the feed's high hasn't followed
        {60, 110, 110, 101, "110", "1000", "4"},
        {63, 130, 130, 101, "130", "1003", "5"}, // wrong as a whole
    };
    for (const auto& look : looks) {
        setTime(9, look.minute);
        stock.Price = look.price;
        stock.dHigh = look.high;
        stock.dLow = look.low;
        stock.RefreshAfterNotifications();
        check(stock, {{"xHigh", look.xHigh}, {"HighTime", look.highTime}, {"HiBC", look.breaks}, {"LoBC", "0"}});
    }
    stock.Price = stock.dHigh = 110;
    setTime(10, 10);
    for (const char* known : {"130", "130", "130", "130", "130", "130", "130", "130", "130", "130", "110"}) {
        stock.RefreshAfterNotifications();
        check(stock, {{"xHigh", known}, {"HiBC", "5"}});
    }
}

TEST_F(Figures, TheFilesKnowWhenTheHighWasMadeOnceTheDayIsOver)
{
    const struct {
        int hour;
        const char *highTime, *lowTime;
    } starts[] = {{14, "1400", "1400"}, {20, "1015", "2000"}}; // They have no time of the low.
    for (const auto& start : starts) {
        Script record(scripts.market());
        record.Price = record.dHigh = record.dLow = 100;
        record.xHighTime = static_cast<int>(suite.config.Files123OpenTime()) + 60;
        setTime(start.hour, 0);
        record.RefreshAfterNotifications();
        check(record, {{"HighTime", start.highTime}, {"LowTime", start.lowTime}, {"HiBC", "0"}});
    }
}

TEST_F(Figures, OneStocksMinorWords)
{
    check(stock, {{"Buy & Sell", "BuySell"}, {"LTP", "0"}, {"Perc(1, 3)", "-66.67"}});
    stock.Price = 12;
    stock.dLTP = 11;
    check(stock, {{"LTP", "11"}, {"OpenCrossTime", "0"}, {"dOpenCrossTime", "0"}, {"AvgPrices(1)", "0"}});
    EXPECT_EQ(stock.DBVersion(), "");
    stock.DBVersion("7");
    EXPECT_EQ(stock.DBVersion(), "7");
    // Nothing that acts can be called.
    for (const char* word : {"CalculateEOD()", "Refresh(1)", "ShowTicks()", "Update(1)", "BackFill(\"\")"})
        check(stock, {{word, "Error"}});
}
