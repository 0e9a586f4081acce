// The database, the readers and the rules that need no window.

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

#include "portfolio/imports/TradeBookFile.h"
#include "portfolio/store/Names.h"
#include "portfolio/test/Fixture.h"

using namespace portfolio;
using testing::ElementsAre;

namespace {

struct Store : testing::Test {
    TestFolder folder;
    const std::string path = folder / "boxDB.mdb";

    int count(const std::string& table)
    {
        box db(path);
        database::Statement row = db.Cn().query("select count(*) from " + table);
        return row.next() ? static_cast<int>(row.whole(0)) : -1;
    }
};

TEST_F(Store, ConsolidatesByNameAndStatus)
{
    box db(path);
    for (const trade& position :
         {bought("ACC", 10, 100), bought("acc", 30, 200), sold(bought("ACC", 1, 50, 1, 20000), 60),
          sold(bought("ACC", 3, 50, 1, 20000), 100), bought("NIL", 0, 70, 1, 19000)})
        db.addPosition(position);
    const std::vector<trade> rows = db.GetConsolidatedList({});
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_EQ(rows[0].quantity, 40);
    EXPECT_EQ(rows[0].tradePrice, 175);
    EXPECT_EQ(rows[1].Gain(), 10 + 150);
    EXPECT_EQ(rows[2].tradePrice, 0);
}

TEST_F(Store, ABonusIsForTheSharesThatAreHeld)
{
    box db(path);
    trade onPaper = bought("ACC", 10, 1400);
    onPaper.status = trade::paper;
    db.importTrades({sold(bought("ACC", 100, 1200), 1500), bought("ACC", 100, 1400), onPaper}, box::Known::store);
    db.addBonus("ACC", sampleDay, 100);
    Names rows;
    for (const trade& position : db.GetList({}))
        rows.push_back(text::join({text::fromNumber(position.quantity), text::fromNumber(position.tradePrice)}, " "));
    EXPECT_THAT(rows, ElementsAre("20 700", "200 700", "100 1200"));
}

TEST_F(Store, NeverUsesAnIdTwiceAndKeepsWhatWasDeleted)
{
    box db(path);
    const std::int64_t first = db.UpdateTrade(bought(" D'MART ", 1, 1));
    db.deleteTrades({first});
    EXPECT_GT(db.UpdateTrade(bought("ACC", 1, 1)), first);
    EXPECT_EQ(count("deleted where iname = 'D''MART' and id = " + std::to_string(first)), 1);
    EXPECT_THROW(db.UpdateTrade({.iD = first}), Error);
}

TEST_F(Store, TheCalendarAlwaysHasTheDaysOfTrades)
{
    box db(path);
    db.UpdateTrade(bought("ACC", 1, 1));
    db.rebuildCalendar(text::days(text::moment(2024, 2, 28)), text::days(text::moment(2024, 3, 1)));
    EXPECT_EQ(count("cal where iyear = 2024"), 3);
    EXPECT_EQ(db.GetGroups(ViewBy::years, {}).each.at(0).key, "2025");
}

TEST_F(Store, AsksForNoFundsButForAllPaperTrades)
{
    box db(path);
    for (const char* name : {"ACC", "LAKSHVILAS", "TWENTY CHARACTERS 20"})
        db.addPosition(bought(name, 1, 1));
    for (const char* name : {"acc", "A FUND WITH A VERY LONG NAME"})
        db.UpdatePaperTrade(bought(name, 1, 1));
    EXPECT_THAT(db.GetStockNames(), ElementsAre("A FUND WITH A VERY LONG NAME", testing::StrCaseEq("ACC")));
}

TEST_F(Store, ATrackPointHasTheDayOfItsPriceAndIsNeverEmptied)
{
    const auto trackedAfter = [this](auto change) {
        change(box(path));
        const bool all = box(path).SaveInTracker(1, {"ACC", "NEW"}, Tracker::portfolio);
        Names rows;
        for (const TrackedStock& stock : box(path).GetTrackerList(Tracker::portfolio)) {
            const auto& point = stock.points[0];
            rows.push_back(stock.iname + (point ? " " + text::fromNumber(point->price) + " of " +
                                                      text::fromNumber(point->day - sampleDay)
                                                : ""));
        }
        return text::join(rows, ", ") + (all ? "" : ", not all");
    };
    const auto store = [](const char* name, double price, std::int64_t day) {
        return [=](box file) { file.storePrices({{name, {price, 0, day}}}, box::NewNames::add); };
    };
    EXPECT_EQ(trackedAfter(store("acc", 100, sampleDay - 1)), "ACC 100 of -1, NEW, not all");
    EXPECT_EQ(trackedAfter([](box file) { file.Cn().execute("update stocks set ltp = 110"); }),
              "ACC 100 of -1, NEW, not all")
        << "an older version stores no day";
    EXPECT_EQ(trackedAfter(store("ACC", 120, 0)), "ACC 100 of -1, NEW, not all");
    EXPECT_EQ(trackedAfter(store("ACC", 0, sampleDay)), "ACC 100 of -1, NEW, not all");
    EXPECT_EQ(trackedAfter([&](box file) {
                  file.Cn().execute("drop table pricedays"); // a file of an older version
                  store("NEW", 5, sampleDay)(box(path));
              }),
              "ACC 100 of -1, NEW 5 of 0, not all");
    EXPECT_EQ(trackedAfter(store("ACC", 130, sampleDay)), "ACC 130 of 0, NEW 5 of 0");
}

TEST_F(Store, AFailureInTheMiddleChangesNothing)
{
    box db(path);
    db.importTrades({bought("A", 1, 1), bought("B", 1, 1)}, box::Known::store);
    db.Cn().execute("create trigger stuck before delete on trades when old.id = 2 begin select raise(fail, 'no'); end");
    db.Cn().execute(
        "create trigger full before insert on trades when new.iname = 'D' begin select raise(fail, 'no'); end");
    EXPECT_THROW(db.deleteTrades({1, 2}), Error);
    EXPECT_THROW(db.importTrades({bought("C", 1, 1), bought("D", 1, 1)}, box::Known::store), Error);
    EXPECT_EQ(count("trades"), 2);
    EXPECT_EQ(count("deleted"), 0);
}

TEST_F(Store, KilledInTheMiddleItIsAsBefore)
{
    box(path).importTrades({bought("A", 1, 1), bought("B", 1, 1), bought("C", 1, 1)}, box::Known::store);
    const pid_t child = fork();
    if (child == 0) {
        box db(path);
        db.Cn().execute("pragma cache_size = 1"); // so that half of the change reaches the file
        db.changeTrades({1, 2, 3}, [](trade& position) {
            position.account = std::string(100'000, 'x');
            if (position.iD == 3)
                raise(SIGKILL);
        });
    }
    waitpid(child, nullptr, 0);
    EXPECT_EQ(count("trades where account = ''"), 3);
}

TEST_F(Store, TypedFiltersAreOneConditionThatOnlyReads)
{
    box db(path);
    db.addPosition(bought("A/B", 3, 100));
    const auto passing = [&](const char* typed) {
        return db.GetList(Filters{.price = typed}.condition(sampleDay)).size();
    };
    for (const char* typed : {"tradeprice > 99", "closedays / 1000 > 1", "3/2 = 1.5", "iname = 'a/b'",
                              "len(t.iname) = 3", "tradedate = $date", "iyear = 2025", "account <> ');--'"})
        EXPECT_EQ(passing(typed), 1u) << typed;
    for (const char* typed : {"nonsense > 1", "1); delete from trades; --", "1) or (1", "ltp > ?", "iname = 'open",
                              "1 /* */", "sum(ltp) > 1"})
        EXPECT_THROW(db.check(Filters{.price = typed}.condition(sampleDay)), Error) << typed;
}

TEST_F(Store, Periods)
{
    // The trading day is Monday 6 January 2025.
    const std::int64_t monday = text::days(text::moment(2025, 1, 6));
    ConfigurationFields market;
    market.Files123Date = monday;
    market.DOxa123Date1 = monday - 3;
    box db(path);
    for (int ago : {0, 1, 2, 3, 6, 9, 37, 90, 91, 180, 371, 372})
        db.UpdateTrade(bought(std::to_string(ago), 1, 1, 1, monday - ago));
    const std::pair<Period, const char*> cases[] = {
        {Period::lastDays, "0 1 2"},
        {Period::today, "0"},
        {Period::yesterday, "3"},
        {Period::thisWeek, "0 1"},
        {Period::lastWeek, "2 3 6"},
        {Period::thisMonth, "0 1 2 3"},
        {Period::lastMonth, "6 9"},
        {Period::last3Months, "0 1 2 3 6 9 37 90"},
        {Period::last6Months, "0 1 2 3 6 9 37 90 91 180"},
        {Period::thisYear, "0 1 2 3"},
        {Period::lastYear, "6 9 37 90 91 180 371"},
    };
    for (const auto& [period, expected] : cases) {
        Names names;
        for (const trade& position : db.GetList(inPeriod(period, market, monday, 3)))
            names.push_back(position.iname);
        EXPECT_EQ(text::join(names, " "), expected);
    }
}

TEST(Rules, TargetsNoticesAndSymbols)
{
    EXPECT_EQ(roundedTarget(100), 400);
    EXPECT_EQ(roundedTarget(333.5), 1100);
    EXPECT_EQ(roundedTarget(133.3), 500);
    EXPECT_EQ(truncatedTarget(133.3), 400);
    EXPECT_EQ(CleanSymbol(" Yatharth-XT "), "YATHARTH");
    EXPECT_EQ(CleanSymbol("BAJAJ-AUTO-BE"), "BAJAJ-AUTO");
}

TEST(Rules, AGainHasOneSignAndItsDay)
{
    const struct {
        double quantity, price, dayChange, above50Days, above200Days;
        const char* expected;
    } cases[] = {
        {1, 101, 3, 3, 2, "1 1 50DMA+ 200DMA+ inGain"},
        {1, 101, 1, 2, 0, "1 1   inGain"},
        {-1, 98, -2, 0, 0, "2 2   inGain"},
        {-1, 98, -1, 0, 0, "2 2  "},
        {-1, 102, 3, 0, 0, "-2 -2  "},
    };
    for (const auto& each : cases) {
        Position position({.quantity = each.quantity, .tradePrice = 100});
        position.setQuote({.price = each.price,
                           .changePerc = each.dayChange,
                           .i50Perc = each.above50Days,
                           .i200Perc = each.above200Days});
        EXPECT_EQ(text::fromNumber(position.Gain()) + " " + text::fromNumber(position.GainPerc()) + " " +
                      position.notice,
                  each.expected);
    }
}

TEST(Replies, Quotes)
{
    const Quotes quotes = readQuotes(R"({"quoteResponse":{"result":[
        {"corporateActions":[{"message":"a},{regularMarketPrice:1,"},{"symbol":"X"}],"regularMarketPrice":269.255,
         "regularMarketChangePercent":0.167,"regularMarketChange":0.45,"fiftyDayAverageChangePercent":0.0995,
         "twoHundredDayAverageChangePercent":2.1e-1,"fiftyTwoWeekHighChangePercent":-0.00226,"symbol":"M\u0026M.NS",
         "regularMarketTime":1749585600,"gmtOffSetMilliseconds":19800000},
        {"regularMarketPrice":5,"symbol":"M&M.BO"}, {"symbol":"SUPTA.NS"},
        {"regularMarketPrice":25000,"symbol":"^NSEI"}],"error":null}})");
    EXPECT_EQ(quotes, (Quotes{{"M&M", {269.26, 0.17, sampleDay, 0.45, 9.95, 21, -0.23}}, {"^NIFTY", {25000}}}));
    for (const char* bad :
         {"", "<html>", R"({"finance":{"result":null,"error":{}}})", R"({"quoteResponse":{"result":[{)",
          R"({"quoteResponse":{"result":[{"regularMarketPrice":5,"symbol":"A"}],"error":"x"}})"})
        EXPECT_TRUE(readQuotes(bad).empty()) << bad;
}

