// Opening chart tables, and their live refresh.

#include <QScrollBar>

#include "charttable/test/Fixture.h"
#include "shared/stock/OutsideQuotes.h"

namespace {

using namespace charttable;
using namespace std::chrono_literals;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

std::string twoDecimals(double value)
{
    return text::format(value, text::Pattern::decimals2);
}

struct Table : TableProgram {
    using TableProgram::TableProgram;
    server::Quote quote() { return server.market().quote(*server.market().find("M&M"), server.now()); }
};

TEST_F(Table, EachIntervalOpensLiveWithThePriceOnTop)
{
    const struct {
        int interval;
        const char* caption;
        const char* time;
        const char* average;
    } cases[] = {
        {2, "M&M - 2MIN OXA - LIVE", "2025-06-11   10:30", "5LMA%"},
        {5, "M&M - 5MIN OXA - LIVE", "2025-06-11   10:30", "5LMA%"},
        {15, "M&M - 15MIN OXA - LIVE", "2025-06-11   10:30", "5LMA%"},
        {100, "M&M - DAILY OXA - LIVE", "2025-06-11", "5DLMA%"},
        {200, "M&M - WEEKLY OXA - LIVE", "2025-06-11", "5WLMA%"},
    };
    for (const auto& each : cases) {
        frmOxa3& window = open("M&M", each.interval);
        EXPECT_EQ(window.caption(), each.caption);
        EXPECT_EQ(cell(window, 0, "Time"), each.time);
        EXPECT_EQ(cell(window, 0, "Close"), twoDecimals(quote().price));
        EXPECT_EQ(window.lv->column(window.lv->column("5LMA%")).caption, each.average);
        EXPECT_EQ(window.lv->count(), each.interval < 100 ? 200 : 201);
    }
    EXPECT_THAT(screen.boxes, IsEmpty());
}

TEST_F(Table, EveryValueOfARowHasItsColumnAndItsMeaning)
{
    const struct {
        std::string name, form;
    } values[] = {
#define COLUMN(name, type, form, part) {#name, #form},
#include "shared/pricefiles/tables/columns.def"
#undef COLUMN
    };
    const desktop::ListView& lv = *open("M&M", 5).lv;
    const std::string help = events::runToEnd(suite.request.GetText(suite.config.WebUrl() + "help/excel.mht"));
    for (const auto& [name, form] : values) {
        if (form == "notCached" || name == "idate" || name == "i12EMA" || name == "i26EMA")
            continue;
        std::string key = text::replace(name.substr(1), "Perc", "%");
        for (const char* average : {"LMA", "MA", "HMA"})
            key = text::replace(key, "D" + std::string(average), average);
        const int column = lv.findColumn(key);
        ASSERT_GE(column, 0) << name << " needs its column in charttable/table/Columns.cpp";
        EXPECT_TRUE(text::contains(help, lv.column(column).key))
            << key << " needs its meaning in server/pages/HelpPages.cpp";
    }
}

TEST_F(Table, ACommandThatCannotBeServedSaysWhyAndLeavesNoWindow)
{
    for (const char* command : {"EXCEL|M&M", "EXCEL|M&M|7|Settings", "EXCEL|../M&M|5|Settings",
                                "EXCEL|SUPTA|100|Settings", "DMAOXA|NOBODY|0|0", "DMAOXA|SUPTA|0|0"}) {
        screen.boxes.clear();
        EXPECT_FALSE(serve(command)) << command;
        EXPECT_EQ(screen.boxes.size(), 1u) << command;
        EXPECT_THAT(desktop::loadedWindows(), IsEmpty()) << command;
    }
}

TEST_F(Table, ClosingTheWindowEndsItsFirstLoad)
{
    server.fail("/190/getoxa123.php", server::Fault::stall(2s));
    scripts.LoadFiles();
    bool ended = false;
    const auto opening = [](start::Sibling& program, bool& done) -> Task<void> {
        co_await OpenChartTable(program, "M&M", 100, "Settings");
        done = true;
    };
    start(opening(sibling, ended));
    frmOxa3& window = newest<frmOxa3>();
    for (const char* entry : {"mnuAlertsAdd", "mnuCopy", "mnuNotificationAlertsON", "mnurClickBUY", "mnuReportAnalysis",
                              "mnuSettings", "mnuLoadMaxData", "mnuCreateImportFile", "mnuLoadChart"})
        window.menus()(entry).click();
    EXPECT_EQ(desktop::loadedWindows().size(), 1u);
    window.unload();
    EXPECT_TRUE(ended);
    EXPECT_THAT(recorder.rest(), IsEmpty());
}

TEST_F(Table, LivePricesStayOutOfFinishedBarsAndTheReaderKeepsThePlace)
{
    server.setTime("10:33:00");
    clock.advance(3min);
    suite.config.ServerTime += 3;
    frmOxa3& window = open("M&M", 5);
    const auto minutes = server.market().minutes(*server.market().find("M&M"), server::sampleDay);
    EXPECT_EQ(cell(window, 0, "Open"), twoDecimals(minutes[75].open));
    window.lv->setCurrent(window.lv->row(60));
    window.lv->scrollIntoView(window.lv->row(60));
    const std::string selected = window.lv->current()->text();
    const std::string atTop = window.lv->rowAt({5, 5})->text();

    tick(window, 11);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   10:35");
    EXPECT_EQ(cell(window, 0, "Close"), twoDecimals(quote().price));
    EXPECT_EQ(cell(window, 1, "Close"), twoDecimals(minutes[74].close));
    tick(window, 8);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   10:40");
    EXPECT_EQ(cell(window, 0, "Close"), twoDecimals(quote().price));
    EXPECT_EQ(cell(window, 1, "Time"), "2025-06-11   10:35");
    EXPECT_EQ(cell(window, 1, "Close"), twoDecimals(minutes[79].close));
    EXPECT_EQ(cell(window, 2, "Close"), twoDecimals(minutes[74].close));
    EXPECT_EQ(window.lv->current()->text(), selected);
    EXPECT_EQ(window.lv->rowAt({5, 5})->text(), atTop);
}

TEST_F(Table, AFailedRefreshIsShownUntilBarsComeAgain)
{
    frmOxa3& window = open("M&M", 2);
    server.fail("/public/chart/M&M.NS?interval=2m", server::Fault::status(404));
    tick(window, 7);
    EXPECT_THAT(window.statusBar().text(1), StartsWith("error refreshing: "));
    server.heal();
    tick(window, 5);
    EXPECT_THAT(window.statusBar().text(1), testing::Not(HasSubstr("error")));
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   10:32");
}

TEST_F(Table, WhileNoBarsComeQuotesStayInTheirOwnMinutes)
{
    frmOxa3& window = open("M&M", 5);
    const auto time = [&](int row) { return cell(window, row, "Time").substr(13); };
    const auto chart = [&](const char* query) {
        return events::runToEnd(suite.request.GetText(server.url() + "public/chart/M%26M.NS", query, 10));
    };
    const std::string oldReply = chart("range=1d&interval=5m"), oldMinutes = chart("range=1d&interval=1m");
    tick(window, 31); // to 10:35:10
    const std::string finished = cell(window, 1, "Close");
    server.fail("/public/chart/M&M.NS", server::Fault::status(404));
    tick(window, 60);
    EXPECT_THAT(window.statusBar().text(1), StartsWith("error refreshing: "));
    EXPECT_EQ(time(0), "10:50");
    EXPECT_EQ(time(1), "10:45");
    EXPECT_EQ(time(2), "10:40");
    EXPECT_EQ(time(3), "10:35");
    EXPECT_EQ(cell(window, 3, "Close"), finished);
    EXPECT_EQ(cell(window, 0, "Close"), twoDecimals(quote().price));

    server.heal();
    server.fail("/public/chart/M&M.NS?interval=5m", server::Fault::body(oldReply));
    server.fail("/public/chart/M&M.NS?interval=1m", server::Fault::body(oldMinutes));
    tick(window, 12);
    EXPECT_EQ(time(1), "10:45") << "An answer without newer bars replaces none";
    EXPECT_EQ(time(3), "10:35");

    server.heal();
    tick(window, 12);
    EXPECT_EQ(window.lv->count(), std::ssize(window.table().lines()));
    const auto minutes = server.market().minutes(*server.market().find("M&M"), server::sampleDay);
    for (const int row : {1, 2, 3, 4}) {
        EXPECT_EQ(time(row), text::format(text::fromMinutes(10 * 60 + 50 - 5 * row), "hh:mm"));
        EXPECT_EQ(cell(window, row, "Close"), twoDecimals(minutes[std::size_t(94 - 5 * row)].close));
    }
}

TEST_F(Table, ABarOfTwoMinutesTakesNoPriceOfLater)
{
    frmOxa3& window = open("M&M", 2);
    const auto minutes = server.market().minutes(*server.market().find("M&M"), server::sampleDay);
    tick(window, 18); // to 10:33, when a bar ends
    server.fail("/public/chart/M&M.NS", server::Fault::status(404));
    tick(window, 18);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   10:36");
    EXPECT_EQ(cell(window, 2, "Time"), "2025-06-11   10:32");
    EXPECT_EQ(cell(window, 2, "Close"), twoDecimals(minutes[77].close));

    sleep(1h);
    tick(window, 3);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   11:36");
    EXPECT_EQ(cell(window, 1, "Time"), "2025-06-11   10:36");
    EXPECT_EQ(window.caption(), "M&M - 2MIN OXA");
    EXPECT_THAT(window.statusBar().text(1), StartsWith("error refreshing: "));
}

TEST_F(Table, AChangedCodeStartsTheNotifierOnce)
{
    writeDays("M&M", std::vector<std::string>(40, "100,101,99,100,1"));
    files::writeIni(suite.config.CSettingsIni(), "Settings", "iNotifications", "|10|");
    files::writeIni(iniFile(), "Settings", "ExcelAlertsON", "1");
    frmOxa3& window = open("M&M", 100);
    EXPECT_EQ(window.statusBar().text(11), "Alert Is ON");
    const auto moveTo = [&](double price) {
        scripts.Item("M&M").Price = price;
        window.table().prices().takePrice();
    };
    clock.advance(5s); // The first price is no news.
    for (const double price : {102.0, 98.5, 98.0, 0.0})
        moveTo(price);
    EXPECT_EQ(recorder.next(),
              "quistel M&M|M&M - 98.50 - DAILY|M&M - DAILY - [5EMA]-|0|Change in Selected Indicators|0|10|-1");
    EXPECT_EQ(color(window, 0, "Close"), colors.RedColor);
    EXPECT_EQ(color(window, 0, "Notifications"), colors.RedColor);

    moveTo(100.5);
    EXPECT_EQ(color(window, 0, "Close"), desktop::noColor);
    moveTo(98);
    EXPECT_THAT(recorder.rest(), IsEmpty()) << "The same bar has crossed it before";

    for (int twice = 0; twice < 2; ++twice) { // the late figures of the bar before
        LivePrices& prices = window.table().prices();
        prices.onBars(prices.bars.take(std::vector<dRow>{{suite.config.DOxa123Date1, 100, 101, 97, 97, 1}}));
    }
    EXPECT_EQ(recorder.next(),
              "quistel M&M|M&M - 97.00 - DAILY|M&M - DAILY - [5EMA]-|0|Change in Selected Indicators|0|10|-1");
    EXPECT_THAT(recorder.rest(), IsEmpty());

    closeAll();
    server.fail("*", server::Fault::status(404));
    clock.advance(10s); // No program has a quote to share.
    frmOxa3& quiet = open("M&M", 100);
    clock.advance(5s);
    scripts.Item("M&M").Price = scripts.Item("M&M").dLow = 98;
    scripts.Item("M&M").dHigh = 101;
    quiet.table().prices().takePrice();
    EXPECT_THAT(recorder.next(), HasSubstr("M&M - DAILY - [5EMA]-")) << "A first price that comes late is news";
    server.heal();

    closeAll();
    scripts.Item("M&M").Price = 102;
    frmOxa3& muted = open("M&M", 100);
    muted.menus()("mnuNotificationAlertsON").click();
    scripts.Item("M&M").Price = 98;
    muted.table().prices().takePrice();
    EXPECT_EQ(color(muted, 0, "Notifications"), colors.RedColor);
    EXPECT_THAT(recorder.rest(), IsEmpty());
}

TEST_F(Table, AnIndexHidesItsVolumeAndLeavesTheViewAlone)
{
    const auto width = [](frmOxa3& window) { return window.lv->columnWidth(window.lv->column("Volume")); };
    frmOxa3& stock = open("M&M", 100);
    stock.menus()("mnuSaveProfile").click();
    const double before = width(stock);
    EXPECT_GT(before, 0);
    frmOxa3& index = open("^NIFTY", 100);
    EXPECT_EQ(width(index), 0);
    for (const char* view : {"mnuViewMexico", "mnuViewNorway"}) { // The second was never saved.
        index.menus()(view).click();
        index.menus()("mnuSaveProfile").click();
        EXPECT_EQ(width(index), 0);
        EXPECT_EQ(width(open("SBIN", 100)), before);
    }
}

TEST_F(Table, RowsWhoseStochasticsComeToZeroAreListed)
{
    std::vector<std::string> falling;
    for (int close = 200; close > 160; --close)
        falling.push_back(text::join({"300", "300", std::to_string(close), std::to_string(close), "12.5"}, ","));
    writeDays("M&M", falling);
    suite.config.Files123Date = suite.config.DOxa123Date1;
    frmOxa3& window = open("M&M", 100);
    EXPECT_EQ(window.caption(), "M&M - DAILY OXA");
    EXPECT_EQ(window.lv->count(), 40 - 14);
    EXPECT_EQ(cell(window, 0, "SD"), "0.00");
    EXPECT_EQ(cell(window, 0, "Volume"), "1250000");
    EXPECT_EQ(color(window, 9, "Time"), colors.GreenColor); // 1 June
    EXPECT_EQ(color(window, 10, "Time"), desktop::noColor);
}

TEST_F(Table, WithoutTheServerOnlyAFileThatIsUpToDateOpens)
{
    open("M&M", 100);
    closeAll();
    server.fail("*", server::Fault::status(404));
    EXPECT_EQ(open("M&M", 100).caption(), "M&M - DAILY OXA - LIVE");
    closeAll();

    std::vector<std::string> lines = files::lines(priceFile("M&M", 100), files::EmptyLines::skip);
    lines.erase(lines.begin());
    files::replaceLines(priceFile("M&M", 100), lines);
    EXPECT_FALSE(serve("EXCEL|M&M|100|Settings"));
    EXPECT_THAT(screen.boxes.at(0).text, HasSubstr("UDOXA(3)"));
    EXPECT_EQ(files::lines(priceFile("M&M", 100), files::EmptyLines::skip), lines);
}

TEST_F(Table, OfAPastDayItSaysSoAndTakesNoMorePrices)
{
    const std::int64_t today = suite.config.Files123Date;
    const std::string dataFile = suite.config.DailyFile();
    std::vector<std::string> stocks = files::lines(dataFile, files::EmptyLines::keep);
    std::erase_if(stocks, [](const std::string& line) { return line.starts_with("ACC,"); });
    files::replaceLines(dataFile, stocks);
    const struct {
        const char* label;
        const char* name;
        int interval;
        std::int64_t filesDay;
        const char* at;
        std::chrono::minutes asleep;
        const char* notice;
    } cases[] = {
        {"a live day", "M&M", 100, today, "14:00", 20h, "Old prices: this window is of 11-06."},
        {"live minutes", "M&M", 5, today, "14:00", 44h, "Old prices: this window is of 11-06."},
        {"minutes of a stock outside the data files", "ACC", 5, today, "14:00", 20h,
         "Old prices: this window is of 11-06."},
        {"after the close", "M&M", 5, today, "16:00", 18h, "Old prices: this window is of 11-06."},
        {"opened before the day's files", "M&M", 100, today - 1, "09:08", 0h, "Old prices: this window is of 10-06."},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.label);
        server.setTime(row.at);
        clock.set(server.now());
        EXPECT_TRUE(events::runToEnd(suite.config.SyncServerTime()));
        suite.common.WriteIniValue("Files123Date", std::to_string(row.filesDay), "Settings");
        frmOxa3& window = open(row.name, row.interval);
        const std::string last = cell(window, 0, "Time") + cell(window, 0, "Close");
        const int count = window.lv->count();
        sleep(row.asleep);
        tick(window, 13);
        EXPECT_THAT(window.statusBar().text(1), StartsWith(row.notice));
        EXPECT_EQ(window.caption(), tableCaption(row.name, row.interval));
        EXPECT_EQ(cell(window, 0, "Time") + cell(window, 0, "Close"), last);
        EXPECT_EQ(window.lv->count(), count);
        closeAll();
        server.setTime("10:30");
    }
}

