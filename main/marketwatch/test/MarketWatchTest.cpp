// The main window on the local server's market, clicked and typed into as its user does.

#include <QAbstractButton>
#include <QHeaderView>
#include <QScrollBar>
#include <QTest>
#include <QWindow>
#include <filesystem>
#include <gmock/gmock.h>

#include "main/hooks/Hooks.h"
#include "main/test/MainWindowTest.h"
#include "platform/desktop/Clipboard.h"
#include "testing/Opened.h"

using namespace std::chrono_literals;
using desktop::ListView;
using desktop::qt;
using testing::ElementsAre;
using testing::StartsWith;

namespace {

struct MarketWatchTest : MainWindowTest {
    MarketWatchTest() : MainWindowTest({.stocks = 80}) { open(); }

    /// The dialog that was opened last.
    QWidget* dialog()
    {
        waitFor([&] { return QApplication::activeWindow() && QApplication::activeWindow() != window.get(); });
        return QApplication::activeWindow();
    }
    void waitForDialogsEnd()
    {
        waitFor([&] {
            if (QGuiApplication::platformName() == QLatin1String("offscreen"))
                window->activateWindow(); // There a window manager does it.
            return window->isActiveWindow();
        });
    }

    void clickHeader(std::string_view key)
    {
        QHeaderView* header = lv->header();
        int column = lv->column(key);
        QPoint middle(header->sectionViewportPosition(column) + header->sectionSize(column) / 2, header->height() / 2);
        QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, middle);
        QTest::qWait(1);
    }
    static void clickButton(std::string_view caption)
    {
        for (auto* button : QApplication::activeWindow()->findChildren<QAbstractButton*>())
            if (button->text() == qt(caption))
                return QTest::mouseClick(button, Qt::LeftButton);
        ADD_FAILURE() << "no button " << caption;
    }

    std::string figure(std::string_view stock, std::string_view key) const
    {
        return lv->find(stock)->text(lv->column(key));
    }
    std::string names(int count) const
    {
        std::string all;
        for (int i = 0; i < count; ++i)
            all += lv->row(i).key() + " ";
        return all;
    }
    /// The shown columns in their order.
    std::vector<std::string> columns() const
    {
        std::vector<std::string> shown;
        for (int column : lv->columnsInOrder())
            if (lv->columnWidth(column) > 0)
                shown.push_back(lv->column(column).key);
        return shown;
    }
    bool sorted(std::string_view key, bool down) const
    {
        for (int i = 1; i < lv->count(); ++i) {
            double a = text::leadingNumber(lv->row(i - 1).text(lv->column(key)));
            double b = text::leadingNumber(lv->row(i).text(lv->column(key)));
            if (down ? a < b : a > b)
                return false;
        }
        return true;
    }
};

}

TEST_F(MarketWatchTest, TheHelpExplainsEveryColumn)
{
    const std::string help = events::runToEnd(suite.request.GetText(suite.config.HelpUrl));
    for (int column = 1; column < lv->columnCount(); ++column) {
        const std::string& caption = lv->column(column).caption;
        const std::string level = text::replace(text::replace(caption, "%", ""), "days", "");
        EXPECT_TRUE(text::contains(help, caption) || text::contains(help, level))
            << caption << " needs its meaning in server/pages/HelpPages.cpp";
    }
}

TEST_F(MarketWatchTest, DailyAndWeeklyFiguresChangeInPlace)
{
    clickHeader("Change%");
    lv->setCurrent(*lv->find("SBIN"));
    lv->verticalScrollBar()->setValue(100);
    std::string before = names(80);
    const Script& sbin = scripts.Item("SBIN");
    auto shows = [&](const char* period, double change, const char* lastClose) {
        EXPECT_EQ(window->caption(), "Brackmoor - " + std::string(period) + "-View 1");
        EXPECT_EQ(figure("SBIN", "Change%"), text::fixed(change, 2) + "%");
        EXPECT_EQ(lv->column(lv->column("Close")).caption, lastClose);
        EXPECT_EQ(names(80), before);
        EXPECT_EQ(lv->current()->key(), "SBIN");
        EXPECT_EQ(lv->verticalScrollBar()->value(), 100);
    };
    shows("daily", sbin.dChangePerc, "LDC");
    press(Qt::Key_Backspace);
    shows("weekly", sbin.wChangePerc, "LWC");
    EXPECT_EQ(status(StatusPanel::period), "Click for Daily...");
    EXPECT_EQ(status(), "80 scripts...");
    clickPanel(StatusPanel::period);
    shows("daily", sbin.dChangePerc, "LDC");
    press(Qt::Key_W, Qt::ControlModifier);
    shows("weekly", sbin.wChangePerc, "LWC");
}

