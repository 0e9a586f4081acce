// The portfolio window.

#include "platform/programs/Programs.h"
#include "portfolio/boxes/frmBoxList.h"
#include "portfolio/paper/frmPaper.h"
#include "portfolio/positions/frmPosition.h"
#include "portfolio/test/Fixture.h"
#include "portfolio/trackers/frmTracker.h"
#include "testing/FileChooser.h"
#include "testing/Recorder.h"

using namespace portfolio;
using namespace std::chrono_literals;
using desktop::qt;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct Boxes : Portfolio {
    void fill(const std::vector<trade>& trades)
    {
        box file = db();
        file.addBox("LONG TERM");
        file.addBox("SHORT TERM");
        for (const trade& position : trades)
            file.addPosition(position);
    }
    static frmPosition& position(const char* caption = "New Position")
    {
        return dynamic_cast<frmPosition&>(dialog(caption));
    }
    static void enter(frmBox& window, const char* name, const char* quantity, const char* price, const char* date)
    {
        window.menus()("mnuNew").click();
        frmPosition& form = position();
        form.txtName->setText(qt(name));
        form.txtQuantity->setText(qt(quantity));
        form.txtTradePrice->setText(qt(price));
        form.txtDate->setText(qt(date));
        form.cboStatus->setCurrentIndex(trade::open);
        click(form, "&OK");
        waitFor([&] { return window.isIdle(); });
    }
    frmBox& openOnName(const char* name)
    {
        frmBox& window = open();
        command(window, "mnuViewByNames");
        chooseGroup(window, name);
        return window;
    }
    std::string mapping(const char* name)
    {
        return files::readIni(folder / "fox/yo-mapping.ini", "Settings", name, "none");
    }
};

TEST_F(Boxes, FromANewInstallationToValuedTrades)
{
    frmBox& window = open();
    EXPECT_EQ(window.caption(), "Brackmoor - Box - boxDB.mdb");
    command(window, "mnuNewBox", {"short"});
    EXPECT_EQ(lastMessage(), "Please enter Name more than 5 characters");
    command(window, "mnuNewBox", {"long term"});
    chooseGroup(window, "LONG TERM");
    enter(window, "acc", "100", "1500", "02-Jun-2025");
    enter(window, "M&M", "40000", "25.5", "30-DEC-2023");
    command(window, "mnuRefreshUsingYahoo");

    const double acc = marketPrice("ACC"), worth = 100 * acc + 40'000 * marketPrice("M&M");
    EXPECT_EQ(rows(window.lv, {"enDays", "enCloseDays", "enLTP", "enGain"}).at(0),
              "ACC 9 1091 " + text::fixed(acc, 2) + " " + text::fixed((acc - 1500) * 100, 2));
    EXPECT_THAT(status(window, 2), StartsWith("Invested: 1170000     Current Value: " + text::fixed(worth, 0) + " "));
    const std::pair<const char*, const char*> views[] = {{"Boxes", "LONG TERM"},  {"Dates", "2025-06-02"},
                                                         {"Weeks", "2025-06-05"}, {"Months", "Jun-2025"},
                                                         {"Years", "2025"},       {"Names", "ACC"}};
    for (const auto& [view, first] : views) {
        command(window, std::string("mnuViewBy") + view);
        EXPECT_EQ(rows(window.lvP, {"enCount", "enInvested", "enValue"}).at(0),
                  "ALL 2 11.70L " + text::fixed(worth / 1e5, 2) + "L");
        EXPECT_THAT(rows(window.lv), IsEmpty());
        chooseGroup(window, first);
        EXPECT_EQ(window.lv->count(), view == std::string("Boxes") ? 2 : 1) << view;
    }
    chooseGroup(window, "ACC");
    enter(window, "SBIN", "1", "1", "02-Jun-2025");
    EXPECT_EQ(value("select pid from trades where iname = 'SBIN'"), "0") << "only the Boxes view names a box";
}

TEST_F(Boxes, WithoutAPriceATradeHasNoGainAndCountsAtItsCost)
{
    fill({bought("NOQUOTE", 12.5, 10), sold(bought("SOLD", 10, 100), 90), bought("A FUND OF SIXTEEN", 12, 45.1234),
          bought("GIFT", 1, 0)});
    frmBox& window = open();
    EXPECT_THAT(rows(window.lv, {"enQuantity", "enTradePrice", "enLTP", "enGain", "enGainPerc", "enHP", "enHPPerc"}),
                ElementsAre("GIFT 1 0.00     ", "A FUND OF SIXTEEN 12.0000 45.1234    45.12 ",
                            "SOLD 10 100.00  -100.00 -10.00% 100.00 ", "NOQUOTE 12.5000 10.00    10.00 "));
    EXPECT_THAT(status(window, 2), StartsWith("Invested: 1666     Current Value: 1566     Gain: -100 "));
    EXPECT_THAT(rows(window.lvP, {"enInvested", "enValue"}),
                ElementsAre("ALL 0.02L 0.02L", "LONG TERM 1.67K 1.57K", "SHORT TERM 0.00K 0.00K"));
}