TEST_F(Table, IsLiveWhilePricesCome)
{
    for (const int interval : {5, 100, 200}) {
        SCOPED_TRACE(interval);
        frmOxa3& window = open("M&M", interval);
        server.fail("*", server::Fault::errorPage());
        tick(window, 3);
        EXPECT_EQ(window.caption(), tableCaption("M&M", interval));
        EXPECT_THAT(window.statusBar().text(1), StartsWith("error refreshing: "));
        server.heal();
        tick(window, 8); // A minute later the bars come again, too.
        EXPECT_THAT(window.caption(), testing::EndsWith(liveMark));
        EXPECT_THAT(window.statusBar().text(1), testing::Not(HasSubstr("error")));
    }
    frmOxa3& untraded = open(std::string(server::names::quietToday), 100);
    tick(untraded, 3);
    EXPECT_EQ(untraded.statusBar().text(1), "Old prices: none of today yet");
}

TEST_F(Table, MinutesAreLiveUntilTheirClosingBarAndDaysUntilTheEvening)
{
    server.setTime("15:27");
    clock.set(server.now());
    EXPECT_TRUE(events::runToEnd(suite.config.SyncServerTime()));
    for (const int interval : {2, 15, 100})
        EXPECT_THAT(open("M&M", interval).caption(), testing::EndsWith(liveMark)) << interval;
    server.fail("/public/chart/M&M.NS", server::Fault::status(404));
    tick(newest<frmOxa3>(), 60);
    server.heal();
    tick(newest<frmOxa3>(), 40);
    std::string captions;
    for (const desktop::Window* window : desktop::loadedWindows())
        captions += window->caption() + "|";
    EXPECT_EQ(captions, "M&M - 2MIN OXA|M&M - 15MIN OXA|M&M - DAILY OXA - LIVE|");
    suite.common.WriteIniValue("DOxa123Date1", text::fromNumber(server::sampleDay), "Settings");
    tick(newest<frmOxa3>(), 1);
    EXPECT_EQ(newest<frmOxa3>().caption(), "M&M - DAILY OXA");
}

