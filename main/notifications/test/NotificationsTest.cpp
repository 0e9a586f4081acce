#include <filesystem>
#include <gtest/gtest.h>

#include "main/notifications/Notifications.h"
#include "shared/alerts/Alert.h"
#include "testing/Exchange.h"

using namespace std::chrono_literals;

namespace {

using Rows = std::vector<NoteRow>;

Rows rowsOf(const Notifications& notifications)
{
    Rows rows;
    for (int index = 0; index < notifications.notes().count(); ++index)
        rows.push_back(notifications.notes().row(index));
    return rows;
}

struct NotificationsTest : testing::Test, Exchange {
    NotificationsTest()
    {
        setTime(14, 5);
        stock.Price = 101.5;
        stock.dOpen = stock.dLow = 100;
    }
    std::string takeCalls()
    {
        std::string calls = files::readOrEmpty(folder / "fire/Call.txt");
        files::remove(folder / "fire/Call.txt");
        return calls;
    }
    std::string stored(std::string_view key) { return suite.common.ReadIniValue(key, "Notify"); }

    Script& stock = add("M&M");
    Notifications notifications{suite};
    NotifySwitches& switches = notifications.switches;
    const std::string file = folder / "fire/note.20250611.txt";
    const Alert note{.aType = Alert::note, .Text2 = "Volume", .Text1 = "Up", .TextColor = "GreenColor"};
    const Alert alert{.Text2 = "Mine", .Text1 = "a|b --- c\r\nd", .TextColor = "32768"};
};

TEST_F(NotificationsTest, groupsComeBackAfterARestartWithTheirColours)
{
    notifications.Add(stock, note, false);
    notifications.HideAdditional = notifications.BlankRow = true;
    notifications.Add(stock, alert, false);
    const auto colors = notifications.Colors;
    const Rows expected{{"M&M", "M&M - 101.50 - Alert - 14:05:00", colors.TextColor},
                        {"M&M", "a|b --- c  d", colors.RedColor},
                        {},
                        {},
                        {"M&M", "M&M - 101.50 - Note - 14:05:00", colors.TextColor},
                        {"M&M", "Up", colors.GreenColor},
                        {"M&M", "d[Open=Low]"},
                        {}};
    EXPECT_EQ(rowsOf(notifications), expected);
    EXPECT_TRUE(notifications.NotifyShown);
    EXPECT_FALSE(files::exists(file));

    clock.advance(5min);
    EXPECT_TRUE(files::read(file).starts_with("\r\nM&M --- d[Open=Low] --- -1\r\nM&M --- Up --- 32768\r\n"));
    Notifications restarted(suite);
    ASSERT_TRUE(restarted.load());
    EXPECT_EQ(rowsOf(restarted), expected);

    notifications.clear();
    notifications.save();
    EXPECT_EQ(files::read(file), "");
}

TEST_F(NotificationsTest, yesterdaysNotesStayInYesterdaysFile)
{
    notifications.Add(stock, note, false);
    ++suite.config.Files123Date;
    notifications.followTheDay();
    EXPECT_EQ(notifications.notes().count(), 0);
    EXPECT_NE(files::readOrEmpty(file), "");
    notifications.Add(stock, note, false);
    notifications.save();
    EXPECT_NE(files::readOrEmpty(folder / "fire/note.20250612.txt"), "");
}

TEST_F(NotificationsTest, whatIsUrgentGoesToTheNotifier)
{
    notifications.Add(stock, note, false);
    EXPECT_EQ(takeCalls(), "");
    notifications.Add(stock, note, true);
    const std::string line = "M&M|M&M - 101.50 - Note|M&M: Up|GreenColor|d[Open=Low]|GreenColor|20|0|0\r\n";
    EXPECT_EQ(takeCalls(), line);
    stock.inFavorite = switches.AlertFavoriteStocks = true;
    notifications.Add(stock, note, false);
    EXPECT_EQ(takeCalls(), line);

    const Rows before = rowsOf(notifications);
    notifications.StopNotifications = suite.config.Simulating = true;
    notifications.NotifyShown = false;
    notifications.Add(stock, note, true);
    notifications.Add(stock, Alert{.Text2 = "Mine", .Text1 = "a|b", .TextColor = "255"}, false);
    EXPECT_EQ(takeCalls(), "M&M|M&M - 101.50 - Note|Up|GreenColor|Volume|GreenColor|5|0|0\r\n"
                           "M&M|M&M - 101.50 - Alert|a/b|255|Mine|255|10|0|0\r\n");
    EXPECT_EQ(rowsOf(notifications), before);
    EXPECT_FALSE(notifications.NotifyShown);

    notifications.StopAlerts = true;
    notifications.Add(stock, alert, true);
    EXPECT_EQ(takeCalls(), "");
}

TEST_F(NotificationsTest, aReplayLeavesTheDaysNotesAlone)
{
    notifications.Add(stock, note, false);
    const Rows live = rowsOf(notifications);
    notifications.save();

    suite.config.Simulating = true;
    suite.config.ServerTime = suite.config.Files123OpenTime();
    notifications.Add(stock, note, false);
    EXPECT_EQ(notifications.notes().row(0).text, "M&M - 101.50 - Note - 09:16:00");
    clock.advance(5min);
    EXPECT_TRUE(files::exists(folder / "fire/note2.20250611.txt"));

    suite.config.Simulating = false;
    notifications.readBack();
    EXPECT_EQ(rowsOf(notifications), live);
}

TEST_F(NotificationsTest, damagedLinesGiveWhatCanBeRead)
{
    files::replace(file, "ACC\r\nACC --- text\r\nACC --- a --- 1e25\r\nACC --- b --- 254.6\r\n");
    notifications.load();
    EXPECT_EQ(rowsOf(notifications), (Rows{{"ACC", "b", 255}, {"ACC", "a"}, {"ACC", "text"}, {"ACC", ""}}));
}

TEST_F(NotificationsTest, notesThatCantBeReadAreNotWrittenOver)
{
    NotingScreen& screen = NotingScreen::install(suite);
    std::filesystem::create_symlink("/proc/self/mem", file); // It opens, and every reading fails.
    notifications.Add(stock, note, false);
    notifications.Add(stock, note, false);
    notifications.save();
    EXPECT_EQ(screen.boxes.size(), 1u);

    std::filesystem::remove(file);
    files::replace(file, "ACC --- earlier --- 0\r\n");
    notifications.save();
    EXPECT_EQ(notifications.notes().count(), 9);
    EXPECT_TRUE(files::read(file).starts_with("ACC --- earlier --- 0\r\n\r\nM&M"));
}

TEST_F(NotificationsTest, theChoiceOfConditionsIsStored)
{
    switches.toggle(&NotifyTicks::NotifyFutureStocks);
    EXPECT_EQ(stored("NotifyFutureStocks") + stored("NotificationON"), "TrueTrue");
    EXPECT_FALSE(switches.NotificationsOn());
    for (int number : {49, 15, 7, 7})
        switches.pick(number);
    EXPECT_TRUE(switches.NotificationsOn()) << "without a further click on a switch";
    switches.SaveNotifications();
    EXPECT_EQ(stored("Notifications"), "|15||49|");

    switches.toggle(&NotifyTicks::NotifySpikes);
    const auto chosen = switches.NotifyFlags;
    switches.pick(NotifySwitches::removeAll);
    switches.LoadNotifications();
    EXPECT_EQ(switches.NotifyFlags, chosen);
    EXPECT_TRUE(switches.NotifyFutureStocks && switches.indicatorsOn() && !switches.NotifySpikes);

    switches.pick(NotifySwitches::removeAll);
    EXPECT_FALSE(suite.config.NotifyLoaded);
    switches.SaveNotifications();
    EXPECT_EQ(stored("Notifications"), "|51|");
    switches.LoadNotifications();
    EXPECT_TRUE(suite.config.NotifyLoaded);
}

}
