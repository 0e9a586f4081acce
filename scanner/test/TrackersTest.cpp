#include "scanner/test/Watching.h"
#include "scanner/trackers/CallTracker.h"
#include "scanner/trackers/frmCallTracker.h"
#include "scanner/trackers/frmPercTracker.h"
#include "scanner/trackers/frmPercTracker2.h"
#include "shared/windows/filters/frmSQLFilters.h"

namespace {

using namespace testing;
using namespace scanner;
using namespace std::chrono_literals;

// --- Days and weeks

using DailyTracker = Watching;

TEST_F(DailyTracker, ShowsEachDayAgainstTheChosenLevel)
{
    auto& tracker = open<frmPercTracker2>("%TRACKER2");
    const desktop::ListView& lv = *tracker.lv;
    const std::vector<dRow> days = bars("ACC", interval::daily);
    const auto mean = [&](int first, int count) {
        double sum = 0;
        for (int day = first; day < first + count; ++day)
            sum += days[std::size_t(day)].iclose;
        return sum / count;
    };
    EXPECT_EQ(tracker.caption(), "LDC% Tracker - Daily - Brackmoor");
    EXPECT_EQ(lv.column(3).caption, "11-06");
    EXPECT_EQ(cell(lv, "ACC", "K01"), percent(stocks.Item("ACC").Price, days[0].iclose));
    EXPECT_EQ(cell(lv, "ACC", "K19"), percent(days[17].iclose, days[18].iclose));
    for (const std::string& name : names(lv))
        EXPECT_TRUE(stocks.Item(name).inFuture);

    choose(tracker, "mnuIndicatorLDH");
    EXPECT_EQ(cell(lv, "ACC", "K02"), percent(days[0].iclose, days[1].ihigh));
    choose(tracker, "mnuIndicator20x100DMA");
    EXPECT_EQ(lv.column(1).caption + lv.column(2).caption, "20DMA100DMA");
    EXPECT_EQ(cell(lv, "ACC", "K19"), percent(mean(18, 20), mean(18, 100)));

    choose(tracker, "mnuIndicatorHP");
    server.setTime("15:00");
    clock.advance(1min);
    choose(tracker, "mnuRefresh");
    for (const desktop::ListRow& row : lv.rows())
        EXPECT_LE(text::leadingNumber(row.text(3)), 0) << row.key() << " is above its high";

    choose(tracker, "mnurClickBUY");
    const Script& current = stocks.Item(lv.current()->key());
    EXPECT_EQ(started.next(), "Brackmoor BUY|" + current.iName + "|" + text::fromNumber(current.Price) + "|");
}

TEST_F(DailyTracker, OpenedAgainItAsksOnlyForTheLivePricesAndAFailedStockIsNotKept)
{
    server.fail("/190/getoxa123.php?name=PNB", server::Fault::errorPage());
    const desktop::ListView& first = *open<frmPercTracker2>("%TRACKER2").lv;
    const std::string today = cell(first, "ACC", "K01"), yesterday = cell(first, "ACC", "K02");
    const std::string file = folder / "fire/Tracking-LDC-DAILY-20250.txt";
    EXPECT_EQ(cell(first, "PNB", "K01"), "");
    EXPECT_THAT(files::read(file), AllOf(StartsWith("Name,Price,Close,11-06,10-06,"), Not(HasSubstr("PNB,"))));
    closeAll();

    events::runToEnd(own.request.backgroundDone());
    server.heal();
    server.setTime("12:00");
    clock.advance(90min);
    server.clearLog();
    auto& tracker = open<frmPercTracker2>("%TRACKER2");
    EXPECT_THAT(server.requests(), SizeIs(1));
    EXPECT_NE(cell(*tracker.lv, "ACC", "K01"), today);
    EXPECT_EQ(cell(*tracker.lv, "ACC", "K02"), yesterday);

    choose(tracker, "mnuRefresh");
    EXPECT_NE(cell(*tracker.lv, "PNB", "K01"), "");
    EXPECT_THAT(files::read(file), HasSubstr("PNB,"));
    choose(tracker, "mnuClearCache");
    EXPECT_FALSE(files::exists(file));
}

TEST_F(DailyTracker, FiguresFromOldFilesAreNotKept)
{
    leaveFilesBehind(3);
    auto& tracker = open<frmPercTracker2>("%TRACKER2");
    EXPECT_THAT(told(), ElementsAre(StartsWith("The server has sent no new prices")));
    EXPECT_EQ(cell(*tracker.lv, "ACC", "K02"), "");

    server.heal();
    choose(tracker, "mnuRefresh");
    const std::vector<dRow> days = bars("ACC", interval::daily);
    EXPECT_EQ(cell(*tracker.lv, "ACC", "K02"), percent(days[0].iclose, days[1].iclose));
}

TEST_F(DailyTracker, TheCrossFilterGoesBySignsWithinTheDaysThatThereAre)
{
    Track track;
    EXPECT_FALSE(track.crossedWithin(20));
    track.days[18] = -0.01;
    EXPECT_FALSE(track.crossedWithin(17));
    EXPECT_TRUE(track.crossedWithin(18));

    auto& tracker = open<frmPercTracker2>("%TRACKER2");
    std::vector<std::string> crossed;
    for (const desktop::ListRow& row : tracker.lv->rows())
        if (row.text(3).starts_with('-') != row.text(4).starts_with('-'))
            crossed.push_back(row.key());
    choose(tracker, "mnuInCross");
    answer("Cross In Days", "21");
    waitFor([&] { return told() == std::vector<std::string>{"Days not in Range. Please try again"}; });
    choose(tracker, "mnuInCross");
    answer("Cross In Days", "1");
    waitFor([&] { return names(*tracker.lv) == crossed; });
}

TEST_F(DailyTracker, TheRunningWeekIsThereOnceWhenTheFileHasItToo)
{
    dfile file(suite);
    file.iname("ACC");
    events::runToEnd(file.Update(interval::weekly));
    const std::vector<dRow> weeks = bars("ACC", interval::weekly);
    files::replace(file.FilePathWOxa(),
                   std::to_string(weeks[0].idate + 1) + ",1,1,1,1,1\r\n" + files::read(file.FilePathWOxa()));
    auto& tracker = open<frmPercTracker2>("%TRACKER3");
    EXPECT_EQ(cell(*tracker.lv, "ACC", "K01"), percent(stocks.Item("ACC").Price, weeks[0].iclose));
    EXPECT_FALSE(tracker.menus().find("mnuIndicator30DMA"));
    choose(tracker, "mnuIndicator20DMA");
    EXPECT_EQ(tracker.caption(), "20WMA% Tracker - Weekly - Brackmoor");
    EXPECT_TRUE(files::exists(folder / "fire/Tracking-20DMA-WEEKLY-20250.txt"));
}

TEST_F(DailyTracker, LeftOpenOverNightItTakesNoPricesOfTheNextDay)
{
    auto& tracker = open<frmPercTracker2>("%TRACKER2");
    const std::string today = cell(*tracker.lv, "ACC", "K01");
    const auto expectOldPrices = [&] {
        EXPECT_EQ(cell(*tracker.lv, "ACC", "K01"), today);
        EXPECT_THAT(tracker.statusBar().text(1), StartsWith("Old prices: this window is of 11-06."));
    };
    server.setTime(server.now() + 24h);
    clock.set(clock.now() + 24h); // asleep
    clock.advance(1min);
    settled(tracker);
    expectOldPrices();
    choose(tracker, "mnuRefresh");
    expectOldPrices();
}

struct AfterTheClose : Watching {
    AfterTheClose() : Watching({.at = "15:45", .stocks = 20, .administrator = true}) {}
};

/// A tracker's rows stay until the new day's files come.
TEST_F(AfterTheClose, LeftOpenOverNightEachTrackerSaysOfWhichDayItsPricesAre)
{
    auto& daily = open<frmPercTracker2>("%TRACKER2");
    auto& hourly = open<frmPercTracker>("%TRACKER");
    auto& calls = open<frmCallTracker>("CT");
    choose(calls, "mnuRefreshNiftyOnly");
    const auto expectTimes = [&](const std::string& time) {
        for (TrackerWindow* tracker : std::initializer_list<TrackerWindow*>{&daily, &hourly, &calls}) {
            settled(*tracker);
            const desktop::StatusBar& status = tracker->statusBar();
            EXPECT_EQ(status.text(status.panelCount()), time) << tracker->caption();
        }
    };
    expectTimes("03:30 PM");
    const Moment morning = text::fromMinutes((own.config.Files123Date + 1) * 1440 + 8 * 60 + 52);
    server.setTime(morning);
    clock.set(morning); // asleep
    clock.advance(1min);
    expectTimes("11-06 03:30 PM");
}

struct BeforeTheBell : Watching {
    BeforeTheBell() : Watching({.at = "09:12", .stocks = 20, .administrator = true}) {}

