#include "shared/stock/history/test/Record.h"

TEST(Strength, OfThePricesMoves)
{
    Record stock;
    stock.iName = "SBIN";
    stock.Price = 20;
    stock.dRSI = 61.5;
    stock.wRSI = 48.25;
    stock.DayCloses = "10'11'10'12'12";
    stock.DayOpens = "8'11'11";
    stock.dOpen = 19;
    stock.DayHighs = "5'5'5'5";
    stock.DayLows = "1'2'3'4";
    stock.WeekHighs = "4'3'2'1";
    stock.DayVolumes = "1''3";
    stock.loadHistory();
    const std::vector<Case> cases = {
        {"RSI(14, 1)", 61.5},     {"RSI(14)", 61.5}, // left out: the open day
        {"RSIW(14)", 48.25},      {"RSI(4, 2)", 25}, // -1 +1 -2 0
        {"RSI(4)", 78.57},                           // +10 -1 +1 -2
        {"RSI(14, 2)", anError},  {"RSI(4, -2)", anError}, {"RSIMA(2, 4)", (78.57 + 25) / 2},
        {"RSIMA(0, 4)", anError}, {"DHRSI(3, 2)", 100},    {"DLRSI(3, 2)", 0},
        {"DLRSI(3, 2)", 0},       {"WHRSI(3, 2)", 100},    {"DVRSI(2, 2)", anError},
        {"DOPRSI(3, 2)", 66.67}, // +2 0 -1
        {"DOPRSI(4)", 75},       // +1 first
        {"DOPRSI(5)", anError},
    };
    check(stock, cases);

    stock.iName = "^NIFTY";
    check(stock, {{"DVRSI(14, 2)", -1}, {"WVRSI(14, 1)", -1}, {"RSI(4, 2)", 25}});
}
