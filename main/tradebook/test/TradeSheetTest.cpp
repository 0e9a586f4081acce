#include "main/tradebook/TradeSheet.h"

#include <csignal>
#include <filesystem>
#include <set>

#include <sys/wait.h>
#include <unistd.h>

#include "main/tradebook/Valuation.h"
#include "platform/text/Text.h"
#include "testing/Exchange.h"

using enum TradeBookLine::Field;
using Texts = std::vector<std::string>;

namespace {

TradeBookLine tradeOf(std::string name, std::string side = "BUY", std::string price = "110")
{
    return *TradeBookLine::read(name + "|" + side + "|100|100|" + price + "|||1500||-3000|||30|0|why|2025-06-01");
}

struct TradeSheetTest : testing::Test, Exchange {
    Texts names(Trades which)
    {
        Texts names;
        for (const TradeBookLine& trade : TradeFile(suite.config, which).load())
            names.push_back(trade[Name]);
        return names;
    }
    void openWith(const Texts& names)
    {
        for (const std::string& name : names)
            appendTrade(suite, Trades::open, tradeOf(name));
        sheet.LoadFile(Trades::open);
    }
    std::string scrambled(std::string_view plain)
    {
        return Common::ScrambleText(plain, suite.config.setting(defaults::TradeBookKey));
    }

    const std::string openFile = folder / "fox/otradebook.db";
    const std::string closedFile = folder / "fox/ctradebook.db";
    TradeSheet sheet{suite, scripts};
};

}

TEST_F(TradeSheetTest, ValuesToThePaisa)
{
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"BUY|100|100|110|||1500||-3000|||30", "937.00 9.34% 115.65 70.51 OPEN TRADE 10"},
        {"SELL|100|100|90|||1500||-3000|||30", "943.00 10.45% 84.45 129.31 OPEN TRADE 10"},
        {"BUY|100|100|115|||1500||-3000|||0", "1500.00 15.00% 115.00 70.00 OPEN TRADE 10"},
        {"BUY|100|100|115.01|||1500||-3000|||0", "1501.00 15.01% 115.00 70.00 TARGET PRICE HIT. PLEASE EXIT 10"},
        {"SELL|100|100|130|||1500||-3000|||0", "-3000.00 -23.08% 85.00 130.00 OPEN TRADE 10"},
        {"buy|100|100|130.01|||1500||-3000|||0", "-3001.00 -23.08% 85.00 130.00 STOP PRICE HIT. PLEASE EXIT 10"},
        {"BUY|1|2500|2505|||10||-10|||10", "-0.01 0.00% 2515.02 2494.99 OPEN TRADE 10"},  // half a paisa
        {"SELL|1|858.75|858.75|||12000||-8000|||0", "0.00 0.00%  8858.75 OPEN TRADE 10"}, // can't gain that much
        {"BUY|1|858.75|858.75|||12000||-8000|||0", "0.00 0.00% 12858.75  OPEN TRADE 10"},
        {"BUY|1000|83.1275|83.20|||100||-50|||0", "72.50 0.09% 83.23 83.08 OPEN TRADE 10"},
        {"BUY|100|0|110|||1500||-3000|||0", "11000.00     "},
        {"BUY|many|100|110|||1500||-3000|||0", "     "},
    };
    for (const auto& [entered, expected] : cases) {
        TradeBookLine trade = *TradeBookLine::read("A|" + std::string(entered) + "|0||2025-06-01");
        RefreshListItem(trade, Trades::open, 0, text::days(clock.now()));
        Texts cells;
        for (const auto field : {Gain, GainPerc, TargetPrice, StopPrice, Messages, Days})
            cells.push_back(trade.shown(field));
        EXPECT_EQ(text::join(cells, " "), expected) << entered;
    }
}

TEST_F(TradeSheetTest, TellsTheTrend)
{
    Script& stock = add("A");
    stock.Price = 100;
    const std::tuple<double, int, std::string_view> cases[] = {
        {90, -2, "5WMA ++;  5DMA +"},
        {90, 3, "5WMA + 3;  5DMA + 3"},
        {110, 3, "5WMA --;  5DMA -"},
        {110, -2, "5WMA - 2; 5DMA - 2"},
        {100, 3, ""},
        {90, 0, ""},
    };
    for (const auto& [average, days, expected] : cases) {
        stock.w5DMA = stock.d5DMA = average;
        stock.w5DMADays = stock.d5DMADays = days;
        EXPECT_EQ(BuildTrendText(stock), expected);
    }
}