TEST_F(Table, TheClosingBarHasItsLastTradesAtOnceAndIsStoredAlsoAfterAReload)
{
    server.setTime("15:27");
    clock.set(server.now());
    EXPECT_TRUE(events::runToEnd(suite.config.SyncServerTime()));
    const auto minutes = server.market().minutes(*server.market().find("M&M"), server::sampleDay);
    frmOxa3& window = open("M&M", 15);
    tick(window, 20); // to 15:30:20
    double traded = 0;
    for (auto minute = minutes.end() - 15; minute != minutes.end(); ++minute)
        traded += minute->volume;
    EXPECT_EQ(text::strictNumber(cell(window, 0, "Volume")), traded);

    const TechParams params = window.table().Params();
    closeAll();
    ChartTable table(suite, scripts, "M&M", 15);
    events::runToEnd(table.load(params, ChartTable::Prices::update));
    server.setTime("15:40");
    clock.advance(10min);
    events::runToEnd(table.load(params, ChartTable::Prices::stored)); // as after a split
    EXPECT_TRUE(table.prices().isLive());
    events::runToEnd(table.prices().refresh());
    EXPECT_FALSE(table.prices().isLive());
    EXPECT_EQ(dfile::LastUpdated(table.PriceFilePath()), suite.config.Files123CloseTime());
}

