#include "chartfeed/feeds/Snapshots.h"
#include "chartfeed/test/Fixture.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

constexpr const char* feedAll = "Backfill && Start Feed All";

double volumeOf(const std::vector<Quotation>& bars)
{
    double volume = 0;
    for (const Quotation& bar : bars)
        volume += bar.ivolume;
    return volume;
}

TEST_F(FeedProgram, TheLiveFeedFollowsTheChartInFront)
{
    open("#Feeding");
    push("Start Feeding");
    pass(12s);
    EXPECT_EQ(*session().lblfeedingnow.caption, "feeding - ^NIFTY");

    runToEnd(AB().Open("ACC"));
    pass(18s);
    EXPECT_EQ(*session().lblfeedingnow.caption, "feeding - ACC");
    const Quotation before = bars("ACC").back();
    EXPECT_EQ(before.iclose, scripts.Item("ACC").Price);
    EXPECT_EQ(files::read(folder / "fire/fennick1.txt"), "\r\nACC," + before.fennickRow() + "\r\n");
    pass(60s);
    EXPECT_EQ(bars("ACC").back().idate, before.idate + 1);

    // As a backfill leaves it between two stocks.
    auto other = session().LiveBarsByName.extract("ACC");
    other.key() = "SUVARNA";
    other.mapped().LastRow().ihigh = 100000;
    session().LiveBarsByName.insert(std::move(other));
    pass(6s);
    EXPECT_LT(bars("ACC").back().ihigh, 100000);
}

TEST_F(FeedProgram, SnapshotsBeginABarAMinuteWithTheVolumeTradedSince)
{
    open("#Feeding2", "~ACC~SBIN~SUPTA~NIRVANA~");
    runToEnd(AB().Open("SBIN"));
    push(feedAll);
    const std::size_t before = bars("ACC").size();
    pass(184s);
    EXPECT_EQ(*session().lblfeelingnow.caption, "last snap 10:33:04");
    const std::vector<Quotation> fed = bars("ACC");
    EXPECT_GE(fed.size(), before + 2);
    EXPECT_EQ(fed.back().idate, at(10, 33));
    EXPECT_EQ(fed.back().iclose, quote("ACC").price);
    EXPECT_EQ(volumeOf(fed), quote("ACC").volume);
    EXPECT_THAT(files::read(folder / "fire/snap.txt"), Not(HasSubstr("SBIN")));
    EXPECT_GE(bars("SBIN").back().idate, at(10, 33));
    EXPECT_THAT(bars("NIRVANA"), ElementsAre());
    EXPECT_THAT(tickers(), Not(testing::Contains("SUPTA")));

    Script& record = scripts.Item("ACC");
    const double price = record.Price, volume = record.ActualVolume;
    const struct {
        double price, dayVolume, barVolume;
    } quotes[] = {{0, 0, fed.back().ivolume}, {price, 0, 0}, {price, volume + 7, 7}, {price, volume - 100, 0}};
    for (const auto& next : quotes) {
        record.Price = next.price;
        record.ActualVolume = next.dayVolume;
        ++config.ServerTime;
        runToEnd(snapMinutes(session(), ""));
        EXPECT_GT(bars("ACC").back().ilow, 0);
        EXPECT_EQ(bars("ACC").back().ivolume, next.barVolume);
    }

    select("SBIN");
    choose("mnuAddAllStocks");
    EXPECT_TRUE(session().LiveBarsByName.contains("RELIANCE")) << "filled at once";
}

TEST_F(FeedProgram, TheTimesBesidePricesAreTheMarkets)
{
    const struct {
        const char *word, *start;
        std::chrono::seconds later;
        const char* shown;
    } cases[] = {{"#Feeding", "Backfill", 0s, "filled on 10:30"},
                 {"#Feeding2", feedAll, 8s, "last snap 10:30:08"},
                 {"#Feeding3", "Start Feed", 30s, "Last Feed: 10:30:38"}};
    clock.set(clock.now() + 1h); // The computer's is wrong.
    for (const auto& [word, start, later, shown] : cases) {
        open(word);
        push(start);
        server.setTime(server.now() + later);
        clock.advance(later);
        settle();
        EXPECT_EQ(session().is(Feed::day) ? status() : *session().lblfeelingnow.caption, shown);
    }
}

TEST_F(FeedProgram, TheLiveFeedSaysThatNoPricesCome)
{
    open("#Feeding");
    push("Start Feeding");
    pass(12s);
    server.fail("*", server::Fault::errorPage());
    pass(66s);
    EXPECT_EQ(*session().lblfeedingnow.caption, "no new prices - ^NIFTY");
    EXPECT_THAT(status(), StartsWith("Error Filling ^NIFTY: "));
    server.heal();
    pass(60s);
    EXPECT_EQ(*session().lblfeedingnow.caption, "feeding - ^NIFTY");
    EXPECT_EQ(status(), "Ready...");
}

