#include <map>

#include "shared/pricefiles/tables/test/Tables.h"

namespace {

struct Notifications : testing::Test, Tables {
};

struct Values {
    double iclose, i5EMA, i520EMAPerc, iSK, iRSI;
    std::string_view iCall = "Buy";
    double iCP = 200;
};

void set(CRow& row, const Values& values)
{
    row.iclose = values.iclose;
    row.i5EMA = values.i5EMA;
    row.i520EMAPerc = values.i520EMAPerc;
    row.iSK = row.iSD = row.iFK = values.iSK;
    row.iRSI = values.iRSI;
    row.iCall = values.iCall;
    row.iCP = values.iCP;
}

}

TEST_F(Notifications, EachFamilyDecidesOnItsOwnWhetherALevelIsCrossedOnIt)
{
    const struct {
        Values before, now;
        std::string_view expected;
    } cases[] = {
        {{99, 100, 0, 50, 50}, {100, 100, 0, 50, 50}, "[5EMA]+"},
        {{100, 100, 0, 50, 50}, {101, 100, 0, 50, 50}, ""},
        {{100, 100, -1, 50, 50}, {100, 100, 0, 50, 50}, "[520EMA]+"},
        {{100, 100, 1, 50, 50}, {100, 100, 0, 50, 50}, "[520EMA]-"},
        {{100, 100, 0, 50, 74}, {100, 100, 0, 50, 75}, "[RSI 75]+"},
        {{100, 100, 0, 50, 26}, {100, 100, 0, 50, 25}, "[RSI 25]-"},
        {{100, 100, 0, 79, 50}, {100, 100, 0, 80, 50}, ""},
        {{100, 100, 0, 80, 50}, {100, 100, 0, 81, 50}, ""},
        {{100, 100, 0, 79, 50}, {100, 100, 0, 80.000000000000014, 50}, ""},
        {{100, 100, 0, 79, 50}, {100, 100, 0, 81, 50}, "[SK 80]+ [FK 80]+"},
        {{100, 100, 0, 50, 50, "Sell"}, {100, 100, 0, 50, 50, "Buy"}, "[MACD BUY]"},
        {{100, 100, 0, 50, 50, ""}, {100, 100, 0, 50, 50, "Buy"}, ""},
        {{100, 100, 0, 50, 50}, {201, 100, 0, 50, 50}, "[CONF. BUY]"},
        {{99, 100, 0, 50, 50, "Sell"}, {201, 100, 0, 50, 50, "Buy"}, "[5EMA]+ [MACD BUY]"},
    };
    for (const auto& row : cases) {
        CRows rows = table();
        set(rows.Add(1), row.before);
        set(rows.Add(1), row.now);
        EXPECT_EQ(rows.UpdateNotifications(5), !row.expected.empty());
        EXPECT_EQ(rows.Item(1).iNotifications, row.expected);
    }
}

TEST(ScanCodes, KeepTheNumbersThatUsersFilesHold)
{
    const std::string_view codes[] = {
        "[MACD BUY]",
        "[MACD SELL]",
        "[CONF. BUY]",
        "[CONF. SELL]",
        "[MACD]+",
        "[MACD]-",
        "[Signal]+",
        "[Signal]-",
        "[{i5EMA}EMA]+",
        "[{i5EMA}EMA]-",
        "[{i20EMA}EMA]+",
        "[{i20EMA}EMA]-",
        "[{i5EMA}{i20EMA}EMA]+",
        "[{i5EMA}{i20EMA}EMA]-",
        "[RSI {txtRSI2}]+",
        "[RSI {txtRSI2}]-",
        "[RSI {txtRSI1}]-",
        "[RSI {txtRSI1}]+",
        "[FK BUY]",
        "[FK SELL]",
        "[FK {txtSK2}]+",
        "[FK {txtSK1}]-",
        "[FK {txtSK2}]-",
        "[FK {txtSK1}]+",
        "[SK BUY]",
        "[SK SELL]",
        "[SK {txtSK2}]+",
        "[SK {txtSK1}]-",
        "[SK {txtSK2}]-",
        "[SK {txtSK1}]+",
    };
    std::map<int, std::string_view> byNumber;
    for (const ScanCode& code : scanCodes())
        EXPECT_TRUE(byNumber.emplace(code.number, code.code).second) << code.number << " is taken: " << code.code;
    for (int number = 1; const std::string_view code : codes)
        EXPECT_EQ(byNumber[number++], code) << "a code never changes its number";
    EXPECT_EQ(std::size(codes), byNumber.size()) << "a new code joins the end of this list, with the next number";
}

TEST_F(Notifications, OnlyChosenCodesAreGiven)
{
    for (const auto& [chosen, expected] :
         {std::pair("|9|11|", "[5EMA]+ [20EMA]+"), {"|11|9", "[20EMA]+"}, {"|19|", ""}, {"|", ""}, {"", ""}}) {
        CRows rows = table();
        rows.tp.Notifications = chosen;
        rows.SetArrN(0, 31);
        set(rows.Add(1), {99, 100, 0, 50, 50});
        set(rows.Add(1), {100, 100, 0, 50, 50});
        rows.Item(2).i20EMA = 100;
        rows.UpdateNotifications(1);
        EXPECT_EQ(rows.Item(1).iNotifications, expected) << chosen;
    }
}
