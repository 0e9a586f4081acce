#include "shared/stock/history/test/Record.h"

TEST(Words, Percentages)
{
    Record stock;
    stock.Price = 105;
    stock.d4DMA = 100;
    stock.TYL = 210;
    check(stock, {
                     {"Perc(105, 100)", 5},
                     {"Perc(99.999, 100)", 0},
                     {"Perc(1, 3)", -66.67},
                     {"Perc(100, 0)", 0},
                     {"Perc(0, 100)", 0},
                     {"Perc(-5, 100)", 0},
                     {"PPerc(100)", 5},
                     {"PricePerc(0)", 0},
                     {"d4DMAPerc", 5},
                     {"w4DMAPerc", 0},
                     {"TYLPerc", -50},
                 });
    stock.Price = 0;
    check(stock, {{"PricePerc(100)", -100}});
}

TEST(Words, Calls)
{
    Record stock;
    stock.dCall = "Buy";
    stock.dYCinC = true;
    stock.wCall = "Sell";
    stock.wYCC = true;
    check(stock, {
                     {"YinBuy", yes},
                     {"YinSell", no},
                     {"YBuyConf", no},
                     {"LWSellConf", yes},
                     {"LWBuyConf", no},
                     {"LWinSell", no},
                 });
    stock.dCall = "BUY";
    check(stock, {{"YinBuy", no}});
}

TEST(Words, Lists)
{
    Record stock;
    check(stock, {
                     {"Max(Array(-3, -1))", 0},
                     {"Max(Array(2, \"7 Cr\", 5))", 7},
                     {"Min(Array(-1, -3))", -3},
                     {"Min(Array(\"x\", 1))", anError},
                     {"Min(Array(1, \"x\"))", 0},
                     {"Min(Array())", anError},
                     {"Avg(Array(0, 2, 4))", 3},
                     {"Avg(Array())", 0},
                     {"Sum(Array(\"1\", 2.5, \"x\"))", 3.5},
                     {"Max(3)", anError},
                     {"Higher(3, 2, 1)", yes},
                     {"Higher(3, 3, 1)", no},
                     {"Higher(0.1 + 0.2, 0.3)", no},
                     {"Higher(5)", yes},
                     {"Lower(1, 2, 3)", yes},
                     {"Lower(1, 3, 2)", no},
                     {"Lower()", yes},
                     {"inStr3(12.5, Array(\"12.50 13.00\"))", yes},
                     {"inStr3(\"sbin\", Array(\"ACC\", \"SBIN\"))", yes},
                     {"inStr3(12, Array(\"12.50 13.00\"))", no},
                 });
}

TEST(Words, NamesAndDigits)
{
    Record stock;
    stock.iName = "SBIN";
    check(stock, {
                     {"iNameIn(\"INFY, SBIN\")", yes},
                     {"iNameIn(\"infy,sbin , TCS\")", yes},
                     {"iNameIn(\"SBI, SBINX\")", no},
                     {"inIndex", no},
                     {"NumSum(1234.5)", 6},
                     {"NumSum(99.99)", 9},
                     {"NumSum(0.05)", 5},
                     {"NumSum(\"\")", 0},
                     {"SumDig(\"1234.50\")", 15},
                     {"SumDig(-0.07)", 7},
                     {"SumDig(\"12A3\")", 6},
                     {"Prime(17.9)", yes},
                     {"Prime(4)", no},
                     {"Prime(-17)", no},
                     {"Val2(\"12.5 Cr\")", 12.5},
                     {"IIF2(1 > 2, 1.5, 0.1 + 0.2) = 0.3", yes},
                     {"IIF2(True, \"x\", 2)", anError},
                 });
}

TEST(Words, Texts)
{
    Record stock;
    stock.dOpen = 101;
    stock.dHigh = 112;
    stock.dLow = 99;
    stock.Price = 105;
    const std::pair<std::string_view, std::string_view> rows[] = {
        {"OHLP(100, 110)", "OP"},
        {"OHLP(112, 99)", "OHLP"},
        {"IF2(False, \"a\", True, \"b\")", "b"},
        {"IF2(True, \"a\", True, \"b\")", "a"},
        {"IF2(False, \"a\", False, \"b\")", ""},
        {"Join(Array(\"a\", 1.5, \"b\"))", "a1.5b"},
    };
    for (const auto& [formula, expected] : rows)
        EXPECT_EQ(evaluate(stock, formula).toText(), expected) << formula;
}
