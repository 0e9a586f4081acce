#include <functional>

#include "testing/Exchange.h"

namespace {

struct Signals : testing::Test, Exchange {
    /// At a price of 100, between levels that it hasn't reached.
    Script stock() const
    {
        Script record(scripts.market());
        record.Price = record.dClose = record.wClose = 100;
        record.dR1 = record.wR1 = 110;
        record.dR2 = record.wR2 = 120;
        record.dS1 = record.wS1 = 90;
        record.dS2 = record.wS2 = 80;
        record.d52WH = 200;
        record.d52WL = 50;
        return record;
    }
};

}

TEST_F(Signals, TextsNameWhatThePriceHasReached)
{
    using S = Script;
    const struct {
        void (*change)(Script&);
        std::string_view longText;
        std::string_view shortText;
    } cases[] = {
        {[](S&) {}, "", ""},
        {[](S& s) { s.dR1 = 99.01, s.d5DMADays = -3, s.d5DMA = 98; }, "[dR1][1.00%]   +[5DMA][03]", "R1+"},
        {[](S& s) { s.dR1 = 100; }, "[dR1][0.00%]", ""}, // The short text wants it passed.
        {[](S& s) { s.dR1 = 90, s.dR2 = 100; }, "[dR1][11.11%]   [dR2][0.00%]", "R2+"},
        {[](S& s) { s.wS1 = 125, s.dS2 = 101; }, "[wS1][-20.00%]   [dS2][-0.99%]", "S2-"},
        {[](S& s) { s.d5DLMADays = 1, s.d5DLMA = 100, s.w20DMADays = 12, s.w20DMA = 101; }, "-[20WMA][12]", "5DLMA-"},
        {[](S& s) { s.d20DMADays = 2, s.d20DMA = 101; }, "-[20DMA][02]", "20DMA-"},
        {[](S& s) { s.dCall = "Buy", s.dCP = 100, s.dClose = 98; }, "d[BuyConf]", "BuyConf"},
        {[](S& s) { s.dCall = "Buy", s.dCP = 100, s.dClose = 100; }, "", ""},
        {[](S& s) { s.dCall = s.wCall = "Sell", s.dCCP = s.wCCP = 99; }, "d[InBuy]   w[InBuy]", "InBuy"},
        {[](S& s) { s.wCall = "Sell", s.wCP = 101, s.wClose = 102; }, "w[SellConf]", ""},
        {[](S& s) { s.dOpen = s.dLow = 99, s.wOpen = s.wHigh = 100; }, "d[Open=Low]   w[Open=High]", ""},
        {[](S& s) { s.d52WH = 100; }, "+[52WH]", "52WH+"},
        // No levels, and no price.
        {[](S& s) { s.dR1 = s.dR2 = s.dS1 = s.dS2 = s.wR1 = s.wR2 = s.wS1 = s.wS2 = s.d52WH = s.d52WL = 0; }, "", ""},
        {[](S& s) { s.Price = 0; }, "", ""},
    };
    for (const auto& row : cases) {
        Script record = stock();
        row.change(record);
        record.Force = true;
        record.Refresh(record.Price);
        EXPECT_EQ(record.GetNotifications(), row.longText);
        EXPECT_EQ(record.GetNotifications2(), row.shortText);
    }
}

TEST_F(Signals, ACallTurnsAtItsChangePrice)
{
    const struct {
        std::string_view call;
        double percentage;
        std::string_view text;
        std::string_view color;
        std::string_view flags; // dInBuy, InBuy, dInSell, InSell
    } cases[] = {
        {"Buy", 0, "Buy", "1", "0010"},    {"Buy", -1, "inSell", "2", "0011"}, {"Sell", -1, "Sell", "2", "0000"},
        {"Sell", 2, "inBuy", "1", "1100"}, {"BUY", -1, "BUY", "1", "0000"},    {"", -1, "", "1", "0000"},
    };
    for (const auto& row : cases) {
        Script record = stock();
        record.dCall = record.wCall = row.call;
        record.dCCP = 100;
        record.dCCPPerc = record.wCCPPerc = row.percentage;
        EXPECT_EQ(record.dCallText(), row.text);
        EXPECT_EQ(record.wCallText(), row.text);
        EXPECT_EQ(record.dCallForeColor(1, 2), row.color);
        std::string flags;
        for (bool flag : {record.dInBuy(), record.InBuy(), record.dInSell(), record.InSell()})
            flags += flag ? '1' : '0';
        EXPECT_EQ(flags, row.flags) << row.call << row.percentage;
        record.dCCP = record.dCCPPerc = 0; // No change price, so nothing that turns.
        EXPECT_FALSE(record.dInBuy() || record.dInSell()) << row.call;
    }
}

TEST_F(Signals, CrossingsAndDistances)
{
    Script record = stock();
    record.xPrice = 99.5;
    record.xdLDVPerc = 40;
    record.dLDVPerc = 50;
    check(record, {{"JCN(100)", "True"},
                   {"JCN(99.5)", "False"},
                   {"JCS(99.7)", "False"},
                   {"CROSS(99.7)", "True"},
                   {"DVC(50)", "True"},
                   {"DVC(40)", "False"},
                   {"Diff(100, 110) = Diff(110, 100)", "True"},
                   {"Diff(0, 1)", "Error"},
                   {"PriceNear(101.9, 2)", "True"},
                   {"PriceNear(98, 2)", "False"}});
    record.xPrice = 100.5;
    check(record, {{"JCS(100)", "True"}, {"JCN(100.2)", "False"}});
}

TEST_F(Signals, HighsAndLowsOfTheLastMinutes)
{
    Script record = stock();
    setTime(10, 46);
    record.xHighTime = static_cast<int>(suite.config.ServerTime);
    record.xLowTime = record.xHighTime - 2;
    suite.config.RefreshON = true;
    setTime(11, 0);
    check(record, {{"TimeNow", "1100"},
                   {"HighTime", "1046"},
                   {"HighMadeInLast(15)", "True"},
                   {"LowMadeInLast(15)", "False"},
                   {"LowMadeInLast(2000)", "True"}}); // more than the day has
    clock.set(text::moment(2025, 6, 11, 5, 30));      // a computer abroad
    check(record, {{"HighMadeInLast(15)", "True"}, {"LowMadeInLast(15)", "False"}});
    suite.config.RefreshON = false;
    suite.config.Simulating = true;
    check(record, {{"HighMadeInLast(15)", "True"}, {"LowMadeInLast(15)", "False"}});
    setTime(17, 0);
    check(record, {{"HighMadeInLast(284)", "True"}, {"HighMadeInLast(283)", "False"}}); // counted from the close
}
