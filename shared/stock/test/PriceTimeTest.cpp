#include "shared/stock/PriceTime.h"

#include "testing/Exchange.h"

namespace {

struct PriceTimes : testing::Test, Exchange {
};

}

TEST_F(PriceTimes, OldOnesAreCalledSoUntilTheClosingPricesCome)
{
    suite.config.DOxa123Date1 = suite.config.Files123Date - 1;
    const std::int64_t midnight = suite.config.Files123Date * 1440;
    const struct {
        int now, price; // in minutes since midnight; 0 for files without a price of the day
        const char* notice;
        const char* stamp;
        bool isFinal = false;
    } cases[] = {
        {555 - 5, 0, "Prices of the last close", "10-06 03:30 PM"},
        {555 - 5, 555 - 5, "Prices of the last close", "10-06 03:30 PM"}, // The feed has repeated it.
        {555 - 5, 930 - 1440, "Prices of the last close", "10-06 03:30 PM"},
        {555 + 2, 0, "Prices of the last close", "10-06 03:30 PM"},
        {555 + 3, 0, "Old prices: none of today yet", "10-06 03:30 PM"},
        {631, 632, "Refreshed at 10:31", "10:31 AM"}, // in its second half
        {633, 631, "Refreshed at 10:31", "10:31 AM"},
        {634, 631, "Old prices: none since 10:31", "10:31 AM"},
        {932, 932, "Refreshed at 15:30", "03:30 PM"},
        {1200, 932, "Refreshed at 15:30", "03:30 PM"},
        {1200, 929, "Old prices: none since 15:29", "03:29 PM"},
        {1200, 933, "Refreshed at 15:30", "03:30 PM", true},
        {530 + 1440, 933, "Prices of the last close", "11-06 03:30 PM", true},
        {1200 + 1440, 631, "Old prices: none since 11-06 10:31", "11-06 10:31 AM"},
    };
    Script& stock = add("ABC");
    add("QUIET");
    for (const auto& each : cases) {
        setTime(0, each.now);
        stock.PriceMinute = each.price == 0 ? 0 : midnight + each.price;
        const PriceTime time(suite, scripts);
        SCOPED_TRACE(std::to_string(each.now) + " " + std::to_string(each.price));
        EXPECT_EQ(time.notice("Refreshed at"), each.notice);
        EXPECT_EQ(time.stamp(), each.stamp);
        EXPECT_EQ(time.isFinal(), each.isFinal);
    }

    // In the evening the server has the closing prices, and the files of the morning may still be here.
    setTime(20, 30);
    suite.config.DOxa123Date2 = std::exchange(suite.config.DOxa123Date1, suite.config.Files123Date);
    stock.PriceMinute = 0;
    EXPECT_EQ(PriceTime(suite, scripts).notice("Refreshed at"), "Old prices: none of today yet");
    EXPECT_EQ(PriceTime(suite, scripts).stamp(), "10-06 03:30 PM");
}