TEST_F(Boxes, AQuoteMovesRowTotalsAndDatabaseAndAFailureNothing)
{
    fill({bought("BB", 10, 100), bought("ABB", 1, 100), sold(bought("BB", 1, 100), 90), bought("DEAR", 1, 1)});
    frmBox& window = open();
    quote({{"ABB.NS", 300}, {"BB.NS", 110}, {"BB.BO", 999}, {"DEAR.NS", 500'000}});
    command(window, "mnuRefreshUsingYahoo");
    EXPECT_THAT(server.requests(quotePage).at(0).query, StartsWith("symbols=ABB.NS,BB.NS,DEAR.NS,&crumb="));
    const auto valued = ElementsAre("DEAR   1  ", "BB 110.00 -10.00 90 2.00  ", "ABB 300.00 200.00 300 2.00  ",
                                    "BB 110.00 100.00 1100 20.00   inGain");
    const std::vector<std::string_view> cells{"enLTP", "enGain", "enValue", "enDayGain", "enNotify"};
    EXPECT_THAT(rows(window.lv, cells), valued);
    EXPECT_THAT(status(window, 2), HasSubstr("Current Value: 1491     Gain: 290 ")) << "the sums of the rows";
    EXPECT_EQ(rows(window.lvP, {"enValue"}).at(1), "LONG TERM 1.49K");
    EXPECT_EQ(value("select ltp from stocks where iname = 'BB'"), "110");

    const std::string cache = files::read(folder / "fox/boxData.txt");
    for (const server::Fault& fault : {server::Fault::status(500), server::Fault::errorPage(), server::Fault::cut()}) {
        server.heal();
        server.fail(quotePage, fault);
        command(window, "mnuRefreshUsingYahoo");
        EXPECT_THAT(status(window), StartsWith("No quotes came"));
        EXPECT_THAT(rows(window.lv, cells), valued);
        EXPECT_EQ(files::read(folder / "fox/boxData.txt"), cache);
    }
}

TEST_F(Boxes, ARefillKeepsTheExactDayGainWhileThePriceIsTheQuotedOne)
{
    fill({bought("ACC", 10, 100)});
    frmBox& window = open();
    server.fail(quotePage, server::Fault::body(R"({"quoteResponse":{"error":null,"result":[{"symbol":"ACC.NS",
        "regularMarketPrice":2464.55,"regularMarketChange":41.95,"regularMarketChangePercent":1.7316}]}})"));
    command(window, "mnuRefreshUsingYahoo");
    chooseGroup(window, "LONG TERM");
    EXPECT_THAT(rows(window.lv, {"enDayGain"}), ElementsAre("ACC 419.50"));

    db().storePrices({{"ACC", {2200, 10, sampleDay}}}, box::NewNames::skip);
    chooseGroup(window, "ALL");
    EXPECT_THAT(rows(window.lv, {"enDayGain"}), ElementsAre("ACC 2000.00"));
}

TEST_F(Boxes, TheDaysGainIsThatOfHeldSharesOnTheLastDay)
{
    const struct {
        const char* name;
        double price;
        std::int64_t day;
    } prices[] = {{"FRIDAY", 110, sampleDay + 2},
                  {"DELISTED", 220, sampleDay - 30},
                  {"SOLD", 440, sampleDay + 2},
                  {"A LIQUID FUND OF SUNDAY", 880, sampleDay + 4},
                  {"A SHARE FUND OF THURSDAY", 1760, sampleDay + 1}};
    for (const auto& [name, price, day] : prices) {
        fill({name == std::string("SOLD") ? sold(bought(name, 1, 1), 1) : bought(name, 1, 1)});
        db().storePrices({{name, {price, 10, day}}}, box::NewNames::skip);
    }
    frmBox& window = open();
    EXPECT_THAT(status(window, 2), HasSubstr(" DayGain: 90 "));
    EXPECT_THAT(rows(window.lv, {"enLTP", "enLDCPerc", "enDayGain"}),
                ElementsAre("A SHARE FUND OF THURSDAY 1760.0000  ", "A LIQUID FUND OF SUNDAY 880.0000 10.00% 80.00",
                            "SOLD 440.00 10.00% 40.00", "DELISTED 220.00  ", "FRIDAY 110.00 10.00% 10.00"));
    window.lv->sort(window.lv->column("enDayGain"), desktop::SortOrder::descending);
    chooseGroup(window, "ALL");
    EXPECT_THAT(rows(window.lv, {"enDayGain"}),
                ElementsAre("A LIQUID FUND OF SUNDAY 80.00", "SOLD 40.00", "FRIDAY 10.00", testing::EndsWith(" "),
                            testing::EndsWith(" ")));
    command(window, "mnuViewByNames");
    chooseGroup(window, "DELISTED");
    EXPECT_THAT(rows(window.lv, {"enDayGain"}), ElementsAre("DELISTED "));
    EXPECT_THAT(status(window, 2), HasSubstr(" DayGain: 0 "));
    chooseGroup(window, "A SHARE FUND OF THURSDAY");
    EXPECT_THAT(status(window, 2), HasSubstr(" DayGain: 160 "));

    db().Cn().execute("drop table pricedays"); // a file of an older version
    EXPECT_THAT(status(open(), 2), HasSubstr(" DayGain: 0 "));
}