TEST_F(TradeSheetTest, PricesComeFromTheMarketOrTheHoldingsAndNeverTouchClosedTrades)
{
    add("LIVE").Price = 120;
    add("IDLE").Price = 0;
    const std::string holdings = folder / "fire/holdings.csv";
    files::replace(holdings, "Instrument,LTP,Day chg.\nLIVE,1,1\n\"held\",45.25,2.49\nHELD,9,9\n");
    TradeBookLine future = tradeOf("LIVE");
    future[FuturePremium] = "2.5";
    appendTrade(suite, Trades::open, future);
    appendTrade(suite, Trades::closed, future);
    const auto prices = [&] {
        Texts prices;
        for (const TradeBookLine& trade : sheet.trades())
            prices.push_back(trade[Price] + " " + trade.shown(TodayPerc));
        return prices;
    };
    openWith({"HELD", "IDLE", "GONE"});
    EXPECT_EQ(prices(), (Texts{"122.50 0.00%", "45.25 2.49%", "110.00 0.00%", "110.00 0.00%"}));

    suite.config.Files123Date = text::days(*files::changed(holdings)) + 1;
    sheet.LoadFile(Trades::open);
    EXPECT_EQ(prices()[1], "110.00 0.00%") << "Holdings of an earlier day";

    sheet.LoadFile(Trades::closed);
    EXPECT_EQ(sheet.trades()[0][Messages], "TRADE CLOSED");
    EXPECT_EQ(CalculateGain(sheet.trades()),
              "Total Invested: 10000.00\nCurrent Value:  11000.00\nTotal Gain:          937.00");
}

TEST_F(TradeSheetTest, ASaveKeepsWhatItDidNotRead)
{
    const Texts strange{"not scrambled \xff", scrambled("|BUY|no name"), scrambled("CUT|BUY|10").substr(0, 29)};
    files::replace(openFile, text::join(strange, "\r\n") + "\r\n\r\n" + scrambled("SHORT|SELL|5")); // no line end
    openWith({"A"});
    EXPECT_EQ(sheet.unreadable(), 3);
    appendTrade(suite, Trades::open, tradeOf("A")); // the very same line once more
    sheet.SaveFile();
    sheet.remove({sheet.keys()[1]});
    EXPECT_EQ(names(Trades::open), (Texts{"SHORT", "A"}));
    for (const std::string& line : strange)
        EXPECT_TRUE(text::contains(files::readBytes(openFile), line + "\r\n")) << line;

    std::filesystem::rename(openFile, openFile + ".away");
    files::makeFolder(openFile);
    EXPECT_THROW(sheet.LoadFile(Trades::open), Error);
    std::filesystem::remove(openFile);
    std::filesystem::rename(openFile + ".away", openFile);
    sheet.add(tradeOf("B"));
    EXPECT_EQ(names(Trades::open), (Texts{"B", "SHORT", "A"}));
}

TEST_F(TradeSheetTest, WhatWasEnteredOutlastsSaving)
{
    TradeBookLine trade = tradeOf("A");
    trade[Name] = "A|B";
    trade[TradePrice] = "83.1275";
    trade[TechnicalReason] = "up 5% | ₹\nsoon";
    const std::string key = sheet.add(trade);
    sheet.LoadFile(Trades::open);
    sheet.SaveFile();
    sheet.LoadFile(Trades::open);
    const TradeBookLine& read = sheet.trade(key);
    EXPECT_EQ((Texts{read[Name], read[TradePrice], read[TechnicalReason], read[Date]}),
              (Texts{"A/B", "83.1275", "up 5% / ₹ soon", "2025-06-01"}));
}

TEST_F(TradeSheetTest, ATradeStaysOpenUntilTheClosedFileHasIt)
{
    openWith({"A", "B"});
    files::makeFolder(closedFile);
    EXPECT_THROW(sheet.close(sheet.keys()[0], tradeOf("A")), Error);
    EXPECT_EQ(sheet.trades().size(), 2u);
    EXPECT_EQ(names(Trades::open), (Texts{"A", "B"}));

    std::filesystem::remove(closedFile);
    sheet.close(sheet.keys()[0], tradeOf("A"));
    EXPECT_EQ(names(Trades::open), Texts{"B"});
    EXPECT_EQ(files::read(closedFile),
              scrambled("A|BUY|100|100.00|110.00|10.00|1|1500|110.00|-3000|110.00|CLOSE TRADE|30|0|why|2025-06-01") +
                  "\r\n");
}

TEST_F(TradeSheetTest, NoTradeIsLostWhenTheProgramIsKilledWhileClosing)
{
    constexpr std::size_t count = 300;
    std::vector<TradeBookLine> trades;
    for (std::size_t i = 0; i < count; ++i)
        trades.push_back(tradeOf("S" + std::to_string(i)));
    TradeFile(suite.config, Trades::open).save(trades);

    for (int round = 0; round < 40; ++round) {
        sheet.LoadFile(Trades::open);
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) {
            events::guarded([&] {
                while (!sheet.trades().empty())
                    sheet.close(sheet.keys()[0], sheet.trades()[0]);
            });
            _exit(0);
        }
        usleep(useconds_t(round * 750)); // Any moment must do.
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        std::set<std::string> found;
        for (const Trades which : {Trades::open, Trades::closed}) {
            for (const std::string& name : names(which))
                found.insert(name);
        }
        ASSERT_EQ(found.size(), count) << "round " << round;
    }
}
