// What stands in the cells.

#include <gmock/gmock.h>
#include <set>

#include "main/marketwatch/Columns.h"
#include "platform/text/Error.h"
#include "server/SampleServer.h"
#include "server/market/DataFiles.h"
#include "server/market/Market.h"
#include "shared/stock/Scripts.h"
#include "testing/Installation.h"

using namespace std::chrono_literals;

namespace {

constexpr GridColors colors{.GreenColor = 2, .RedColor = 3};

struct ColumnsTest : testing::Test, Installation {
    ColumnsTest()
    {
        const server::Market market(server::sampleDay);
        auto write = [&](const char* file, auto table) {
            files::replace(folder / file, table(market, server::sampleDay, server::Edition::evening));
        };
        write("fire/dtessap", server::dailyFile);
        write("fire/wtessap", server::weeklyFile);
        scripts.LoadFiles();
        AddMarketColumns(list);
    }

    desktop::Cell cell(const Script& stock, std::string_view key, Period period = Period::daily) const
    {
        desktop::Cell cell;
        fillCell(stock, list.column(key), period, colors, cell);
        return cell;
    }

    Suite suite{root(), clock};
    Scripts scripts{suite};
    desktop::ListView list;
};

/// The record's word for a column's figure: "5DMA%" of the weeks is w5DMAPerc.
std::string wordOf(std::string_view key, bool weekly)
{
    std::string word = text::replace(text::replace(key, "%", "Perc"), "MAdays", "MADays");
    for (std::string_view same : {"Price", "BP", "SP", "LMH", "LML"})
        if (key == same || key == std::string(same) + "%")
            return word;
    return (weekly && !key.starts_with("52W") ? "w" : "d") + word;
}

}

TEST_F(ColumnsTest, EachColumnShowsTheFigureOfItsName)
{
    std::set<std::string> filled;
    for (const char* name : {"SBIN", "ACC", "^NIFTY"}) {
        Script& stock = scripts.Item(name);
        stock.BP = 7; // The scanner brings these.
        stock.BPPerc = 8;
        stock.SP = 9;
        stock.SPPerc = 10;
        for (int column = 0; column < list.columnCount(); ++column)
            for (Period period : {Period::daily, Period::weekly}) {
                const std::string& key = list.column(column).key;
                if (!holdsFigures(column))
                    continue;
                std::string word = wordOf(key, period == Period::weekly), value;
                EXPECT_NO_THROW(value = stock.Eval(word)) << "the figure of " << key << " has another name: see wordOf";
                std::string figure(cell(stock, key, period).text());
                EXPECT_NEAR(text::leadingNumber(figure), text::leadingNumber(value), 0.00501) << word;
                EXPECT_EQ(figure.ends_with('%'), key.ends_with('%')) << word;
                if (text::leadingNumber(figure) != 0)
                    filled.insert(word);
            }
    }
    for (int column = 0; column < list.columnCount(); ++column)
        for (bool weekly : {false, true}) {
            const std::string word = wordOf(list.column(column).key, weekly);
            EXPECT_TRUE(!holdsFigures(column) || filled.contains(word))
                << word << " is 0 for all: it is computed in shared/stock/EndOfDay.cpp or Refresh.cpp";
        }
}

TEST_F(ColumnsTest, FiguresHaveTheirFormAndColour)
{
    Script& stock = scripts.Item("SBIN");
    struct {
        const char* key;
        double Script::*field;
        double value;
        const char* text;
        desktop::Color color;
    } cases[] = {
        {"Price", &Script::Price, 164250.5, "164250.50", desktop::noColor},
        {"Change", &Script::dChange, 0, "0.00", colors.GreenColor},
        {"Change", &Script::dChange, -0.01, "-0.01", colors.RedColor},
        {"Change%", &Script::dChangePerc, 1.5, "1.50%", colors.GreenColor},
    };
    for (const auto& expected : cases) {
        stock.*expected.field = expected.value;
        EXPECT_EQ(cell(stock, expected.key).text(), expected.text);
        EXPECT_EQ(cell(stock, expected.key).color, expected.color) << expected.text;
    }
    stock.dCdays = "7";
    EXPECT_EQ(cell(stock, "Cdays").text(), "07");
    stock.dCdays = "-2";
    EXPECT_EQ(cell(stock, "Cdays").text(), "-02");
    EXPECT_EQ(cell(stock, "Cdays").color, colors.RedColor);

    stock.inBan = true;
    EXPECT_EQ(cell(stock, "Name").color, colors.RedColor);
    stock.inBan = false;
    EXPECT_EQ(cell(stock, "Name").color, desktop::noColor);
    stock.wCall = "Sell";
    stock.wCCPPerc = -1;
    EXPECT_EQ(cell(stock, "Call", Period::weekly).text(), "Sell");
    EXPECT_EQ(cell(stock, "Call", Period::weekly).color, colors.RedColor);
}

TEST_F(ColumnsTest, CaptionsTellDaysFromWeeks)
{
    auto captions = [&](Period period) {
        SetListViewHeaders(list, period);
        std::string all;
        for (const char* key : {"Close", "Cdays", "5DMAdays", "20DMA%", "LDV%", "52WH", "Change%", "CP%"})
            all += list.column(list.column(key)).caption + " ";
        return all;
    };
    EXPECT_EQ(captions(Period::weekly), "LWC Cweeks 5WMAweeks 20WMA% LWV% 52WH Change% CP% ");
    EXPECT_EQ(captions(Period::daily), "LDC Cdays 5DMAdays 20DMA% LDV% 52WH Change% CP% ");
}
