#include "main/formulas/FormulaTools.h"

#include <gmock/gmock.h>

#include "main/formulas/frmSQLTracker.h"
#include "main/hooks/Hooks.h"
#include "main/test/MainWindowTest.h"
#include "platform/desktop/Menu.h"
#include "shared/windows/alerts/frmSQL.h"
#include "shared/windows/filters/frmSQLFilters.h"
#include "testing/FileChooser.h"
#include "testing/Opened.h"
#include "testing/Recorder.h"

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct FormulaToolsTest : MainWindowTest {
    FormulaToolsTest() : MainWindowTest({.stocks = 20, .administrator = true}) { open(); }

    frmSQLFilters& editor(std::string_view caption = "Code Filters - Brackmoor - SQLScripts.SQL")
    {
        return static_cast<frmSQLFilters&>(dialog(caption));
    }
    std::string told()
    {
        waitFor([&] { return !screen.boxes.empty() && !text::contains(screen.boxes.back().text, "Are you sure"); });
        return screen.boxes.empty() ? "" : std::exchange(screen.boxes, {}).back().text;
    }
};

TEST_F(FormulaToolsTest, AFilterOfTwoLinesNarrowsTheWatchAndComesBackFromTheServer)
{
    press(Qt::Key_Slash);
    editor().menus()("mnuNew").click();
    auto& code = static_cast<frmSQL&>(dialog("Code - New"));
    code.name("Cheap & rising");
    code.formula("Change% > 0\r\nPrice < 3000");
    click(code, "&OK");
    frmSQLFilters& first = editor();
    first.lv->setFocus();
    press(first, Qt::Key_Return);
    std::vector<const Script*> expected;
    for (const Script& stock : scripts) {
        if (stock.dChangePerc > 0 && stock.Price < 3000)
            expected.push_back(&stock);
    }
    EXPECT_THAT(expected, testing::SizeIs(testing::Gt(1)));
    EXPECT_EQ(program.watch().rows(), expected);
    first.menus()("mnuRemoveScriptFilter").click();
    EXPECT_EQ(lv->count(), scripts.Count());

    const CodeFilters typed = first.filters();
    first.menus()("mnuSaveOnServer").click();
    EXPECT_EQ(told(), "Saved Successfully");
    first.unload();
    clickMenu("mnuSQLFilters");
    frmSQLFilters& second = editor();
    EXPECT_EQ(second.filters(), typed);

    second.menus()("mnuNewFile").click();
    auto restore = [&] {
        second.menus()("mnuRestoreFromServer").click();
        press(dialog("Brackmoor"), Qt::Key_Return);
        return told();
    };
    server.fail("*", server::Fault::errorPage());
    EXPECT_THAT(restore(), HasSubstr("Error Opening File - "));
    EXPECT_FALSE(files::exists(folder / "fire/SQLScripts.sql"));
    server.heal();
    EXPECT_THAT(restore(), HasSubstr("Restored Successfully."));
    EXPECT_EQ(second.filters(), typed);
}

TEST_F(FormulaToolsTest, CodeTrackersOpensOneListAndEachPickATracker)
{
    files::replace(suite.config.SQLFile(), "Indices~~~inIndex\r\nTypo~~~Prise > 1\r\n");
    clickMenu("mnuSQLTrackers");
    clickMenu("mnuSQLTrackers");
    frmSQLFilters& list = editor("Open Code Tracker - Brackmoor - SQLScripts.SQL");
    EXPECT_EQ(shown().size(), 2);
    list.lv->onDoubleClick(list.lv->row(0), 0);
    EXPECT_EQ(static_cast<frmSQLTracker&>(dialog("Indices - Code Tracker")).lv->row(0).text(), "^NIFTY");
    list.lv->setCurrent(list.lv->row(1));
    list.menus()("mnuOpenJexFilters").click();
    EXPECT_THAT(dialog("Typo - Code Tracker").statusBar().text(1), HasSubstr("\"Prise\""));
}

TEST_F(FormulaToolsTest, TheUnitTestWritesItsLinesUpToTheFirstThatFails)
{
    const std::string result = folder / "fire/testu.txt";
    clickMenu("mnuUnitTest");
    EXPECT_THAT(told(), HasSubstr("SQLTest.txt\nFile Not Found"));

    files::replace(folder / "fox/SQLTest.txt", " Name\r\n\r\nLDC\r\n");
    clickMenu("mnuUnitTest");
    ASSERT_TRUE(waitFor([] { return !opened().empty(); }));
    EXPECT_EQ(opened().back(), result);
    const std::string close = text::fromNumber(scripts.Item("RELIANCE").dClose);
    EXPECT_EQ(files::read(result), " Name\t\t iName\tRELIANCE\r\nLDC\t\t LDC\t" + close + "\r\n");

    files::replace(folder / "fox/SQLTest.txt", "1 + 1\r\nPrise\r\n3\r\n");
    clickMenu("mnuUnitTest");
    EXPECT_THAT(told(), testing::StartsWith("Prise >>  Prise\n"));
    EXPECT_EQ(files::read(result), "1 + 1\t\t 1 + 1\t2\r\n");
}

