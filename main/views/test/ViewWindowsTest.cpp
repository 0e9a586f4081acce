#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <gmock/gmock.h>

#include "main/filters/Filters.h"
#include "main/test/MainWindowTest.h"
#include "main/tradebook/frmTrade.h"
#include "main/views/frmMiTupka.h"
#include "main/views/frmMiTupkaColumn.h"
#include "main/views/frmMiTupkaDef.h"
#include "main/views/test/Columns.h"
#include "platform/desktop/Menu.h"
#include "testing/Recorder.h"

using namespace std::chrono_literals;
using desktop::ListRow;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct ViewWindowsTest : MainWindowTest {
    explicit ViewWindowsTest(bool administrator = false)
        : MainWindowTest({.stocks = 20, .administrator = administrator})
    {
        open();
    }

    void openView(const std::vector<std::string>& lines)
    {
        writeView(suite, 1, lines);
        clickMenu("mnuMiTupka");
        view = &static_cast<frmMiTupka&>(dialog("TUPKA - View1 - Mine - Brackmoor"));
    }
    void choose(std::string_view entry) { view->menus()(entry).click(); }
    frmMiTupkaDef& openEditor()
    {
        choose("mnuEditView");
        return static_cast<frmMiTupkaDef&>(dialog("TUPKA Edit - View1"));
    }
    /// Types into the input box that opens.
    static void answer(std::string_view caption, const char* text)
    {
        desktop::Window& box = dialog(caption);
        box.findChild<QLineEdit*>()->setText(desktop::qt(text));
        press(box, Qt::Key_Return);
    }
    /// The texts of the message boxes since the last call, once there are so many.
    std::vector<std::string> told(std::size_t count)
    {
        waitFor([&] { return screen.boxes.size() >= count; });
        std::vector<std::string> texts;
        for (const MessageBox& box : std::exchange(screen.boxes, {}))
            texts.push_back(box.text);
        return texts;
    }
    static std::vector<std::string> texts(const desktop::ListView& list, int column = 0)
    {
        std::vector<std::string> cells;
        for (const ListRow& row : list.rows())
            cells.push_back(row.text(column));
        return cells;
    }

    frmMiTupka* view = nullptr;
};

struct AdministratorsViewTest : ViewWindowsTest {
    AdministratorsViewTest() : ViewWindowsTest(true) {}
};

TEST_F(ViewWindowsTest, MovesWithTheFeedAndTheFiltersOfTheMarketWatch)
{
    openView({"Price~Price~0.00~900", "First~Price~0.00~900~Right~~×"});
    EXPECT_EQ(texts(*view->lv), texts(*lv));
    const std::vector<std::string> first = texts(*view->lv, 1);
    refreshAt("11:30");
    for (const ListRow& row : view->lv->rows())
        EXPECT_EQ(row.text(1), text::format(scripts.Item(row.key()).Price, "0.00"));
    EXPECT_NE(texts(*view->lv, 1), first);
    EXPECT_EQ(texts(*view->lv, 2), first);
    EXPECT_EQ(view->statusBar().text(1), status());
    clock.advance(35s);
    waitFor([&] { return !program.refresh.refreshing(); });
    EXPECT_EQ(view->statusBar().text(10), status(StatusPanel::clock));

    program.filters.AddFreeScript("Price > 1000");
    program.filters.ApplyFilter();
    EXPECT_LT(view->lv->count(), scripts.Count());
    EXPECT_EQ(texts(*view->lv), texts(*lv));
    for (const ListRow& row : view->lv->rows())
        EXPECT_THAT(first, testing::Contains(row.text(2)));
    choose("mnuFilterRemove");
    EXPECT_EQ(view->lv->count(), scripts.Count());
    EXPECT_THAT(texts(*view->lv, 1), testing::Each(testing::Not(IsEmpty())));
    program.filters.AddFreeScript("Price > 1000");
    program.filters.ApplyFilter();
    press(*view, Qt::Key_Escape);
    EXPECT_EQ(view->lv->count(), scripts.Count());

    open(); // as after "Update Files"
    EXPECT_EQ(view->lv->count(), scripts.Count());
    EXPECT_EQ(texts(*view->lv, 2), texts(*view->lv, 1));
    choose("mnuExit");
    refreshAt("11:40");
    EXPECT_THAT(told(0), IsEmpty());
}

