#include <set>

#include "platform/text/Lakh.h"
#include "server/market/DataFiles.h"
#include "server/market/Market.h"
#include "shared/pricefiles/tables/test/Tables.h"

namespace {

struct Scan : testing::Test, Tables {
    /// What an expression gives on a table: its value, or the error's number.
    static std::string answer(const CRows& table, const std::string& text)
    {
        try {
            return table.ExecuteScanScript(ScanScript(CRows::FormatScript(text))) ? "True" : "False";
        } catch (const Error& error) {
            return std::to_string(error.number());
        }
    }
};

}

TEST_F(Scan, TheLanguageIsRewritten)
{
    const struct {
        std::string_view text, expected;
    } cases[] = {
        {"", ""},
        {"-- a comment\r\n   \r\n\r\n--", ""},
        {"1.Close > 1.20DMA\r\nRSI+(50, 5)", " And (rows(1).iClose > rows(1).i20DMA) And (RSIPlus(50, 5))"},
        {"1.close% > 0\n21.Close > 1", " And (rows(1).iClosePerc > 0) And (rows(21).iClose > 1)"},
        {"MaxHigh(2 to 10) > 1.high n Call(buy, 3)", " And (MaxHigh(2, 10) > rows(1).iHigh And MACDCall(\"Buy\", 3))"},
        {"1.Close>1.Open&2.Low<5", " And (rows(1).iClose>rows(1).iOpen And rows(2).iLow<5)"},
        {"1.Call = \"Sell\" & 2.5WHMA% > 3.FKSK%",
         " And (rows(1).iCall = \"Sell\" And rows(2).i5DHMAPerc > rows(3).iFKSKPerc)"},
        {"1.EMA1EMA2EMA% > 1.SKSD%", " And (rows(1).i520EMAPerc > rows(1).iSKSDPerc)"},
        {"1.520EMA > 1.EMA2", " And (rows(1).i520EMA > rows(1).i20EMA)"},
        {"{Name = \"A\" & 1.High% > 5} n 1.iMFI > 5",
         " And (ExecuteSQL(\"Name = \"\"A\"\" & 1.High% > 5\") And rows(1).iMFI > 5)"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(CRows::FormatScript(row.text), "(1 = 1)" + std::string(row.expected));
}

TEST_F(Scan, IndicatorsHaveAWordWithoutTheirI)
{
    std::set<std::string> columns;
#define COLUMN(name, type, form, part) columns.insert(#name);
#include "shared/pricefiles/tables/columns.def"
#undef COLUMN
    for (const char* only : {"idate", "iNotifications", "iDivergence", "iDivergencePerc"})
        columns.erase(only);
    for (const std::string& column : columns) {
        const std::string word = "1." + column.substr(1);
        const bool isAverage = word[2] <= '9'; // "i5DMA": those have words for their periods
        EXPECT_TRUE(isAverage || answer(table(), word + " = 1") != std::to_string(errors::undefinedName))
            << column << " needs a row in ScanRewriting.cpp, for scans that say " << word;
    }
}

TEST_F(Scan, WordsLookAtTheirRows)
{
    Script& record = add("ABC");
    record.dVolume = 1.5;
    record.Price = 42;
    CRows rows = table();
    rows.os = &record;
    const struct {
        double high, low, close, MACD, RSI;
        std::string_view call;
    } oldestFirst[] = {{30, 20, 25, -1, 40, "Sell"},
                       {50, 22, 44, 0, 50, "Sell"},
                       {48, 8, 10, 1, 60, "Buy"},
                       {40, 12, 33, -1, 50, "Buy"},
                       {39, 12, 30, 2, 45, "Buy"}};
    for (const auto& bar : oldestFirst) {
        CRow& row = rows.Add(1);
        row.iopen = row.ilow = bar.low;
        row.ihigh = bar.high;
        row.iclose = bar.close;
        row.ivolume = bar.close * 2;
        row.iMACD = bar.MACD;
        row.iRSI = bar.RSI;
        row.iCall = bar.call;
    }
    const struct {
        std::string_view text, expected;
    } cases[] = {
        {"CloseAvg(2) = 31.5 & CloseAvg(2 to 3) = 21.5 & VolAvg(2, 3) = 43 & VolSum(2) = 126", "True"},
        {"MaxHigh(2) = 40 & MaxHigh(2 to 5) = 50 & MaxLow(5) = 22 & MinLow(2) = 12 & MinHigh(5) = 30", "True"},
        {"MaxHigh(5 to 2) = 50", "True"},
        {"HLPerc(3 to 4) = 525 & High2Low(5) & Not Low2High(5) & Low2High(1 to 3) = False", "True"},
        {"GainPerc(1) = -9.09 & PriceGainPerc(2 to 3) = -25", "True"},
        {"MACD+(1) & MACD-(2) & Not MACD-(1) & MACD+(4 to 4)", "True"},
        {"RSI+(50, 4) & RSI-(50, 2 to 2) & Not RSI+(50, 3) & RSI-(45, 1) & Not RSI-(44, 1)", "True"},
        {"Call(Buy, 3) & Not Call(Buy, 2) & Not Call(Sell, 4) & 1.Call = Buy", "True"},
        {"Price = 30 & DayVol = 150000 & os.Price = 42 & Count = 5 & S.Count = rows.Count", "True"},
        {"Max(-2, -5) = 0 & Min(-2, -5) = -5 & Avg(1, 2, 6) = 3 & Perc(105, 100) = 5 & Perc(100, 0) = 0", "True"},
        {"1.HL% > 69.2 & 1.HL% < 69.3 & MaxOPPerc(5) = 175", "True"},
        {"{Price > 40} & 1.Close < 40", "True"},
        {"{Name = \"XYZ\"}", "False"},
        {"6.Close > 0", "9"}, // this table is too short: no reason to stop a scan
        {"GainPerc(5) > 0", "9"},
        {"GainPerc(2147483647) > 0", "9"},
        {"CloseAvg(2147483646 to 2147483647) > 0", "9"},
        {"CloseAvg(0) > 0", "5"}, // no table has that row
        {"MaxHigh(2-10) > 0", "5"},
        {"1.Colse > 0", "500"},
        {"1.iColse > 0", "438"},
        {"Prise > 0", "500"},
        {"{Prise > 0}", "500"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(answer(rows, std::string(row.text)), row.expected) << row.text;
}

TEST_F(Scan, TheTrackersAveragesAreThereWhenTheyAreNamed)
{
    CRows rows = table();
    const auto addDays = [&rows](int first, int last) {
        for (int day = first; day <= last; ++day)
            rows.LoadRow(std::to_string(20000 + day) + ",1,1000,1," + std::to_string(1000 - day) + ",5");
    };
    addDays(1, 60);
    EXPECT_EQ(answer(rows, "1.i3DMA = 942 & 2.i50DMA = 966.5 & 1.i4DMA% = -0.27"), "True");
    for (const char* tooYoung : {"1.Close > 1.i200DMA", "1.i100DMA% < 0", "11.i50DMA > 0"})
        EXPECT_EQ(answer(rows, tooYoung), "9") << tooYoung;
    addDays(61, 300);
    EXPECT_EQ(answer(rows, "1.Close > 1.i200DMA"), "False");
    EXPECT_EQ(answer(rows, "1.i200DMA = 801 & 1.i100DMA = 750.5"), "True");
}

TEST_F(Scan, TextsInQuotesStayAsTheyAre)
{
    CRows rows = table();
    for (const std::string name : {"M&M", "IIFL", "SELLWIN"}) {
        rows.os = &add(name);
        EXPECT_EQ(answer(rows, "os.iName = \"" + name + "\" & os.iName <> \"\""), "True") << name;
    }
    EXPECT_EQ(answer(rows, "\"buy\" = Buy"), "True");
}

TEST_F(Scan, TheFirstValueOfAnIndicatorHasCrossedNothing)
{
    CRows rows = table();
    for (int day = 20001; day <= 20023; ++day)
        rows.LoadRow(std::to_string(day) + ",100,101,99," + std::to_string(day - 19900) +
                     ",5"); // RSI 100 from day 22 on
    rows.UpdateNotifications(22);
    for (const CRow& row : rows)
        EXPECT_EQ(row.iNotifications.find("RSI"), std::string::npos) << row.idate;
    EXPECT_EQ(answer(rows, "1.RSI = 100 & 2.RSI = 100 & Not RSI+(50, 5) & 3.Close > 100"), "True");
    // Nor is the 0 that stands for a missing one a low value.
    for (const char* text : {"3.RSI < 30", "MinRSI(3) < 30", "3.Close > 3.20DMA", "15.FK < 20", "22.Call = Buy"})
        EXPECT_EQ(answer(rows, text), "9") << text;
}

TEST_F(Scan, ASampleMarketGivesTheStocksOfAPlainLoop)
{
    const server::Market market(20250);
    files::replace(folder / "fire/dtessap", server::dailyFile(market, 20250, server::Edition::evening));
    files::replace(folder / "fire/wtessap", server::weeklyFile(market, 20250, server::Edition::evening));
    ASSERT_TRUE(scripts.LoadFiles());
    const ScanScript turned(CRows::FormatScript("1.MACD > 0 n 2.MACD < 0"));
    const ScanScript above(CRows::FormatScript("1.Close > 1.20DMA\r\n{dChange > 0}"));

    int hits = 0;
    int tooShort = 0;
    for (const server::Stock& stock : market.stocks()) {
        CRows rows = table();
        rows.os = scripts.find(stock.name);
        const std::vector<server::Bar> days = market.days(stock, 20250, 60);
        for (auto bar = days.rbegin(); bar != days.rend(); ++bar) {
            CRow& row = rows.Add(1);
            row.setBar({bar->date, bar->open, bar->high, bar->low, bar->close, bar->volume / text::lakh});
            rows.UpdateCRow(row);
        }
        try {
            const bool hit = rows.ExecuteScanScript(turned);
            EXPECT_EQ(hit, rows.Item(1).iMACD > 0 && rows.Item(2).iMACD < 0) << stock.name;
            EXPECT_EQ(rows.ExecuteScanScript(above), rows.Item(1).iclose > rows.Item(1).i20DMA && rows.os->dChange > 0)
                << stock.name;
            hits += hit;
        } catch (const Error& error) {
            EXPECT_EQ(error.number(), errors::outOfRange) << stock.name;
            ++tooShort;
        }
    }
    EXPECT_GT(hits, 0);
    EXPECT_EQ(tooShort, 2); // the one that never traded, and one that is too young for an average
}