TEST_F(Table, ARefusedFetchOfBarsIsRepeatedInAMinute)
{
    frmOxa3& window = open("M&M", 15);
    server.fail("/public/chart/M&M.NS", server::Fault::status(404));
    tick(window, 32);
    EXPECT_THAT(window.statusBar().text(1), StartsWith("error refreshing: "));
    server.heal();
    tick(window, 7);
    EXPECT_THAT(window.statusBar().text(1), testing::Not(HasSubstr("error")));
}

TEST_F(Table, ABarThatEndsDuringAFetchIsFetchedNext)
{
    dfile file(suite, "M&M");
    LivePrices prices(suite, file, 5, nullptr);
    events::runToEnd(prices.open());
    const auto tickAfter = [&](std::chrono::seconds time) {
        clock.advance(time);
        start([](LivePrices& bars) -> Task<void> { co_await bars.refresh(); }(prices));
    };
    server.fail("/public/chart/M&M.NS", server::Fault::stall(1h));
    tickAfter(295s);
    tickAfter(10s); // at 10:35:05
    server.heal();
    EXPECT_TRUE(waitFor([&] {
        clock.advance(1s);
        return !prices.isFetching();
    }));
    tickAfter(1s);
    EXPECT_TRUE(prices.isFetching());
}

TEST_F(Table, AfterASleepTheMissedBarsComeFirst)
{
    frmOxa3& window = open("M&M", 5);
    sleep(211min);
    tick(window);
    const auto minutes = server.market().minutes(*server.market().find("M&M"), server::sampleDay);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   14:05");
    EXPECT_EQ(cell(window, 1, "Time"), "2025-06-11   14:00");
    EXPECT_EQ(cell(window, 42, "Time"), "2025-06-11   10:35");
    EXPECT_EQ(cell(window, 42, "Close"), twoDecimals(minutes[79].close));
}

