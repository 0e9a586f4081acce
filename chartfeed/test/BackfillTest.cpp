#include <set>

#include "chartfeed/bars/Writers.h"
#include "chartfeed/test/Fixture.h"

namespace {

using server::Fault;
using testing::ElementsAre;
using testing::StartsWith;

constexpr const char* feedAll = "Backfill && Start Feed All";
constexpr const char* oldBar = "ACC,2025/04/01,10:00,1,2,1,2,5\n";

TEST_F(FeedProgram, ANewStockGetsFourSeriesThatMeetAndNeverOverlap)
{
    open("#Feeding2");
    const Written written = runToEnd(Write2(session(), "ACC"));
    const auto dates = [](const std::string& rows, std::string_view pattern) {
        std::vector<std::int64_t> result;
        for (const std::string_view row : files::linesIn(rows, files::EmptyLines::skip))
            result.push_back(text::minutes(text::date(row.substr(4, pattern.size()), pattern).value()));
        return result;
    };
    std::vector<std::int64_t> all = dates(written.dayRows, "YYYY/MM/DD");
    const auto firstWeekly = std::ranges::is_sorted_until(all); // They follow the daily rows.
    ASSERT_NE(firstWeekly, all.end());
    EXPECT_LT(all.back(), all.front());
    EXPECT_LE(all.front() - all.back(), 7 * 1440);

    const std::vector<std::int64_t> minutes = dates(written.minuteRows, "YYYY/MM/DD,HH:NN");
    const std::int64_t lastDaily = *(firstWeekly - 1) / 1440, first15 = minutes.front() / 1440;
    EXPECT_LT(lastDaily, first15);
    EXPECT_EQ(server.market().numberOfDay(first15), server.market().numberOfDay(lastDaily) + 1);
    EXPECT_EQ(minutes.front(), at(9, 30, first15));
    EXPECT_EQ(std::ranges::adjacent_find(minutes, std::greater_equal()), minutes.end());
    const auto first1 = std::ranges::find_if(minutes, [](std::int64_t minute) { return minute % 15 != 0; });
    EXPECT_EQ(*first1 % 1440, 9 * 60 + 16);
    EXPECT_EQ(*(first1 - 1) % 1440, 15 * 60 + 30);
    EXPECT_EQ(server.market().numberOfDay(*first1 / 1440), server.market().numberOfDay(*(first1 - 1) / 1440) + 1);
    EXPECT_GE(minutes.back(), at(10, 30));
}

TEST_F(FeedProgram, HistoryIsReplacedOnlyByAWholeNewOne)
{
    open("#Feeding2", "~ACC~");
    store(oldBar);
    const std::pair<const char*, Fault> faults[] = {
        {"/public/chart/ACC.NS", Fault::status(403)},
        {"/public/chart/ACC.NS", Fault::body(R"({"chart":{"result":[{"indicators":{"quote":[{}]}}]}})")},
        {"/190/getoxa123.php?table=doxa123", Fault::errorPage()},
        {"/190/getoxa123.php?table=woxa123", Fault::errorPage()},
    };
    for (const auto& [page, fault] : faults) {
        server.fail(page, fault);
        push(*session().cmdBackFillAll.caption);
        EXPECT_EQ(status(), "Backfilling error...") << page;
        EXPECT_EQ(stored("ACC"), "01 10:00,1,2,1,2,5 ") << page;
        EXPECT_EQ(window->lv->find("ACC")->color(0), grey);
        EXPECT_TRUE(session().LiveBarsByName.empty());
        push("Stop Feed");
        server.heal();
        pass(31s);
    }
    push("Backfill && Start Feed");
    EXPECT_EQ(status(), "Backfilling done...");
    EXPECT_GE(bars("ACC").size(), 70u);
    EXPECT_NE(window->lv->find("ACC")->color(0), grey);
}

TEST_F(FeedProgram, ABusyServiceIsNotAskedForEveryStock)
{
    open("#Feeding2");
    std::vector<std::string> names;
    for (const Script& stock : session().scripts)
        names.push_back(stock.iName);
    server.fail("*", Fault::status(503));
    server.clearLog();
    events::Tasks tasks;
    Backfill backfill(session());
    bool filled = true;
    tasks.start([](Task<bool> pass, bool& result) -> Task<void> {
        result = co_await std::move(pass);
    }(backfill.BackFill2(names), filled));
    ASSERT_TRUE(waitFor([&] {
        clock.advance(1s); // between its tries
        return tasks.idle();
    }));
    EXPECT_FALSE(filled);
    std::set<std::string> asked;
    for (const server::Request& request : server.requests())
        if (request.path.find("/chart/") != std::string::npos)
            asked.insert(request.path);
    EXPECT_EQ(asked.size(), 3u);
}

TEST_F(FeedProgram, TodaysBarsHideNoMissingDays)
{
    open("#Feeding2", "~ACC~");
    push(feedAll);
    push("Stop Feed");
    pass(31s);
    runToEnd(AB().Remove("ACC"));
    server.fail("/public/chart/ACC.NS", Fault::status(404));
    push("Backfill && Start Feed");
    pass(16s);
    EXPECT_EQ(stored("ACC"), "") << "A snapshot's bar would look like a history up to today";
}

TEST_F(FeedProgram, AnImportThatEndsHalfwayIsMadeUpForByTheNextPass)
{
    open("#Feeding2");
    Backfill backfill(session());
    files::remove(config.foxDir().append(dayLayout.formatFile));
    EXPECT_FALSE(runToEnd(backfill.BackFill2({"ACC"})));
    CreateFormats(config);
    EXPECT_TRUE(runToEnd(backfill.BackFill2({"ACC"})));
    EXPECT_NO_THROW(runToEnd(AB().ChangeQuotation("ACC", {at(0, 0, today - 364), 1, 1, 1, 1, 1}))) << "a daily bar";
}

TEST_F(FeedProgram, ClosingBetweenTheRemovalAndTheImportLosesNoHistory)
{
    open("#Feeding2", "~ACC~");
    store(oldBar);
    bool closes = true;
    session().status.showBy([&](const std::string& text) {
        if (text == "Importing..." && std::exchange(closes, false))
            QMetaObject::invokeMethod(
                window, [this] { click(*window, "E&xit"); }, Qt::QueuedConnection);
    });
    push(feedAll);
    ASSERT_TRUE(waitFor([&] { return status() == "Closing..."; }));
    session().status.showBy([](const std::string&) {});
    EXPECT_GE(bars("ACC").size(), 70u);
    ASSERT_NO_THROW(runToEnd(AB().ChangeQuotation("ACC", {at(0, 0, today - 364), 1, 1, 1, 1, 1}))) << "a daily bar";
}

TEST_F(FeedProgram, TheMinuteWindowFillsTheCheckedStocksOnceInTheInterval)
{
    open("#Feeding");
    for (const char* name : {"M&M", "SUPTA"})
        window->lv->find(name)->setChecked(true);
    button(*window, "Checked").click();

    // As a clock that was set back leaves it.
    suite.common.WriteIniValue("LastBackFilled", std::to_string(at(16, 0)), "Broker", config.DBIniFile());
    server.fail("/public/chart/M&M.NS", Fault::status(403));
    push("Backfill");
    EXPECT_THAT(status(), StartsWith("Error Backfilling "));
    server.heal();
    push("Backfill"); // The failure didn't count as a fill.
    EXPECT_EQ(*session().lblfeelingnow.caption, "filled on 10:30");
    EXPECT_THAT(tickers(), ElementsAre("M&M"));
    EXPECT_TRUE(screen.boxes.empty());

    pass(3min);
    push("Backfill");
    EXPECT_EQ(screen.boxes.at(0).text, "Backfill allows only once in 10 minutes.\nLast filled 3 minutes ago.");
    push("Start Auto Backfill");
    EXPECT_EQ(*session().lblfeelingnow.caption, "Next filling in 7 mins");
    pass(7min);
    EXPECT_EQ(*session().lblfeelingnow.caption, "filled just now...");
    EXPECT_GE(bars("M&M").back().idate, at(10, 39));
}

TEST_F(FeedProgram, OpeningAStockFillsItThroughFilesOfItsOwn)
{
    open("#Feeding");
    files::replace(folder / "fire/ACC.txt", "another program's");
    select("ACC");
    push("Open In Amibroker");
    EXPECT_EQ(status(), "Opened in AmiBroker");
    EXPECT_EQ(runToEnd(AB().ActiveDocument()), "ACC");
    EXPECT_GE(bars("ACC").size(), 70u);
    EXPECT_EQ(files::read(folder / "fire/ACC.txt"), "another program's");
    EXPECT_THAT(files::list(folder / "fire/fennick"), ElementsAre());
}

TEST_F(FeedProgram, AStockOpenedAfterWeeksIsReplacedOnceItsFilesAreWritten)
{
    open("#Feeding");
    store(oldBar);
    select("ACC");
    const std::string obstacle = folder / "fire/fennick/ACC.txt";
    files::makeFolder(obstacle);
    push("Open In Amibroker");
    EXPECT_EQ(stored("ACC"), "01 10:00,1,2,1,2,5 ");
    std::filesystem::remove(obstacle);
    const std::string daily = dfile(suite, "ACC").FilePathDOxa();
    std::vector<std::string> rows = files::lines(daily, files::EmptyLines::skip);
    const double oldest = text::leadingNumber(rows.back()), later = text::leadingNumber(rows[rows.size() - 10]);
    rows.resize(100); // Updates shorten it.
    files::replaceLines(daily, rows);
    push("Open In Amibroker");
    EXPECT_EQ(status(), "Opened in AmiBroker");
    const auto isOld = [&](const Quotation& bar) {
        return double(bar.idate / 1440) >= oldest && double(bar.idate / 1440) <= later;
    };
    EXPECT_EQ(std::ranges::count_if(runToEnd(AB().newest("ACC", 100000)), isOld), 10) << "days, not weeks";
    EXPECT_THROW(runToEnd(AB().ChangeQuotation("ACC", {at(10, 0, today - 71), 1, 1, 1, 1, 1})), Error) << "the old bar";
}

TEST_F(FeedProgram, TheDayWindowOpensNoEmptyChart)
{
    open("#Feeding3");
    store(oldBar);
    for (const auto& [name, chart] : {std::pair("ACC", "ACC"), {"SBIN", "SBIN - D"}}) {
        select(name);
        push("Open In Amibroker");
        EXPECT_EQ(status(), "Opened in AmiBroker");
        EXPECT_EQ(runToEnd(AB().ActiveDocument()), chart);
    }
}

TEST_F(FeedProgram, TheDayWindowWritesItsLastDayAgainAndFeedsTodaysCandle)
{
    open("#Feeding3");
    for (const std::string day : {"06", "09", "10"})
        store("ACC - D,2025/06/" + day + ",00:00,1,2,1,2,5");
    push("Start Feed");
    pass(30s);
    EXPECT_EQ(status(), "Last Feed: 10:30:30");
    const std::vector<Quotation> days = bars("ACC - D", 0);
    ASSERT_EQ(days.size(), 4u);
    EXPECT_EQ(days[0].iclose, 2);
    EXPECT_EQ(days[2].iclose, server.market().days(*server.market().find("ACC"), today - 1, 1).at(0).close);
    const server::Quote day = quote("ACC");
    const Quotation candle{at(0, 0), day.open, day.high, day.low, day.price, double(day.volume)};
    EXPECT_EQ(days[3].Record(), candle.Record());
    EXPECT_GT(bars("SBIN - D", 0).size(), 720u);
    EXPECT_THAT(bars("NIRVANA - D"), ElementsAre()) << "no candle of zeros";
}

TEST_F(FeedProgram, ACandleFedAfterAFailedBackfillHidesNoMissingDays)
{
    open("#Feeding3");
    store("ACC - D,2025/06/02,00:00,1,2,1,2,5");
    server.fail("/190/getoxa123.php", Fault::errorPage());
    push("Start Feed");
    pass(30s);
    ASSERT_EQ(bars("ACC - D", 0).size(), 2u);
    ASSERT_EQ(bars("SBIN - D", 0).size(), 1u);

    push("Stop Feed");
    server.heal();
    pass(31s);
    push("Backfill && Start Feed");
    EXPECT_EQ(bars("ACC - D", 0).size(), 8u);
    EXPECT_GT(bars("SBIN - D", 0).size(), 720u);
}

TEST_F(FeedProgram, SnapshotsCarryNoStockAheadOfItsHistory)
{
    open("#Feeding2");
    std::size_t carried = 0;
    session().markFilled = [&](const std::string&, bool) { carried += session().LiveBarsByName.size(); };
    push(feedAll);
    EXPECT_EQ(carried, 0u);
    EXPECT_EQ(session().LiveBarsByName.size(), 2u);
}

TEST_F(FeedProgram, AStopDuringTheBackfillStartsNoFeedAndTheNextStartFillsAgain)
{
    open("#Feeding3");
    std::vector<std::string> clicks; // of the user, when the sixth stock is written
    session().markFilled = [&](const std::string& name, bool) {
        if (name == "ACC")
            for (const std::string& caption : std::exchange(clicks, {}))
                click(*window, caption);
    };
    clicks = {"Stop Backfill"};
    push("Start Feed");
    EXPECT_EQ(tickers().size(), 6u);
    EXPECT_EQ(status(), "Backfill Stopped...");
    pass(60s);
    EXPECT_FALSE(files::exists(folder / "fire/snap.txt"));

    // The next pass is asked for before the stopped one has ended.
    clicks = {"Stop Backfill", "Backfill && Start Feed"};
    push("Backfill && Start Feed");
    EXPECT_EQ(status(), "Backfilling done...");
    EXPECT_EQ(tickers().size(), 11u);
}

TEST_F(FeedProgram, OnlyAShortStopSkipsTheBackfill)
{
    open("#Feeding2");
    push(feedAll);
    for (const auto& [later, text] : {std::pair(20s, "Ready..."), {23h, "Backfilling done..."}}) {
        push("Stop Feed");
        clock.set(clock.now() + later);
        push("Backfill && Start Feed");
        EXPECT_EQ(status(), text);
    }
}

}
