#include "shared/alerts/Alerts.h"

#include <gtest/gtest.h>

#include "testing/Exchange.h"

namespace {

// 20250 is today in an Exchange.
struct AlertsTest : testing::Test, Exchange {
    AlertsTest()
    {
        add("ACC").Price = 250;
        add("SBIN").Price = 800;
    }
    std::string file() const { return root() + "/fox/alerts.db"; }
    std::string saved() const { return files::read(file()); }

    Alerts alerts{suite, scripts};
};

TEST_F(AlertsTest, CommandsInOneSecondAreAllKept)
{
    for (int i = 0; i < 20; ++i)
        alerts.AddAlert("ACC", 240 + i, "from the chart", 0);
    EXPECT_EQ(suite.common.ReadIniValue("cAlert", "Settings"), "1");

    Alerts again(suite, scripts);
    again.LoadAlerts(true);
    ASSERT_EQ(again.Count(), 20);
    EXPECT_EQ(again.Item(1).iD, "20250611091500");
    EXPECT_EQ(again.Item(1).Text1, "South Cross 240.00 - Alert");
    EXPECT_EQ(again.Item(11).CROSS, Alert::south) << "an alert at the price itself";
    EXPECT_EQ(again.Item(20).Text1, "North Cross 259.00 - Alert");
    EXPECT_EQ(again.Item(20).Expired, 20260);
    EXPECT_THROW(alerts.AddAlert("NOBODY", 1, "", 0), Error);
    EXPECT_THROW(alerts.AddAlert("ACC", 0, "", 0), Error) << "no price meets it";
}

TEST_F(AlertsTest, TextsOfUsersStayInTheirField)
{
    for (std::string_view text : {"~~~", "sell~", "~~", "a~~~~b\r\nc", "~", "plain ~ text"})
        alerts.AddAlert("SBIN", 801.25, text, 0);
    alerts.LoadAlerts(true);
    ASSERT_EQ(alerts.Count(), 6);
    for (auto& alert : alerts) {
        EXPECT_EQ(alert->Price, 801.25);
        EXPECT_EQ(alert->FireCounter, 0);
        EXPECT_EQ(alert->Created, 20250);
    }
    EXPECT_EQ(alerts.Item(6).Text2, "plain ~ text");
}

TEST_F(AlertsTest, NothingInTheFileIsLostButWhatLapsed)
{
    // One whole alert, an empty line, one of another version, a smart one, two that lapse today and tomorrow, a
    // formula, and an id that is taken.
    files::replaceLines(file(), {"1~~~0~~~ACC~~~260.5~~~20250~~~1~~~1~~~North~~~mine~~~0~~~20240~~~0~~~~~~", "",
                                 "future~~~line", "2~~~1~~~SBIN~~~790~~~20250~~~1~~~2~~~t~~~~~~0~~~20240~~~0~~~~~~",
                                 "3~~~0~~~ACC~~~1~~~20246~~~1~~~1~~~t~~~~~~0~~~20240~~~0~~~~~~",
                                 "4~~~0~~~ACC~~~1~~~20247~~~1~~~1~~~t~~~~~~0~~~20240~~~0~~~~~~",
                                 "5~~~2~~~~~~0~~~32872~~~1~~~0~~~up~~~~~~0~~~20240~~~0~~~Price > 5~~~old",
                                 "1~~~0~~~ACC~~~270~~~20250~~~1~~~1~~~t~~~~~~0~~~20240~~~0~~~~~~"});
    alerts.LoadAlerts(true);
    ASSERT_EQ(alerts.Count(), 5);
    EXPECT_EQ(alerts.Item("5").frSQL, scripts.FormatScript("Price > 5"));
    EXPECT_EQ(alerts.Item("1").Price, 260.5);
    EXPECT_EQ(alerts.Item("1-2").Price, 270);

    alerts.Write2File();
    EXPECT_NE(saved().find("future~~~line\r\n"), std::string::npos);
    EXPECT_EQ(saved().find("3~~~0"), std::string::npos);
    alerts.LoadAlerts(false);
    EXPECT_EQ(alerts.Count(), 4);
    EXPECT_EQ(alerts.find("2"), nullptr) << "the scanner's alerts were to stay out";
}

TEST_F(AlertsTest, TheScannersAlertsReplaceItsLastOnes)
{
    // Each character one code higher, no filler, and the whole read backwards.
    auto encoded = [](std::string line) {
        for (char& character : line)
            ++character;
        line += "000";
        return std::string(line.rbegin(), line.rend());
    };
    const std::string scanner = root() + "/fire/SAlerts.txt";
    alerts.AddAlert("ACC", 240, "mine", 0);
    files::replaceLines(scanner, {encoded("K100001~~~1~~~SBIN~~~790.5~~~20252~~~1~~~2~~~t~~~BUY~~~0~~~20250~~~0~~~~~~"),
                                  "half a li",
                                  encoded("K100002~~~1~~~ACC~~~9~~~20246~~~1~~~2~~~t~~~BUY~~~0~~~20244~~~0~~~~~~")});
    auto load = [&] {
        alerts.LoadAlerts(false);
        alerts.LoadSmartAlerts();
        alerts.LoadSmartAlerts();
        alerts.Write2File();
        alerts.LoadAlerts(true);
        return alerts.Count();
    };
    EXPECT_EQ(load(), 2);
    EXPECT_EQ(alerts.Item("K100001").Price, 790.5);
    files::replace(scanner, "");
    EXPECT_EQ(load(), 1);
    EXPECT_EQ(alerts.Item(1).Text2, "mine");
}

TEST_F(AlertsTest, DeletesByPriceOrAll)
{
    for (double price : {101.5, 102.0, 101.5})
        alerts.AddAlert("ACC", price, "", 0);
    alerts.AddAlert("SBIN", 101.5, "", 0);
    alerts.DeleteAlert("ACC", 101.5);
    EXPECT_EQ(alerts.Count(), 2);
    alerts.DeleteAllAlert("ACC");
    alerts.LoadAlerts(true);
    ASSERT_EQ(alerts.Count(), 1);
    EXPECT_EQ(alerts.Item(1).aName, "SBIN");
}

TEST_F(AlertsTest, OldFilesDoNotLapseANewAlert)
{
    suite.config.Files123Date = 20200;
    alerts.AddAlert("ACC", 1, "", 0);
    EXPECT_EQ(alerts.Count(), 1);
    EXPECT_THROW(alerts.AddAlert("ACC", 2, "", 20100), Error);
}

TEST(Alert, IsOffAfterTheTenthFiring)
{
    Alert alert;
    alert.Status = 1;
    for (int i = 0; i < 9; ++i)
        alert.Fire(text::moment(2025, 6, 11, 10, 30));
    EXPECT_EQ(alert.Status, 1);
    alert.Fire(text::moment(2025, 6, 11, 10, 30));
    EXPECT_EQ(alert.Status, 0);
    EXPECT_EQ(alert.Fired, 20250 * 1440 + 630);
}

}