TEST_F(Table, TheOfficialCloseIsNoHighOrLow)
{
    frmOxa3& window = open("M&M", 5);
    server.setTime("15:31:00");
    clock.advance(301min);
    waitFor([&] { return window.isIdle(); });
    const std::string high = cell(window, 0, "High");
    scripts.Item("M&M").Price = text::strictNumber(high) + 1;
    window.table().prices().takePrice();
    EXPECT_EQ(cell(window, 0, "High"), high);
    EXPECT_EQ(cell(window, 0, "Close"), twoDecimals(text::strictNumber(high) + 1));
}

TEST_F(Table, AFinishedWeekIsListedOnce)
{
    server.setTime(text::moment(2025, 6, 13, 20, 30)); // on Friday, with the evening's files
    clock.set(server.now());
    EXPECT_TRUE(events::runToEnd(suite.config.Start()));
    suite.config.Files123Date = suite.config.EODFilesDate;
    fetchFiles("id=21", "id=22");
    frmOxa3& window = open("M&M", 200);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-12");
    EXPECT_EQ(cell(window, 1, "Time"), "2025-06-05");
}

struct BeforeTheFiles : Table {
    BeforeTheFiles() : Table("08:50")
    {
        suite.config.Files123Date = yesterday;
        fetchFiles("id=21", "id=22");
    }
    /// As the main program does.
    void takeTheFiles()
    {
        fetchFiles("id=11", "id=12");
        files::writeIni(iniFile(), "Settings", "Files123Date", std::to_string(yesterday + 1));
    }
    const std::int64_t yesterday = server::sampleDay - 1;
};