    /// The window begins with the prices of the last close.
    template <class Form>
    void expectOldUntilRefreshed(Form& tracker, const char* refresh)
    {
        const desktop::StatusBar& status = tracker.statusBar();
        const auto time = [&] { return status.text(status.panelCount()); };
        EXPECT_EQ(time(), "10-06 03:30 PM");
        EXPECT_THAT(status.text(1), Not(StartsWith("Old prices")));
        liveUntil(tracker, 9, 20);
        EXPECT_THAT(status.text(1), StartsWith("Old prices: those of 10-06 03:30 PM."));

        choose(tracker, refresh);
        EXPECT_EQ(time(), "09:20 AM");
        liveUntil(tracker, 9, 22);
        EXPECT_THAT(status.text(1), Not(StartsWith("Old prices")));
        server.fail("*", server::Fault::errorPage());
        choose(tracker, refresh);
        EXPECT_EQ(time(), "No live prices");
        liveUntil(tracker, 9, 24);
        EXPECT_THAT(status.text(1), StartsWith("Old prices: those of "));
    }
};

TEST_F(BeforeTheBell, TheDailyTrackerSaysAfterItThatItsPricesAreOld)
{
    expectOldUntilRefreshed(open<frmPercTracker2>("%TRACKER2"), "mnuRefresh");
}

TEST_F(BeforeTheBell, TheCallTrackerSaysAfterItThatItsPricesAreOld)
{
    auto& tracker = open<frmCallTracker>("CT");
    choose(tracker, "mnuRefreshNiftyOnly");
    const Script& stock = stocks.Item(tracker.lv->row(0).key());
    CRows weeks(stocks.market());
    weeks.tp.SetBuildParameters();
    weeks.Load(path(stock.iName, interval::weekly), 100, 100, CRows::Profile::calls);
    ASSERT_TRUE(addLiveRow(weeks, interval::weekly, stock, own, CRows::Profile::calls));
    EXPECT_EQ(stock.iwCPPerc, weeks.Item(1).iCPPerc) << "The running week is in it.";
    expectOldUntilRefreshed(tracker, "mnuRefreshNiftyOnly");
}

// --- Hours

struct HourlyTracker : Watching {
    explicit HourlyTracker(const char* at = "11:20") : Watching({.at = at, .stocks = 20}) {}