/// The test moves the prices; the feed brings none.
struct TrackerTest : FormulaToolsTest {
    TrackerTest()
    {
        for (const char* page : {"/190/feed1.php", "/190/feed2.php"})
            server.fail(page, server::Fault::body("OK"));
        acc.Price = 100;
    }

    frmSQLTracker& track(const std::string& formula)
    {
        program.formulaTools.OpenCodeTracker(formula, "T");
        tracker = &static_cast<frmSQLTracker&>(dialog("T - Code Tracker"));
        clock.advance(10s);
        return *tracker;
    }
    void moveTo(double price)
    {
        acc.Price = price;
        clock.advance(2s);
    }
    std::string cell(const char* key) const
    {
        const desktop::ListRow* row = tracker->lv->find(acc.iName);
        return row ? row->text(tracker->lv->column(key)) : "no row";
    }
    void choose(std::string_view entry) { tracker->menus()(entry).click(); }

    Script& acc = scripts.Item("M&M");
    frmSQLTracker* tracker = nullptr;
    Recorder notifier{suite, {suite.config.CallExe()}};
};

TEST_F(TrackerTest, AStockComesGoesAndComesAgainWithItsPrice)
{
    suite.common.WriteIniValue("JexFilter.AlertON", "True", "Settings");
    track("Name = \"M|M\" & Price >= 100");
    const int atTime = tracker->lv->column("@Time");
    EXPECT_NE(tracker->lv->row(0).color(atTime), desktop::noColor);
    moveTo(102);
    EXPECT_EQ(cell("Price") + " " + cell("@Price") + " " + cell("@Price%"), "102.00 100.00 2.00%");
    EXPECT_EQ(tracker->statusBar().text(1), "1 Stocks Found...");
    EXPECT_THAT(notifier.rest(), testing::IsEmpty());

    moveTo(99);
    EXPECT_EQ(cell("Price"), "no row");
    suite.config.ServerTime += 5;
    acc.dChangePerc = 2.15;
    moveTo(104.5);
    EXPECT_EQ(cell("@Time") + " " + cell("@Price") + " " + cell("@Price%"), "10:35 104.50 0.00%");
    EXPECT_EQ(tracker->lv->row(0).color(atTime), desktop::noColor);
    EXPECT_EQ(notifier.next(), "quistel M&M|JexFAlert - M&M - 104.5 (2.15%)|M&M (2.15%) - T - Code Tracker|0|"
                               "Name = \"M/M\" & Price >= 100|0|6|0");

    choose("mnuKeepStockAlwaysInList");
    moveTo(94.05);
    EXPECT_EQ(cell("@Price%"), "-10.00%");
    moveTo(105);
    EXPECT_THAT(notifier.rest(), testing::IsEmpty());
}

TEST_F(TrackerTest, RowsFollowTheirNamesWhenTheCollectionChanges)
{
    track("Price >= 0");
    const std::string first = scripts.Item(1).iName;
    scripts.Remove(1);
    scripts.Remove("M&M");
    scripts.Add("M&M", "M&M").Price = 110;
    clock.advance(2s);
    EXPECT_EQ(tracker->lv->count(), scripts.Count());
    EXPECT_FALSE(tracker->lv->find(first));
    EXPECT_EQ(cell("Price") + " " + cell("@Price"), "110.00 100.00");
}

TEST_F(TrackerTest, AStockOnWhichTheFormulaFailsIsNoMatch)
{
    track("1 / (Price - 100) > -1000");
    EXPECT_EQ(tracker->lv->count(), scripts.Count() - 1);
    EXPECT_EQ(cell("Price"), "no row");
}

TEST_F(TrackerTest, ANewDayAndItsFirstTradeBeginItAnew)
{
    auto entered = [&] { return cell("@Time") + " " + cell("@Price"); };
    track("Price > 0");
    clock.advance(4min);
    EXPECT_EQ(entered(), "10:30 100.00");
    EXPECT_EQ(tracker->statusBar().text(1), "19 Stocks Found... Old prices: none since 10:30");

    suite.config.RefreshON = false;
    moveTo(102);
    EXPECT_EQ(cell("Price"), "102.00") << "the close";

    // The next day's files are loaded, and the market is still closed.
    ++suite.config.Files123Date;
    suite.config.ServerTime = suite.config.Files123OpenTime() - 5;
    for (Script& stock : scripts) {
        stock.dHigh = stock.dLow = stock.dVolume = 0;
        stock.ResetLastMin();
    }
    moveTo(101);
    EXPECT_EQ(entered(), "09:10 101.00");

    suite.config.ServerTime += 5;
    suite.config.RefreshON = true;
    clock.advance(10s);
    EXPECT_EQ(entered(), "09:10 101.00") << "no trade yet";
    acc.dHigh = acc.dVolume = 103;
    moveTo(103);
    EXPECT_EQ(entered(), "09:15 103.00");
    moveTo(104);
    EXPECT_EQ(entered(), "09:15 103.00");
}