TEST_F(BeforeTheFiles, ItGoesOnWithThemAsItsUserLeftIt)
{
    std::vector<frmOxa3*> windows;
    const auto pass = [&](std::chrono::minutes time) {
        for (auto tens = time / 10s; tens > 0; --tens) {
            server.setTime(server.now() + 10s);
            clock.advance(10s);
            waitFor([&] { return std::ranges::all_of(windows, &frmOxa3::isIdle); });
        }
    };
    const auto expectOld = [](frmOxa3& window) {
        EXPECT_THAT(window.statusBar().text(1), StartsWith("Old prices: this window is of 10-06."));
        EXPECT_THAT(window.caption(), testing::Not(testing::EndsWith(liveMark)));
    };
    for (const int interval : {5, interval::daily, interval::weekly}) {
        windows.push_back(&open("M&M", interval));
        windows.back()->menus()("mnuViewOman").click();
    }
    suite.config.SetLastChartView("View 2"); // another table's
    pass(21min);
    for (frmOxa3* window : windows)
        expectOld(*window);

    takeTheFiles();
    server.fail("*", server::Fault::errorPage()); // The minutes can't be had, then.
    pass(1min);
    press(*windows[0], Qt::Key_Escape);
    clock.advance(3s);
    expectOld(*windows[0]);

    server.heal();
    pass(2min);
    for (frmOxa3* window : windows) {
        EXPECT_THAT(window->caption(), testing::EndsWith(liveMark));
        EXPECT_EQ(window->statusBar().text(10), "View: View 3");
    }
    EXPECT_EQ(cell(*windows[1], 0, "Time"), "2025-06-10");

    pass(3min);
    for (frmOxa3* window : windows) {
        EXPECT_THAT(cell(*window, 0, "Time"), StartsWith("2025-06-11"));
        EXPECT_EQ(cell(*window, 0, "Close"), twoDecimals(quote().price));
    }
}