TEST_F(ViewWindowsTest, TheDaysFirstTradesReplaceWhatAColumnKeptOfTheLastClose)
{
    for (Script& record : scripts)
        record.dHigh = record.dLow = record.dVolume = 0;
    openView({"First~Price~0.00~900~Right~~×"});
    const std::vector<std::string> lastClose = texts(*view->lv, 1);
    refreshAt("11:30");
    const std::vector<std::string> first = texts(*view->lv, 1);
    EXPECT_NE(first, lastClose);
    refreshAt("12:30");
    EXPECT_EQ(texts(*view->lv, 1), first);

    server.fail("*", server::Fault::status(503));
    clock.advance(5min);
    EXPECT_TRUE(waitFor([&] { return text::contains(view->statusBar().text(1), "Old prices: none since 10:3"); }));
}

TEST_F(ViewWindowsTest, AlertsComeOnlyFromRefreshesAndWhileTheyAreOn)
{
    Script& stock = scripts.Item(8);
    const std::string column = R"(~IF2(inBan, "a|b", False, "")~0~900~Left~×~~×)";
    const std::string calls = suite.config.fireDir() + "Call.txt";
    auto alertsAfter = [&](bool banned, const char* time) {
        stock.inBan = banned;
        refreshAt(time);
        return std::ranges::count_if(files::lines(calls, files::EmptyLines::skip), [&](const std::string& line) {
            return text::piece(line, '|', 2).starts_with(stock.iName + ": Ban - a") &&
                   text::split(line, "|").size() == 9;
        });
    };
    files::replace(calls, "");
    stock.inBan = true;
    openView({"Ban" + column});
    EXPECT_EQ(view->lv->find(stock.iName)->toolTip(), "Ban in F&O");
    EXPECT_EQ(alertsAfter(true, "10:31"), 0);
    EXPECT_EQ(alertsAfter(false, "10:32"), 0);
    EXPECT_EQ(alertsAfter(true, "10:33"), 1);
    choose("mnuAlertFlag");
    EXPECT_EQ(alertsAfter(false, "10:34"), 1);
    EXPECT_EQ(alertsAfter(true, "10:35"), 1);
}

TEST_F(ViewWindowsTest, SortsByTheFigureWhateverItsFormat)
{
    openView({R"(Worth~IF2(Price < 500, "", True, Price * 1000)~Rs #,##0~900)"});
    for (bool descending : {true, false}) {
        view->lv->onHeaderClick(1);
        std::vector<double> prices;
        for (const ListRow& row : view->lv->rows())
            if (!row.text(1).empty())
                prices.push_back(scripts.Item(row.key()).Price * (descending ? -1 : 1));
        EXPECT_GT(prices.size(), 5);
        EXPECT_TRUE(std::ranges::is_sorted(prices));
        EXPECT_EQ(view->lv->row(view->lv->count() - 1).text(1), "");
    }
}

