#include <gtest/gtest.h>

#include "shared/stock/RunningBar.h"
#include "testing/Exchange.h"

namespace {

TEST(RunningBarTest, IsTheDaysAndTheWeeksTradeAndNothingBefore)
{
    struct Case {
        const char* label;
        double open, high, low, price, volume;
        std::optional<RunningBar> bar;
    };
    const Case cases[] = {
        {"traded", 101, 105, 99, 103, 2, RunningBar{101, 105, 99, 103, 2}},
        {"an index has no volume", 101, 105, 99, 103, 0, RunningBar{101, 105, 99, 103, 0}},
        {"a service without the open", 0, 105, 99, 103, 2, RunningBar{103, 105, 99, 103, 2}},
        {"a price newer than the high", 101, 105, 99, 106, 2, RunningBar{101, 106, 99, 106, 2}},
        {"a price newer than the low", 101, 105, 99, 98, 2, RunningBar{101, 105, 98, 98, 2}},
        {"a service without the low", 101, 105, 0, 103, 2, RunningBar{101, 105, 101, 103, 2}},
        {"the last close as the day's figures", 100, 100, 100, 100, 0, {}},
        {"no figures yet", 0, 0, 0, 100, 0, {}},
        {"no price", 0, 0, 0, 0, 0, {}},
    };
    Exchange exchange;
    Script& stock = exchange.add("ACC");
    for (const Case& row : cases) {
        stock.dOpen = stock.wOpen = row.open;
        stock.dHigh = stock.wHigh = row.high;
        stock.dLow = stock.wLow = row.low;
        stock.Price = row.price;
        stock.dVolume = stock.wtVolume = row.volume;
        EXPECT_EQ(barOfDay(stock), row.bar) << row.label;
        if (row.bar) {
            RunningBar week = *row.bar;
            week.volume = stock.wVolume();
            EXPECT_EQ(barOfWeek(stock), week) << row.label;
        }
    }
}

}
