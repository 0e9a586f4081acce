// What windows with a list of stocks share: their stored layout, and their menus.

#include <QVBoxLayout>

#include "platform/desktop/Menu.h"
#include "shared/settings/windows/FormLayout.h"
#include "shared/settings/windows/StockMenus.h"
#include "shared/settings/windows/test/Dialogs.h"

using desktop::ListView;

namespace {

class frmStocks : public desktop::Window
{
public:
    desktop::Control<ListView> lv{*this};

    std::vector<std::string> columns() // as the user sees them
    {
        std::vector<std::string> result;
        for (int column : lv->columnsInOrder())
            result.push_back(lv->column(column).key + " " + text::fromNumber(lv->columnWidth(column)));
        return result;
    }

protected:
    void onLoad() override
    {
        menus().add({{0, "mnuBar", "&Bar"},
                     {1, "mnuBarXXMin", "?"},
                     {0, "mnuExcel", "&Excel"},
                     {1, "mnuExcelXXMin", "?"},
                     {0, "mnuRightClick", ""},
                     {1, "mnurClick", "?"}});
        lv = new ListView;
        (new QVBoxLayout(body()))->addWidget(lv);
        for (const char* key : {"Name", "Change%", "52WH%", "Sort"})
            lv->addColumn({.key = key, .width = 1500});
        lv->setColumnWidth(3, 0);
    }
};

using LayoutTest = Dialogs;

TEST_F(LayoutTest, WindowAndColumnsSurviveARestart)
{
    {
        frmStocks window;
        window.Left(3000);
        window.Top(1500);
        window.Width(6000);
        window.Height(4500);
        window.lv->setColumnPosition(window.lv->column("52WH%"), 1);
        window.lv->setColumnWidth(window.lv->column("Change%"), 1230);
        window.lv->sort(window.lv->column("Change%"), desktop::SortOrder::descending);
        SaveFormLayout(suite, window, *window.lv, "frmStocks");
    }
    Suite restarted(installation.root(), installation.clock);
    frmStocks window;
    LoadFormLayout(restarted, window, *window.lv, "frmStocks");
    EXPECT_EQ(window.Left(), 3000);
    EXPECT_EQ(window.Top(), 1500);
    EXPECT_EQ(window.Width(), 6000);
    EXPECT_EQ(window.Height(), 4500);
    EXPECT_THAT(window.columns(), testing::ElementsAre("52WH% 1500", "Name 1500", "Change% 1230", "Sort 0"));
    EXPECT_EQ(window.lv->sortColumn(), window.lv->column("Change%"));
    EXPECT_EQ(window.lv->sortOrder(), desktop::SortOrder::descending);

    frmStocks other;
    LoadFormLayout(restarted, other, *other.lv, "frmStocks", Columns::restoreWidths);
    EXPECT_THAT(other.columns(), testing::ElementsAre("Name 1500", "Change% 1230", "52WH% 1500", "Sort 0"));
    LoadFormLayout(restarted, window, *window.lv, "frmStocks", Columns::reset);
    EXPECT_THAT(window.columns(), testing::ElementsAre("Name 900", "Change% 900", "52WH% 900", "Sort 0"));
}

TEST_F(LayoutTest, WhatCantBeAppliedIsPassedOver)
{
    frmStocks window;
    window.Left(4500);
    LoadFormLayout(suite, window, *window.lv, "frmStocks");
    EXPECT_EQ(window.Left(), 4500); // Nothing was stored.

    files::writeIni(suite.config.ColIniFile(), "frmStocks",
                    {{"Set", "1"},
                     {"Left", "-100"},
                     {"Top", "300"},
                     {"Height", "high"},
                     {"1", "52WH%"},
                     {"52WH%", "wide"},
                     {"2", "Gone"},
                     {"3", "Change%"},
                     {"SortColumn", "Gone"}});
    double height = window.Height();
    LoadFormLayout(suite, window, *window.lv, "frmStocks");
    EXPECT_NEAR(window.Left(), 200, 7); // to the pixel
    EXPECT_NEAR(window.Top(), 1000, 7);
    EXPECT_EQ(window.Height(), height);
    EXPECT_THAT(window.columns(), testing::ElementsAre("52WH% 1500", "Name 1500", "Change% 900", "Sort 0"));
    EXPECT_EQ(window.lv->sortColumn(), -1);
}

TEST_F(LayoutTest, AMaximisedWindowComesBackMaximisedAndKeepsItsNormalPlace)
{
    frmStocks window;
    window.Left(3000);
    SaveFormLayout(suite, window, *window.lv, "frmStocks");
    window.setState(desktop::WindowState::maximized);
    SaveFormLayout(suite, window, *window.lv, "frmStocks");

    frmStocks restarted;
    LoadFormLayout(suite, restarted, *restarted.lv, "frmStocks");
    EXPECT_EQ(restarted.state(), desktop::WindowState::maximized);
    EXPECT_EQ(restarted.Left(), 3000);
}

std::string entries(desktop::Menus& menus, const char* group)
{
    std::string result;
    for (int i = 0; i < menus.groupSize(group); ++i) {
        desktop::MenuItem& item = menus(group, i);
        result += item.tag + (item.visible() ? "" : " hidden") + (item.enabled() ? "" : " off") + ", ";
    }
    return result;
}

TEST_F(LayoutTest, MinuteEntriesOfTheMenusNeedTheirSource)
{
    frmStocks without;
    without.load();
    BuildRightClickMenu(suite, without);
    BuildIntervalMenus(suite, without);
    EXPECT_EQ(entries(without.menus(), "mnurClick"),
              "B2 off, B5 off, B15 off, BD, BW, , E2 off, E5 off, E15 off, ED, EW, , DMAOXA, HD hidden, HW hidden, , "
              "EI, EG, , AAN, , BUY, SELL, , DDB, , SCREENER, TRADINGVIEW, YAHOOFINANCE, GOOGLEFINANCE, , STKY, ");
    EXPECT_EQ(entries(without.menus(), "mnuBarXXMin"), "2 off, 5 off, 15 off, 0, 100, 200, 0, 300, ");

    suite.config.useYahoo = true;
    frmStocks with;
    with.load();
    BuildIntervalMenus(suite, with, true);
    EXPECT_EQ(entries(with.menus(), "mnuBarXXMin"), "2, 5, 15, 0, 100, 200, 0, 300, 0, 100, ");
    EXPECT_EQ(entries(with.menus(), "mnuExcelXXMin"), "15, 5, 2, 0, 100, 200, 0, DMAOXA, ");
    EXPECT_EQ(with.menus()("mnuBarXXMin", 0).caption(), "02 MIN");
    EXPECT_EQ(with.menus()("mnuBarXXMin", 9).caption(), "Set DAILY Default");
}

}
