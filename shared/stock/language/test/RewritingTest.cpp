#include "shared/stock/language/Rewriting.h"

#include <gtest/gtest.h>

#include <span>

namespace language {
namespace {

struct Case {
    const char* formula;
    const char* rewritten; // behind the blank that every result begins with
};

void expectAll(std::span<const Case> cases, bool administrator = false)
{
    for (const auto& [formula, rewritten] : cases)
        EXPECT_EQ(FormatScript(formula, administrator), std::string(" ") + rewritten) << formula;
}

TEST(Rewriting, plainWordsAndLines)
{
    constexpr Case cases[] = {
        {"", ""},
        {" \r\n\r\n  ", ""},
        {"Price > DMA20\r\n\r\nVol5 > Vol10", "(Price > DMA(20)) And (Vol(-5) > Vol(-10))"},
        {"Price > 1\nPrice > 2", "Price > 1\nPrice > 2"}, // a lone line feed separates nothing
        {"[Price] greaterthan {dHigh}", "(Price) > (dHigh)"},
        {"close greater than open", "dClose > dOpen"},
        {"Price equalto 5 n High(3 to 7) less than 9", "Price = 5 And MaxPrices(3, 7) < 9"},
        {"Price(1000) > Low(1>>30)", "Prices(1000) > MinPrices(1, 30)"},
        {"IIF(in Nifty, 1, 2) | inStr(5, Array(1))", "IIF2(inNifty, 1, 2) & inStr3(5, Array(1))"},
        {"High(30) > 5\r\nLow(30) < 5", "(MaxPrices(30) > 5) And (MinPrices(30) < 5)"},
        {"Left(Name,1) = \"^\"", "Left(iName, 1) = \"^\""},
        {"Name = \"M&M\" & NameIn(\"ACC,M|M\")", "iName = \"M&M\" And iNameIn(\"ACC,M&M\")"},
        {"Name = \"IIFL\" Or Name = \"\" Or Name = \"Open 5DMA  %\"",
         "iName = \"IIFL\" Or iName = \"\" Or iName = \"Open 5DMA  %\""},
        {"ScriptExists(\"DayClose( ??? )>5&Name<>\"\"IIFL\"\"\", 3)",
         "ScriptExists(\"DayClose( ??? )>5 And iName<>\"\"IIFL\"\"\", 3)"},
        {"Name = \"M&M", "iName = \"M&M"}, // no closing quote
        {"GoogleName", "GoogleiName"},     // words are replaced inside longer ones, too
        {"in Ban Or in Index Or in Bank Or in Favorite", "inBan Or inIndex Or inBank Or inFavorite"},
        {"1      2", "1  2"},
        {"a && b &   & c", "a And b And c"}, // one And, however the conditions were joined
    };
    expectAll(cases);
}

TEST(Rewriting, signals)
{
    constexpr Case cases[] = {
        {"LMH++ & in Nifty", "((Price > LMH And wClose <= LMH) Or (Price > LMH And dClose <= LMH)) And inNifty"},
        {"Buy+", "(w5DLMADays = 1 And dClose < wLDH And Price >= wLDH)"},
        {"--Sell", "(w5DHMADays = -1 And Price <= wLDL)"},
        {"100DMA-", "(Price <= d100DMA And dClose > Ld100DMA )"},
        {"200DMA++", "((Price >= d200DMA And wClose < d200DMA) Or (Price >= d200DMA And dClose < Ld200DMA ))"},
        {"wPi+++", "(Price >= wPi)"},
        {"wPi++", "(Price >= wPi)"},
        {"+Pi", "(Price >= dPi)"},
        {"Pi+", "(Price >= dPi)"},
        {"wR2+", "(Price >= wR2 And dClose < wR2)"},
        {"wS2+", "(Price >= wS2 And dClose < wS2)"},
        {"dHigh - Price", "dHigh - Price"},
        {"dHigh -Price", "dHigh (Price < dClose)rice"}, // "-P" is a signal
    };
    expectAll(cases);
}

TEST(Rewriting, signedCountsOfDays)
{
    constexpr Case cases[] = {
        {"Close greater than 5DMA & 5DMA+3", "dClose > DMA(5, 2) And (d5DMADays = 3)"},
        {"5DMA+60", "(d5DMADays = 60)"},
        {"5DMA+61", "(d5DMADays = 6)1"},
        {"20WMA-12", "(w20DMADays = -12)"},
        {"4DMA+2", "(d4DMADays = 2)"},
        {"5DMADays > 3 And 5WLMAWeeks < 0", "d5DMADays > 3 And w5DLMADays < 0"},
    };
    expectAll(cases);
}

TEST(Rewriting, familiesWithAPeriod)
{
    constexpr Case cases[] = {
        {"DMA20", "DMA(20)"},
        {"dma20", "DMA(20)"},
        {"20DMA", "DMA(20, 2)"},
        {"DMA62", "DMA(62)"},
        {"DMA63", "DMA(6)3"},
        {"DMA100", "DMA(10)0"},
        {"DMA20+", "(Price >= DMA(20) And dClose < DMA(20, 2))"},
        {"WMA10+", "(Price >= WMA(10) And dClose < WMA(10, 2) And wClose < WMA(10, 2))"},
        {"10WMA--", "(Price <= WMA(10, 2) And wClose > WMA(10, 3))"},
        {"EMA5 > EMA20", "EMA(5) > EMA(20)"},
        {"DHEMA5% > VWAP3%", "PPerc(DHEMA(5)) > PPerc(VWAP(3))"},
        {"EMACross(5x20) = 1", "EMACross(5, 20) = 1"},
        {"EMACross(5x20, 1)", "EMACross(5, 20, 1)"},
        {"100x200", "100x200"},
        {"DVEMA20+++", "dVolume >= DVEMA(20)"},
        {"DVMA20++", "dVolume >= DVMA(20)"},
        {"WVMA20+", "(wVolume >= WVMA(20) And wxVol < WVMA(20))"},
        {"WVMA20++", "(wVolume >= WVMA(20) And wxVol < WVMA(20))"},
        {"14DVRSI", "DVRSI(14, 2)"},
        {"rsi14 > 14rsi", "rsi(14) > rsi(14, 2)"},
        {"wrsi14", "RSIW(14)"},
        {"5DHL+", "(Price >= DayMaxLow(2, 6) And dClose < DayMaxLow(3, 7))"},
        {"5DH++", "(Price >= DayMaxHigh(2, 6))"},
        {"5DH+++", "(Price >= DayMaxHigh(2, 6))"},
        {"3WL-", "(Price <= WeekMinLow(2, 4) And dClose > WeekMinLow(2, 4) And wClose > WeekMinLow(3, 5))"},
        {"5DVH", "DayMaxVol(2, 6)"},
        {"DHV5", "DHV5"},
        {"DV5", "DayVolSum(1, 5)"},
        {"52YH", "YearMaxHigh(2, 53)"},
        {"2ML-", "(Price <= MonthMinLow(2, 3) And dClose > MonthMinLow(2, 3))"},
        {"Day3Change% > 2", "DayChangePerc(3) > 2"},
        {"D1C% > 1", "PPerc(DayClose(1)) > 1"},
        {"Day5Volume > Week2Vol", "DayVolume(5) > WeekVolume(2)"},
        {"Day2LDH% > Week3LWL%", "DayLDHPerc(2) > WeekLWLPerc(3)"},
        {"Year2High > Y3L And M1H% > 1", "YearHigh(2) > YearLow(3) And PPerc(MonthHigh(1)) > 1"},
        {"R1% > 0", "R1Perc > 0"},
    };
    expectAll(cases);
}

TEST(Rewriting, mendsTheNamesThatItDamages)
{
    constexpr Case cases[] = {
        {"DayMaxPrice(3) > 100", "DayHigh(3) > 100"},
        {"DayClose(2) > WeekMinClose(3)", "DayClose(2) > WeekMinClose(3)"},
        {"HigherClose(5) + DayOpen(1) + WeekOpen(2)", "HigherClose(5) + DayOpen(1) + WeekOpen(2)"},
        {"MaxVolume(5) > VolumeAvg(10)", "MaxVol(5) > VolAvg(10)"},
        {"WeekS1(2) > Week3S2 And DayS3(1) > weeks3(1)", "WeekS1(2) > WeekS2(3) And DayS3(1) > WeekS3(1)"},
        {"Vol375", "Vol(-375)"},
        {"Vol376", "Vol(-37)6"},
    };
    expectAll(cases);
}

TEST(Rewriting, administratorsNameTheIntradayIndicators)
{
    constexpr Case cases[] = {
        {"5Call = 1", "i5Call = 1"},
        {"i5Call", "ii5Call"},
        {"30SK > 50 And 2MACD > 0 And 5CPPerc < 1", "i30SK > 50 And i2MACD > 0 And i5CPPerc < 1"},
        {"Call = \"Buy\"", "dCall = \"Buy\""},
        {"5RSI", "rsi(5, 2)"}, // the daily RSI's words come first
    };
    expectAll(cases, true);
    constexpr Case others[] = {{"5Call", "5dCall"}, {"30SK", "30SK"}};
    expectAll(others);
}

}
}
