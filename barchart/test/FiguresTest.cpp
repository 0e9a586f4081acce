// What a chart says in words and numbers: marks, levels, signals, proposed alerts.

#include "barchart/alerts/Proposals.h"
#include "barchart/chart/Signals.h"
#include "barchart/test/Charts.h"
#include "shared/alerts/Alert.h"
#include "testing/Exchange.h"

namespace barchart {

using testing::ElementsAre;

namespace {

template <class Items>
std::vector<std::string> captions(const Items& items)
{
    std::vector<std::string> result;
    for (const auto& item : items)
        result.push_back(item.caption);
    return result;
}

}

TEST(Figures, TimeMarks)
{
    const auto at = [](int month, int day, int hour = 0, int minute = 0) {
        return Bar{text::moment(2024, month, day, hour, minute)};
    };
    const struct {
        int interval;
        std::optional<Bar> previous;
        Bar bar;
        const char* mark;
    } cases[] = {
        {2, {}, at(3, 5, 9, 16), "05.03"},
        {2, {}, at(3, 5, 10, 0), "10:00"},
        {2, at(3, 5, 14, 59), at(3, 5, 15, 1), "15:01"},
        {2, at(3, 4, 15, 30), at(3, 5, 9, 16), ""},
        {5, at(3, 5, 10, 25), at(3, 5, 10, 30), "10:30"},
        {5, at(3, 5, 10, 55), at(3, 5, 11, 0), ""},
        {5, at(3, 5, 15, 25), at(3, 5, 15, 30), ""},
        {5, at(3, 4, 15, 30), at(3, 5, 10, 30), "05.03"},
        {15, at(3, 5, 10, 15), at(3, 5, 10, 30), ""},
        {100, at(2, 29), at(3, 1), "Mar-24"},
        {200, at(2, 29), at(3, 7), ""},
        {200, Bar{text::moment(2023, 12, 28)}, at(1, 4), "Jan-24"},
    };
    for (const auto& row : cases) {
        const auto mark = timeMark(row.bar, row.previous ? &*row.previous : nullptr, row.interval);
        EXPECT_EQ(mark ? mark->text : "", row.mark) << readout(row.bar, 5);
    }
    EXPECT_EQ(readout({text::moment(2024, 3, 5, 10, 35), 2543.1, 2550, 2540.25, 2548.9, 12345}, 5),
              "05-03-2024, 10:35 - O:2543.10 - H:2550.00 - L:2540.25 - C:2548.90 - V:12345");
}

TEST(Figures, GannPrices)
{
    const TestFolder folder;
    const struct {
        const char* table;
        std::vector<double> levels;
    } cases[] = {
        {"95\n101\n104\n106\n111\n118\n121\n122\n140\n", {101, 106, 111, 118, 120}},
        {"101\n106\n\n111\n", {101, 106}},
        {"90\n95\n", {}},
        {"101\nx\n", {120}},
        {"", {120}},
    };
    for (const auto& row : cases) {
        files::replace(folder / "Gann.txt", row.table);
        EXPECT_EQ(GannTable(folder / "Gann.txt").GannLevels(100, 120, 4), row.levels) << row.table;
    }
}

TEST(Figures, LevelsOfEachInterval)
{
    Exchange exchange;
    Script& record = exchange.add("ABC");
    record.dClose = 100;
    record.dR2 = 103.5;
    record.d5DMA = 99;
    record.d5DMADays = -12;
    record.w20DMA = 98.25;
    record.w20DMADays = 3;
    record.dCP = 102.25;
    record.dCall = "Buy";
    record.dCdays = "4";
    record.LMH = 101;
    record.wR1 = 200; // off the scale
    const double grid[] = {97.5, 105};
    const auto levels = [&](int interval, bool hidden) {
        const Level alert{100.5, "Alert", colors::orange, "", Level::Kind::alert};
        return levelsOf({record, interval, {95, 105}, grid, hidden, {alert}});
    };

    EXPECT_THAT(captions(levels(2, false)),
                ElementsAre("95.00", "-4% - 96.00", "5DMA(-12) - 99", "LDC - 100", "Alert", "LMH - 101",
                            "CP Buy(4) - 102.25", "R2 - 103.5", "+4% - 104.00", "105.00"));
    EXPECT_THAT(captions(levels(5, false)),
                ElementsAre("95.00", "20WMA(03) - 98.25", "Alert", "dR2 - 103.5", "105.00"));
    EXPECT_THAT(captions(levels(15, false)), ElementsAre("97.50", "20WMA(03) - 98.25", "Alert", "LMH - 101", "105.00"));
    EXPECT_THAT(captions(levels(100, false)), ElementsAre("97.50", "Alert", "105.00"));
    EXPECT_THAT(captions(levels(2, true)), ElementsAre("Alert"));
    EXPECT_THAT(captions(levels(15, true)), ElementsAre("97.50", "Alert", "LMH - 101", "105.00"));
    EXPECT_EQ(levels(2, false)[2].color, colors::brightGreen);
    EXPECT_EQ(levels(5, false)[1].color, colors::red);
}

TEST(Figures, AlertsOfTheStockWhateverElseTheFileHolds)
{
    Exchange exchange;
    const auto line = [](const char* name, double price, const char* message) {
        return Alert{.iD = "1", .aName = name, .Price = price, .Text2 = message}.Row();
    };
    files::replaceLines(
        exchange.suite.config.foxDir() + "alerts.db",
        {line("abc", 1, ""), "", "ABC, damaged", line("ABCD", 2, ""), line("ABC", 250.505, "it's ~ up")});
    const std::vector<Level> levels = alertLevels(exchange.suite, "ABC");
    ASSERT_THAT(captions(levels), ElementsAre("Alert - 250.505 **"));
    EXPECT_EQ(levels[0].price, 250.505);
    EXPECT_EQ(levels[0].tip, "250.505 - it's ~ up");
}

TEST(Figures, SignalsComeAndGoWithThePrice)
{
    Exchange exchange;
    Script& record = exchange.add("ABC");
    record.dClose = record.wClose = 100;
    record.LMH = 104;
    record.LML = 96;
    record.d5DMA = 102;
    record.d5DMADays = -3;
    record.w20DMA = 98;
    record.w20DMADays = 120;
    record.w5DHMA = 104.5;
    record.w5DHMADays = -2;
    record.dCall = "Buy";
    record.dCP = 103;
    record.wCall = "Sell";
    record.wCP = 97;
    record.d52WL = 95;
    const auto at = [&](double price) {
        record.Price = price;
        return signalsOf(record);
    };
    EXPECT_THAT(captions(at(100)), ElementsAre());
    EXPECT_THAT(at(102), ElementsAre(Note{"+[5DMA][03]  ", colors::green, "Crossed 5DMA [102] North after 3 days"}));
    EXPECT_THAT(captions(at(105)), ElementsAre("+[LMH]", "+[5DMA][03]  ", "+[5WHMA][02] ", "d[BuyConf] "));
    EXPECT_THAT(captions(at(95)), ElementsAre("-[LML]", "-[20WMA][120] ", "w[SellConf] ", "-[52WL] "));
    EXPECT_EQ(at(95)[2].tip, "Weekly MACD Call Sell Confirmed. Price Crossed wCP [97] in South this week");
    EXPECT_THAT(captions(at(0)), ElementsAre());

    record.Price = 100;
    EXPECT_THAT(changesOf(record), ElementsAre(Note{"(0.00) (0.00%)", colors::green, "Daily & Weekly Change"}));

    record.dCCPPerc = -1;
    record.wCCPPerc = 1;
    EXPECT_THAT(captions(signalsOf(record)), ElementsAre("d[InSell] ", "w[InBuy] "));
    std::swap(record.dCall, record.wCall);
    std::swap(record.dCCPPerc, record.wCCPPerc);
    EXPECT_THAT(captions(signalsOf(record)), ElementsAre("d[InBuy] ", "w[InSell] "));
}

TEST(Figures, ProposedAlerts)
{
    Charts charts;
    const auto chart = charts.chartOf({"20040,150,200,100.01,160,1"}); // 13 November
    const Bar& bar = chart->bars()[0];
    EXPECT_EQ(belowHigh(bar), (Proposal{194, "3% Down From High", 2}));
    EXPECT_EQ(aboveLow(bar), (Proposal{103.01, "3% Up From Low", 2}));
    EXPECT_EQ(atGannPrice(*chart, 199.99).text, "Sell Price Alert - Gann");
    EXPECT_EQ(atGannPrice(*chart, 200).text, "Buy Price Alert - Gann");
    EXPECT_EQ(atLevel(*chart, {1234.5, "20DHMA - 1234.5"}, 20040), (Proposal{1234.5, "13 Nov - 20DHMA - 1234.5", 5}));
    EXPECT_EQ(atLine(*chart, {DrawnLine::Kind::horizontal, 20040, true}),
              (Proposal{200, "Buy - 13-Nov - Higher Line Corss in Daily", 5}));
}

}
