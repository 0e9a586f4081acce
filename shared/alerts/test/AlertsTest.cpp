#include "shared/alerts/Alerts.h"

#include <atomic>
#include <filesystem>
#include <gtest/gtest.h>
#include <thread>

#include "shared/alerts/CallFile.h"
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
        alerts.replaceSmartAlerts();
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

TEST_F(AlertsTest, AnOldEncodingGarblesNoOtherAlert)
{
    const std::string unknown = "caf\xE9, of another version";
    files::replaceLines(file(), {"1~~~0~~~ACC~~~260~~~20250~~~1~~~1~~~t~~~caf\xE9~~~0~~~20240~~~0~~~~~~", unknown,
                                 "2~~~0~~~ACC~~~270~~~20250~~~1~~~1~~~t~~~₹ खरीदें~~~0~~~20240~~~0~~~~~~"});
    alerts.AddAlert("ACC", 280, "d\xE9j\xE0", 0);
    alerts.LoadAlerts(true);
    ASSERT_EQ(alerts.Count(), 3);
    EXPECT_EQ(alerts.Item(1).Text2, "café");
    EXPECT_EQ(alerts.Item(2).Text2, "₹ खरीदें");
    EXPECT_EQ(alerts.Item(3).Text2, "déjà");
    EXPECT_TRUE(files::readBytes(file()).ends_with(unknown + "\r\n"));
}

TEST_F(AlertsTest, AFormulaKeepsItsLinesAndTheirMeaning)
{
    const std::string formula = "Price > 500 Or Price < 300\r\nPrice > 700";
    alerts.addCodeAlert("two lines", "Price > 0");
    alerts.changeCodeAlert(std::string(alerts.Item(1).iD), "two lines", formula);
    alerts.DeleteAllAlert("");
    alerts.LoadAlerts(true);
    ASSERT_EQ(alerts.Count(), 1);
    EXPECT_EQ(files::lines(file(), files::EmptyLines::keep).size(), 1u);
    EXPECT_EQ(alerts.Item(1).SQL, formula);
    EXPECT_FALSE(scripts.Item("ACC").ExecuteSQL(alerts.Item(1).frSQL));
    EXPECT_TRUE(scripts.Item("SBIN").ExecuteSQL(alerts.Item(1).frSQL));
}

TEST_F(AlertsTest, WhatCouldNotBeSavedHasNotHappened)
{
    alerts.AddAlert("ACC", 240, "mine", 0);
    suite.common.WriteIniValue("cAlert", "0", "Settings");
    const std::string id = alerts.Item(1).iD;
    const std::string inTheWay = root() + "/fox/.alerts.db.new";
    files::makeFolder(inTheWay);
    EXPECT_THROW(alerts.AddAlert("SBIN", 810, "", 0), Error);
    EXPECT_THROW(alerts.changePriceAlert(id, 260, "other", 20255), Error);
    EXPECT_THROW(alerts.DeleteAllAlert("ACC"), Error);
    EXPECT_EQ(suite.common.ReadIniValue("cAlert", "Settings"), "0");

    std::filesystem::remove(inTheWay);
    alerts.AddAlert("SBIN", 810, "", 0);
    alerts.LoadAlerts(true);
    ASSERT_EQ(alerts.Count(), 2);
    EXPECT_EQ(alerts.Item(id).Text2, "mine");
}

TEST_F(AlertsTest, AFileThatWasNotReadIsNotWrittenOver)
{
    files::makeFolder(file());
    EXPECT_THROW(alerts.LoadAlerts(true), Error);
    EXPECT_THROW(alerts.AddAlert("SBIN", 810, "", 0), Error);

    std::filesystem::remove(file());
    files::replaceLines(file(), {"1~~~0~~~ACC~~~260~~~20250~~~1~~~1~~~t~~~mine~~~0~~~20240~~~0~~~~~~"});
    EXPECT_THROW(alerts.Write2File(), Error);
    alerts.AddAlert("SBIN", 810, "", 0);
    alerts.LoadAlerts(true);
    EXPECT_EQ(alerts.Count(), 2);
}

TEST_F(AlertsTest, NoCallIsLostOrTakenTwiceWhileOthersAppend)
{
    const std::string path = root() + "/fire/Call.txt";
    constexpr std::size_t count = 1000;
    std::atomic<bool> written = false;
    std::jthread writer([&] {
        for (std::size_t i = 0; i < count; ++i)
            AppendCall(path, {std::to_string(i), "a|b\r\nc"});
        written = true;
    });
    std::vector<std::string> taken;
    while (!written || files::exists(path))
        std::ranges::copy(TakeCalls(path), std::back_inserter(taken));
    ASSERT_EQ(taken.size(), count);
    for (std::size_t i = 0; i < count; ++i)
        ASSERT_EQ(taken[i], std::to_string(i) + "|a/b c");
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