TEST_F(ViewWindowsTest, AnotherViewSavesTheWidthsAndSaveAsCopies)
{
    writeView(suite, 12, {"Low~Low~0~700"}, "L&T");
    openView({"Price~Price~0.00~900"});
    view->lv->setColumnWidth(1, 2000);
    choose("mnuView12");
    EXPECT_THAT(linesOfView(suite, 1), ElementsAre("Price~Price~0.00~2000~~~~~~"));
    EXPECT_EQ(view->lv->column(1).caption, "Low");
    EXPECT_EQ(suite.common.ReadIniValue("MiTupkaIndex", "Settings"), "12");

    choose("mnuViewSaveAs");
    click(dialog("View12 Save As"), "&Save");
    EXPECT_THAT(told(1), ElementsAre("Are you sure you want to overwrite \"View1 - Mine\" View?"));
    EXPECT_EQ(linesOfView(suite, 1), linesOfView(suite, 12));
    EXPECT_EQ(view->caption(), "TUPKA - View1 - L&T - Brackmoor");
    EXPECT_EQ(view->menus()("mnuView1").caption(), "View1 - L&&T");
    EXPECT_TRUE(view->menus()("mnuView1").checked());
    choose("mnuView13");
    EXPECT_EQ(view->caption(), "TUPKA - View13 - Brackmoor");
}

TEST_F(ViewWindowsTest, AColumnIsCheckedAsItWillBeStored)
{
    openView({});
    frmMiTupkaDef& editor = openEditor();
    click(editor, "New Column");
    auto& column = static_cast<frmMiTupkaColumn&>(dialog("New - Column"));
    type(column, "Ga~in%\t");
    EXPECT_TRUE(column.chkApplyColor->isChecked());
    EXPECT_EQ(column.focusWidget(), column.txtSQL);

    column.txtSQL->setPlainText(desktop::qt("High ~ Low")); // which joins two texts as long as it has its "~"
    click(column, "Add && New");
    EXPECT_THAT(told(2), ElementsAre(StartsWith("Error in SQL: "), StartsWith("There is error in SQL")));
    column.txtSQL->setPlainText(desktop::qt("High - Prize"));
    click(column, "Verify JexScript");
    EXPECT_THAT(told(1), ElementsAre(HasSubstr("Prize")));
    EXPECT_EQ(desktop::utf8(column.txtSQL->textCursor().selectedText()), "Prize");

    column.txtSQL->setPlainText(desktop::qt("1 / (Price - Price)"));
    click(column, "Verify JexScript");
    EXPECT_THAT(told(1), ElementsAre("Code Verified Successfully. No Errors"));
    column.txtSQL->setPlainText(desktop::qt("Price -\nOpen"));
    column.txtWidth->setText(desktop::qt("12a"));
    click(column, "Add && New");
    EXPECT_THAT(told(1), ElementsAre("Please enter Length for the Column to display"));
    column.txtWidth->setText(desktop::qt("900"));
    click(column, "Add && New");
    type(column, "Buys\t@BUY");
    column.chkPrintFirst->click();
    column.chkAlertFirst->click();
    column.chkPrintFirst->click();
    click(column, "Add && Close");
    EXPECT_THAT(linesOfView(suite, 1), IsEmpty());

    click(dialog("TUPKA Edit - View1"), "Save && Close");
    waitFor([&] { return view->lv->columnCount() == 3; });
    EXPECT_THAT(linesOfView(suite, 1),
                ElementsAre("Gain%~Price - Open~0.00%~900~Right~~~~×~", "Buys~@BUY~0.00~900~Right~~~~~"));
}

TEST_F(ViewWindowsTest, EveryReadyNameIsAFormulaThatNoStockMakesAnErrorOf)
{
    frmMiTupkaColumn column(suite, scripts);
    column.add({});
    column.show();
    EXPECT_EQ(column.txtLabel->count(), 115);
    for (int index = 0; index < column.txtLabel->count(); ++index) {
        column.txtLabel->setCurrentIndex(index);
        click(column, "↓");
        const std::string formula = desktop::utf8(column.txtSQL->toPlainText());
        EXPECT_NO_THROW(scripts.Item("ACC").Eval(scripts.FormatScript(formula))) << formula;

        writeView(suite, 1, {"Ready~" + formula + "~0.00~1000"});
        OpenedView opened(suite, scripts, 1);
        for (const Script& stock : scripts) { // One is ten days old, and one has never traded.
            ViewRow row{&stock};
            opened.RefreshRow(row);
        }
        EXPECT_THAT(opened.takeFaults(), IsEmpty()) << formula;
    }
}