TEST_F(MarketWatchTest, ClicksOnHeadersSortFiguresByTheirSize)
{
    lv->setCurrent(*lv->find("SBIN"));
    for (const char* key : {"Price", "Change%", "Volume"}) {
        clickHeader(key);
        EXPECT_TRUE(sorted(key, true)) << key;
        EXPECT_EQ(lv->verticalScrollBar()->value(), 0);
        lv->verticalScrollBar()->setValue(200);
        clickHeader(key);
        EXPECT_TRUE(sorted(key, false)) << key;
    }
    clickHeader("Name");
    EXPECT_THAT(names(80), StartsWith("^BANKNIFTY "));
    EXPECT_EQ(lv->current()->key(), "SBIN");
    press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(desktop::copiedText(), "SBIN");
}

TEST_F(MarketWatchTest, ViewsKeepTheirColumnsOverRestarts)
{
    const std::vector<std::string> first = columns();
    press(Qt::Key_6);
    EXPECT_EQ(window->caption(), "Brackmoor - daily-View 6");
    EXPECT_NE(columns(), first);
    lv->setColumnPosition(lv->column("RSI"), 2);
    lv->setColumnWidth(lv->column("RSI"), 1500);
    const std::vector<std::string> changed = columns();
    clickMenu("mnuView6"); // It is shown already.
    EXPECT_EQ(columns(), changed);
    clickMenu("mnuSaveSetting");
    lv->setColumnWidth(lv->column("RSI"), 0);
    press(Qt::Key_6); // back to what was saved
    EXPECT_EQ(columns(), changed);
    clickMenu("mnuAlwaysOpenThisFile");
    press(Qt::Key_1);
    EXPECT_EQ(columns(), first);

    open();
    EXPECT_EQ(window->caption(), "Brackmoor - daily-View 6");
    EXPECT_TRUE(window->menus()("mnuView6").checked());
    EXPECT_EQ(columns(), changed);
    EXPECT_EQ(lv->columnWidth(lv->column("RSI")), 1500);
}

TEST_F(MarketWatchTest, ProfilesAreReadAsFarAsTheyMakeSense)
{
    auto profile = [&](int view, const files::IniEntries& entries) {
        std::string section = "View " + std::to_string(view);
        files::removeIniSection(suite.config.ColIniFile(), section);
        files::writeIni(suite.config.ColIniFile(), section, entries);
        press(Qt::Key_0 + view);
        return columns();
    };
    EXPECT_EQ(profile(2, {{"Set", "0"}, {"1", "Price"}, {"Price", "900"}}).size(), std::size_t(lv->columnCount()));
    EXPECT_EQ(lv->columnWidth(lv->column("LML%")), 1000);
    EXPECT_THAT(profile(3, {{"Set", "1"},
                            {"1", "Price"},
                            {"Price", "900"},
                            {"2", "Moon"},
                            {"Moon", "900"},
                            {"3", "RSI"},
                            {"RSI", "wide"},
                            {"4", "52WH%"},
                            {"52WH%", "800"},
                            {"5", "Sort"},
                            {"Sort", "900"}}),
                ElementsAre("Price", "52WH%"));
}

TEST_F(MarketWatchTest, TheUserChoosesColumns)
{
    const std::vector<std::string> before = columns();
    auto openDialog = [&] {
        clickMenu("mnuViewSetting");
        return dialog()->findChild<ListView*>();
    };
    auto clickRow = [](ListView* list, std::string_view caption) {
        for (int i = 0; i < list->count(); ++i)
            if (list->row(i).text() == caption) {
                list->scrollIntoView(list->row(i));
                QPoint position(60, i * list->rowHeight() - list->verticalScrollBar()->value() + 5);
                return QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, position);
            }
        ADD_FAILURE() << "no column " << caption;
    };
    ListView* list = openDialog();
    ASSERT_EQ(list->count(), lv->columnCount());
    clickRow(list, "Price");
    clickButton("&Cancel");
    waitForDialogsEnd();
    EXPECT_EQ(columns(), before);

    list = openDialog();
    clickRow(list, "Price"); // goes behind the shown ones
    clickRow(list, "Pi");    // joins them at their end
    QTest::keyClick(list, Qt::Key_Home);
    QTest::keyClick(list, Qt::Key_Down);
    EXPECT_EQ(list->current()->text(), "Change");
    for (auto* button : QApplication::activeWindow()->findChildren<QAbstractButton*>())
        if (button->toolTip() == QLatin1String("Move Up"))
            QTest::mouseClick(button, Qt::LeftButton);
    clickButton("&OK");
    waitForDialogsEnd();

    std::vector<std::string> expected = before;
    std::erase(expected, "Price");
    std::swap(expected[0], expected[1]);
    expected.push_back("Pi");
    EXPECT_EQ(columns(), expected);
    press(Qt::Key_2);
    press(Qt::Key_1);
    EXPECT_EQ(columns(), expected) << "saved with the view";
}