struct Morning : Table {
    Morning() : Table("09:14") {}
};

TEST_F(Morning, TodaysPricesStayOutOfTheLastDaysBar)
{
    frmOxa3& window = open("M&M", 5);
    const auto bar = [&](int row) {
        return cell(window, row, "High") + cell(window, row, "Low") + cell(window, row, "Close");
    };
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-10   15:30");
    const std::string closing = bar(0);
    tick(window, 14); // through a fetch that brings no bar yet
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   09:20");
    EXPECT_EQ(bar(0), twoDecimals(quote().high) + twoDecimals(quote().low) + twoDecimals(quote().price));
    EXPECT_EQ(bar(1), closing);

    tick(window, 58);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   09:30");
    EXPECT_EQ(cell(window, 2, "Time"), "2025-06-11   09:20");
    const auto minutes = server.market().minutes(*server.market().find("M&M"), server::sampleDay);
    EXPECT_EQ(cell(window, 2, "Close"), twoDecimals(minutes[4].close));
    EXPECT_EQ(bar(3), closing);
}

TEST_F(Morning, TheLastCloseIsNotTheOpenOrHighOfTheFirstBar)
{
    suite.config.tickSource = 1; // Before the start this service tells the last close as open, high and low.
    frmOxa3& window = open("M&M", 5);
    tick(window, 5);
    const double first = text::round2(quote().lastClose - 10);
    quotes::writeShared(suite.config.JoinFile(), "M&M", clock.now() + 10s,
                        {.open = first, .high = first + 1, .low = first - 1, .price = first, .shares = 10000});
    tick(window);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11   09:20");
    EXPECT_EQ(cell(window, 0, "Open"), twoDecimals(first));
    EXPECT_EQ(cell(window, 0, "High"), twoDecimals(first + 1));
}

TEST_F(Table, LeftOpenOverNightItTakesNoQuoteOfTheNextDay)
{
    frmOxa3& window = open("M&M", 100);
    const std::string close = cell(window, 0, "Close");
    for (const auto time : {14h, 10h}) { // to half past midnight, and to the next day's trading
        server.setTime(server.now() + time);
        clock.advance(time);
        tick(window);
        EXPECT_EQ(window.caption(), "M&M - DAILY OXA");
        EXPECT_EQ(cell(window, 0, "Close"), close);
    }
}

TEST_F(Morning, TheDaysRowHoldsNothingOfTheLastClose)
{
    frmOxa3& window = open("M&M", 100);
    EXPECT_NE(cell(window, 0, "Open"), "0.00");
    tick(window, 7);
    EXPECT_EQ(cell(window, 0, "Time"), "2025-06-11");
    EXPECT_EQ(cell(window, 1, "Time"), "2025-06-10");
    EXPECT_EQ(cell(window, 0, "Open"), twoDecimals(quote().open));
    EXPECT_EQ(cell(window, 0, "High"), twoDecimals(quote().high));
    EXPECT_EQ(cell(window, 0, "Low"), twoDecimals(quote().low));
}

}
