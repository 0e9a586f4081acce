#include "shared/stock/history/test/Record.h"

TEST(Bars, Periods)
{
    Record stock;
    stock.Price = 102;
    stock.dVolume = 3.5;
    stock.DayCloses = "101'x'99";
    stock.TYH = 510;
    stock.YearHighs = "498'470'505";
    stock.TML = 90;
    stock.loadHistory();
    check(stock, {
                     {"DayClose(0)", 0},
                     {"DayClose(1)", 102},
                     {"DayClose(2)", 101},
                     {"DayClose(-2)", 101},
                     {"DayClose(3)", 0},
                     {"DayClose(4)", 99},
                     {"DayClose(5)", anError},
                     {"DayClose(65538)", anError},
                     {"DayVolume(1)", 3.5},
                     {"WeekClose(1)", 102},
                     {"WeekClose(2)", 0},
                     {"WeekClose(3)", anError},
                     {"YearHigh(0)", 0},
                     {"YearHigh(1)", 510},
                     {"YearHigh(-2)", 498},
                     {"YearHigh(4)", 505},
                     {"YearHigh(5)", 0},
                     {"YearHigh(-5)", 0},
                     {"MonthLow(1)", 90},
                     {"MonthLow(2)", 0},
                     {"YearMaxHigh(3, 9)", 505},
                     {"YearMaxHigh(3)", 510},
                     {"YearMaxHigh(4, 2)", 505},
                     {"YearMaxHigh(2, 3)", 498},
                     {"MonthMinLow(2, 5)", anError},
                 });
}

TEST(Bars, Pivots)
{
    Record stock;
    stock.DayHighs = "110'110";
    stock.DayLows = "100'100";
    stock.DayCloses = "105'106";
    stock.wHigh = 110;
    stock.wLow = 100;
    stock.Price = 105;
    stock.loadHistory();
    check(stock, {
                     {"DayPi(2)", 105},
                     {"DayR1(2)", 110},
                     {"DayR1(-2)", 110},
                     {"DayR2(2)", 115},
                     {"DayR3(2)", 125},
                     {"DayS1(2)", 100},
                     {"DayS2(2)", 95},
                     {"DayS3(2)", 85},
                     {"DayPi(3) = 105.333333333333", yes},
                     {"WeekR2(1)", 115},
                     {"WeekS3(1)", 85},
                     {"xR1(110, 90, 100)", 110},
                     {"xS1(90, 110, 100)", 90},
                     {"xR2(110, 90, 100)", 120},
                     {"xS2(110, 90, 100)", 80},
                     {"xR3(110, 90, 100)", 140},
                     {"xS3(110, 90, 100)", 60},
                     {"xR1(110, 90, 100, 104)", 112},
                     {"xR1(110, 90, 100, -3)", 110},
                 });
}

TEST(Bars, PricesByVolume)
{
    Record stock;
    stock.iName = "SBIN";
    stock.Price = stock.wHigh = stock.wLow = 120;
    stock.wtVolume = 4;
    stock.DayHighs = stock.DayLows = stock.DayCloses = "100'110'90'90";
    stock.DayVolumes = "1'3'0'";
    stock.WeekHighs = stock.WeekLows = stock.WeekCloses = "100'110'90";
    stock.WeekVolumes = "1'3'2";
    stock.loadHistory();
    check(stock, {
                     {"VWAP(2, 2)", 107.5},
                     {"DVWAP(3, 2)", 107.5},
                     {"VWAP(1, 4)", anError}, // nothing traded
                     {"VWAP(4, 2)", anError}, // an unknown volume
                     {"VWAP(9, 2)", anError},
                     {"WVWAP(1)", 120}, // left out: the open week
                     {"WVWAP(3) = 910 / 8", yes},
                     {"WVWAP(3, 2) = 610 / 6", yes},
                     {"WVWAP(3, -4) = 610 / 6", yes},
                     {"DayVolSum(2, 99)", 4},
                     {"WeekVolSum(1, 2)", 5},
                 });

    stock.iName = "^NIFTY";
    check(stock, {{"VWAP(2, 2)", 10000000}, {"WVWAP(99, 1)", 10000000}, {"DayVolSum(2, 3)", 0}});
}

TEST(Bars, Inside)
{
    Record stock;
    stock.dHigh = 110;
    stock.dLow = 101;
    stock.DayHighs = "110'109'120";
    stock.DayLows = "100'90'90";
    stock.loadHistory();
    check(stock, {
                     {"DayBarInside(2, 1)", yes},
                     {"DayBarInside(-2, -1)", yes},
                     {"DayBarInside(1, 2)", no},
                     {"DayBarInside(3, 2)", no},
                     {"DayBarInside(4, 3, 2, 1)", yes},
                     {"DayBarInside(2, 1, 3)", no},
                     {"DayBarInside(2)", no},
                     {"DayBarInside()", no},
                     {"DayBarInside(2, 5)", anError},
                 });
}
