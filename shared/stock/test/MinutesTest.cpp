#include "testing/Exchange.h"

namespace {

struct Minutes : testing::Test, Exchange {
    Script& stock = add("ABC");

    void tick(int hour, int minute, double price, double volume)
    {
        setTime(hour, minute);
        stock.Price = price;
        stock.ActualVolume = volume;
        stock.RefreshPriceVolumeTree();
    }
};

}

TEST_F(Minutes, TicksFillTheMinuteTheyFallInto)
{
    tick(9, 14, 99, 500); // before the open only the volume counts
    EXPECT_EQ(stock.LastMin(), 0);

    stock.dOpen = 100;
    tick(9, 15, 101, 800);
    tick(9, 15, 103, 900);
    tick(9, 16, 102, 1500);
    check(stock, {{"LastMin", "2"},
                  {"Prices(1)", "103"},
                  {"MaxPrices(1, 1)", "103"},
                  {"MinPrices(1, 1)", "100"}, // the open is a price of the first minute
                  {"Vol(1)", "400"},
                  {"Vol(-1)", "600"},
                  {"VolGainPerc(1)", "66.67"}});

    tick(15, 45, 110, 3000000000);
    check(stock, {{"LastMin", "375"}, {"Prices(375)", "110"}, {"VolGainPerc(2)", "199999900"}});

    suite.config.Simulating = true; // the replay brings its own minutes
    tick(9, 20, 120, 1);
    check(stock, {{"LastMin", "6"}, {"Prices(6)", "0"}});
}

TEST_F(Minutes, WordsOverTheDay)
{
    // Minutes 1 to 60: closes 101 to 160, highs one above; minute 2 wasn't traded.
    std::string day;
    for (int i = 1; i <= 60; ++i) {
        std::string close = std::to_string(100 + i);
        std::string high = std::to_string(101 + i);
        day += close + "'" + high + "'" + (i == 2 ? "0" : close) + "'" + std::to_string(i % 4) + "'" +
               std::to_string(i * 10) + "~";
    }
    stock.dOpen = 101;
    stock.BackFill(day);
    stock.ActualVolume = 1200;

    check(stock, {{"LastMin", "60"},
                  {"Prices(-1)", "160"},
                  {"Prices(1000)", "145"}, // the minute that ends at 10:00
                  {"Prices(200)", "160"},
                  {"Prices(1532)", "Error"},
                  {"MaxPrices(30)", "131"},
                  {"MaxPrices(-10)", "161"},
                  {"MaxPrices(120)", "161"},
                  {"MaxPrices(-60, 1)", "102"},
                  {"MaxPrices(-61, 1)", "102"}, // one before the first minute is the first
                  {"MinPrices(2, 2)", "200000"},
                  {"MinPrices(2, 3)", "103"},
                  {"HigherHigh(1, 5)", "4"},
                  {"HigherClose(917, 920)", "4"},
                  {"LowerClose(1, 60)", "0"},
                  {"LowerLow(1, 3)", "0"},
                  {"HigherHigh(0, 0)", "Error"},
                  {"VolSum(1, 4)", "6"},
                  {"SumVol(-4)", "6"},
                  {"MaxVol(1, 4)", "3"},
                  {"VolAvg(1, 4)", "2"},
                  {"VolAvg(3, 4)", "3"},
                  {"AvgPrice(1, 3)", "102"},
                  {"ATP(70, 80)", "160"},
                  {"PriceGainPerc(1, 60)", "58.42"},
                  {"PriceGainPerc(-1, 1)", "58.42"},
                  {"Vol(1000)", "0"}, // beyond the day is its last minute
                  {"VolGainPerc(60)", "100"},
                  {"VolGainPerc(915)", "0"},
                  {"HighTime(1, 60)", "1015"},
                  {"LowTime(1, 60)", "916"},
                  {"HighTime(100, 100)", "1015"},
                  {"LTT", "1015"}});

    stock.ResetLastMin();
    check(stock, {{"LTT", "1530"}, {"LastMin", "375"}}); // without a tick the day counts as over
}

TEST_F(Minutes, CountsComparisonsAndAverages)
{
    stock.BackFill("1'10'1'0'0~1'11'1'3'3~1'11'1'4'7~1'9'1'0'7");
    check(stock, {{"HigherHigh(1, 4)", "1"},
                  {"LowerHigh(1, 4)", "2"}, // equal counts as lower
                  {"VolAvg(1, 4)", "4"},    // 3.5 to even
                  {"VolSum(1, 4)", "7"}});
}

TEST_F(Minutes, ThoseMissedByALateStartNeitherRiseNorFall)
{
    stock.dOpen = 100;
    tick(10, 30, 105, 1000);
    tick(10, 31, 106, 1100);
    tick(10, 32, 104, 1200);
    check(stock, {{"HigherClose(-10)", "1"}, {"LowerClose(-10)", "1"}, {"LowerHigh(1530)", "1"}});
}

TEST_F(Minutes, BackFillCountsBreaksAndTakesWholeTextsOnly)
{
    setTime(10, 0);
    stock.BackFill("200000'200001'199999'1'1~~200000'200002'199998'1'2~200000'200002'199998'1'3~"
                   "200000'200002'199998'1'4~200000'200003'199998'1'5~");
    EXPECT_EQ(stock.HiBC, 2); // the first minute doesn't count
    EXPECT_EQ(stock.LoBC, 1);
    check(stock, {{"HighTime", "920"}, {"LowTime", "917"}, {"MinPrices(1, 5)", "199998"}});

    EXPECT_THROW(stock.BackFill("1'2'3'4'5~1'2'x'4'5"), Error);
    check(stock, {{"LastMin", "5"}, {"Prices(5)", "200000"}}); // the day that was there stays

    std::string tooLong;
    for (int i = 0; i < 376; ++i)
        tooLong += "1'1'1'1'1~";
    stock.BackFill(tooLong);
    EXPECT_EQ(stock.LastMin(), 375);
    stock.BackFill("~~");
    EXPECT_EQ(stock.LastMin(), 0);
}