    static int hoursOf(const frmPercTracker& tracker, const std::string& stock)
    {
        int shown = 0;
        for (int hour = 0; hour < Hours::count; ++hour)
            shown += !tracker.lv->find(stock)->text(3 + hour).empty();
        return shown;
    }
    double closeAt(const std::string& stock, int minute)
    {
        for (const dRow& bar : bars(stock, 1))
            if (bar.idate % 1440 <= minute)
                return bar.iclose;
        return 0;
    }
};

TEST_F(HourlyTracker, HoursComeFromTheMinutesWhicheverAreMissing)
{
    // Complete, as far as an update can tell, but without a bar from 09:41 to 11:10.
    constexpr int day = 20250 * 1440;
    files::replaceLines(path("SBIN", 1),
                        {std::to_string(day + 930) + ",1,1,1,1,1", std::to_string(day + 671) + ",1,1,1,9,1",
                         std::to_string(day + 580) + ",1,1,1,110,1", std::to_string(day + 570) + ",1,1,1,100,1"});
    server.fail("/public/chart/PNB.NS", server::Fault::status(404));
    auto& tracker = open<frmPercTracker>("%TRACKER");
    const desktop::ListView& lv = *tracker.lv;
    const Script& stock = stocks.Item("ACC");
    EXPECT_EQ(cell(lv, "ACC", "K930"), percent(closeAt("ACC", 570), stock.dOpen));
    EXPECT_EQ(cell(lv, "ACC", "K1100"), percent(closeAt("ACC", 660), closeAt("ACC", 600)));
    EXPECT_EQ(cell(lv, "ACC", "K1200"), percent(stock.Price, closeAt("ACC", 660)));
    EXPECT_EQ(hoursOf(tracker, "ACC"), 4);
    EXPECT_EQ(cell(lv, "SBIN", "K1000") + cell(lv, "SBIN", "K1100"), "10.00%0.00%");
    EXPECT_EQ(hoursOf(tracker, "PNB"), 0);
    EXPECT_FALSE(lv.find("^SENSEX"));

    liveUntil(tracker, 11, 27);
    choose(tracker, "mnuRefresh");
    EXPECT_THAT(told(), ElementsAre(EndsWith("Try this after 8 minutes")));
}

TEST_F(HourlyTracker, AfterASleepTheMissedHoursComeFromTheMinutes)
{
    auto& tracker = open<frmPercTracker>("%TRACKER");
    clock.set(clock.now() + 2h);
    liveUntil(tracker, 13, 21);
    EXPECT_EQ(hoursOf(tracker, "ACC"), 6);
    EXPECT_EQ(cell(*tracker.lv, "ACC", "K1300"), percent(closeAt("ACC", 780), closeAt("ACC", 720)));
}

TEST_F(HourlyTracker, OpenedWithoutLivePricesItSaysSoAndComputesAgainWhenTheyCome)
{
    for (const char* page : {"/190/feed1.php", "/190/feed2.php", "/190/feed3.php"})
        server.fail(page, server::Fault::errorPage());
    auto& tracker = open<frmPercTracker>("%TRACKER");
    EXPECT_THAT(tracker.statusBar().text(1), StartsWith("Old prices"));

    server.heal();
    liveUntil(tracker, 11, 22);
    EXPECT_EQ(cell(*tracker.lv, "ACC", "K930"), percent(closeAt("ACC", 570), stocks.Item("ACC").dOpen));
    EXPECT_THAT(tracker.statusBar().text(1), StartsWith("last updated"));
}

struct WholeDay : HourlyTracker {
    WholeDay() : HourlyTracker("09:10") {}
};

TEST_F(WholeDay, TheRunningHourMovesThroughTheColumnsAndStopsAfterTheClose)
{
    auto& tracker = open<frmPercTracker>("%TRACKER");
    const Script& stock = stocks.Item("ACC");
    double base = 0;
    for (int hours = 1; int mark : Hours::marks) {
        liveUntil(tracker, 0, mark - 1);
        EXPECT_EQ(hoursOf(tracker, "ACC"), hours);
        EXPECT_EQ(tracker.lv->find("ACC")->text(2 + hours), percent(stock.Price, hours == 1 ? stock.dOpen : base));
        liveUntil(tracker, 0, mark);
        EXPECT_EQ(hoursOf(tracker, "ACC"), ++hours);
        base = stock.iTC;
    }
    server.clearLog();
    liveUntil(tracker, 15, 35);
    EXPECT_THAT(server.requests(), Not(IsEmpty())) << "The official close comes late.";
    server.clearLog();
    liveUntil(tracker, 15, 40);
    EXPECT_THAT(server.requests(), IsEmpty());
}

// --- Calls

struct Calling : Watching {
    Calling() : Watching({.stocks = 40, .administrator = true}) {}

