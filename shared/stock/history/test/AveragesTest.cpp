#include "shared/stock/history/test/Record.h"

TEST(Averages, SimpleOnesUseEveryPeriodThereIs)
{
    Record stock;
    stock.Price = 102;
    stock.DayCloses = "101'100'99";
    stock.WeekCloses = "90''110'";
    stock.loadHistory();
    check(stock, {
                     {"DMA(2, 2)", 100.5},
                     {"DMA(3, 2)", 100},
                     {"DMA(20, 2)", 100},
                     {"DMA(3, -2)", 100},
                     {"DMA(3)", 101},
                     {"DMA(3, 1)", 101},
                     {"DMA(20, 9)", 0},
                     {"DMA(0, 2)", anError},
                     {"WMA(5, 2)", 100}, // gaps are no values
                     {"WMA(2)", 96},
                 });
}

TEST(Averages, ExponentialOnes)
{
    Record stock;
    stock.Price = 121;
    stock.DayCloses = repeated("100", 61);
    stock.DayHighs = "79'" + repeated("100", 60);
    stock.dHigh = 200;
    stock.DayLows = repeated("100", 58) + "'130'0'140"; // periods 60 to 62
    stock.dLow = 100;
    stock.WeekCloses = repeated("100", 60);
    stock.WeekHighs = repeated("100", 30) + "''" + repeated("100", 40);
    stock.loadHistory();
    check(stock, {
                     {"EMA(20)", 102}, // 121 * 2/21 + 100 * 19/21
                     {"DEMA(20, 1)", 102},
                     {"EMA(5)", 107},
                     {"EMA(5, 2)", 100},
                     {"HEMA(5)", 128.67},
                     {"DHEMA(20)", 107.71},
                     {"HEMA(20, 2)", 98},
                     {"LEMA(3, 61)", 135}, // the mean of what there is in periods 60 to 62
                     {"DLEMA(3, 60)", 132.5},
                     {"WEMA(5, 2)", anError}, // a period short
                     {"WHEMA(5, 2)", anError},
                     {"WHEMA(5, 33)", 100}, // the gap lies before the window
                     {"EMA(-1, 2)", anError},
                 });
}

TEST(Averages, Crosses)
{
    Record stock;
    stock.Price = 200;
    stock.DayCloses = "79'" + repeated("100", 60);
    stock.WeekCloses = "10'10'30'20'20'20'20";
    stock.loadHistory();
    check(stock, {
                     {"EMACross(5, 20, 1)", yes}, // 128.67 above 107.71, before 93 below 98
                     {"EMACross(20, 5, 1)", no},
                     {"EMACross(20, 5, 2)", no}, // equal before
                     {"EMACross(5.4, 19.6, 1, 5)", yes},
                     {"EMACross(5, 20, 5, 1)", yes},
                     {"EMACross(5, 20, 2, 5)", no},
                     {"EMACross(5, 20)", no}, // an empty window
                     {"EMACross(5, 20, 70)", no},
                     // Weeks from the second on: 1-averages 10 10 30 20, 3-averages 16.67 20 23.33 20
                     {"WMACross(3, 1, 3)", yes},
                     {"WMACross(3, 1, -3)", yes},
                     {"WMACross(3, 1, 2)", no},
                     {"WMACross(1, 3, 4)", no},
                     {"WMACross(3, 1, 2, 30000)", yes},
                     {"WHEMACross(5, 20, 1)", anError},
                     {"WMACross(40000, 1, 3)", anError},
                 });
}

TEST(Averages, StandOnTheLastDayUntilTheFirstTrade)
{
    Record stock;
    stock.Price = 100;
    stock.DayHighs = stock.DayLows = repeated("100", 62);
    stock.loadHistory();
    check(stock, {
                     {"DHMA(5)", 100},
                     {"HEMA(5)", 100},
                     {"HEMACross(20, 5, 1)", no},
                     {"DayMinLow(1, 30)", 100},
                     {"DayMinLow(1, 1)", 0},
                 });
}

TEST(Averages, OfVolumes)
{
    Record stock;
    stock.iName = "SBIN";
    stock.dVolume = 9;
    stock.DayVolumes = "1'2'3";
    stock.wxVOL = 0.1;
    stock.wtVolume = 0.2;
    stock.WeekVolumes = "0.4'0.2";
    stock.loadHistory();
    const std::vector<Case> cases = {
        {"DVMA(3, 2)", 2},   {"DVMA(2)", 5},          {"DVMAPerc(3, 2)", 450},
        {"DVPerc(3)", 300},  {"DVPerc(0)", 0},        {"WeekVolume(1) = 0.3", yes},
        {"WVMA(2, 2)", 0.3}, {"WVMAPerc(2, 2)", 100}, {"WVPerc(0.6)", 50},
    };
    check(stock, cases);

    stock.iName = "^NIFTY";
    check(stock, {
                     {"DVMA(3, 2)", 0},
                     {"DVMAPerc(3, 2)", 0},
                     {"DVEMA(3, 2)", 0},
                     {"WVEMAPerc(3)", 0},
                     {"DVMACross(1, 3, 2)", no},
                 });
}
