// What the user does in a chart table's window.

#include <QLineEdit>
#include <filesystem>

#include "charttable/report/frmReports.h"
#include "charttable/settings/frmOxaSettings.h"
#include "charttable/table/Texts.h"
#include "charttable/test/Fixture.h"
#include "platform/desktop/Clipboard.h"
#include "shared/windows/alerts/frmAlert.h"
#include "testing/Opened.h"

namespace {

using namespace charttable;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

struct Commands : TableProgram {
    using TableProgram::TableProgram;

    /// A table that isn't live, whose list holds just these bars.
    frmOxa3& openDays(const std::vector<std::string>& bars, const std::string& before = "100,101,99,100,1")
    {
        std::vector<std::string> days(14, before);
        days.insert(days.end(), bars.begin(), bars.end());
        writeDays("M&M", days);
        suite.config.Files123Date = suite.config.DOxa123Date1;
        return open("M&M", 100);
    }

    frmOxaSettings& settingsOf(frmOxa3& window, const files::IniEntries& typed)
    {
        window.menus()("mnuSettings").click();
        auto& settings = static_cast<frmOxaSettings&>(dialog("Excel Chart Settings"));
        settings.boxes->setEntries(typed);
        return settings;
    }
    void accept(frmOxaSettings& settings, frmOxa3& window)
    {
        click(settings, "&OK");
        waitFor([&] { return shown().back() == &window && window.isIdle(); });
    }
};

TEST_F(Commands, AStocksOwnParametersHoldUntilAllStocksGetNewOnes)
{
    frmOxa3& window = open("M&M", 100);
    frmOxaSettings& settings = settingsOf(window, {{"i12EMA", "0"}, {"i26EMA", "30.5"}, {"i5EMA", "8"}, {"iK", "x"}});
    EXPECT_EQ(settings.choices->box(13).Text(), "[820EMA]+      8EMA Cross 20EMA in North");
    EXPECT_EQ(settings.choices->selected(), "|1|2|3|4|");
    settings.choices->select("|9|10|");
    settings.chkApplyStock->Selected(true);
    accept(settings, window);
    EXPECT_EQ(window.statusBar().text(6), "MACD: 12, 30, 9");
    EXPECT_EQ(window.statusBar().text(7), "SS: 14, 3");
    EXPECT_EQ(window.lv->column(window.lv->column("520EMA%")).caption, "820EMA%");

    EXPECT_EQ(open("M&M", 200).table().Params().Notifications, "|9|10|");
    EXPECT_EQ(open("M&M", 15, "Scanner").statusBar().text(6), "MACD: 12, 26, 9");
    frmOxa3& other = open("SUVARNA", 100);
    EXPECT_EQ(other.statusBar().text(6), "MACD: 12, 26, 9");

    frmOxaSettings& common = settingsOf(other, {{"i9EMA", "7"}});
    common.chkApplyAllStocks->Selected(true);
    accept(common, other);
    EXPECT_EQ(open("M&M", 5).statusBar().text(6), "MACD: 12, 26, 7");
}

TEST_F(Commands, ParametersThatAreRefusedAreNotStored)
{
    frmOxaSettings& settings = settingsOf(open("M&M", 100), {});
    settings.chkApplyAllStocks->Selected(true);
    screen.answer = false;
    const std::pair<files::IniEntries, const char*> cases[] = {
        {{{"i9EMA", "nine"}}, "Please enter proper numeric value in third MACD Parameter"},
        {{{"i9EMA", "9"}, {"iD", "99999"}}, "Overflow"},
        {{{"iD", "3"}}, "Are you sure"},
    };
    for (const auto& [typed, message] : cases) {
        screen.boxes.clear();
        settings.boxes->setEntries(typed);
        click(settings, "&OK");
        EXPECT_THAT(screen.boxes.at(0).text, StartsWith(message));
        EXPECT_TRUE(settings.isVisible());
    }
    EXPECT_FALSE(files::exists(suite.config.CSettingsIni()));
    click(settings, "&Cancel");
}

TEST_F(Commands, ASavedViewOpensAlikeForAnotherStock)
{
    frmOxa3& window = open("M&M", 100);
    EXPECT_EQ(window.statusBar().text(10), "View: Zedazi");
    window.menus()("mnuViewNorway").click();
    window.lv->setColumnPosition(window.lv->column("RSI"), 2);
    window.lv->setColumnWidth(window.lv->column("Volume"), 0);
    constexpr double narrow = 300;
    for (const char* key : {"Close", "Pi", "Notifications"})
        window.lv->setColumnWidth(window.lv->column(key), narrow);
    window.menus()("mnuSaveProfile").click();
    const std::vector<int> order = window.lv->columnsInOrder();
    window.menus()("mnuResetColumns").click();

    frmOxa3& other = open("SUVARNA", 200); // whose prices have six digits before the point
    EXPECT_EQ(other.statusBar().text(10), "View: View 2");
    EXPECT_EQ(other.lv->columnsInOrder(), order);
    EXPECT_EQ(other.lv->columnWidth(other.lv->column("Volume")), 0);
    EXPECT_EQ(other.lv->columnWidth(other.lv->column("Notifications")), narrow);
    for (const char* key : {"Close", "Pi"}) {
        const int needed = other.lv->fontMetrics().horizontalAdvance(desktop::qt(cell(other, 0, key)));
        EXPECT_GT(desktop::pixels(other.lv->columnWidth(other.lv->column(key))), needed) << key;
    }
}

TEST_F(Commands, MaxDataThatDoesNotComeCostsNeitherTheFileNorTheTable)
{
    frmOxa3& window = open("M&M", 15);
    const std::string before = files::read(priceFile("M&M", 15));
    server.fail("/public/chart/M&M.NS?range=200d", server::Fault::status(404));
    window.menus()("mnuLoadMaxData").click();
    waitFor([&] { return !screen.boxes.empty(); });
    EXPECT_EQ(files::read(priceFile("M&M", 15)), before);
    EXPECT_TRUE(window.isVisible());
    const std::string close = cell(window, 0, "Close");
    tick(window, 3);
    EXPECT_NE(cell(window, 0, "Close"), close);

    server.heal();
    window.menus()("mnuLoadMaxData").click();
    waitFor([&] { return window.isIdle(); });
    EXPECT_GT(window.table().Rows().Count(), 1000);
}

TEST_F(Commands, ASplitAdjustsTheSelectedBarAndTheOlderOnes)
{
    frmOxa3& window = open("M&M", 5);
    tick(window, 6);
    const std::string running = cell(window, 0, "Time") + " " + cell(window, 0, "Open");
    const std::string path = priceFile("M&M", 5);
    const std::vector<std::string> before = files::lines(path, files::EmptyLines::skip);
    files::replace(path + ".C", "a cache");
    window.lv->setCurrent(window.lv->row(21));
    window.menus()("mnuApplySplit").click();
    answer(window, "1");
    answer(window, "2");
    waitFor([&] { return screen.boxes.size() == 3; });
    EXPECT_EQ(screen.boxes[1].text,
              "Are you sure you want to Split M&M\nFrom: 1\nTo: 2\nFrom 2025-06-10   15:05 Downward?");
    EXPECT_EQ(screen.boxes[2].text, "Split Successfully completed.");

    const std::vector<std::string> after = files::lines(path, files::EmptyLines::skip);
    ASSERT_EQ(after.size(), before.size());
    for (std::size_t line = 0; line < before.size(); ++line) {
        const int shares = line < 20 ? 1 : 2;
        EXPECT_NEAR(dRow::strict(after[line]).ilow, dRow::strict(before[line]).ilow / shares, 0.0051);
        EXPECT_EQ(dRow::strict(after[line]).ivolume, dRow::strict(before[line]).ivolume * shares);
    }
    EXPECT_EQ(cell(window, 21, "Low"), text::piece(after[20], ',', 3));
    EXPECT_THAT(running, testing::StartsWith("2025-06-11   10:35"));
    EXPECT_EQ(cell(window, 0, "Time") + " " + cell(window, 0, "Open"), running);
    EXPECT_FALSE(files::exists(path + ".C"));
}

TEST_F(Commands, ASplitRoundsVolumesToEvenAndRefusesADamagedFile)
{
    const std::string path = folder / "prices";
    files::replaceLines(path, {"12,1,1,1,1,3,kept", "", "11,1,1,1,1.5,3,dropped", "10,1,1,1,1,5"});
    EXPECT_EQ(splitText(path, 11, 2, 1),
              "12,1,1,1,1,3,kept\r\n11,2.00,2.00,2.00,3.00,2\r\n10,2.00,2.00,2.00,2.00,2\r\n");
    files::append(path, "9,1,1\r\n");
    EXPECT_THROW(splitText(path, 11, 2, 1), Error);
}

TEST_F(Commands, AnAlertGoesToTheMainProgramWithItsFieldsInPlace)
{
    frmOxa3& window = openDays({"100,101,99,100.5,1"});
    window.menus()("mnuAlertsAdd").click();
    auto& alert = static_cast<frmAlert&>(dialog("New Alert - M&M"));
    EXPECT_EQ(alert.message(), "DAILY 2025-06-10 - ");
    alert.txtMessage->setEditText(QStringLiteral("buy|now"));
    click(alert, "Save");
    EXPECT_EQ(recorder.next(), "Brackmoor ADDALERT|M&M|100.5|buy now|20260");
    files::writeIni(iniFile(), "Settings", "cAlert", "1"); // the answer to another program's alert
    clock.advance(31s);
    EXPECT_THAT(screen.boxes.at(0).text, HasSubstr("not confirmed"));
}

TEST_F(Commands, AWeeklyTradeSaysHowTheWeekStood)
{
    std::vector<std::string> weeks;
    for (int week = 0; week < 40; ++week) {
        const int close = 300 - week * 5;
        weeks.push_back(
            text::join({text::fromNumber(suite.config.WOxa123Date1 - week), text::fromNumber(close),
                        text::fromNumber(close + 1), text::fromNumber(close - 1), text::fromNumber(close), "1"},
                       ","));
    }
    files::replaceLines(priceFile("M&M", 200), weeks);
    frmOxa3& window = open("M&M", 200);
    window.lv->setCurrent(window.lv->row(1));
    window.menus()("mnurClickBUY").click();
    EXPECT_EQ(recorder.next(), "Brackmoor BUY|M&M|301|" + cell(window, 1, "Time") + " & 5WMA++ & BUY CONF++");
    EXPECT_FALSE(window.menus()("mnurClickTRADINGVIEW").enabled());
    EXPECT_TRUE(window.menus()("mnuBar300").enabled());
    window.menus()("mnuExcel1000").click();
    EXPECT_EQ(recorder.next(), "oxa ~DMAOXA|M&M|0|0");
}

TEST_F(Commands, TheReportFindsLowsAtAnyPrice)
{
    frmOxa3& window =
        openDays({"150000,150500,149000,150000,1", "151000,152000,151000,151500,1", "151500,153015,150000,152000,1",
                  "152000,152500,148470,151000,1", "150000,150000,147000,148000,1"},
                 "150000,150500,149000,150000,1");
    window.menus()("mnuLoadChart").click();
    window.menus()("mnuReportAnalysis").click();
    auto& report = newest<frmReports>();
    EXPECT_EQ(report.caption(), "Report - M&M - DAILY OXA");
    std::vector<std::string> lines;
    for (const desktop::ListRow& row : report.lv->rows()) {
        std::string& line = lines.emplace_back(row.text());
        for (int column = 1; column < 7; ++column)
            line += "," + row.text(column);
    }
    EXPECT_THAT(lines, ElementsAre("2025-06-06,,150000.00,150500.00,149000.00,0.33%,-0.67%",
                                   "2025-06-07,TRUE,151500.00,153015.00,148470.00,1.00%,-2.00%",
                                   "2025-06-10,FALSE,148000.00,150000.00,147000.00,1.35%,-0.68%"));
    report.lv->onDoubleClick(report.lv->row(1), 0);
    EXPECT_EQ(window.lv->current()->text(), "2025-06-07");
    window.unload();
    report.lv->onDoubleClick(report.lv->row(0), 0);
}

TEST_F(Commands, RowsAreCopiedAndWrittenForTheImport)
{
    frmOxa3& window = openDays({"100,101,99,100.5,1.25", "101,103,100,102,2"});
    files::makeFolder(folder / "fire/copy.txt");
    window.menus()("mnuCopy").click();
    EXPECT_THAT(window.statusBar().text(1), StartsWith("Error - "));
    std::filesystem::remove(folder / "fire/copy.txt");
    window.menus()("mnuCopy").click();
    EXPECT_EQ(window.statusBar().text(1), "Copied...");
    EXPECT_EQ(desktop::copiedText(), "2025-06-10\t101.00\t103.00\t100.00\t102.00\t200000\r\n"
                                     "2025-06-09\t100.00\t101.00\t99.00\t100.50\t125000\r\n");

    const std::string path = folder / "fire/^SENSEX2.txt";
    window.menus()("mnuCreateImportFile").click();
    answer(window, "3");
    waitFor([&] { return screen.boxes.size() == 1; });
    EXPECT_FALSE(files::exists(path));
    window.menus()("mnuCreateImportFile").click();
    answer(window, "2");
    waitFor([] { return !opened().empty(); });
    EXPECT_THAT(files::lines(path, files::EmptyLines::keep),
                ElementsAre("Date,Open,High,Low,Close,Volume", "09-Jun-2025,100.00,101.00,99.00,100.50,125000",
                            "10-Jun-2025,101.00,103.00,100.00,102.00,200000"));
}

TEST_F(Commands, AVarianceIsStoredForTheStockAndInterval)
{
    frmOxa3& window = open("M&M", 100);
    window.menus()("mnuSellCPVariance").click();
    answer(window, "20");
    waitFor([&] { return files::readIni(folder / "fox/CPVar", "Settings", "M&M.100.Sell") == "20"; });

    writeDays("OTHER", std::vector<std::string>(20, "100,101,99,100,1"));
    frmOxa3& unknown = open("OTHER", 100);
    EXPECT_EQ(cell(unknown, 0, "Time"), "2025-06-10");
    unknown.menus()("mnuBuyCPVariance").click();
    EXPECT_EQ(shown().back(), &unknown);
}

TEST_F(Commands, EscapeClosesOnlyTwiceWithinThreeSeconds)
{
    const desktop::WindowRef window(&openDays({"100,101,99,100,1"}));
    press(*window, Qt::Key_Escape);
    clock.advance(4s);
    press(*window, Qt::Key_Escape);
    ASSERT_TRUE(window);
    clock.advance(2s);
    press(*window, Qt::Key_Escape);
    EXPECT_FALSE(window);
}

}