TEST_F(FeedProgram, AfterASleepSnapshotsFillTheMinutesBetween)
{
    open("#Feeding2");
    push(feedAll);
    pass(8s);
    server.setTime("13:00");
    clock.set(server.now());
    pass(16s);
    EXPECT_GT(bars("ACC").size(), 200u);
    EXPECT_EQ(volumeOf(bars("ACC")), scripts.Item("ACC").ActualVolume);

    server.setTime("16:00");
    clock.set(server.now());
    pass(60s);
    EXPECT_EQ(status(), "Adjusted High, Low & Close Prices...");
    EXPECT_EQ(bars("ACC").back().idate, at(15, 30));
    EXPECT_EQ(volumeOf(bars("ACC")), quote("ACC").volume);
}

TEST_F(FeedProgram, AGapIsFilledAgainUntilThatSucceeds)
{
    open("#Feeding2");
    push(feedAll);
    pass(8s);
    const struct {
        const char* time;
        std::vector<std::string> failing;
        bool fedMeanwhile;
    } cases[] = {{"11:00", {"ACC"}, true}, {"11:30", {"ACC", "SBIN"}, true}, {"15:34", {"ACC"}, false}};
    for (const auto& [time, failing, fedMeanwhile] : cases) {
        SCOPED_TRACE(time);
        server.setTime(time);
        clock.set(server.now());
        for (const std::string& name : failing)
            server.fail("/public/chart/" + name + ".NS", server::Fault::status(404));
        pass(130s);
        EXPECT_EQ(bars("ACC").back().iclose == scripts.Item("ACC").Price, fedMeanwhile);
        server.heal();
        pass(70s);
        for (const char* name : {"ACC", "SBIN"}) {
            const std::vector<Quotation> fed = bars(name);
            EXPECT_EQ(fed.back().idate - fed.front().idate + 1, std::ssize(fed));
            EXPECT_EQ(volumeOf(fed), scripts.Item(name).ActualVolume);
        }
    }
    EXPECT_EQ(bars("ACC").back().idate, at(15, 30));
    EXPECT_EQ(status(), "Adjusted High, Low & Close Prices...");
}

TEST_F(FeedProgram, AFeedThatSleptOverTheCloseStillGetsIt)
{
    const struct {
        const char *word, *start, *ticker;
        std::chrono::seconds started; // after the opening
    } cases[] = {{"#Feeding", "Start Feeding", "ACC", 57s}, {"#Feeding3", "Start Feed", "ACC - D", 45s}};
    for (const auto& [word, start, ticker, started] : cases) {
        SCOPED_TRACE(word);
        server.setTime("10:30");
        clock.set(server.now());
        runToEnd(config.SyncServerTime());
        open(word);
        runToEnd(AB().Open("ACC"));
        pass(started);
        push(start);
        pass(119s - started); // The market watcher is the next to tick.
        server.setTime("16:00");
        clock.set(server.now());
        pass(1s);
        server.fail("*", server::Fault::status(404));
        pass(60s);
        EXPECT_NE(status(), "market is closed now...");
        server.heal();
        pass(120s);
        EXPECT_EQ(status(), "market is closed now...");
        EXPECT_EQ(bars(ticker).back().iclose, quote("ACC").price);
        EXPECT_FALSE(session().cmdBackFillAll.running);
        server.clearLog();
        pass(60s);
        EXPECT_EQ(server.count("*"), 0);
    }
}

TEST_F(FeedProgram, AFeedOfAPastDayEndsAndSaysSo)
{
    const std::pair<const char*, const char*> feeds[] = {
        {"#Feeding", "Start Feeding"}, {"#Feeding2", feedAll}, {"#Feeding3", "Start Feed"}};
    for (const auto& [word, start] : feeds) {
        SCOPED_TRACE(word);
        clock.set(text::moment(2025, 6, 11, 10, 30));
        server.setTime(clock.now());
        runToEnd(config.SyncServerTime());
        open(word, "~^NIFTY~");
        push(start);
        pass(30s);
        const std::string before = stored(session().kind.ticker("^NIFTY"));
        ASSERT_NE(before, "");

        // Asleep until the next morning.
        server.setTime(server.now() + 24h);
        clock.set(server.now());
        pass(60s);
        EXPECT_EQ(status(), "Old prices: this window is of 11-06. Open it again for today's.");
        EXPECT_EQ(stored(session().kind.ticker("^NIFTY")), before);
        server.clearLog();
        pass(30s);
        EXPECT_EQ(server.count("*"), 0);

        push(*session().cmdBackFillAll.caption);
        EXPECT_EQ(std::exchange(screen.boxes, {}).at(0).text, status());
        select("^NIFTY");
        push("Open In Amibroker");
        EXPECT_EQ(stored(session().kind.ticker("^NIFTY")), before) << "Bars of today would hide that it breaks off";
    }
}

