// From the feed's text to the rows of the notes: the refresh keeps the markers and the minutes that the engine reads.

#include <gtest/gtest.h>

#include "main/notifications/Notifications.h"
#include "main/refresh/FeedRecords.h"
#include "platform/text/Numbers.h"
#include "testing/Exchange.h"

namespace {

using Texts = std::vector<std::string>;

struct ScriptedFeedTest : testing::Test, Exchange {
    /// A stock that opens at 100, wavers for four minutes, rests, and in its eighteenth minute leaps by 3 to that side
    /// (1 or -1). Gives the text of each note, the oldest first.
    Texts morning(int side)
    {
        stock.dClose = 100 + side * 0.5;
        stock.dCP = 100 + side;
        stock.dCall = side > 0 ? "Buy" : "Sell";
        (side > 0 ? stock.dR1 : stock.dS1) = 100 + side * 1.5;
        (side > 0 ? stock.BP : stock.SP) = 100 + side * 2;
        (side > 0 ? stock.dLDL : stock.dLDH) = 100 - side * 0.05;
        stock.xOpenBrokenTime = int(suite.config.Files123OpenTime());

        NotifySwitches& switches = notifications.switches;
        switches.IndicatorsNotificationON = switches.NotifySpikes = true;
        switches.NotifyWhenHighLowBroken = switches.NotifyWhenOpenBroken = true;
        for (const NotifyCondition& condition : notifyConditions())
            switches.pick(condition.number);
        notifications.load();
        notifications.HideAdditional = true;

        for (int minute = 1; minute <= 18; ++minute) {
            const double move = minute == 1 ? 0 : minute == 3 ? 0.3 : minute == 18 ? 3 : -0.1;
            suite.config.ServerTime = suite.config.Files123OpenTime() + minute - 1;
            feed(100 + side * move);
            feed(100 + side * move); // A price enters its minute with the next refresh.
        }
        Texts texts;
        for (int row = notifications.notes().count() - 2; row > 0; row -= 3)
            texts.push_back(notifications.notes().row(row).text);
        return texts;
    }
    void feed(double price)
    {
        high = std::max(high, price);
        low = std::min(low, price);
        std::string text = "OK~ACC";
        for (double figure : {100.0, high, low, price, volume += 1000})
            text += "'" + text::fromNumber(figure);
        RefreshSteps steps;
        steps.engine = [this](Script& record) { notifications.DisplayNotifications(record); };
        refreshRecords(scripts, text, steps);
    }

    Script& stock = add("ACC");
    Notifications notifications{suite};
    double high = 100, low = 100, volume = 0;
};

TEST_F(ScriptedFeedTest, aLeapUpRaisesEveryFamilyInOrder)
{
    EXPECT_EQ(morning(1), (Texts{
                              "South Cross LDL: 99.95", // the wavering
                              "South Cross LDL: 99.95",
                              "2 HIGH 100.30 BROKEN AFTER 15 MINUTES",
                              "OPEN 100.00 BROKEN IN NORTH AFTER 14 MINUTES",
                              "MACD - Confirmed Buy in Daily",
                              "BP - Price Cross In North",
                              "North Cross Daily R1: 101.5",
                              "Daily Bullish Bar Reversal",
                              "1 MIN NORTH SPIKE BY 3.10%",
                              "2 MIN NORTH SPIKE BY 3.10%",
                              "15 MIN NORTH SPIKE BY 2.69%",
                          }));
}

TEST_F(ScriptedFeedTest, aLeapDownRaisesEveryFamilyInOrder)
{
    EXPECT_EQ(morning(-1), (Texts{
                               "North Cross LDH: 100.05",
                               "North Cross LDH: 100.05",
                               "2 LOW 99.70 BROKEN AFTER 15 MINUTES",
                               "OPEN 100.00 BROKEN IN SOUTH AFTER 14 MINUTES",
                               "MACD - Confirmed Sell in Daily",
                               "SP - Price Cross In South",
                               "South Cross Daily S1: 98.5",
                               "Daily Bearish Bar Reversal",
                               "1 MIN SOUTH SPIKE BY -3.10%",
                               "2 MIN SOUTH SPIKE BY -3.10%",
                               "15 MIN SOUTH SPIKE BY -2.71%",
                           }));
}

}
