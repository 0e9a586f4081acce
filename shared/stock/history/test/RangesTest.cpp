#include "shared/stock/history/test/Record.h"

TEST(Ranges, WindowsAsFormulasGiveThem)
{
    struct {
        int d1, d2, first, last;
    } const rows[] = {{5, 2, 2, 5}, {-3, 7, 3, 7}, {4, 0, 1, 4}, {0, 4, 1, 4}, {0, 0, 1, 0}};
    for (const auto& row : rows) {
        const auto window = ScriptHistory::OrderRange(row.d1, row.d2);
        EXPECT_EQ(window.first, row.first) << row.d1 << ", " << row.d2;
        EXPECT_EQ(window.last, row.last) << row.d1 << ", " << row.d2;
    }
}

TEST(Ranges, Extremes)
{
    Record stock;
    stock.iName = "SBIN";
    stock.Price = 250000;
    stock.dHigh = 140;
    stock.dLow = 95;
    stock.DayHighs = "110'120'115''130";
    stock.DayLows = "100'98'90''99";
    stock.DayCloses = "240000'260000";
    stock.DayVolumes = "5'0'7";
    stock.WeekVolumes = "50'40'70";
    stock.loadHistory();
    const std::vector<Case> cases = {
        {"DayMaxHigh(5)", 140},           {"DayVolSum(3) - DayVolSum(1, 3)", 0},
        {"DayMaxHigh(2, 6)", 130},        {"DayMaxHigh(6, 2)", 130},
        {"DayMaxHigh(2, 4)", 120},        {"DayMaxHigh(0, 5)", 140},
        {"DayMaxHigh(2, 99)", 130},       {"DayMaxHigh(5, 6)", anError}, // begins with an empty value
        {"DayMinHigh(2, 4)", 110},        {"DayMinLow(2, 4)", 90},
        {"DayMinLow(0, 3)", 95},          {"DayMinLow(2, 6)", anError},
        {"DayMaxLow(2, 4)", 100},         {"DayMinLow(50, 60)", anError},
        {"DayMaxClose(50, 60)", anError}, {"DayMinClose(1, 2)", 240000},
        {"DayMaxClose(1, 3)", 260000},    {"DayMinVol(2, 4)", 0},
        {"WeekMinVol(2, 4)", 40},         {"WeekMaxVol(2, 4)", 70},
    };
    check(stock, cases);

    stock.iName = "^NIFTY";
    check(stock, {{"DayMaxVol(2, 4)", 0}, {"WeekMinVol(2, 4)", 0}, {"DayMinLow(2, 4)", 90}});
}

TEST(Ranges, Changes)
{
    Record stock;
    stock.Price = 110;
    stock.DayCloses = "100'80'100'50";
    stock.dVolume = 3;
    stock.DayVolumes = "2'0";
    stock.WeekCloses = "55'0'x";
    stock.loadHistory();
    check(stock, {
                     {"DayChangePerc(1)", 10},
                     {"DayChangePerc(-2)", 25},
                     {"DayChangePerc(5)", anError},
                     {"WeekChangePerc(1)", 100},
                     {"WeekChangePerc(2)", 0}, // nothing to compare with
                     {"WeekChangePerc(3)", anError},
                     {"DayMaxChangePerc(1, 2)", 25},
                     {"DayMaxChangePerc(1, 99)", 100},
                     {"DayMinChangePerc(1, 99)", -20},
                     {"DayMaxChangePerc(9, 12)", anError},
                     {"DayMinChangePerc(9, 12)", anError},
                     {"DayGainPerc(1, 5)", 120},
                     {"DayGainPerc(5, 2)", 100},
                     {"DayGainPerc(1, 6)", anError},
                     {"DayLDVPerc(1)", 150},
                     {"DayLDVPerc(2)", 0},
                 });
}

TEST(Ranges, BarPercentages)
{
    Record stock;
    stock.Price = 102;
    stock.dOpen = 101;
    stock.dHigh = 104;
    stock.dLow = 100;
    stock.DayCloses = "101'100'100";
    stock.DayOpens = "99'98'110";
    stock.DayHighs = "103'101'110";
    stock.DayLows = "98'97'99";
    stock.wOpen = 60;
    stock.wHigh = 120;
    stock.wLow = 51;
    stock.WeekHighs = "102'90";
    stock.WeekLows = "68'40";
    stock.WeekCloses = "100'50";
    stock.loadHistory();
    check(stock, {
                     {"DayOPPerc(0)", 0},           {"DayOPPerc(1)", 0.99},
                     {"DayOPPerc(2)", 2.02},        {"DayOPPerc(-2)", 2.02},
                     {"DayOLPerc(1)", -0.99},       {"DayOHPerc(1)", 2.97},
                     {"DayLPPerc(1)", 2},           {"DayHPPerc(1)", -1.92},
                     {"DayHLPerc(1)", 4},           {"DayLDLPerc(1)", 4.08},
                     {"DayLDHPerc(1)", -0.97},      {"DayCHPerc(2)", 3},
                     {"DayCLPerc(2)", -2},          {"DayCLPerc(4)", anError},
                     {"DayOPPerc(5)", anError},     {"WeekOPPerc(1)", 70},
                     {"WeekOLPerc(1)", -15},        {"WeekOHPerc(1)", 100},
                     {"WeekLPPerc(1)", 100},        {"WeekHPPerc(1)", -15},
                     {"WeekHLPerc(2)", 50},         {"WeekLWLPerc(1)", 50},
                     {"WeekLWHPerc(1)", 0},         {"WeekCHPerc(1)", 20},
                     {"WeekCLPerc(1)", -49},        {"WeekOPPerc(2)", anError},

                     {"DayMaxOPPerc(3)", 2.04},     {"DayMaxOPPerc(2, 4)", 2.04},
                     {"DayMinOPPerc(4, 2)", -9.09}, {"DayMinOPPerc(0, 3)", 0.99},
                     {"DayMaxOPPerc(0)", 0.99},     {"DayMaxOPPerc(2, 5)", anError},
                     {"DayMinLPPerc(1, 4)", 1.01},  {"DayMaxHPPerc(1, 4)", -0.99},
                     {"DayMaxHLPerc(1, 4)", 11.11}, {"WeekMaxHLPerc(1, 3)", 135.29},
                     {"WeekMinLPPerc(2, 3)", 25},
                 });
}

TEST(Ranges, Moves)
{
    Record stock;
    stock.Price = 104;
    stock.DayCloses = "103'103'101'102'100";
    stock.DayVolumes = "0'4'5";
    stock.loadHistory();
    check(stock, {
                     {"DayHigherClose(1, 4)", 2},
                     {"DayLowerClose(1, 4)", 2},
                     {"DayHigherClose(4)", 2},
                     {"DayHigherClose(0, 3)", 2},
                     {"DayHigherClose(0)", 0},
                     {"DayLowerClose(5, 6)", anError},
                     {"DayLowerVol(1, 3)", 1}, // nothing traded is no fall
                     {"DayHigherVol(1, 3)", 0},
                 });
}