TEST_F(FeedProgram, ARunningFeedOfAPastDayMakesWayWithoutAQuestion)
{
    const desktop::WindowRef<frmFeed> feed = &open("#Feeding2");
    push(feedAll);
    screen.answer = false;
    server.setTime(server.now() + 24h);
    clock.set(server.now());
    EXPECT_TRUE(sibling.makeWay());
    waitFor([&] { return status() == "Closing..."; });
    clock.advance(2s);
    EXPECT_FALSE(feed);
}

TEST_F(FeedProgram, AnErrorPageIsNoSnapshot)
{
    open("#Feeding2");
    push(feedAll);
    for (const char* page : {"/190/feed1.php", "/190/feed2.php"})
        server.fail(page, server::Fault::errorPage());
    pass(16s);
    EXPECT_THAT(*session().lblfeelingnow.caption, StartsWith("Error: "));
}

struct BeforeTheOpen : FeedProgram {
    BeforeTheOpen() : FeedProgram("09:13") {}
};

TEST_F(BeforeTheOpen, YesterdaysFiguresEnterNoCandleOfToday)
{
    server.setTime("09:05"); // Before the day's files.
    clock.set(server.now());
    config.Files123Date = today - 1;
    open("#Feeding3");
    scripts.Item("ACC").dVolume = 1000;
    pass(11min);
    push(feedAll);
    pass(30s);
    EXPECT_EQ(bars("ACC - D").at(0).ivolume, quote("ACC").volume);
}

TEST_F(BeforeTheOpen, PricesOfTheFirstMinuteGoIntoTheServicesFirstBar)
{
    open("#Feeding2");
    pass(95s);
    push(*session().cmdBackFillAll.caption);
    pass(150s);
    const std::vector<Quotation> fed = bars("ACC");
    ASSERT_EQ(fed.size(), 2u);
    EXPECT_EQ(fed[0].idate, at(9, 16));
    EXPECT_EQ(volumeOf(fed), scripts.Item("ACC").ActualVolume);
}

TEST_F(NearTheClose, TheDaysLastMinuteIsWholeWhoeverFilledItWhileItRan)
{
    const auto expectWhole = [&](const char* name) {
        const server::Bar last = server.market().minutes(*server.market().find(name), today).back();
        const Quotation bar = bars(name).back();
        EXPECT_EQ(bar.idate, at(15, 30));
        EXPECT_EQ(std::tuple(bar.ihigh, bar.ilow, bar.iclose, bar.ivolume),
                  std::tuple(last.high, last.low, last.close, double(last.volume)));
    };
    open("#Feeding");
    push("Start Feeding"); // of the chart in front
    pass(80s);
    push("Backfill");
    pass(4min);
    expectWhole("^NIFTY");
    push("Backfill");
    expectWhole("ACC");
}

TEST_F(NearTheClose, TheMinuteWindowStopsWhenItHasTheLastMinute)
{
    open("#Feeding");
    push("Start Feeding");
    pass(3min);
    EXPECT_FALSE(session().MarketClosed);
    pass(1min);
    EXPECT_EQ(status(), "market is closed now...");
    EXPECT_FALSE(button(*window, "Stop Feeding").isEnabled());
    server.clearLog();
    pass(30s);
    EXPECT_EQ(server.count("*"), 0);
}

TEST_F(NearTheClose, TheDayWindowToo)
{
    open("#Feeding3");
    push("Start Feed");
    pass(2min);
    EXPECT_TRUE(session().cmdBackFillAll.running);
    pass(1min);
    EXPECT_FALSE(session().cmdBackFillAll.running);
    EXPECT_EQ(status(), "market is closed now...");
}

TEST_F(NearTheClose, TheSnapshotWindowFeedsFiveMinutesMoreAndThenAdjusts)
{
    open("#Feeding2");
    push(feedAll);
    pass(7min);
    EXPECT_TRUE(session().cmdBackFillAll.running);
    pass(1min);
    EXPECT_FALSE(session().cmdBackFillAll.running);
    EXPECT_EQ(status(), "Adjusted High, Low & Close Prices...");
    EXPECT_LE(bars("ACC").back().idate, at(15, 30));
    EXPECT_EQ(bars("ACC").back().iclose, quote("ACC").price);
    EXPECT_TRUE(screen.boxes.empty());
}