TEST_F(ViewWindowsTest, AllExistingColumnsWorkAndNoViewGetsMoreThanFifty)
{
    openView({});
    frmMiTupkaDef& editor = openEditor();
    auto addAll = [&] {
        click(editor, "Existing Columns");
        auto& library = static_cast<frmMiTupkaDef&>(dialog("Existing Columns"));
        const double width = library.lv->columnWidth(ColumnRow::comment);
        library.lv->resizeColumnToContents(ColumnRow::comment);
        EXPECT_EQ(library.lv->columnWidth(ColumnRow::comment), width) << "An explanation is cut.";
        for (ListRow& row : library.lv->rows())
            row.setChecked(true);
        click(library, "OK");
        dialog("TUPKA Edit - View1");
    };
    addAll();
    const int offered = editor.lv->count();
    ASSERT_GT(offered, 25);
    addAll();
    click(editor, "Save && Close");
    click(editor, "New Column");
    EXPECT_THAT(told(2), ElementsAre(HasSubstr("Only 50 Columns"), HasSubstr("already added 50")));
    EXPECT_THAT(linesOfView(suite, 1), IsEmpty());

    for (ListRow& row : editor.lv->rows())
        row.setSelected(row.index() >= offered);
    click(editor, "Delete Columns");
    told(2);
    click(editor, "Save && Close");
    waitFor([&] { return view->lv->columnCount() == offered + 1; });
    refreshAt("11:30");
    QTest::qWait(1);
    EXPECT_THAT(told(0), IsEmpty());
}

TEST_F(AdministratorsViewTest, RowsMoveAndSaveAsOpensTheOtherView)
{
    openView({"1~1~0~900", "2~2~0~900", "3~3~0~900", "4~4~0~900", "5~5~0~900"});
    frmMiTupkaDef& editor = openEditor();
    desktop::ListView& list = *editor.lv;
    list.onDrop(list.row(0), &list.row(3));
    click(editor, "Move Down");
    click(editor, "Move Down");
    EXPECT_EQ(text::join(texts(list), ""), "23451");
    editor.menus()("mnuArrangeColumns").click();
    for (auto [index, order] : {std::pair(4, "12345"), {3, "14235"}, {0, "41235"}}) {
        ListRow& row = list.row(index);
        row.setChecked(!row.checked());
        list.onCheck(row);
        EXPECT_EQ(text::join(texts(list), ""), order);
    }

    editor.menus()("mnuSaveViewAs").click();
    click(dialog("View1 Save As"), "&Save");
    click(dialog("TUPKA Edit - View2"), "Save && Close");
    dialog("TUPKA - View2 - Mine - Brackmoor");
    EXPECT_EQ(view->lv->column(1).caption, "4");
    EXPECT_THAT(linesOfView(suite, 1).front(), StartsWith("1~"));
}

TEST_F(AdministratorsViewTest, ASharedViewArrivesInAnotherInstallation)
{
    openView({R"(A+B~IF2(Price > 1 & Name <> "M&M", "50% ₹", False, "")~0~900~Left~×~~~~in $)", "B~Low~0~900"});
    server.fail("/data/post.php", server::Fault::errorPage(), 1);
    choose("mnuUploadViewAs");
    answer("Brackmoor", "Abc.1");
    EXPECT_THAT(told(3).back(), HasSubstr("not stored"));
    choose("mnuUploadViewAs");
    answer("Brackmoor", "Abc.1");
    EXPECT_THAT(told(3).back(), StartsWith("Hureeee View Successfully Saved as \"abc.1\""));

    Installation second;
    server.writeSettings(second.iniFile());
    Suite other(second.root(), second.clock);
    events::runToEnd(ViewFile::download(other, "ABC.1", ViewFile::online));
    EXPECT_EQ(linesOfView(other, ViewFile::online), linesOfView(suite, 1));

    choose("mnuView22");
    answer("Online View", "abc.1");
    dialog("TUPKA - View22 - Mine - Brackmoor");
    server.fail("/data/page.txt", server::Fault::errorPage());
    for (const char* id : {"nobody.1", "page", "../190/st", "  "}) {
        choose("mnuView22");
        answer("Online View", id);
        EXPECT_EQ(told(1).size(), 1) << id;
        EXPECT_EQ(linesOfView(suite, ViewFile::online), linesOfView(suite, 1)) << id;
    }
}