TEST_F(TrackerTest, AfterASleepItsPricesAreOldUntilTheServerAnswers)
{
    track("Price > 0");
    server.stop();
    clock.set(clock.now() + 3h);
    clock.advance(4min);
    EXPECT_EQ(tracker->statusBar().text(1), "19 Stocks Found... Old prices: none since 10:30");
    moveTo(0);
    EXPECT_EQ(cell("Price"), "100.00") << "They may be another day's.";
}

TEST_F(TrackerTest, TheClosingPricesDecideTheLastChoiceWhenItMissedTheClose)
{
    track("Price >= 100");
    suite.config.RefreshON = false;
    moveTo(99);
    EXPECT_EQ(cell("Price"), "99.00");
    acc.PriceMinute = suite.config.Files123CloseTime() + 3;
    moveTo(98);
    EXPECT_EQ(cell("Price"), "no row");
}

TEST_F(TrackerTest, ABackfillAfterTheCloseDecidesAnew)
{
    track("Price > High(916 to 930)");
    suite.config.RefreshON = false;
    moveTo(101);
    EXPECT_EQ(cell("Price"), "101.00") << "Minutes that nobody knows count as 0.";
    acc.BackFill("~100'120'90'5'5");
    events::runToEnd(program.hooks.replyRead.await(""));
    EXPECT_EQ(cell("Price"), "no row");
}

TEST_F(TrackerTest, AFaultyFormulaLeavesTheOldOneInForce)
{
    press(Qt::Key_Question, Qt::ShiftModifier);
    tracker = &static_cast<frmSQLTracker&>(dialog("MiTest - Code Tracker"));
    EXPECT_EQ(tracker->lv->count(), 0);
    type(*tracker, "Price = 100");
    press(*tracker, Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(tracker->caption(), "Price = 100... - Code Tracker");
    type(*tracker, " & Volumen > 1");
    press(*tracker, Qt::Key_Return);
    EXPECT_THAT(told(), testing::StartsWith("Error in Code: Unknown word \"Volumen\""));
    EXPECT_EQ(tracker->txtSQL->selectedText(), QLatin1String("Volumen"));
    clock.advance(12s);
    EXPECT_EQ(cell("Price"), "100.00");

    tracker->txtSQL->formula("Price / (Price - Price) > 1");
    press(*tracker, Qt::Key_Return);
    EXPECT_EQ(tracker->statusBar().text(1), "0 Stocks found...");
}

TEST_F(TrackerTest, ItsFileBringsItBackAndNewForgetsThatFile)
{
    const std::string file = folder / "alpha.us";
    track("Price = 100");
    choose("mnuSoundON");
    tracker->lv->setColumnWidth(tracker->lv->column("Change%"), 1500);
    tracker->lv->setColumnPosition(tracker->lv->column("@Time"), 2);
    choose("mnuSave");
    chooseFile(folder / "alpha");
    EXPECT_EQ(tracker->caption(), "alpha - SQL Tracker");
    const std::string saved = files::read(file);

    choose("mnuSoundON");
    choose("mnuNew");
    clock.advance(2s);
    EXPECT_EQ(tracker->lv->count(), 0);
    screen.answer = false;
    choose("mnuSave");
    chooseFile(file);
    EXPECT_THAT(told(), HasSubstr("File already exists"));
    EXPECT_EQ(files::read(file), saved);

    choose("mnuOpen");
    chooseFile(file);
    EXPECT_EQ(tracker->caption(), "alpha - Code Tracker");
    EXPECT_EQ(cell("Price"), "100.00");
    EXPECT_TRUE(tracker->menus()("mnuSoundON").checked());
    EXPECT_EQ(tracker->lv->columnWidth(tracker->lv->column("Change%")), 1500);
    EXPECT_EQ(tracker->lv->columnPosition(tracker->lv->column("@Time")), 2);
}

TEST_F(TrackerTest, ATradeIsOfferedAtTheRowsPrice)
{
    std::string trade;
    program.hooks.words["SELL"] = [&](const CommandFields& fields) { trade = fields.text(1) + " " + fields.text(2); };
    track("Price = 100");
    choose("mnurClickSELL");
    EXPECT_EQ(trade, "M&M 100.00");
}

}