TEST_F(NearTheClose, NoBarOfTheMorningGetsTheClose)
{
    open("#Feeding2", "~ACC~");
    store("ACC,2025/06/11,11:03,5,6,4,5,1\nSBIN,2025/06/11,11:03,5,6,4,5,1");
    server.fail("/public/chart/SBIN.NS", server::Fault::status(404));
    pass(9min);
    EXPECT_EQ(status(), "Adjusted High, Low & Close Prices...");
    EXPECT_EQ(volumeOf(bars("ACC")), quote("ACC").volume);
    EXPECT_EQ(bars("ACC").back().iclose, quote("ACC").price);
    EXPECT_EQ(stored("SBIN"), "11 11:03,5,6,4,5,1 ");
}

struct WithAThinStock : FeedProgram {
    WithAThinStock() : FeedProgram("10:30", 34) {}
};

TEST_F(WithAThinStock, AFillCountsNoTradeOfTheSnapshotsAgain)
{
    const std::string name = "AMBARTECH"; // It has no trade in the minutes to 11:03, 13:00 and 15:29.
    open("#Feeding2", "~" + name + "~");
    push(feedAll);
    store(name + ",2025/06/11,11:03,5,6,4,5,1"); // The user's own.
    const auto expectWhole = [&] { EXPECT_EQ(volumeOf(bars(name)), scripts.Item(name).ActualVolume + 1); };
    pass(8s);
    for (const char* time : {"13:00", "15:27"}) {
        server.setTime(time); // Asleep or closed meanwhile.
        clock.set(server.now());
        if (time == std::string("15:27")) {
            delete window;
            open("#Feeding2", "~" + name + "~");
            push(feedAll);
        }
        pass(16s);
        expectWhole();
    }
    pass(9min);
    push(*session().cmdBackFillAll.caption);
    expectWhole();
    EXPECT_EQ(bars(name).back().idate, at(15, 30));
}

TEST_F(FeedProgram, AHoleInTheServicesBarsTakesNoneOfTheSnapshotsAway)
{
    open("#Feeding2", "~ACC~");
    push(feedAll);
    pass(3min);
    std::vector<Quotation> expected = bars("ACC");
    expected.push_back({at(10, 41), 5, 5, 5, 5, 7});
    const std::string later = std::to_string(at(10, 40) * 60 - 19800); // its beginning
    server.fail("/public/chart/ACC.NS",
                server::Fault::body(R"({"timestamp":[)" + later +
                                    R"(],"open":[5],"high":[5],"low":[5],"close":[5],"volume":[7]})"));
    EXPECT_TRUE(runToEnd(Backfill(session()).BackFill2({"ACC"})));
    EXPECT_EQ(bars("ACC"), expected);
}

TEST_F(FeedProgram, SnapshotsBesideABarOfTheServiceHaveItsTrades)
{
    open("#Feeding2", "~ACC~");
    push(feedAll);
    pass(3min);
    std::vector<Quotation> expected = bars("ACC");
    const std::size_t last = expected.size() - 1;
    const std::int64_t minute = expected[last].idate;
    expected[last - 2] = {minute - 2, 4, 4, 4, 4, 0};
    expected[last - 1] = {minute - 1, 4, 6, 4, 5, 7};
    expected[last] = {minute, 5, 5, 5, 5, 0};
    const std::string beginning = std::to_string((minute - 2) * 60 - 19800);
    server.fail("/public/chart/ACC.NS",
                server::Fault::body(R"({"timestamp":[)" + beginning +
                                    R"(],"open":[4],"high":[6],"low":[4],"close":[5],"volume":[7]})"));
    EXPECT_TRUE(runToEnd(Backfill(session()).BackFill2({"ACC"})));
    EXPECT_EQ(bars("ACC"), expected);
}

TEST_F(FeedProgram, WithoutTheChartingProgramTheLiveFeedStopsAndShowsWhy)
{
    open("#Feeding");
    push("Start Feeding");
    killBroker();
    pass(2min);
    EXPECT_EQ(*session().lblfeedingnow.caption, "Error: AmiBroker is closed or doesn't answer");
    runToEnd(suite.request.backgroundDone(10));
    EXPECT_THAT(server.logLines(), testing::Contains(HasSubstr("Fennick")).Times(1));
}

TEST_F(FeedProgram, WithoutTheChartingProgramSnapshotsStopAndTheNextStartBringsItBack)
{
    open("#Feeding2");
    push(feedAll);
    killBroker();
    pass(8s);
    EXPECT_FALSE(session().cmdBackFillAll.running);
    pass(3min);
    ASSERT_EQ(screen.boxes.size(), 1u);
    EXPECT_THAT(screen.boxes[0].text, StartsWith("Looks like Amibroker is closed by you."));
    push("Backfill && Start Feed");
    EXPECT_TRUE(runToEnd(AB().Visible()));
    EXPECT_GE(bars("ACC").back().idate, at(10, 33));
}

}
