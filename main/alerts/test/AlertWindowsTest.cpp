#include <filesystem>
#include <gmock/gmock.h>

#include "main/alerts/AlertDesk.h"
#include "main/test/MainWindowTest.h"
#include "shared/alerts/Alerts.h"
#include "shared/alerts/CallFile.h"
#include "shared/launch/StockActions.h"
#include "shared/windows/alerts/frmAlert.h"
#include "shared/windows/alerts/frmSQL.h"

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct AlertWindowsTest : MainWindowTest {
    static desktop::ListView& listOf(desktop::Window& manager) { return *manager.findChild<desktop::ListView*>(); }
    static std::vector<std::string> cells(desktop::Window& manager, std::string_view column)
    {
        std::vector<std::string> texts;
        for (const desktop::ListRow& row : listOf(manager).rows())
            texts.push_back(row.text(listOf(manager).column(column)));
        return texts;
    }
    std::string cAlert() const { return suite.common.ReadIniValue("cAlert", "Settings"); }

    Alerts& alerts = program.alerts;
    Script& stock = scripts.Item(2);
};

TEST_F(AlertWindowsTest, AnAlertFromTheMenuFiresAndKeepsItsMessage)
{
    open();
    suite.config.AlertON(0);
    clickMenu("mnuAlertFlag");
    const double from = stock.Price;
    const double to = server.market().quote(*server.market().find(stock.iName), server.now() + 30min).price;
    ASSERT_NE(from, to);

    select(stock.iName);
    press(Qt::Key_A, Qt::ControlModifier);
    auto& entry = static_cast<frmAlert&>(dialog("New Alert - " + stock.iName));
    EXPECT_EQ(entry.price(), from);
    entry.txtPrice->setText(desktop::qt(text::fromNumber((from + to) / 2)));
    entry.txtMessage->setEditText(QStringLiteral("book half"));
    press(entry, Qt::Key_Return);
    ASSERT_TRUE(waitFor([&] { return cAlert() == "1"; }));
    clickMenu("mnuAlertsManager");
    desktop::Window& manager = dialog("Alerts Manager");
    EXPECT_THAT(cells(manager, "Status"), ElementsAre("ON"));
    listOf(manager).row(0).setChecked(true);

    refreshAt(text::format(server.now() + 30min, "hh:mm"));
    EXPECT_THAT(cells(manager, "Status"), ElementsAre("Fired & ON"));
    EXPECT_THAT(cells(manager, "Message"), ElementsAre("book half"));
    EXPECT_TRUE(listOf(manager).row(0).checked());
    EXPECT_THAT(TakeCalls(suite.config.fireDir() + "Call.txt"), ElementsAre(HasSubstr(" Cross ")));
    EXPECT_TRUE(screen.boxes.empty());

    stock.Price = 2 * alerts.Item(1).Price;
    suite.config.RefreshON = false;
    clock.advance(20s);
    EXPECT_THAT(cells(manager, "Difference%"), ElementsAre("100.00%"));
}

TEST_F(AlertWindowsTest, AStopThatWasPassedWhileTheProgramWasClosedFiresOnceAtTheStart)
{
    const double now = server.market().quote(*server.market().find(stock.iName), server.now()).price;
    ASSERT_GT(now, 0);
    const double price = text::round2(std::min(now, stock.Price) - 1); // Neither the last close nor today is below it.
    files::replaceLines(root() + "/fox/alerts.db",
                        {"1~~~0~~~" + stock.iName + "~~~" + text::fromNumber(price) + "~~~" +
                         text::fromNumber(text::days(clock.now())) + "~~~1~~~1~~~t~~~~~~0~~~1~~~0~~~~~~"});
    suite.config.AlertON(1);
    for (int start : {1, 2}) {
        open();
        EXPECT_EQ(alerts.Item(1).FireCounter, 1) << "start " << start;
        clock.advance(11min);
        scripts.LoadFiles(); // as "Update Files" does
    }
}

struct CodeAlertTest : MainWindowTest {
    CodeAlertTest() : MainWindowTest({.stocks = 150}) {}
};

TEST_F(CodeAlertTest, AfterARestartItFiresForTheStocksThatAPlainLoopFinds)
{
    Alerts earlierRun(suite, scripts);
    earlierRun.addCodeAlert("broken", "Prise >> (");
    earlierRun.addCodeAlert("strong", "Price > dR1 Or Price > dOpen\r\nPrice / dClose > 1.005");
    suite.config.AlertON(1);
    open();

    std::vector<std::string> expected, called;
    for (const Script& each : scripts) {
        if ((each.Price > each.dR1 || each.Price > each.dOpen) && each.dClose > 0 && each.Price / each.dClose > 1.005)
            expected.push_back(each.iName);
    }
    for (const std::string& line : TakeCalls(suite.config.fireDir() + "Call.txt"))
        called.emplace_back(text::piece(line, '|', 0));
    EXPECT_GT(expected.size(), 10u);
    EXPECT_EQ(called, expected);
}

