// Columns and windows as the user arranges them, and as they come back.

#include "shared/windows/list/ColumnProfile.h"
#include "shared/windows/list/frmColumnSettings.h"
#include "shared/windows/list/test/ListWindow.h"

using LayoutTest = ListWindow;

namespace {
constexpr const char* asBuilt = "Name 1500, Price 1500, Change% 1500, Call 1500";
}

TEST_F(LayoutTest, WindowAndColumnsSurviveARestart)
{
    {
        frmStocks window(suite, actions);
        window.Left(3000);
        window.Top(1500);
        window.Width(6000);
        window.Height(4500);
        window.lv->setColumnPosition(window.lv->column("Call"), 1);
        window.lv->setColumnWidth(window.lv->column("Change%"), 1230);
        window.tools.sortBy(window.lv->column("Change%"));
        window.show();
        ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
        window.tools.saveLayout();
        window.hide();
        window.Left(4500); // A hidden window has no frame, which moves it.
        window.tools.saveLayout();
    }
    frmStocks window(suite, actions);
    window.tools.loadLayout();
    EXPECT_EQ(window.Left(), 3000);
    EXPECT_EQ(window.Top(), 1500);
    EXPECT_EQ(window.Width(), 6000);
    EXPECT_EQ(window.Height(), 4500);
    EXPECT_EQ(window.columns(), "Call 1500, Name 1500, Price 1500, Change% 1230");
    EXPECT_EQ(window.names(), "ACC M&M MRF");

    frmStocks other(suite, actions);
    other.tools.loadLayout(Columns::restoreWidths);
    EXPECT_EQ(other.columns(), "Name 1500, Price 1500, Change% 1230, Call 1500");
    window.tools.loadLayout(Columns::reset);
    EXPECT_EQ(window.columns(), "Name 900, Price 900, Change% 900, Call 900");
}

TEST_F(LayoutTest, WhatCantBeAppliedIsPassedOver)
{
    frmStocks window(suite, actions);
    window.Left(4500);
    for (Columns columns : {Columns::restore, Columns::reset}) { // Nothing was stored.
        window.tools.loadLayout(columns);
        EXPECT_EQ(window.Left(), 4500);
        EXPECT_EQ(window.columns(), asBuilt);
    }

    files::writeIni(suite.config.ColIniFile(), "frmStocks",
                    {{"Set", "1"}, {"Left", "-100"}, {"Top", "300"}, {"Height", "high"}, {"SortColumn", "Gone"}});
    double height = window.Height();
    window.tools.loadLayout();
    EXPECT_NEAR(window.Left(), 200, 7); // to the pixel
    EXPECT_NEAR(window.Top(), 1000, 7);
    EXPECT_EQ(window.Height(), height);
    EXPECT_EQ(window.lv->sortColumn(), -1);
}

TEST_F(LayoutTest, AMaximisedWindowComesBackMaximisedAndKeepsItsNormalPlace)
{
    frmStocks window(suite, actions);
    window.Left(3000);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
    window.tools.saveLayout();
    window.setState(desktop::WindowState::maximized);
    window.tools.saveLayout();

    frmStocks restarted(suite, actions);
    restarted.tools.loadLayout();
    EXPECT_EQ(restarted.state(), desktop::WindowState::maximized);
    EXPECT_EQ(restarted.Left(), 3000);
}

TEST_F(LayoutTest, ProfilesOfOtherVersionsAreReadWithoutHarm)
{
    const struct {
        const char *lines, *expected;
        Apply apply = Apply::widthsAndOrder;
    } cases[] = {
        {"", asBuilt},
        {"1=Call|Call=wide|2=Gone|3=Price", "Call 1500, Name 1500, Price 900, Change% 1500"},
        {"1=Sort|Sort=900|2=Call|Call=0|3=Change%|4=Price|5=Name|Name=600", "Call 0, Change% 900, Price 900, Name 600"},
        {"1=Price|2=Name|3=Call|4=Change%|5=Price|Price=-5", "Price 0, Name 900, Call 900, Change% 900"},
        {"1=Call|Call=600|2=Price", "Call 600, Price 0, Name 0, Change% 0", Apply::onlyThese},
    };
    for (const auto& each : cases) {
        files::replace(folder / "views.ini", "[View 1]\r\n" + text::replace(each.lines, "|", "\r\n"));
        frmStocks window(suite, actions);
        ApplyColumnProfile(suite, {"View 1", folder / "views.ini"}, *window.lv, each.apply);
        EXPECT_EQ(window.columns(), each.expected) << each.lines;
    }
}

TEST_F(LayoutTest, ChosenColumnsCountAfterOKAndAreStored)
{
    frmStocks window(suite, actions);
    window.lv->setColumnWidth(3, 0);
    window.show();
    auto choose = [&](const char* button) {
        window.menus()("mnuColumnSettings").click();
        auto& chooser = static_cast<frmColumnSettings&>(dialog("Column Settings - View 1"));
        desktop::ListView& rows = *chooser.lv;
        for (int row : {1, 3}) // on the text of one, on the box of the other
            QTest::mouseClick(rows.viewport(), Qt::LeftButton, {}, {row == 1 ? 90 : 8, row * rows.rowHeight() + 10});
        EXPECT_EQ(rows.row(1).toolTip(), "Check to Add");
        chooser.LVDragDropSingle(&rows.row(3), &rows.row(1));
        chooser.LVDragDropSingle(&rows.row(0), nullptr);
        click(chooser, button);
        waitFor([] { return shown().size() == 1; });
        QCoreApplication::processEvents();
    };
    choose("&Cancel");
    EXPECT_EQ(window.columns(), "Name 1500, Price 1500, Change% 1500, Call 0");
    window.tools.allowReorder = false;
    choose("&OK");
    EXPECT_EQ(window.columns(), "Name 1500, Price 0, Change% 1500, Call 900");
    window.tools.allowReorder = true;
    window.lv->setColumnWidth(1, 1200);
    window.lv->setColumnWidth(3, 0);
    choose("&OK");

    frmStocks restarted(suite, actions);
    restarted.tools.loadLayout();
    EXPECT_EQ(restarted.columns(), "Name 1500, Call 900, Price 0, Change% 1500");
}