TEST_F(Boxes, AFundsValueOfAHolidayHidesNoGainOfShares)
{
    server.setTime(text::moment(2025, 8, 18, 10, 30));
    EXPECT_TRUE(events::runToEnd(suite.config.Start()));
    suite.config.Files123Date = suite.config.NewFilesDate;
    const std::int64_t thursday = text::days(text::moment(2025, 8, 14));
    const char* fund = "A LIQUID FUND OF FRIDAY";
    fill({bought("SHARE", 1, 1), bought("SUSPENDED", 1, 1), bought(fund, 1, 1)});
    db().storePrices(
        {{"SHARE", {110, 10, thursday}}, {"SUSPENDED", {220, 10, thursday - 1}}, {fund, {440, 10, thursday + 1}}},
        box::NewNames::skip);
    EXPECT_THAT(status(open(), 2), HasSubstr(" DayGain: 50 "));
    db().storePrices({{"SHARE", {110, 10, suite.config.Files123Date}}}, box::NewNames::skip);
    EXPECT_THAT(status(open(), 2), HasSubstr(" DayGain: 10 ")) << "Today's price makes the others' gain history";
}

TEST_F(Boxes, ARefreshOfOneBoxStoresTheQuotesOfAll)
{
    fill({bought("ACC", 1, 100, 1), bought("SBIN", 1, 100, 2), bought("DEAR", 1, 100, 2)});
    frmBox& window = open();
    chooseGroup(window, "LONG TERM");
    quote({{"ACC.NS", 110}, {"SBIN.NS", 120}, {"DEAR.NS", 500'000}});
    command(window, "mnuRefreshUsingYahoo");
    EXPECT_THAT(rows(window.lvP, {"enValue", "enGain%"}),
                ElementsAre("ALL 0.00L 10.00%", "LONG TERM 0.11K 10.00%", "SHORT TERM 0.22K 10.00%"));
}

TEST_F(Boxes, EachImportedNameGetsThePriceOfItsSymbol)
{
    files::writeIni(folder / "fox/yo-mapping.ini", "Settings", {{"OLDSBIN", "SBIN.NS"}, {"SBIN", "M%26M.NS"}});
    db().importTrades({bought("ACC", 1, 1), bought("OLDSBIN", 1, 1), bought("SBIN", 1, 1)}, box::Known::store);
    frmBox& window = open();
    const auto price = [this](const char* name) { return text::fixed(marketPrice(name), 2); };
    const auto priced = ElementsAre("SBIN " + price("M&M"), "OLDSBIN " + price("SBIN"), "ACC " + price("ACC"));
    command(window, "mnuRefreshUsingYahoo");
    EXPECT_THAT(rows(window.lv, {"enLTP"}), priced);
    chooseGroup(window, "ALL");
    EXPECT_THAT(rows(window.lv, {"enLTP"}), priced) << "as stored";
}

TEST_F(Boxes, AverageThatDoesNotExistIsNoZero)
{
    fill({bought("NAVODAY", 1, 1)}); // listed ten days ago
    frmBox& window = open();
    command(window, "mnuRefreshUsingYahoo");
    const std::vector<std::string_view> averages{"en50DMAPerc", "en200DMAPerc"};
    EXPECT_THAT(rows(window.lv, averages), ElementsAre("NAVODAY  "));
    EXPECT_THAT(rows(window.lv, {"en52WHPerc"}), ElementsAre(testing::EndsWith("%")));
    chooseGroup(window, "LONG TERM");
    EXPECT_THAT(rows(window.lv, averages), ElementsAre("NAVODAY  "));
    db().Cn().execute("update stocks set i50Perc = 0");
    chooseGroup(window, "ALL");
    EXPECT_THAT(rows(window.lv, averages), ElementsAre("NAVODAY 0.00% "));
}

TEST_F(Boxes, TheOtherRefreshes)
{
    fill({bought("ACC", 1, 100, 1), bought("SBIN", 1, 100, 2)});
    frmBox& window = open();
    chooseGroup(window, "LONG TERM");
    clock.set(clock.now() - 9h); // another time zone
    events::runToEnd(window.UpdateUsingTickSource(true));
    EXPECT_EQ(status(window), "Last Refreshed: 10:30:00 - Saved...");
    EXPECT_EQ(db().lastPrice("ACC").price, marketPrice("ACC"));
    EXPECT_EQ(db().lastPrice("SBIN").price, 0);
    events::runToEnd(window.UpdateUsingYahoo(true));
    EXPECT_EQ(db().lastPrice("SBIN").price, marketPrice("SBIN"));
}

TEST_F(Boxes, AutoRefreshGoesByTheMarketsDay)
{
    fill({bought("ACC", 1, 100)});
    frmBox& window = open();
    const struct {
        const char* time;
        int daysLater;
        int requests;
        const char* status;
    } cases[] = {
        {"09:10", 0, 0, "The market is not open yet: Auto Refresh waits"},
        {"09:16", 0, 1, "11-Jun-25    09:16:00"},
        {"15:34", 0, 2, "11-Jun-25    15:30:00"},
        {"15:36", 0, 2, "The market is closed: Auto Refresh stopped"},
        {"08:55", 1, 2, "The market is not open yet: Auto Refresh waits"},
        {"10:30", 0, 2, "Auto Refresh waits. Old prices: an update brings today's."},
        {"10:31", 0, 3, "12-Jun-25    10:31:00"},
    };
    for (const auto& [time, daysLater, requests, status] : cases) {
        if (daysLater > 0)
            server.nextDay();
        if (time == std::string("10:31")) {
            announceFiles();
            clock.advance(10s);
        }
        server.setTime(time);
        clock.set(clock.now() + 1h); // asleep
        if (window.menus()("mnuAutoRefresh").checked())
            clock.advance(40s);
        else
            window.menus()("mnuAutoRefresh").click();
        waitFor([&] { return window.isIdle(); });
        EXPECT_EQ(server.count(quotePage), requests) << time;
        EXPECT_THAT(Portfolio::status(window), StartsWith(status)) << time;
    }
}

TEST_F(Boxes, OpenedBeforeTheDaysFilesItGoesOnWithThem)
{
    fill({bought("ACC", 1, 100)});
    db().storePrices({{"ACC", {110, 10, sampleDay}}}, box::NewNames::skip);
    frmBox& window = open();
    command(window, "mnuFilterTodaysPosition");
    server.nextDay();
    server.setTime("09:11");
    clock.set(server.now());
    clock.advance(1min);
    waitFor([&] { return !status(window).empty(); });
    EXPECT_EQ(status(window), "Old prices: an update brings today's.");
    EXPECT_THAT(rows(window.lv), ElementsAre("ACC"));
    announceFiles();
    clock.advance(10s);
    EXPECT_EQ(status(window), "Old prices: an update brings today's.");
    EXPECT_THAT(rows(window.lv), IsEmpty());
}

TEST_F(Boxes, AutoRefreshAsksForTheCloseThatItSleptOverUntilItComes)
{
    fill({bought("ACC", 1, 100)});
    frmBox& window = open();
    server.fail(quotePage, server::Fault::status(500));
    window.menus()("mnuAutoRefresh").click();
    waitFor([&] { return window.isIdle(); });
    server.setTime("15:50");
    clock.set(clock.now() + 5h);
    const auto nextTick = [&] {
        clock.advance(40s);
        waitFor([&] { return window.isIdle(); });
        return status(window);
    };
    EXPECT_EQ(nextTick(), "No quotes came at 15:50:00");
    EXPECT_EQ(nextTick(), "No quotes came at 15:50:40");
    server.heal();
    EXPECT_EQ(nextTick(), "11-Jun-25    15:30:00");
    EXPECT_EQ(nextTick(), "The market is closed: Auto Refresh stopped");
}

TEST_F(Boxes, TheTimeBesidePricesIsTheirs)
{
    fill({bought("ACC", 1, 100)});
    frmBox& window = open();
    command(window, "mnuRefreshUsingYahoo");
    clock.advance(1h);
    events::runToEnd(window.UpdateUsingYahoo2(true));
    EXPECT_EQ(status(window), "11-Jun-25    10:30:00");

    command(window, "mnuRefresh");
    EXPECT_EQ(status(window), "No new prices: there is no holdings.csv");
    const std::string holdings = folder / "fire/holdings.csv";
    files::replace(holdings, "Instrument,LTP,Day chg.\nACC,110,10\n");
    server.setTime("12:30");
    clock.set(*files::changed(holdings) + 5min); // another time zone
    EXPECT_TRUE(events::runToEnd(suite.marketTime.confirm()));
    command(window, "mnuRefresh");
    const std::string exported = "11-Jun-25    12:25:00";
    EXPECT_EQ(status(window), exported);
    EXPECT_EQ(status(open()), exported);
    EXPECT_EQ(status(open<frmTracker>("#TRACKER1")), "2025-06-11 12:25:00");
    command(window, "mnuRefreshUsingYahoo");
    EXPECT_EQ(status(open()), "11-Jun-25    12:30:00");
}

TEST_F(Boxes, AnotherDatabaseHasNoTimeOfThisOnesPrices)
{
    fill({bought("ACC", 1, 100)});
    const std::string other = folder / "last week.mdb";
    std::filesystem::copy_file(suite.root + "boxDB.mdb", other);
    frmBox& window = open();
    command(window, "mnuRefreshUsingYahoo");
    const auto openDatabase = [&](const std::string& path) {
        window.menus()("mnuOpenDatabase").click();
        chooseFile(path);
        waitFor([&] { return window.isIdle(); });
        command(window, "mnuOpenTracker");
        return status(window) + "|" + status(newest<frmTracker>());
    };
    const std::string time = "11-Jun-25    10:30:00|2025-06-11 10:30:00";
    EXPECT_EQ(openDatabase(suite.root + "boxDB.mdb"), time);
    EXPECT_EQ(openDatabase(other), "|") << "without a price";
    box(other).storePrices({{"ACC", {100, 1, sampleDay - 7}}}, box::NewNames::skip);
    EXPECT_EQ(openDatabase(other), "|");
    EXPECT_EQ(openDatabase(suite.root + "boxDB.mdb"), time);
}

TEST_F(Boxes, AccountsAreWholeInEachListOfTrades)
{
    frmBox& window = open();
    const int column = window.lv->column("enAccount");
    const double usual = window.lv->columnWidth(column);
    trade position = bought("ACC", 1, 100);
    position.account = "LONG TERM - RETIREMENT";
    fill({position});
    command(window, "mnuViewByNames");
    EXPECT_EQ(window.lv->columnWidth(column), usual);
    chooseGroup(window, "ACC");
    EXPECT_GT(window.lv->columnWidth(column), usual);
}

TEST_F(Boxes, QuotesOutsideTheSessionAreOfTheLastClose)
{
    fill({bought("ACC", 1, 100)});
    frmBox& window = open();
    const struct {
        Moment now;
        const char* status;
    } cases[] = {
        {text::moment(2025, 6, 11, 8, 48), "10-Jun-25    15:30:00"},
        {text::moment(2025, 6, 11, 9, 12), "10-Jun-25    15:30:00"},
        {text::moment(2025, 6, 11, 9, 15), "11-Jun-25    09:15:00"},
        {text::moment(2025, 6, 11, 21, 0), "11-Jun-25    15:30:00"},
        {text::moment(2025, 6, 12, 8, 48), "11-Jun-25    15:30:00"},
        {text::moment(2025, 6, 13, 10, 30), "13-Jun-25    10:30:00"}, // in a window of a past day
        {text::moment(2025, 6, 14, 10, 1), "13-Jun-25    15:30:00"},  // on a Saturday
    };
    const auto refreshAt = [&](Moment now) {
        server.setTime(now);
        clock.set(clock.now() + 1h); // asleep
        command(window, "mnuRefreshUsingYahoo");
        return status(window);
    };
    for (const auto& [now, status] : cases) {
        server.setTime(now);
        EXPECT_TRUE(events::runToEnd(suite.config.Start()));
        suite.config.StoreDaysValues();
        EXPECT_EQ(refreshAt(now), status);
    }
    EXPECT_EQ(refreshAt(text::moment(2025, 6, 17, 8, 48)), "Ready...") << "the main program knows no later day yet";
}

TEST_F(Boxes, OnlyARealAnswerMapsStocksToTheOtherExchange)
{
    fill({bought("ACC", 1, 1), bought("CC", 1, 1), bought("^NIFTY", 1, 1), bought("OLD", 1, 1)});
    files::writeIni(folder / "fox/yo-mapping.ini", "Settings", {{"^NIFTY", "^NSEI"}, {"OLD", "NEW.NS"}});
    frmBox& window = open();
    quote({});
    command(window, "mnuBuildYahooJoin");
    EXPECT_THAT(lastMessage(), HasSubstr("No quotes came"));
    EXPECT_EQ(mapping("CC"), "none");
    server.heal();
    command(window, "mnuBuildYahooJoin");
    EXPECT_THAT((Names{mapping("ACC"), mapping("CC"), mapping("^NIFTY"), mapping("OLD")}),
                ElementsAre("none", "CC.BO", "^NSEI", "NEW.NS"));
}

TEST_F(Boxes, FundsAndHoldings)
{
    const char* fund = "SAHYADRI FLEXI CAP FUND";
    fill({bought("ACC", 10, 100)});
    db().UpdateTrade(bought(fund, 1, 80));
    files::writeIni(folder / "fox/mf-mapping.ini", "Settings", {{"100101", fund}, {"100105", "WOUND UP"}});
    frmBox& window = open();
    command(window, "mnuUpdateMFNavs");
    EXPECT_NEAR(db().lastPrice(fund).price, 88, 2);
    EXPECT_EQ(value("select 1 from stocks where iname = 'WOUND UP'"), "none");

    const std::string holdings = folder / "fire/holdings.csv";
    db().importTrades({bought("NEW", 1, 1, 2)}, box::Known::store);
    files::replace(holdings, "Instrument,LTP,Day chg.\nACC-BE,110,10\nACC,5,5\nX'; --,1,1\nNEW,7,1\n");
    command(window, "mnuRefresh");
    EXPECT_EQ(rows(window.lv, {"enLTP", "enLDCPerc", "enGain", "enValue", "enDayGain"}).at(1),
              "ACC 110.00 10.00% 100.00 1100 100.00");
    EXPECT_EQ(db().lastPrice("ACC").price, 110);
    EXPECT_EQ(db().lastPrice("NEW").price, 7) << "imported, and not in the stocks table yet";
    EXPECT_EQ(value("select count(*) from stocks"), "3");
    EXPECT_FALSE(files::exists(holdings));

    files::replace(holdings, "Instrument,LTP,Day chg.\nACC,0,0\n");
    command(window, "mnuRefresh");
    EXPECT_EQ(db().lastPrice("ACC").price, 110);
}

TEST_F(Boxes, AFundsChangeIsThatAgainstItsValueBefore)
{
    const char* fund = "SAHYADRI FLEXI CAP FUND";
    fill({bought(fund, 1, 80)});
    files::writeIni(folder / "fox/mf-mapping.ini", "Settings", "100101", fund);
    frmBox& window = open();
    const std::pair<const char*, const char*> updates[] = {
        {"100;10-Jun-2025", "0.00%"}, {"102;11-Jun-2025", "2.00%"},  {"102;11-Jun-2025", "2.00%"},
        {"102;12-Jun-2025", "0.00%"}, {"51;13-Jun-2025", "-50.00%"},
    };
    for (const auto& [value, change] : updates) {
        server.heal();
        server.fail("/public/amfi/spages/NAVAll.txt", server::Fault::body(std::string("100101;-;-;Fund;") + value));
        command(window, "mnuUpdateMFNavs");
        EXPECT_THAT(rows(window.lv, {"enLDCPerc"}), ElementsAre(std::string(fund) + " " + change)) << value;
    }
}

TEST_F(Boxes, Filters)
{
    trade mine = bought("ACC", 1, 500, 2, sampleDay - 400);
    mine.account = "me&you";
    fill({bought("SBIN", 1, 50), bought("A FUND WITH A LONG NAME", 1, 10), mine});
    frmBox& window = open();
    command(window, "mnuFilterOnPrice", {"tradeprice >"});
    EXPECT_THAT(lastMessage(), StartsWith("Error "));
    EXPECT_FALSE(window.menus()("mnuFilterOnPrice").checked());
    EXPECT_EQ(suite.common.ReadIniValue("priceFilter", "Settings"), "");
    command(window, "mnuFilterOnPrice", {"tradeprice < 100"});
    command(window, "mnuOnlyStocks");
    EXPECT_THAT(rows(window.lv), ElementsAre("SBIN"));
    EXPECT_THAT(rows(window.lvP, {"enCount"}), ElementsAre("ALL 1", "LONG TERM 1", "SHORT TERM 0"));
    window.menus()("mnuAccount", 2).click();
    EXPECT_THAT(rows(window.lv), IsEmpty());
    press(dialog(window.caption()), Qt::Key_Escape);
    EXPECT_THAT(rows(window.lv), ElementsAre("ACC"));
}

TEST_F(Boxes, OnlyAnAnswerSetsTheFilterDays)
{
    fill({bought("ACC", 1, 1), bought("OLD", 1, 1, 1, sampleDay - 5)});
    frmBox& window = open();
    command(window, "mnuSetFilterDays", {"2 days"});
    EXPECT_THAT(rows(window.lv), ElementsAre("ACC"));
    window.menus()("mnuSetFilterDays").click();
    press(dialog("Tupka"), Qt::Key_Escape);
    waitFor([&] { return window.isIdle(); });
    EXPECT_THAT(rows(window.lv), ElementsAre("ACC"));
    EXPECT_EQ(suite.common.ReadIniValue("filterDays", "Settings"), "2");
    command(window, "mnuSetFilterDays", {""});
    EXPECT_THAT(rows(window.lv), IsEmpty());
}

TEST_F(Boxes, EditingKeepsARealClosePriceAndLeavesNoPhantom)
{
    fill({sold(bought("ACC", 1, 250), 300)});
    frmBox& window = open();
    command(window, "mnuFilterTodaysPosition");
    window.menus()("mnuEdit").click();
    frmPosition& form = position("Edit Position");
    const auto passThroughPrice = [&] {
        form.txtTradePrice->setFocus();
        form.txtDate->setFocus();
        return desktop::utf8(form.txtClosePrice->text());
    };
    EXPECT_EQ(passThroughPrice(), "300");
    form.cboStatus->setCurrentIndex(trade::open);
    EXPECT_EQ(passThroughPrice(), "800");
    form.txtDate->setText(qt("31-Feb-2025"));
    click(form, "&OK");
    EXPECT_EQ(lastMessage(), "Please enter correct Date.");
    form.txtDate->setText(qt("28-Feb-2025"));
    form.txtTradeID->setText(qt("9007199254740993x"));
    click(form, "&OK");
    waitFor([&] { return window.isIdle(); });
    EXPECT_THAT(rows(window.lv), IsEmpty());
    EXPECT_EQ(value("select tradeid from trades"), "9007199254740993");

    command(window, "mnuFilterRemove");
    command(window, "mnuViewByYears");
    chooseGroup(window, "2025");
    command(window, "mnuEdit");
    EXPECT_EQ(lastMessage(), "Please remove consolidated mode and try again.");
}

TEST_F(Boxes, ATargetFollowsThePriceUnlessItIsTheUsersOwn)
{
    fill({bought("ACC", 1, 133.3)});
    frmBox& window = open();
    const struct {
        const char* stored;
        const char* price;
        const char* expected;
    } cases[] = {
        {"2200", "133.3", "2200"}, {"2200", "200", "2200"}, {"0", "133.3", "500"},
        {"500", "200", "700"},     {"400", "200", "700"}, // an import's target
        {"400", "133.3", "400"},
    };
    for (const auto& [stored, price, expected] : cases) {
        db().Cn().execute("update trades set closeprice = ?", {stored});
        window.menus()("mnuEdit").click();
        frmPosition& form = position("Edit Position");
        form.txtTradePrice->setFocus();
        form.txtTradePrice->setText(qt(price));
        form.txtDate->setFocus();
        EXPECT_EQ(desktop::utf8(form.txtClosePrice->text()), expected) << stored << " at " << price;
        press(form, Qt::Key_Escape);
        waitFor([&] { return window.isIdle(); });
    }
}

TEST_F(Boxes, ClosingATradeBooksNoTarget)
{
    trade mine = bought("ACC", 1, 100);
    mine.closePrice = 2200;
    fill({mine});
    frmBox& window = open();
    const auto closePriceAs = [](frmPosition& form, trade::Status status) {
        form.cboStatus->setCurrentIndex(status);
        return desktop::utf8(form.txtClosePrice->text());
    };
    for (const char* lastPrice : {"", "303"}) {
        if (*lastPrice)
            db().storePrices({{"ACC", {303}}}, box::NewNames::skip);
        window.menus()("mnuEdit").click();
        frmPosition& form = position("Edit Position");
        EXPECT_EQ(closePriceAs(form, trade::closed), lastPrice);
        EXPECT_EQ(closePriceAs(form, trade::open), "2200");
        form.txtClosePrice->setText(qt("310"));
        EXPECT_EQ(closePriceAs(form, trade::closed), "310") << "typed";
        form.txtClosePrice->setText(qt(lastPrice));
        click(form, "&OK");
        if (!*lastPrice) {
            EXPECT_EQ(lastMessage(), "Please enter correct Close price.");
            press(form, Qt::Key_Escape);
        }
        waitFor([&] { return window.isIdle(); });
    }
    EXPECT_THAT(rows(window.lv, {"enStatus", "enGainPerc"}), ElementsAre("ACC Closed 203.00%"));
}

TEST_F(Boxes, AnEditOfATradeThatHasChangedMeanwhileIsRefused)
{
    fill({bought("ACC", 100, 1400)});
    frmBox& window = open();
    const auto editWhile = [&](auto change) {
        window.menus()("mnuEdit").click();
        change(db());
        frmPosition& form = position("Edit Position");
        form.txtAccount->setText(qt("MINE"));
        click(form, "&OK");
        waitFor([&] { return window.isIdle(); });
        return value("select pid || ' ' || quantity || ' ' || account from trades");
    };
    EXPECT_EQ(editWhile([](box file) { file.addBonus("ACC", sampleDay, 100); }), "1 200.0 ");
    EXPECT_THAT(lastMessage(), StartsWith("The trade has been changed in another window meanwhile."));
    EXPECT_THAT(rows(window.lv, {"enQuantity"}), ElementsAre("ACC 200"));
    EXPECT_EQ(editWhile([](box file) { file.moveTrades(Ids{1}, 2); }), "2 200.0 ");
    EXPECT_EQ(editWhile([](box file) { file.storePrices({{"ACC", {800}}}, box::NewNames::skip); }), "2 200.0 MINE");
}

TEST_F(Boxes, MovingAndDeleting)
{
    fill({bought("ACC", 1, 1), bought("ACC", 1, 2), bought("SBIN", 1, 1, 1, 20000)});
    frmBox& window = open();
    const auto moveToShortTerm = [&] {
        window.menus()("mnuMoveIn").click();
        auto& picker = dynamic_cast<frmBoxList&>(dialog("Boxes"));
        picker.List->setCurrentRow(1);
        click(picker, "&OK");
        waitFor([&] { return window.isIdle(); });
    };
    command(window, "mnuGroupByName");
    moveToShortTerm();
    EXPECT_THAT(lastMessage(), StartsWith("Nothing was moved"));
    chooseGroup(window, "LONG TERM");
    moveToShortTerm();
    EXPECT_THAT(rows(window.lvP, {"enCount", "enInvested"}),
                ElementsAre("ALL 3 0.00L", "LONG TERM 1 0.00K", "SHORT TERM 2 0.00K"));

    screen.boxes.clear();
    command(window, "mnuDeleteBox");
    EXPECT_EQ(screen.boxes.size(), 3u) << "a box of 0.00K holds trades too";
    EXPECT_THAT(rows(window.lv), ElementsAre("ACC"));
    command(window, "mnuViewByNames");
    chooseGroup(window, "ACC");
    command(window, "mnuDelete");
    EXPECT_EQ(value("select group_concat(id) from deleted") + " " + value("select group_concat(id) from trades"),
              "2 1");
}

TEST_F(Boxes, ABonusAndASplitKeepTheInvestedSum)
{
    fill({sold(bought("ACC", 10, 123.4, 1, 20100), 150), bought("ACC", 3, 100, 2, 20000), bought("ACC", 7, 123.4)});
    frmBox& window = openOnName("ACC");
    const std::vector<std::string_view> cells{"enQuantity", "enTradePrice", "enClosePrice"};
    window.lv->setCurrent(window.lv->row(2));
    command(window, "mnuAddBonus", {"-3"});
    EXPECT_EQ(lastMessage(), "That would leave no shares.");
    command(window, "mnuAddBonus", {"1"});
    EXPECT_THAT(rows(window.lv, cells), ElementsAre("ACC 7 123.40 0.00", "ACC 10 123.40 150.00", "ACC 4 75.00 0.00"));

    command(window, "mnuSelectAll");
    for (const char* refused : {"0", "-2", "1,5", "", "0.00006"})
        command(window, "mnuMultiplyPriceWith", {refused});
    command(window, "mnuMultiplyPriceWith", {"0.5"});
    command(window, "mnuMultiplySelectedQuantityWith", {"2"});
    EXPECT_THAT(rows(window.lv, cells),
                ElementsAre("ACC 14 61.70 200.00", "ACC 10 123.40 150.00", "ACC 8 37.50 200.00"));
    EXPECT_THAT(status(window, 2), StartsWith("Invested: 2398 "));
    command(window, "mnuCopySelectedAs", {"spinoff"});
    EXPECT_EQ(value("select sum(quantity * pid) from trades where iname = 'SPINOFF'"), "40");

    window.lv->clearSelection();
    window.lv->setCurrent(window.lv->row(1));
    command(window, "mnuMultiplySelectedQuantityWith", {"2"});
    EXPECT_THAT(lastMessage(), StartsWith("Closed trades stay as they are."));
}

TEST_F(Boxes, WrongDatesAndWrongFilesCostNothing)
{
    fill({bought("ACC", 1, 1)});
    frmBox& window = open();
    command(window, "mnuBuildCalendarTable", {"2024-02-28", "2024-03-01"});
    command(window, "mnuBuildCalendarTable", {"", "2024-03-01"});
    EXPECT_EQ(lastMessage(), "Please enter proper dates");
    EXPECT_EQ(value("select count(*) from cal"), "4");

    files::replace(folder / "foreign.mdb", std::string(4096, 'x'));
    files::replace(folder / "empty.mdb", "");
    database::Connection(folder / "exchange.mdb", "create table if not exists prices (day);");
    const std::string exchange = files::read(folder / "exchange.mdb");
    for (const char* name : {"foreign.mdb", "exchange.mdb", "empty.mdb"}) {
        EXPECT_EQ(chosenDatabase(suite), suite.root + "boxDB.mdb");
        window.menus()("mnuOpenDatabase").click();
        chooseFile(folder / name);
        waitFor([&] { return window.isIdle(); });
    }
    EXPECT_TRUE(files::read(folder / "exchange.mdb") == exchange);
    EXPECT_EQ(window.caption(), "Brackmoor - Box - empty.mdb");
    EXPECT_THAT(rows(window.lvP), ElementsAre("ALL"));
}

TEST_F(Boxes, SaysPostedOnlyWhenItWas)
{
    fill({bought("M&M", 1, 1)});
    frmBox& window = open();
    for (const server::Fault& fault : {server::Fault::status(500), server::Fault::errorPage()}) {
        server.fail("/ng/reg.php", fault, 1);
        command(window, "mnuBuildYahooUrl");
        EXPECT_EQ(status(window), "");
    }
    command(window, "mnuBuildYahooUrl");
    EXPECT_EQ(status(window), "Url Posted successfully...");
    EXPECT_THAT(server.requests("/ng/reg.php?file=box.txt").back().body, testing::EndsWith("symbols%3DM%2526M.NS%2C"));
}

TEST_F(Boxes, TalksWithTheOtherPrograms)
{
    fill({bought("ACC", 1, 1)});
    db().storePrices({{"ACC", {123.45}}}, box::NewNames::skip);
    programs::Programs own(clock, root(), "tupka"), main(clock, root(), "Brackmoor");
    Recorder recorder(suite, {suite.config.HarnockExe()});
    suite.siblings = &own;
    frmBox& window = open();

    const auto alert = start(main.serve("DDELink").next());
    command(window, "mnuAddAlert");
    EXPECT_EQ(answerOf(alert), "ALERT|ACC|123.45|Box - Alert||");
    window.lv->onDoubleClick(window.lv->row(0), 0);
    EXPECT_EQ(recorder.next(), "harnock ~1106251030|0|EQ2|ACC|Y|0");

    command(window, "mnuPaperTrades");
    const auto& paper = newest<frmPaper>();
    for (const char* line : {"SELL|X|1", "BUY|X", "BUY| SBIN | 812.5 "})
        events::runToEnd(main.execute("TUPKA|DDELink", line));
    frmPosition& form = position();
    EXPECT_EQ(lastMessage(), "The command is incomplete.");
    click(form, "&OK");
    waitFor([&] { return value("select iname || tradeprice from paper") == "SBIN812.5"; });
    EXPECT_THAT(rows(paper.lv), ElementsAre("SBIN"));
    window.unload();
    suite.siblings = nullptr;
}

}