TEST_F(MarketWatchTest, PricesMoveWhileTheUserWorksAndWhileADialogIsOpen)
{
    clickHeader("Volume");
    lv->setCurrent(*lv->find("SBIN"));
    lv->verticalScrollBar()->setValue(100);
    clickPanel(StatusPanel::fontAndColors);
    EXPECT_EQ(dialog()->windowTitle(), QStringLiteral("Font & Colors"));

    std::string order = names(80), volume = figure("SBIN", "Volume");
    server.setTime("10:45");
    clock.advance(7s);
    waitFor([&] { return figure("SBIN", "Volume") != volume; });
    EXPECT_EQ(names(80), order);
    EXPECT_EQ(lv->current()->key(), "SBIN");
    EXPECT_EQ(lv->verticalScrollBar()->value(), 100);
    clickButton("&Cancel");
    waitForDialogsEnd();
}

TEST_F(MarketWatchTest, ADoubleClickOpensTheCompanysChartInTheBrowser)
{
    while (scripts.Count() < 300)
        scripts.Add("S" + std::to_string(scripts.Count()), "S" + std::to_string(scripts.Count()));
    select("M&M");
    lv->onDoubleClick(*lv->current(), 0);
    waitFor([] { return !opened().empty(); });
    EXPECT_THAT(opened(), ElementsAre("https://www.screener.in/company/M%26M/consolidated/#chart"));
}

TEST_F(MarketWatchTest, NewFilesKeepTheUsersPlace)
{
    clickHeader("Price");
    lv->setCurrent(*lv->find("SBIN"));
    lv->verticalScrollBar()->setValue(100);
    scripts.LoadFiles();
    scripts.Remove("ACC");
    window->LoadScripts(Rows::rebuild);
    QTest::qWait(1);
    EXPECT_EQ(lv->count(), 79);
    EXPECT_EQ(status(StatusPanel::dailyAdvances), "100.00%") << "of the files, until the next refresh";
    EXPECT_TRUE(sorted("Price", true));
    EXPECT_EQ(lv->current()->key(), "SBIN");
    EXPECT_EQ(lv->verticalScrollBar()->value(), 100);
}

TEST_F(MarketWatchTest, TheSameClosingPricesHaveTheSameShareOfAdvances)
{
    refreshAt("15:40");
    const std::string share = status(StatusPanel::dailyAdvances);
    window->LoadScripts(Rows::rebuild); // as at the end of a replay
    EXPECT_EQ(status(StatusPanel::dailyAdvances), share);
}

TEST_F(MarketWatchTest, FactoryResetBringsTheServersViewsOrChangesNothing)
{
    suite.config.AdminUser = true; // passes without typing a code
    const std::vector<std::string> factory = columns();
    lv->setColumnWidth(lv->column("Price"), 0);
    clickMenu("mnuSaveSetting");
    const std::vector<std::string> own = columns();

    server.fail("/190/in/fox/CSettings.ini.txt", server::Fault::status(500));
    clickMenu("mnuResetFactory");
    waitFor([&] {
        clock.advance(100ms); // It tries twice.
        return screen.boxes.back().text.starts_with("Error Columns Reset: ");
    });
    EXPECT_EQ(columns(), own);
    EXPECT_EQ(files::readIni(suite.config.ColIniFile(), "View 1", "Price", ""), "0");

    server.heal();
    clickMenu("mnuResetFactory");
    waitFor([&] { return screen.boxes.back().text.starts_with("Great, "); });
    EXPECT_EQ(columns(), factory);
}

TEST_F(MarketWatchTest, WhatIsPluggedInServesEveryWindow)
{
    std::string happened;
    Hooks& hooks = program.hooks;
    hooks.opened.add([&] { happened += "opened with " + std::to_string(program.watch().rowCount()); });
    hooks.listKeys.push_back({'Q', desktop::keys::ctrl, [&] { happened += ", " + program.watch().selected()->iName; }});
    open();
    select("SBIN");
    press(Qt::Key_Q);
    press(Qt::Key_Q, Qt::ControlModifier);
    EXPECT_EQ(happened, "opened with 80, SBIN");
    window.reset();
    EXPECT_EQ(program.watch().selected(), nullptr);
    EXPECT_FALSE(program.refresh.running());
}

TEST_F(MarketWatchTest, SettingsThatCantBeSavedAreAnError)
{
    files::remove(suite.config.ColIniFile());
    files::makeFolder(suite.config.ColIniFile()); // A folder's rights would not stop root.
    EXPECT_THROW(clickMenu("mnuSaveSetting"), Error);
}