TEST_F(AlertWindowsTest, OtherProgramsAskForTheDialogAndForTheSmartAlerts)
{
    open();
    send("ALERT|NOBODY|5|x");
    ASSERT_TRUE(waitFor([&] { return screen.boxes.size() == 1; }));
    EXPECT_EQ(shown().size(), 1u);

    send("ALERT|" + stock.iName + "|123.5|Box - Alert||");
    auto& entry = static_cast<frmAlert&>(dialog("New Alert - " + stock.iName));
    EXPECT_EQ(entry.price(), 123.5);
    EXPECT_EQ(entry.message(), "Box - Alert");
    press(entry, Qt::Key_Escape);
    EXPECT_TRUE(waitFor([&] { return cAlert() == "-1"; }));

    const std::string lastDay = text::fromNumber(text::days(clock.now()));
    files::replaceLines(root() + "/fox/alerts.db",
                        {"K1~~~1~~~" + stock.iName + "~~~7~~~" + lastDay + "~~~1~~~2~~~t~~~~~~0~~~1~~~0~~~~~~",
                         "2~~~0~~~GONE~~~9~~~" + lastDay + "~~~1~~~2~~~t~~~~~~0~~~1~~~0~~~~~~"});
    send("LOADSMARTALERTS|0");
    desktop::Window& manager = dialog("Alerts Manager");
    EXPECT_THAT(cells(manager, "Name"), ElementsAre("GONE"));
    EXPECT_THAT(cells(manager, "Current Price"), ElementsAre(""));
}

TEST_F(AlertWindowsTest, AnAlertThatCantBeSavedKeepsItsDialogOpen)
{
    open();
    const std::string file = root() + "/fox/alerts.db";
    files::remove(file);
    files::makeFolder(file);
    select(stock.iName);
    clickMenu("mnuAddAlert");
    auto& price = static_cast<frmAlert&>(dialog("New Alert - " + stock.iName));
    price.txtMessage->setEditText(QStringLiteral("book half"));
    clickMenu("mnuAddSQLAlert");
    auto& code = static_cast<frmSQL&>(dialog("Alert - Code"));
    code.name("strong");
    code.formula("Price > 1");
    for (auto [window, button] : {std::pair<desktop::Window*, const char*>{&price, "Save"}, {&code, "&OK"}}) {
        screen.boxes.clear();
        click(*window, button);
        EXPECT_TRUE(waitFor([&] { return screen.boxes.size() == 1; }));
        EXPECT_TRUE(window->isVisible());
    }
    std::filesystem::remove(file);
    click(code, "&OK");
    click(price, "Save");
    EXPECT_TRUE(waitFor([&] { return alerts.Count() == 2; }));
    EXPECT_EQ(alerts.Item(2).Text2, "book half");
}

TEST_F(AlertWindowsTest, EachManagerChangesOnlyItsOwnKind)
{
    open();
    alerts.AddAlert(stock.iName, stock.Price / 2, "", 0);
    alerts.addCodeAlert("one", "Price > 1");
    alerts.addCodeAlert("two", "Price > 2\r\nPrice > 3");
    clickMenu("mnuAlertsManagerSQL");
    desktop::Window& codes = dialog("Code - Alert Manager");
    listOf(codes).setCurrent(listOf(codes).row(1));
    codes.menus()("mnuSwitchOFF").click();
    EXPECT_THAT(cells(codes, "Status"), ElementsAre("ON", "OFF"));

    codes.menus()("mnuEdit").click();
    auto& code = static_cast<frmSQL&>(dialog("Alert - Code"));
    EXPECT_EQ(code.formula(), "Price > 2\r\nPrice > 3");
    code.name("three");
    click(code, "&OK");
    EXPECT_TRUE(waitFor([&] { return cells(codes, "Message").back() == "three"; }));

    listOf(codes).row(0).setChecked(true);
    screen.answer = false;
    codes.menus()("mnuDelete").click();
    EXPECT_EQ(alerts.Count(), 3);
    screen.answer = true;
    codes.menus()("mnuDelete").click();
    EXPECT_THAT(cells(codes, "Message"), ElementsAre("three"));
    codes.menus()("mnuDeleteAll").click();
    ASSERT_EQ(alerts.Count(), 1);

    clickMenu("mnuAlertsManager");
    dialog("Alerts Manager").menus()("mnuEdit").click();
    auto& entry = static_cast<frmAlert&>(dialog("Edit Alert - " + stock.iName));
    entry.txtPrice->setText(desktop::qt(text::fromNumber(stock.Price + 1)));
    click(entry, "Save");
    EXPECT_TRUE(waitFor([&] { return alerts.Item(1).CROSS == Alert::north; }));
}

TEST_F(AlertWindowsTest, AStoredCodeAlertThatCannotWorkSaysSo)
{
    alerts.addCodeAlert("strong", "Price > 1 & RSI > 40");
    alerts.addCodeAlert("well", "Price > 1 & RSI14 > 40");
    suite.config.AlertON(1);
    open();
    refreshAt("10:40");
    ASSERT_EQ(screen.boxes.size(), 1u);
    EXPECT_THAT(screen.boxes[0].text, HasSubstr("strong"));
    clickMenu("mnuAlertsManagerSQL");
    EXPECT_THAT(cells(dialog("Code - Alert Manager"), "Status"), ElementsAre("Can't work", "ON"));
}

TEST_F(AlertWindowsTest, AnUnreadableAlertsFileIsToldAndTheProgramGoesOn)
{
    files::makeFolder(root() + "/fox/alerts.db");
    open();
    ASSERT_TRUE(waitFor([&] { return screen.boxes.size() == 1; }));
    EXPECT_THAT(screen.boxes[0].text, HasSubstr("alerts.db"));
    EXPECT_THAT(status(), HasSubstr("last updated"));
}

}
