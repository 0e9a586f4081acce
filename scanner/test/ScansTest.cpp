#include "platform/desktop/Clipboard.h"
#include "scanner/scans/frmAutoScanSettings.h"
#include "scanner/scans/frmScanResult.h"
#include "scanner/scans/frmScanner.h"
#include "scanner/scans/frmScanner2.h"
#include "scanner/test/Watching.h"
#include "testing/FileChooser.h"

namespace {

using namespace testing;
using namespace scanner;
using desktop::qt;

struct Scanning : Watching {
    using Watching::Watching;

    frmScanner& openDialog()
    {
        send("SCANOXA");
        return ready(window<frmScanner>());
    }
    static frmScanner& ready(frmScanner& dialog, int chart = 0)
    {
        dialog.cboChart->setCurrentIndex(chart);
        waitFor([&] { return dialog.cmdOK->isEnabled(); });
        return dialog;
    }
    static void ask(frmScanner& dialog, const char* codes, const char* expression)
    {
        dialog.choices->select(codes);
        dialog.txtScanScript->setPlainText(qt(expression));
        dialog.cmdOK->click();
    }
    frmScanResult& scan(const char* codes, const char* expression, int chart = 0)
    {
        ask(ready(openDialog(), chart), codes, expression);
        return window<frmScanResult>();
    }
    static void startAutoScan(frmScanResult& result)
    {
        result.menus()("mnuAutoScanStart").click();
        click(window<frmAutoScanSettings>(), "Start");
        waitFor([&] { return result.menus()("mnuAutoScanStart").checked(); });
    }
    void list(const std::string& names) { files::replace(folder / "fire/Scripts2.txt", names); }
    std::string nextBox()
    {
        waitFor([&] { return !screen.boxes.empty(); });
        return std::exchange(screen.boxes, {}).at(0).text;
    }
};

TEST_F(Scanning, PeriodsOfTheEMAsAreMatchedWhole)
{
    TechParams tp(own);
    tp.i5EMA = 5, tp.i20EMA = 15;
    const std::pair<const char*, const char*> cases[] = {
        {"1.5EMA > 2.15ema", "rows(1).i5EMA > rows(2).i20EMA"},
        {"1.515EMA > 0", "rows(1).i520EMA > 0"},
        {"1.25EMA", "1.25EMA"},
        {"{5EMA} Or 1.5EMA", "ExecuteSQL(\"5EMA\") Or rows(1).i5EMA"},
    };
    for (const auto& [typed, rewritten] : cases)
        EXPECT_THAT(rewriteScan(typed, tp), HasSubstr(rewritten));
    EXPECT_EQ(rewriteScan("  ", tp), "");
}

TEST_F(Scanning, AnExpressionFindsWhatThePriceFilesSayWithTodayAsTheFirstRow)
{
    frmScanResult& result = scan("|", "1.Close > 2.Close\n25.Close > 0");
    std::vector<std::string> expected;
    for (const Script& stock : stocks)
        if (const auto days = bars(stock.iName, interval::daily); days.size() >= 24 && stock.Price > days[0].iclose)
            expected.push_back(stock.iName);
    EXPECT_THAT(expected, SizeIs(AllOf(Gt(3), Lt(37))));
    EXPECT_EQ(names(*result.lv), expected);
    EXPECT_EQ(result.caption(), "Scanned - Brackmoor Indicators  - DAILY");
    EXPECT_EQ(result.lv->column(3).caption, "11 Jun");
    EXPECT_EQ(setting("i26EMA", "Scanned"), "26");
}

TEST_F(Scanning, CodesCountInTheChosenRowsWhicheverEndComesFirst)
{
    frmScanner& dialog = openDialog();
    dialog.cboFrom->setCurrentIndex(2);
    dialog.cboTo->setCurrentIndex(1);
    ask(dialog, "|9|", "");
    frmScanResult& result = window<frmScanResult>();
    for (const desktop::ListRow& row : result.lv->rows())
        EXPECT_THAT(row.text(4) + row.text(5), StartsWith("[5EMA]+ - ")) << row.key();
    EXPECT_THAT(result.lv->count(), AllOf(Gt(0), Lt(30)));

    // Closes without a code are hidden until asked for, and stand last in both orders.
    for (int click = 0; click < 2; ++click) {
        result.lv->onHeaderClick(4);
        EXPECT_NE(result.lv->row(0).text(4), "");
        EXPECT_EQ(result.lv->row(result.lv->count() - 1).text(4), "");
    }
    choose(result, "mnuShowHidePrices");
    EXPECT_TRUE(text::isNumeric(result.lv->row(result.lv->count() - 1).text(4)));
}

TEST_F(Scanning, OnlyListedNamesAreTakenAndAFailingStockIsToldOnce)
{
    list("XACC,SBIN,PNB,");
    server.fail("/190/getoxa123.php?name=PNB", server::Fault::errorPage());
    EXPECT_THAT(names(*scan("|", "").lv), ElementsAre("SBIN"));
    EXPECT_THAT(told(), ElementsAre(HasSubstr("1 stock failed. PNB: ")));
}

TEST_F(Scanning, NoHitIsSaidAndAMistakeCostsNoWindow)
{
    list("ACC,");
    frmScanner& dialog = openDialog();
    ask(dialog, "|", "1.Close < 0");
    EXPECT_THAT(nextBox(), StartsWith("No Result found"));
    ask(dialog, "|", "");
    window<frmScanResult>();
    ask(dialog, "|", "1.Clse < 0");
    EXPECT_THAT(nextBox(), StartsWith("Following Error occured during Scanning"));
    ASSERT_TRUE(find<frmScanResult>() && find<frmScanner>());
    EXPECT_TRUE(waitFor([&] { return !dialog.isMinimized(); }));
}

TEST_F(Scanning, YesterdayNeverPassesForToday)
{
    list("ACC,");
    suite.config.RefreshON = false; // as between the close and the evening's files
    const double stale = scripts.Item("ACC").Price;
    frmScanResult& live = scan("|", "");
    EXPECT_EQ(live.lv->column(3).caption, "11 Jun");
    EXPECT_NE(cell(*live.lv, "ACC", "Price"), text::fixed(stale, 2));
    closeAll();

    server.fail("*", server::Fault::errorPage());
    clock.advance(std::chrono::minutes(1));
    EXPECT_EQ(scan("|", "").lv->column(3).caption, "10 Jun");
    EXPECT_THAT(nextBox(), StartsWith("The live prices didn't come"));
}

TEST_F(Scanning, OldFilesGiveNoHits)
{
    leaveFilesBehind(3);
    ask(openDialog(), "|", "");
    EXPECT_THAT(nextBox(), HasSubstr("The server has sent no new prices"));
    EXPECT_FALSE(find<frmScanResult>());
}

TEST_F(Scanning, FromTheOpenOnAStockWithoutMinutesOfTheDayIsNoHit)
{
    list("ACC,SBIN,");
    const auto lastBar = [&](const char* name, int day) {
        files::replaceLines(path(name, 5), {std::to_string(day * 1440 + 560) + ",100,110,100,110,1"});
    };
    const auto scanAsStored = [&] {
        frmScanner& dialog = ready(openDialog(), 3);
        dialog.chkUpdateData->Selected(false);
        ask(dialog, "|", "");
    };
    lastBar("ACC", 20250);
    lastBar("SBIN", 20249);
    scanAsStored();
    EXPECT_THAT(names(*window<frmScanResult>().lv), ElementsAre("ACC"));
    closeAll();

    lastBar("ACC", 20249);
    scanAsStored();
    EXPECT_THAT(nextBox(), HasSubstr("There are no minutes of 11-Jun. Please tick"));
}

TEST_F(Scanning, LeftOpenOverNightTheResultsAndTheirRescanStop)
{
    frmScanResult& result = scan("|", "");
    startAutoScan(result);
    const std::string today = cell(*result.lv, "ACC", "Price");
    server.setTime(server.now() + std::chrono::hours(24));
    clock.set(clock.now() + std::chrono::hours(24)); // asleep
    clock.advance(std::chrono::seconds(30));
    settled(result);
    EXPECT_THAT(result.statusBar().text(1), StartsWith("Old prices: this window is of 11-06."));
    liveUntil(result, 24 + 10, 50);
    EXPECT_THAT(result.caption(), StartsWith("Scanned"));
    EXPECT_EQ(cell(*result.lv, "ACC", "Price"), today);

    choose(result, "mnuScannerIndicators");
    ask(ready(window<frmScanner>()), "|", "");
    EXPECT_THAT(nextBox(), StartsWith("Old prices"));
}

struct ScanningEarly : Scanning {
    ScanningEarly() : Scanning({.at = "09:05", .stocks = 20}) {}
};

TEST_F(ScanningEarly, ResultsFromBeforeTheBellFollowThePricesFromThen)
{
    frmScanResult& result = scan("|", "");
    EXPECT_EQ(result.lv->column(3).caption, "10 Jun");
    EXPECT_THAT(told(), IsEmpty());
    const std::string before = cell(*result.lv, "ACC", "Price");
    liveUntil(result, 9, 20);
    EXPECT_EQ(result.statusBar().text(1), "Refreshed 09:20:00");
    EXPECT_NE(cell(*result.lv, "ACC", "Price"), before);
}

TEST_F(ScanningEarly, AScanOfMinutesWaitsForTheFirstBarOfTheDay)
{
    list("ACC,SBIN,");
    frmScanResult& result = scan("|", "", 3);
    startAutoScan(result);
    liveUntil(result, 9, 16);
    EXPECT_THAT(names(*result.lv), ElementsAre("ACC", "SBIN"));
    EXPECT_THAT(result.statusBar().text(1), HasSubstr("Not scanned at 09:15: There are no bars of 5 minutes yet"));
    ask(ready(openDialog(), 3), "|", "");
    EXPECT_EQ(nextBox(), "There are no bars of 5 minutes yet today.");
    liveUntil(result, 9, 22);
    EXPECT_THAT(result.caption(), StartsWith("Auto Scanned"));
    EXPECT_THAT(result.statusBar().text(1), Not(HasSubstr("Not scanned")));
    EXPECT_THAT(told(), IsEmpty());
}

struct ScanningLate : Scanning {
    ScanningLate() : Scanning({.at = "16:30", .stocks = 20}) {}
};

TEST_F(ScanningLate, StocksThatHaveNotTradedTodayAreNoHits)
{
    list(std::string(server::names::quietToday) + ",");
    ask(ready(openDialog(), 3), "|", "");
    EXPECT_THAT(nextBox(), StartsWith("No Result found"));
}

TEST_F(Scanning, ARescanThatFailsKeepsTheRowsSaysWhyAndTriesAgain)
{
    list("ACC,SBIN,");
    frmScanResult& result = scan("|", "", 3);
    startAutoScan(result);
    for (const Script& stock : stocks)
        server.fail("/public/chart/" + text::replace(own.common.GetYahooSymbol(stock.iName), "%26", "&"),
                    server::Fault::status(404));
    liveUntil(result, 10, 48);
    EXPECT_THAT(names(*result.lv), ElementsAre("ACC", "SBIN"));
    EXPECT_THAT(result.statusBar().text(1), HasSubstr(". Not scanned at 10:42: 40 stocks failed"));
    EXPECT_THAT(started.rest(), IsEmpty());
    server.heal();
    liveUntil(result, 10, 51);
    EXPECT_THAT(result.caption(), StartsWith("Auto Scanned"));
    EXPECT_THAT(told(), IsEmpty());
}

TEST_F(Scanning, NoFindingStandsUnderAnotherDateThanItsOwn)
{
    const std::int64_t today = server::sampleDay * 1440;
    const Hit stale{&scripts.Item("ACC"),
                    {{today - 510, 100, "[CONF. SELL] [MACD]-"}, {today - 515, 101, "[MACD BUY]"}}};
    const Hit young{&scripts.Item("SBIN"), {{today + 560, 200, "[MACD BUY]"}}};
    ScanQuestion question{TechParams(own)};
    question.tp.iMinutes = 5;
    const auto result = desktop::makeWindow<frmScanResult>(sibling.keep<Scans>(sibling));
    result->showHits(question, {stale, young});
    EXPECT_EQ(result->lv->column(3).caption, "09:20");
    EXPECT_EQ(result->lv->column(4).caption, "15:25");
    const std::string whole = "(10 Jun 15:30) [CONF. SELL] [MACD]- - 100.00";
    EXPECT_EQ(result->lv->row(0).text(3), whole);
    EXPECT_GT(result->lv->columnWidth(3), desktop::twips(result->lv->fontMetrics().horizontalAdvance(qt(whole))));
    EXPECT_EQ(result->lv->row(0).text(4), "[MACD BUY] - 101.00");
    EXPECT_EQ(result->lv->row(1).text(3), "[MACD BUY] - 200.00");
}

TEST_F(Scanning, AChartTableOpensWithTheScansParametersOrElseWithTheStoredOnes)
{
    const std::string file = own.config.CSettingsIni();
    const auto handedOver = [&](std::string_view key) { return files::readIni(file, "Scanner", key, "none"); };
    list("ACC,");
    scan("|", "").OpenOxa("SBIN", 5);
    EXPECT_EQ(started.next(), "oxa ~EXCEL|SBIN|5|Scanner");
    EXPECT_EQ(handedOver("txtRSI2") + handedOver("iNotifications"), "70|");

    files::writeIni(file, "Settings", {{"iRSI", "9"}, {"txtRSI1", "40"}, {"txtRSI2", "60"}});
    Scans scans(sibling);
    frmScanResult(scans).OpenOxa("SBIN", 5);
    EXPECT_EQ(handedOver("iRSI") + handedOver("txtRSI1") + handedOver("txtRSI2") + handedOver("iNotifications"),
              "92575|1|2|3|4|");
}

TEST_F(Scanning, EachIntervalKeepsItsSettingsAndItsHitsOpenWithThem)
{
    list("ACC,");
    frmScanner& dialog = openDialog();
    EXPECT_EQ(dialog.choices->selected(), "|4|5|6|");
    EXPECT_EQ(dialog.cboFrom->itemText(0), qt("01. June 11"));
    ready(dialog, 2).boxes->box("i5EMA").setText(qt("10"));
    dialog.cboTo->setCurrentIndex(7);
    ask(dialog, "|", "1.10EMA > 0\n1.Close > 0");
    frmScanResult& result = window<frmScanResult>();
    result.lv->onDoubleClick(result.lv->row(0), 0);
    EXPECT_EQ(started.next(), "oxa ~EXCEL|ACC|15|Scanner2");
    choose(result, "mnuShowHidePrices");
    EXPECT_EQ(result.lv->row(0).text(3), result.lv->row(0).text(1)); // the live price is the last bar's close
    closeAll();

    frmScanner& next = openDialog();
    EXPECT_EQ(next.boxes->typed("i5EMA"), "5");
    ready(next, 2);
    EXPECT_EQ(next.boxes->typed("i5EMA"), "10");
    EXPECT_EQ(next.cboTo->currentIndex(), 7);
    EXPECT_EQ(next.txtScanScript->toPlainText(), qt("1.10EMA > 0\n1.Close > 0"));
    click(next, "&Cancel");
    EXPECT_THAT(desktop::loadedWindows(), IsEmpty());
}

TEST_F(Scanning, TheDialogNamesTheRowsOfNow)
{
    list("ACC,");
    frmScanner& dialog = ready(openDialog(), 3);
    dialog.cboFrom->setCurrentIndex(2);
    dialog.cboTo->setCurrentIndex(4);
    const auto passes = [&](const char* time) {
        server.setTime(time);
        clock.advance(server.now() - clock.now());
    };
    const auto names = [&] { return desktop::utf8(dialog.cboFrom->itemText(0) + dialog.cboTo->currentText()); };
    EXPECT_EQ(names(), "01. Jun 11, 10:3005. Jun 11, 10:10");
    passes("11:00");
    dialog.hide();
    dialog.show();
    EXPECT_TRUE(waitFor([&] { return names() == "01. Jun 11, 11:0005. Jun 11, 10:40"; }));
    passes("11:30");
    ask(dialog, "|", "");
    EXPECT_EQ(desktop::loadedWindows().size(), 2U) << "The progress shows at once";
    window<frmScanResult>();
    EXPECT_EQ(names(), "01. Jun 11, 11:3005. Jun 11, 11:10");
    EXPECT_EQ(dialog.cboFrom->currentIndex(), 2);
}

TEST_F(Scanning, TheDialogChecksBoundsAndExpressionsAndKeepsThoseInFiles)
{
    frmScanner& dialog = openDialog();
    dialog.boxes->box("txtRSI1").setText(qt("71"));
    dialog.cmdOK->click();
    EXPECT_EQ(nextBox(), "Please enter proper numeric value in RSI Range");

    const std::pair<const char*, const char*> cases[] = {{"1.Clse > 0", "Error in Scan SQL"},
                                                         {"{Prise > 0}", "Error in Scan SQL"},
                                                         {"200.Close > 1.20EMA", "Scan SQL is verified"}};
    for (const auto& [expression, message] : cases) {
        dialog.txtScanScript->setPlainText(qt(expression));
        click(dialog, "V");
        EXPECT_THAT(nextBox(), HasSubstr(message)) << expression;
    }

    click(dialog, "S");
    chooseFile(folder / "list");
    ASSERT_TRUE(waitFor([&] { return files::exists(folder / "list.ss"); }));
    dialog.txtScanScript->clear();
    click(dialog, "O");
    chooseFile(folder / "list.ss");
    waitFor([&] { return dialog.txtScanScript->toPlainText() == qt("200.Close > 1.20EMA\n"); });
}

TEST_F(Scanning, RefreshedStandsOnlyWhenPricesCameAndOnlyAdministratorsCopy)
{
    list("ACC,SBIN,");
    frmScanResult& result = scan("|", "");
    const std::string before = cell(*result.lv, "ACC", "Price");
    liveUntil(result, 10, 40);
    EXPECT_NE(cell(*result.lv, "ACC", "Price"), before);
    EXPECT_EQ(result.statusBar().text(1), "Refreshed 10:40:00");
    server.fail("*", server::Fault::errorPage());
    liveUntil(result, 10, 41);
    EXPECT_THAT(result.statusBar().text(1), StartsWith("No prices"));

    desktop::copyText("mine");
    choose(result, "mnuCopyAll");
    EXPECT_EQ(desktop::copiedText(), "mine");
    own.config.AdminUser = true;
    choose(result, "mnuCopyAll");
    EXPECT_THAT(desktop::copiedText(),
                HasSubstr("\nACC - Price: " + cell(*result.lv, "ACC", "Price") + " - Change%: "));
    EXPECT_THAT(desktop::copiedText(), ContainsRegex("SBIN - .* - 10 Jun: [0-9]+"));
}

TEST(AutoScanning, StartsInTheFirstMinutesOfAnIntervalAndNotWithinTenOfTheLast)
{
    const auto at = [](int minute) { return text::moment(2025, 6, 11, 10) + std::chrono::minutes(minute); };
    const std::pair<int, std::vector<int>> cases[] = {
        {0, {1, 12, 30, 41, 52, 63}}, {1, {1, 15, 30, 45, 61}}, {2, {1, 30, 61}}, {3, {1, 61}}};
    for (const auto& [every, expected] : cases) {
        std::vector<int> scans;
        std::optional<Moment> last;
        for (int minute = 0; minute < 65; ++minute) {
            if (AutoScanChoice{0, every}.isDue(at(minute), last)) {
                scans.push_back(minute);
                last = at(minute);
            }
        }
        EXPECT_EQ(scans, expected);
    }
}

TEST_F(Scanning, TheRescanRunsByTheClockAndSeesTheMovedPricesUntilItIsStopped)
{
    frmScanResult& result = scan("|", "1.Close > 1.Open & {inNifty Or Not inNifty}");
    const std::vector<std::string> first = names(*result.lv);
    liveUntil(result, 10, 35);
    startAutoScan(result);
    liveUntil(result, 10, 44);
    EXPECT_THAT(result.caption(), StartsWith("Scanned"));

    liveUntil(result, 10, 45);
    EXPECT_EQ(result.caption(), "Auto Scanned - Brackmoor Indicators  - DAILY");
    EXPECT_THAT(started.next(), StartsWith("quistel ^NIFTY|Brackmoor|Auto Scanned Finished"));
    events::runToEnd(scripts.UpdateFromGoogle(true));
    std::vector<std::string> expected;
    for (const Script& stock : scripts)
        if (stock.dOpen > 0 && stock.Price > stock.dOpen && !bars(stock.iName, interval::daily).empty())
            expected.push_back(stock.iName);
    EXPECT_EQ(names(*result.lv), expected);
    EXPECT_NE(expected, first);

    liveUntil(result, 11, 0);
    clock.advance(std::chrono::minutes(1));
    ASSERT_TRUE(result.isWorking());
    choose(result, "mnuAutoScanStop");
    liveUntil(result, 11, 20);
    EXPECT_THAT(started.rest(), SizeIs(1));
}

TEST_F(Scanning, ATrendNeedsMoreAndLongerBarsAndACloseNearThatEnd)
{
    const struct {
        std::vector<dRow> bars;
        const char* result;
    } cases[] = {
        {{{1, 100, 114, 100, 110}, {2, 110, 110, 109, 109}, {3, 109, 112, 109, 112}},
         "WB LEN: 13.00    WB: 2    RB LEN: 1.00     RB: 1    %LP: 12"},
        {{{1, 100, 114, 100, 110}, {2, 110, 110, 109, 109}, {3, 109, 112, 109, 111.99}}, ""},
        {{{1, 100, 114, 100, 114}, {2, 114, 114, 113, 113.5}, {3, 113.5, 114, 113, 113}}, ""},
        {{{1, 114, 114, 100, 103}, {2, 103, 103, 102, 102}},
         "WB LEN: 0.00    WB: 0    RB LEN: 12.00     RB: 2    %HP: -10.53"},
        {{{1, 100, 100, 100, 100}}, ""},
    };
    for (const auto& row : cases) {
        drows day(own);
        for (const dRow& bar : row.bars)
            day.Add(bar);
        EXPECT_EQ(GetIntraTrend(day).value_or(Trend()).result, row.result);
    }
}

TEST_F(Scanning, FromTheOpenOnOnlyTodaysMinutesMakeATrend)
{
    list("ACC,SBIN,");
    for (const auto& [name, day] : {std::pair("ACC", 20250), std::pair("SBIN", 20249)})
        files::replaceLines(path(name, 1), {std::to_string(day * 1440 + 560) + ",100,110,100,110,1"});
    own.config.Files123Date = own.config.DOxa123Date1 = 20250;
    stocks.LoadFiles();
    const struct {
        int minute;
        double high;
        bool saysThatFilesAreOld;
    } cases[] = {{480, 0, false}, {555, 0, false}, {630, 900, true}};
    for (const auto& row : cases) {
        own.config.ServerTime = 20250 * 1440 + row.minute;
        stocks.Item("SBIN").dHigh = row.high;
        TrendScan trends;
        events::runToEnd(trends.run(stocks, [](const std::string&) {}));
        EXPECT_THAT(trends.hits, ElementsAre(Field(&TrendHit::stock, &stocks.Item("ACC")))) << row.minute;
        EXPECT_EQ(trends.metOldFiles, row.saysThatFilesAreOld) << row.minute;
    }
}

TEST_F(Scanning, WithoutAnyMinutesTheTrendScanSaysSoAndHowToGetThem)
{
    const auto scanTrends = [this] {
        screen.boxes.clear();
        send("SCANWENDLE");
        click(window<frmScanner2>(), "Start Scanning");
        window<frmScanResult>();
        closeAll();
        return told();
    };
    EXPECT_THAT(scanTrends(), ElementsAre(HasSubstr("There is no 1MIN data yet."),
                                          HasSubstr("Please tick \"Update DB Before Scan\".")));
    files::replaceLines(path("ACC", 1), {std::to_string(20250 * 1440 + 560) + ",100,110,100,110,1"});
    EXPECT_THAT(scanTrends(), ElementsAre(HasSubstr("last refreshed on Jun 11, 09:20AM")));
}

TEST_F(Scanning, TheTrendScanListsTrendingStocksWhichOpenTheirBarChart)
{
    server.fail("/public/chart/PNB.NS", server::Fault::status(404));
    send("SCANWENDLE");
    window<frmScanner2>().chkUpdateDB->setChecked(true);
    click(window<frmScanner2>(), "Start Scanning");
    frmScanResult& result = window<frmScanResult>();
    EXPECT_THAT(told(), ElementsAre(HasSubstr("There is no 1MIN data yet."), HasSubstr("failed")));
    ASSERT_GT(result.lv->count(), 0);
    for (const desktop::ListRow& row : result.lv->rows()) {
        const auto day = bars(row.key(), 1);
        EXPECT_EQ(row.text(3), day.front().iclose > day.back().iopen ? "UP" : "DOWN") << row.key();
    }
    result.lv->onDoubleClick(result.lv->row(0), 0);
    EXPECT_EQ(started.next(), "wendle ~BAR|" + result.lv->row(0).key() + "|2");

    choose(result, "mnuScannerIndicators");
    EXPECT_EQ(files::read(folder / "fire/Scripts2.txt"), text::join(names(*result.lv), ",") + ",");
    EXPECT_TRUE(find<frmScanner>());
}

}