TEST_F(AdministratorsViewTest, TheLibraryIsReplacedOnlyWithThePassword)
{
    openView({"Price~Price~0~900"});
    frmMiTupkaDef& editor = openEditor();
    suite.common.WriteIniValue("AdminPassword", "abc", "Keys");
    editor.menus()("mnuUploadExistingColumns").click();
    EXPECT_EQ(dialog("Brackmoor").findChild<QLineEdit*>()->echoMode(), QLineEdit::Password);
    answer("Brackmoor", "ABC");
    dialog("TUPKA Edit - View1");
    EXPECT_EQ(told(2).size(), 2);
    EXPECT_EQ(server.count("/data/post.php"), 0);

    editor.menus()("mnuUploadExistingColumns").click();
    answer("Brackmoor", "abc");
    EXPECT_EQ(told(3).back(), "Existing Columns uploaded Successfully...");
    events::runToEnd(ViewFile::download(suite, std::string(libraryId), ViewFile::library));
    EXPECT_EQ(linesOfView(suite, ViewFile::library), linesOfView(suite, 1));
}

TEST_F(ViewWindowsTest, TheServerKeepsItsLibraryFromOtherUsers)
{
    writeView(suite, 1, {"Price~Price~0~900"});
    EXPECT_THROW(events::runToEnd(ViewFile::upload(suite, std::string(libraryId), 1)), Error);
}

TEST_F(ViewWindowsTest, ATradeIsOfferedTheFirstColumnWhereThatCanBeThePrice)
{
    const struct {
        const char* firstColumn;
        double offered; // of the price
    } cases[] = {{R"(Call~"Buy"~0~900)", 1},
                 {"~Price * 0.81~0.00~900", 0.81},
                 {"~Price * 1.21~0.00~900", 1},
                 {"~11.2~0.0~900", 1}};
    for (const auto& row : cases) {
        openView({row.firstColumn});
        const double price = scripts.Item(view->lv->row(7).key()).Price;
        view->lv->setCurrent(view->lv->row(7));
        choose("mnurClickSELL");
        auto& trade = static_cast<frmTrade&>(dialog("Brackmoor - Trade"));
        EXPECT_NEAR(trade.txtTradePrice->text().toDouble(), row.offered * price, 0.01) << row.firstColumn;
        press(trade, Qt::Key_Escape);
        choose("mnuExit");
    }
}

TEST_F(ViewWindowsTest, CommandsReachTheOtherPrograms)
{
    Recorder recorder(suite);
    recorder.standInForAll();
    openView({"Price~Price~0~900"});
    view->lv->setCurrent(view->lv->row(7));
    view->lv->setFocus();
    press(*view, Qt::Key_Return);
    EXPECT_EQ(recorder.next(), "wendle ~BAR|" + view->lv->row(7).key() + "|2");
    choose("mnuScanPercTrackerDaily");
    EXPECT_EQ(recorder.next(), "zorv ~%TRACKER2|NULL");

    suite.config.ServerTime = suite.config.Files123Date * 1440 + 569;
    choose("mnuCreateIntraFile");
    EXPECT_THAT(told(1), ElementsAre("Please try this after 9:30AM only"));
    ++suite.config.ServerTime;
    choose("mnuCreateIntraFile");
    EXPECT_EQ(recorder.next(), "zorv ~BPSP|0");
}

}