TEST(Replies, FundListsOfBothLayouts)
{
    const Quotes expected{{"11", {.price = 45.1234, .day = sampleDay}}};
    EXPECT_EQ(readFundValues("Scheme Code;A;B;Scheme Name;Plan;Option;Net Asset Value;Date\r\n \r\nA Fund House\r\n"
                             "11;-;-;One;Direct;Growth;45.1234;11-Jun-2025\r\n12;-;-;Two;Direct;Growth;0;x\r\n13;-"),
              expected);
    EXPECT_EQ(
        readFundValues(
            "Scheme Code;A;B;Scheme Name;Net Asset Value;Date\n\n11;-;-;One;45.1234;11-Jun-2025\n12;-;-;Two;N.A.;x\n"),
        expected);
}

TEST(TradeBooks, BothLayouts)
{
    const auto shown = [](const TradeBookFile::Row& row) {
        return text::join({row.cells.begin(), row.cells.end()}, "|");
    };
    const TradeBookFile current = readTradeBookCsv(
        "symbol,isin\r\n"
        "ABC-BE,IN1,2025-06-02,NSE,EQ,BE,buy,false,40000.000,40.005,9007199254740993,2,2025-06-02T10:00:00\r\nshort,"
        "line\r\n"
        "\"A FUND, WITH A COMMA\",IN2,2025-06-03,BSE,MF,,buy,false,1.23456,40.5,3,4,2025-06-03T00:00:00\r\n"
        "ABC,IN1,2025-06-04,NSE,EQ,EQ,sell,false,1,1,5,6,2025-06-04T10:00:00\r\n"
        "ABC,IN1,2025-06-31,NSE,EQ,EQ,buy,false,1,1,7,8,2025-06-31T10:00:00\r\n",
        "AB1234");
    ASSERT_EQ(current.rows.size(), 3u);
    EXPECT_EQ(shown(current.rows[0]),
              "ABC|IN1|2025-06-02|NSE|EQ|BE|buy||40000|40.01|9007199254740993|2|10:00:00|AB1234");
    EXPECT_EQ(shown(current.rows[1]),
              "A FUND, WITH A COMMA|IN2|2025-06-03|BSE|MF||buy||1.2346|40.5000|3|4|00:00:00|AB1234");
    EXPECT_FALSE(current.rows[2].isBuy);
    EXPECT_EQ(current.failure->description(), "line 6: \"2025-06-31\" is no date.");

    const TradeBookFile older = readTradeBookCsv(
        "Trade ID,x\n77,2020-06-12 09:30:05,BUY,acc,NRML,10,1500\n78,2020-06-12 09:31:05,SELL,acc,NRML,10,1600\n\n"
        "1,ignored,after an empty line",
        "BOX");
    ASSERT_EQ(older.rows.size(), 2u);
    EXPECT_EQ(shown(older.rows[0]), "ACC||2020-06-12|NSE|EQ||buy||10|1500.00|77|77|09:30:05|BOX");
    EXPECT_FALSE(older.rows[1].isBuy);
    EXPECT_TRUE(readTradeBookCsv("Symbol,isin\nABC,IN1,2025-06-02,NSE,EQ,EQ,buy,false,1,1,1,1,T", "").rows.empty());
    EXPECT_EQ(accountInFileName("tradebook-AB123456-EQ.csv", "BOX"), "AB1234");
    EXPECT_EQ(accountInFileName("book-XY1.CSV", "BOX"), "XY1");
}

}