    void filter(frmCallTracker& tracker, const char* formula)
    {
        choose(tracker, "mnuSQLFilters");
        frmSQLFilters& editor = window<frmSQLFilters>();
        editor.txtSQL->formula(formula);
        editor.txtSQL->setFocus();
        press(dialog(editor.caption()), Qt::Key_Return);
    }
};

TEST_F(Calling, EveryHeaderNamesItsColumnInAFilterWhichOutlivesARefresh)
{
    auto& tracker = open<frmCallTracker>("CT");
    const desktop::ListView& lv = *tracker.lv;
    ASSERT_EQ(lv.columnCount(), 42);
    choose(tracker, "mnuRefreshFuturesOnly");
    ASSERT_GT(lv.count(), 10);

    const Script& stock = stocks.Item("ACC");
    for (int column = lv.column("k2Call"); column < lv.columnCount(); ++column) {
        const std::string shown = lv.find("ACC")->text(column);
        const std::string value = stock.Eval(stocks.FormatScript(text::lower(lv.column(column).caption)));
        if (text::isNumeric(value))
            EXPECT_NEAR(text::strictNumber(value), text::leadingNumber(shown), 0.0051) << lv.column(column).caption;
        else
            EXPECT_EQ(value, shown);
    }
    EXPECT_THAT(stocks.FormatScript("15RSI > 1 & Name = \"5RSI\""), Not(HasSubstr("i5RSI >")));

    CRows quarters(stocks.market());
    quarters.tp.SetBuildParameters();
    quarters.LoadFile(path("ACC", 15), 100);
    EXPECT_EQ(cell(lv, "ACC", "k30RSI"), text::fixed(quarters.Item(1).iRSI, 2));

    std::vector<std::string> expected;
    for (const std::string& name : names(lv))
        if (cell(lv, name, "k5Call") == "Buy" && text::leadingNumber(cell(lv, name, "k30RSI")) > 50)
            expected.push_back(name);
    const int all = lv.count();
    filter(tracker, "5Call = Buy & 30RSI > 50");
    EXPECT_THAT(told(), IsEmpty());
    EXPECT_THAT(names(lv), AllOf(Not(IsEmpty()), Eq(expected)));
    choose(tracker, "mnuRefreshFuturesOnly");
    EXPECT_THAT(names(lv), Eq(expected));
    choose(tracker, "mnuFiltersRemove");
    EXPECT_EQ(lv.count(), all);
    filter(tracker, "5SK < 101");
    EXPECT_EQ(lv.count(), all) << "Stocks without figures meet no filter";
}

TEST_F(Calling, ARefreshComesByTheClockNeverInsideAnotherAndEndsWithTheWindow)
{
    auto& tracker = open<frmCallTracker>("CT");
    choose(tracker, "mnuRefreshNiftyOnly");
    choose(tracker, "mnuStartAuto");
    answer("Brackmoor", "5");
    waitFor([&] { return tracker.menus()("mnuStartAuto").checked(); });
    liveUntil(tracker, 10, 36);
    EXPECT_EQ(tracker.statusBar().text(5), "10:35 AM");

    server.fail("/public/chart/ACC.NS", server::Fault::stall(20s));
    server.clearLog();
    tracker.menus()("mnuRefreshFuturesOnly").click();
    waitFor([&] { return server.count("/public/chart/ACC.NS") == 1; });
    tracker.menus()("mnuRefreshFavoritesOnly").click();
    EXPECT_TRUE(tracker.menus()("mnuRefreshFuturesOnly").checked());
    tracker.menus()("mnuSQLFilters").click();
    tracker.close();
    EXPECT_THAT(desktop::loadedWindows(), IsEmpty());
}

TEST_F(Calling, WithoutTheFeedTheSavedPricesOfTodayAreInTheCalls)
{
    auto& tracker = open<frmCallTracker>("CT");
    const auto refreshed = [&] {
        choose(tracker, "mnuRefreshNiftyOnly");
        std::string cells;
        for (const desktop::ListRow& row : tracker.lv->rows())
            for (int column = 0; column < tracker.lv->columnCount(); ++column)
                cells += row.text(column) + "|";
        return cells;
    };
    const std::string live = refreshed();
    std::vector<std::string> daily, weekly;
    for (const Script& stock : stocks) { // as the main program saves them
        daily.push_back(stock.dailyFilesRow());
        weekly.push_back(stock.weeklyFilesRow());
    }
    files::replaceLines(own.config.DailyFile(), daily);
    files::replaceLines(own.config.WeeklyFile(), weekly);
    own.common.WriteIniValue("SavedPricesTime", std::to_string(own.marketTime.minute()), "Settings");

    files::remove(folder / "fire/uwtuwtr.txt"); // the feed's last reply
    for (const char* page : {"/190/feed1.php", "/190/feed2.php"})
        server.fail(page, server::Fault::errorPage());
    EXPECT_EQ(refreshed(), live);
    EXPECT_THAT(tracker.statusBar().text(1), StartsWith("Old prices"));
}

struct InTheEvening : Watching {
    InTheEvening() : Watching({.at = "20:10", .stocks = 20, .administrator = true}) {}
};

/// The server has turned to the next day, whose feed the program can't read.
TEST_F(InTheEvening, AProgramOfTheAfternoonHasTheClosingPricesFromTheDaysFiles)
{
    Configuration& config = suite.config;
    config.Files123Date = server::sampleDay;
    config.DOxa123Date1 = server::sampleDay - 1;
    for (const auto& [id, path] : {std::pair("id=21", config.DailyFile()), {"id=22", config.WeeklyFile()}})
        events::runToEnd(suite.request.GetTextInFile(config.aspUrl() + "getfile.php", id, path));
    suite.common.WriteIniValue("SavedPricesTime", std::to_string(server::sampleDay * 1440 + 1439), "Settings");

    auto& tracker = open<frmCallTracker>("CT");
    choose(tracker, "mnuRefreshNiftyOnly");
    EXPECT_EQ(tracker.statusBar().text(tracker.statusBar().panelCount()), "03:30 PM");
    EXPECT_THAT(tracker.statusBar().text(1), Not(StartsWith("Old prices")));
}

TEST_F(InTheEvening, WithoutTheDaysFilesThePricesAreOldThoughTheServerHasTheDay)
{
    suite.config.Files123Date = suite.config.DOxa123Date1 = server::sampleDay;
    suite.common.WriteIniValue("SavedPricesTime", "0", "Settings");
    server.fail("/190/feed3.php", server::Fault::errorPage());
    EXPECT_THAT(open<frmPercTracker>("%TRACKER").statusBar().text(1), StartsWith("Old prices"));
}

TEST_F(Calling, OldFilesGiveNoCalls)
{
    leaveFilesBehind(3);
    auto& tracker = open<frmCallTracker>("CT");
    choose(tracker, "mnuRefreshNiftyOnly");
    EXPECT_EQ(tracker.lv->count(), 0);
    EXPECT_THAT(tracker.statusBar().text(1), StartsWith("The server has sent no new prices"));
}

TEST_F(Calling, ViewsKeepTheirColumnsAndTheLastOneOpensAgain)
{
    auto& tracker = open<frmCallTracker>("CT");
    choose(tracker, "mnuView2");
    tracker.lv->setColumnPosition(tracker.lv->column("kwCall"), 2);
    choose(tracker, "mnuSaveSettings");
    closeAll();
    auto& next = open<frmCallTracker>("CT");
    EXPECT_EQ(next.caption(), "Call Tracker - Brackmoor - View 2");
    EXPECT_EQ(next.lv->columnPosition(next.lv->column("kwCall")), 2);
}

TEST_F(Calling, ARecordOfCallsAnswersFormulasInTheHeadersWords)
{
    CRows five(scripts.market()), none(scripts.market());
    five.Add(1).iCall = "Buy";
    five.Item(1).iSK = 85;
    CallTrakers records;
    EXPECT_THROW(records.Add(scripts.Item("ACC"), five, none), Error);
    records.Add(scripts.Item("ACC"), five, five);
    EXPECT_THROW(records.Add(scripts.Item("ACC"), five, five), Error);
    EXPECT_TRUE(records.Item("ACC").ExecuteSQL(CallTrakers::FormatScript("5Call = buy & 30SK > 80 n 5EMA%r = 0")));
    EXPECT_THROW(records.Item(1).ExecuteSQL("i2Call = 1"), Error);
    records.Remove("ACC");
    EXPECT_EQ(records.Count(), 0);
}

}
