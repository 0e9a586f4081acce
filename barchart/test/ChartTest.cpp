#include "barchart/test/Charts.h"

#include "platform/desktop/Keys.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/stock/OutsideQuotes.h"

namespace barchart {

using testing::HasSubstr;

namespace {

/// Every bar but the last, whose price the ticks move, is a row of the file.
void expectBarsOfFile(const Chart& chart, const std::string& path)
{
    std::map<Moment, dRow> rows;
    PriceFile file(path);
    while (const dRow* row = file.next())
        rows[Configuration::GetDate(row->idate)] = *row;
    const std::vector<Bar>& bars = chart.bars();
    auto row = rows.find(bars.front().time);
    for (std::size_t i = 0; i + 1 < bars.size(); ++i, ++row) {
        ASSERT_NE(row, rows.end());
        const Bar& bar = bars[i];
        const dRow& stored = row->second;
        ASSERT_EQ(bar.time, row->first) << readout(bar, chart.interval());
        EXPECT_EQ(bar.close, stored.iclose) << readout(bar, chart.interval());
        EXPECT_DOUBLE_EQ(bar.volume, stored.ivolume * (isIntraday(chart.interval()) ? 1 : text::lakh));
        if (i > 0 || chart.interval() != 2) {
            EXPECT_EQ(std::tie(bar.open, bar.high, bar.low), std::tie(stored.iopen, stored.ihigh, stored.ilow));
        }
    }
}

std::string failureOf(Charts& charts, const std::string& name, int interval)
{
    try {
        charts.open(name, interval);
        return "";
    } catch (const Error& error) {
        return error.description();
    }
}

std::string timeOf(const Bar& bar)
{
    return text::format(bar.time, "dd.mm hh:mm");
}

}

TEST(Chart, OpensLiveAtEveryIntervalWithTheBarsOfItsFile)
{
    Charts charts;
    const struct {
        int interval;
        std::size_t bars;
        const char* caption;
    } cases[] = {
        {2, 38, "M&M - 2MIN WENDLE - LIVE - Brackmoor"},      {5, 165, "M&M - 5MIN WENDLE - LIVE - Brackmoor"},
        {15, 180, "M&M - 15MIN WENDLE - LIVE - Brackmoor"},   {100, 220, "M&M - DAILY WENDLE - LIVE - Brackmoor"},
        {200, 220, "M&M - WEEKLY WENDLE - LIVE - Brackmoor"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.interval);
        const auto chart = charts.open("M&M", row.interval);
        EXPECT_EQ(chart->caption(), row.caption);
        EXPECT_EQ(chart->bars().size(), row.bars);
        expectBarsOfFile(*chart, charts.priceFile("M&M", row.interval));
        EXPECT_EQ(chart->bars().back().close, chart->record().Price);
        for (const Bar& bar : chart->bars())
            EXPECT_TRUE(bar.low >= chart->scale().dMinPrice && bar.high <= chart->scale().dMaxPrice);
    }
}

TEST(Chart, WithTheServerOffShowsWhatIsStoredAndDeletesNothing)
{
    Charts charts;
    for (int interval : {5, 100})
        charts.open("ACC", interval);
    std::vector<std::string> behind = files::lines(charts.priceFile("ACC", 100), files::EmptyLines::skip);
    behind.erase(behind.begin());
    files::replaceLines(charts.priceFile("ACC", 100), behind);
    charts.stopServer();

    for (int interval : {5, 100}) {
        const auto chart = charts.open("ACC", interval);
        EXPECT_TRUE(chart->updateFailure());
        EXPECT_GT(chart->bars().size(), 100u);
    }
    EXPECT_EQ(files::lines(charts.priceFile("ACC", 100), files::EmptyLines::skip), behind);
    EXPECT_THAT(failureOf(charts, "SBIN", 200), testing::MatchesRegex("Error Opening Chart: .*\r\nPlease try again"));
    EXPECT_THAT(failureOf(charts, "SUPTA", 15), HasSubstr("SUPTA: Failed to retrieve data"));
}

TEST(Chart, RefusesWhatItCannotShow)
{
    Charts charts;
    EXPECT_THAT(failureOf(charts, "ACC", 30), HasSubstr("ACC: Failed to retrieve data"));
    EXPECT_THAT(failureOf(charts, "NOSUCH", 5), HasSubstr("NOSUCH: Failed to retrieve data"));
    EXPECT_THAT(failureOf(charts, "UNKNOWN", 100), HasSubstr("Error Opening Chart: "));
    EXPECT_THAT(failureOf(charts, "../ACC", 5), HasSubstr("Error Opening Chart: "));
}

TEST(Chart, MakesUpTodaysBarOnlyFromAQuoteAndSkipsDoubledRows)
{
    Charts charts;
    const std::string yesterday = std::to_string(20249 * 1440 + 920);
    files::replaceLines(charts.priceFile("ACC", 5),
                        {yesterday + ",101,104,100,103,7", yesterday + ",101,102,100,101,5"});
    charts.stopServer();
    Script& record = charts.scripts.Item("ACC");

    auto chart = charts.open("ACC", 5);
    ASSERT_EQ(chart->bars().size(), 2u);
    EXPECT_EQ(chart->bars()[0].volume, 5);
    EXPECT_EQ(chart->bars()[1], (Bar{text::moment(2025, 6, 11, 9, 20), record.dOpen, record.dHigh, record.dLow,
                                     record.Price, std::round(record.dVolume * text::lakh)}));

    record.dOpen = record.dHigh = record.dLow = record.Price = 0;
    chart = charts.open("ACC", 5);
    ASSERT_EQ(chart->bars().size(), 1u);
    EXPECT_EQ(chart->bars()[0].close, 101);
    EXPECT_EQ(chart->scale().dMinPrice, 99.93);
}

TEST(Chart, TheLiveWeekReplacesAStoredRowOfThatWeek)
{
    Charts charts;
    const std::int64_t week = Configuration::GetWeeks(charts.clock.now());
    files::replaceLines(charts.priceFile("ACC", 200), {std::to_string(week) + ",1400,1410,1390,1405,1",
                                                       std::to_string(week - 1) + ",1400,1410,1390,1405,1"});
    const auto chart = charts.open("ACC", 200);
    ASSERT_EQ(chart->bars().size(), 2u);
    EXPECT_EQ(chart->barOf(week), 1);
    EXPECT_EQ(chart->bars()[1].open, chart->record().wOpen);
}

TEST(Chart, DailyAndWeeklyBarsMoveEveryTwentySeconds)
{
    for (int interval : {100, 200}) {
        Charts charts("09:20");
        const auto chart = charts.open("ACC", interval);
        const Bar before = chart->bars().back();
        charts.pass(*chart, 19s);
        EXPECT_EQ(chart->bars().back(), before);
        charts.pass(*chart, 581s);
        const Bar after = chart->bars().back();
        EXPECT_EQ(chart->bars().size(), 220u);
        EXPECT_EQ(after.close, chart->record().Price);
        EXPECT_GE(after.high, chart->record().dHigh);
        EXPECT_GT(after.volume, before.volume);

        charts.server.stop();
        charts.pass(*chart, 20s);
        EXPECT_TRUE(chart->awaitsQuote());
        EXPECT_EQ(chart->bars().back(), after);
    }
}

TEST(Chart, GetsItsNewBarsAndStopsAfterTheClose)
{
    for (int interval : {2, 5, 15}) {
        SCOPED_TRACE(interval);
        Charts charts("15:12");
        const auto chart = charts.open("ACC", interval);
        const Bar before = chart->bars().back();
        charts.pass(*chart, 7s);
        EXPECT_EQ(chart->bars().back().volume, before.volume);
        EXPECT_EQ(chart->bars().back().open, before.open);

        charts.pass(*chart, 17min);
        EXPECT_THAT(chart->caption(), HasSubstr("LIVE"));
        EXPECT_THAT(charts.open("ACC", interval)->caption(), HasSubstr("LIVE")); // A running last bar closes no day.
        charts.pass(*chart, 13min);
        EXPECT_THAT(chart->caption(), testing::Not(HasSubstr("LIVE")));
        charts.server.clearLog();
        charts.pass(*chart, 1min);
        EXPECT_EQ(charts.server.requests().size(), 0u);

        const auto anew = charts.open("ACC", interval);
        EXPECT_THAT(anew->caption(), testing::Not(HasSubstr("LIVE")));
        EXPECT_EQ(timeOf(chart->bars().back()), "11.06 15:30");
        EXPECT_EQ(chart->bars(), anew->bars());
        EXPECT_DOUBLE_EQ(chart->averageVolume(), anew->averageVolume());
    }
}

TEST(Chart, LivePricesStayOutOfFinishedBars)
{
    for (int interval : {5, 15}) {
        SCOPED_TRACE(interval);
        Charts charts("10:42");
        charts.pass(*charts.open("SBIN", 100), 40s); // The clock's minute is rounded up by now.
        const auto chart = charts.open("ACC", interval);
        const auto minutes = charts.server.market().minutes(*charts.server.market().find("ACC"), server::sampleDay);
        const std::size_t running = chart->bars().size() - 1;
        const Bar finished = chart->bars()[running - 1];
        EXPECT_EQ(timeOf(chart->bars()[running]), "11.06 10:45");
        EXPECT_DOUBLE_EQ(chart->bars()[running].open, minutes[std::size_t(90 - interval)].open);
        chart->addLine({DrawnLine::Kind::horizontal, barKey(chart->bars()[running].time, interval), true});

        charts.pass(*chart, 139s);
        EXPECT_EQ(chart->bars().size(), running + 1);
        charts.pass(*chart, 31s);
        ASSERT_EQ(chart->bars().size(), running + 2);
        EXPECT_EQ(chart->bars()[running - 1], finished);
        EXPECT_DOUBLE_EQ(chart->bars()[running].close, minutes[89].close);
        EXPECT_EQ(chart->bars().back().close, chart->record().Price);
        EXPECT_EQ(chart->lines().size(), 1u);
        EXPECT_LT(chart->record().dVolume * text::lakh, chart->averageVolume() * double(chart->bars().size()) / 2)
            << "The day's volume is not that of all days";
        expectBarsOfFile(*chart, charts.priceFile("ACC", interval));
    }
}

TEST(Chart, WithoutTheChartServiceQuotesMakeEachBarUntilItIsBack)
{
    Charts charts("10:32");
    const auto chart = charts.open("ACC", 5);
    const std::vector<Bar> before = chart->bars();
    charts.server.fail("/public/chart/ACC.NS", server::Fault::errorPage());
    charts.pass(*chart, 10min);
    ASSERT_EQ(chart->bars().size(), before.size() + 2);
    EXPECT_EQ(timeOf(chart->bars().back()), "11.06 10:45");
    EXPECT_TRUE(std::equal(before.begin(), before.end() - 1, chart->bars().begin()));

    charts.server.heal();
    charts.pass(*chart, 4min);
    EXPECT_EQ(chart->bars().size(), before.size() + 3);
    expectBarsOfFile(*chart, charts.priceFile("ACC", 5));
}

TEST(Chart, OpenedBeforeTheStartItComesAliveAndLeavesYesterdayAlone)
{
    for (int interval : {2, 5, 15}) {
        SCOPED_TRACE(interval);
        Charts charts("09:13");
        const auto chart = charts.open("ACC", interval);
        const std::vector<Bar> before = chart->bars();
        EXPECT_EQ(timeOf(before.back()), "10.06 15:30");

        charts.pass(*chart, 150s);
        ASSERT_EQ(chart->bars().size(), before.size() + 1);
        EXPECT_EQ(chart->bars().back().close, chart->record().Price);
        EXPECT_EQ(chart->bars().back().volume, std::round(chart->record().dVolume * text::lakh));

        charts.pass(*chart, interval == 15 ? 36min : 12min);
        EXPECT_GT(chart->bars().size(), before.size() + 1);
        EXPECT_TRUE(std::equal(before.begin(), before.end(), chart->bars().begin()));
        charts.open("ACC", interval); // brings the file up to date
        expectBarsOfFile(*chart, charts.priceFile("ACC", interval));
    }
}

TEST(Chart, ADailyChartGetsTodaysBarWithTheFirstTradeAndNothingOfTheNextDay)
{
    Charts charts("09:13");
    const auto chart = charts.open("ACC", 100);
    const std::vector<Bar> before = chart->bars();
    EXPECT_EQ(timeOf(before.back()), "10.06 00:00");
    charts.pass(*chart, 1min);
    EXPECT_EQ(chart->bars(), before);

    charts.pass(*chart, 3min);
    ASSERT_EQ(chart->bars().size(), before.size() + 1);
    const Bar today = chart->bars().back();
    EXPECT_EQ(timeOf(today), "11.06 00:00");
    EXPECT_EQ(today.close, chart->record().Price);

    chart->Live(false);
    charts.server.setTime(charts.server.now() + 24h);
    charts.clock.advance(24h);
    chart->Live(true);
    charts.pass(*chart, 1min);
    EXPECT_EQ(chart->bars().back(), today);
    EXPECT_THAT(chart->caption(), testing::Not(HasSubstr("LIVE")));
}

TEST(Chart, OpenedAfterTheCloseItsLastBarHasNoPriceOfNoon)
{
    for (int interval : {2, 5, 15}) {
        SCOPED_TRACE(interval);
        Charts charts("12:00");
        const double noon = charts.scripts.Item("ACC").Price;
        charts.server.setTime("15:50");
        charts.clock.advance(230min);
        const auto minutes = charts.server.market().minutes(*charts.server.market().find("ACC"), server::sampleDay);
        const std::span lastOnes(minutes.end() - interval, minutes.end());
        const double high = std::ranges::max(lastOnes, {}, &server::Bar::high).high;
        const double low = std::ranges::min(lastOnes, {}, &server::Bar::low).low;
        ASSERT_TRUE(noon > high || noon < low);

        const Bar last = charts.open("ACC", interval)->bars().back();
        EXPECT_EQ(std::tie(last.high, last.low, last.close), std::tie(high, low, minutes.back().close));

        // With the evening's files the official close is known.
        charts.suite.config.DOxa123Date1 = charts.suite.config.Files123Date;
        charts.scripts.Item("ACC").Price = high + 1;
        const Bar official = charts.open("ACC", interval)->bars().back();
        EXPECT_EQ(std::tie(official.high, official.low), std::tie(high, low));
        EXPECT_EQ(official.close, high + 1);
    }
}

TEST(Chart, InTheEveningItHasTheCloseBeforeTheFilesAreHere)
{
    for (int interval : {5, interval::daily, interval::weekly}) {
        SCOPED_TRACE(interval);
        Charts charts("12:00");
        charts.server.setTime("20:30");
        charts.clock.advance(510min);
        charts.suite.config.DOxa123Date1 = charts.suite.config.Files123Date;
        const double close =
            charts.server.market().quote(*charts.server.market().find("ACC"), charts.server.now()).price;
        charts.server.fail("/public/summary/ACC.NS", server::Fault::errorPage());
        charts.server.fail("/public/chart/ACC.NS?interval=1d", server::Fault::errorPage());
        const double volume = charts.scripts.Item("ACC").dVolume;
        const auto chart = charts.open("ACC", interval);
        EXPECT_EQ(chart->record().dVolume, volume) << "Only a quote has the day's";
        EXPECT_EQ(chart->oldNotice(), interval == interval::weekly ? "Old prices: none since 12:00" : "");

        charts.server.heal();
        charts.pass(*chart, 20s);
        EXPECT_EQ(chart->bars().back().close, close);
        EXPECT_EQ(chart->record().Price, close);
        EXPECT_EQ(chart->oldNotice(), "");
        EXPECT_THAT(chart->caption(), testing::Not(HasSubstr("LIVE")));
    }
}

TEST(Chart, InTheEveningNoQuoteStandsForTheDaysMissingBars)
{
    Charts charts("09:05");
    charts.open("ACC", 15);
    charts.server.setTime("18:01");
    charts.clock.advance(536min);
    charts.server.fail("/public/chart/ACC.NS", server::Fault::errorPage());
    charts.hurries = true;
    const auto chart = charts.open("ACC", 15);
    charts.pass(*chart, 20s);
    EXPECT_EQ(timeOf(chart->bars().back()), "10.06 15:30");
}

TEST(Chart, InTheEveningTheDaysRowHasTheLastWord)
{
    Charts charts("09:05");
    events::runToEnd(dfile(charts.suite, "ACC").Update(interval::daily));
    charts.server.setTime("20:30");
    charts.clock.advance(685min);
    Configuration& config = charts.suite.config;
    config.DOxa123Date2 = std::exchange(config.DOxa123Date1, config.Files123Date);
    config.tickSource = quotes::indexOrRediff;
    charts.server.fail("/190/getoxa123.php", server::Fault::errorPage());
    const auto chart = charts.open("ACC", interval::daily);
    charts.server.heal();
    charts.pass(*chart, 2min);
    PriceFile file(charts.priceFile("ACC", interval::daily));
    const dRow day = *file.next();
    const Bar& last = chart->bars().back();
    EXPECT_EQ(text::days(last.time), config.Files123Date);
    EXPECT_EQ(std::tie(last.open, last.high, last.low, last.close),
              std::tie(day.iopen, day.ihigh, day.ilow, day.iclose));
}

TEST(Chart, IsLiveWhileAnybodyAnswers)
{
    for (int interval : {5, 100, 200}) {
        SCOPED_TRACE(interval);
        Charts charts("10:31");
        const auto chart = charts.open("ACC", interval);
        const auto untraded = charts.open(std::string(server::names::quietToday), interval);
        charts.server.fail("*", server::Fault::errorPage());
        charts.pass(*chart, 21s);
        EXPECT_THAT(chart->caption(), testing::Not(HasSubstr("LIVE")));
        charts.server.heal();
        charts.pass(*chart, 21s);
        EXPECT_THAT(chart->caption(), HasSubstr("LIVE"));
        charts.pass(*untraded, 2min); // Bars are asked for again in a minute.
        EXPECT_EQ(text::contains(untraded->caption(), "LIVE"), isIntraday(interval)) << "Its minutes come";
    }
}

TEST(Chart, WithoutAPriceOfTodayItIsNotLive)
{
    for (int interval : {2, 5, 100, 200}) {
        SCOPED_TRACE(interval);
        Charts charts("09:13");
        const auto chart = charts.open("ACC", interval);
        for (const char* page : {"/public/chart/ACC.NS", "/public/summary/ACC.NS"})
            charts.server.fail(page, server::Fault::errorPage());
        charts.hurries = true;
        charts.pass(*chart, 10min);
        EXPECT_THAT(chart->caption(), testing::Not(HasSubstr("LIVE")));
    }
}

TEST(Chart, AfterASleepTheMissedBarsComeFirst)
{
    for (int interval : {2, 5}) {
        SCOPED_TRACE(interval);
        Charts charts("11:00");
        const auto chart = charts.open("ACC", interval);
        charts.server.setTime("14:01");
        charts.clock.set(charts.clock.now() + 181min);
        charts.pass(*chart, 7s);
        EXPECT_EQ(timeOf(chart->bars().back()), interval == 2 ? "11.06 14:02" : "11.06 14:05");
        expectBarsOfFile(*charts.open("ACC", interval), charts.priceFile("ACC", interval));
    }
}

TEST(Chart, TheFirstTradeOfANewStockSetsTheScale)
{
    Charts charts("09:13");
    charts.suite.config.DOxa123Date1 = 0;
    files::replace(charts.priceFile("ACC", 100), "");
    charts.server.fail("/190/getoxa123.php", server::Fault::errorPage());
    charts.hurries = true;
    const auto chart = charts.open("ACC", 100);
    ASSERT_TRUE(chart->bars().empty());

    charts.pass(*chart, 4min);
    ASSERT_EQ(chart->bars().size(), 1u);
    EXPECT_GT(chart->scale().dMinPrice, chart->bars().back().low * 0.95);
}

TEST(Chart, OpenedWithoutNewBarsItHasTheStoredOnesAndPricesAndLaterAll)
{
    const struct {
        const char* label;
        int interval;
        bool hasFile;
        server::Fault fault;
    } cases[] = {
        {"minutes", 5, true, server::Fault::errorPage()},
        {"minutes for the first time", 5, false, server::Fault::errorPage()},
        {"minutes whose page stalls", 5, true, server::Fault::stall(1h)},
        {"days", interval::daily, true, server::Fault::errorPage()},
        {"days whose page stalls", interval::daily, true, server::Fault::stall(1h)},
        {"weeks", interval::weekly, true, server::Fault::errorPage()},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.label);
        Charts charts;
        const std::string path = charts.priceFile("ACC", row.interval);
        const std::size_t all = charts.open("ACC", row.interval)->bars().size();
        const std::vector<std::string> rows = files::lines(path, files::EmptyLines::skip);
        files::replaceLines(path, {row.hasFile ? rows.begin() + 100 : rows.end(), rows.end()});
        const char* page = isIntraday(row.interval) ? "/public/chart/ACC.NS" : "/190/getoxa123.php";
        charts.server.fail(page, row.fault);
        charts.hurries = true;
        const auto chart = charts.program.newChart("ACC", row.interval);
        charts.finish(chart->OpenChart());
        ASSERT_TRUE(chart->updateFailure());
        EXPECT_EQ(chart->bars().size() > 1, row.hasFile);
        const bool stalls = row.fault.kind == server::Fault::Kind::stall;
        waitFor([&] { return stalls || !chart->isTicking(); }); // The first price would run out of time in the jump.

        charts.server.heal();
        charts.server.fail(page, server::Fault::stall(1h));
        for (int tick = 0; tick < 6; ++tick) {
            charts.server.setTime(charts.server.now() + 23s); // A price waits for three seconds at most.
            charts.clock.advance(23s);
            const server::Quote quote =
                charts.server.market().quote(*charts.server.market().find("ACC"), charts.server.now());
            const Moment nextPrice =
                charts.clock.now() + 10s; // One that was asked for early in the jump ran out of time.
            EXPECT_TRUE(waitFor([&] {
                if (charts.clock.now() < nextPrice)
                    charts.clock.advance(100ms);
                return chart->bars().back().close == quote.price;
            })) << tick;
        }
        charts.server.heal();
        EXPECT_TRUE(waitFor([&] {
            charts.clock.advance(1s);
            return !chart->updateFailure();
        }));
        EXPECT_GE(chart->bars().size(), all);
        expectBarsOfFile(*chart, path);
    }
}

TEST(Chart, ItsBarsComeAtThePaceOfItsTicks)
{
    const struct {
        int interval;
        char key;
        std::int64_t fetches; // in five minutes; each bar's end brings one too
        std::int64_t quotes;
    } cases[] = {{2, '3', 14, 99}, {2, '6', 7, 49}, {2, ' ', 7, 42}, {2, '9', 4, 33}, {5, ' ', 2, 42}};
    for (const auto& row : cases) {
        SCOPED_TRACE(std::to_string(row.interval) + row.key);
        Charts charts;
        const auto chart = charts.open("ACC", row.interval);
        chart->KeyDown(row.key);
        charts.server.clearLog();
        charts.pass(*chart, 299s);
        const auto requests = [&charts](const std::string& query) {
            return std::ranges::count_if(charts.server.requests(), [&](const server::Request& request) {
                return text::contains(request.query, query);
            });
        };
        EXPECT_EQ(requests("interval=" + std::to_string(row.interval) + "m"), row.fetches);
        EXPECT_EQ(requests("modules=price"), row.quotes);
    }
}

TEST(Chart, OneBarIsEnoughToLive)
{
    Charts charts("09:15");
    charts.server.setTime("09:15:30");
    const auto chart = charts.open("ACC", 2);
    ASSERT_EQ(chart->bars().size(), 1u);
    charts.pass(*chart, 5min);
    EXPECT_EQ(chart->bars().size(), 3u);
}

TEST(Chart, AsksForNothingWhileNobodyLooksAndThenCatchesUp)
{
    Charts charts;
    const auto chart = charts.open("ACC", 2);
    const std::size_t bars = chart->bars().size();
    chart->Live(false);
    charts.server.clearLog();
    charts.pass(*chart, 10min);
    EXPECT_EQ(charts.server.requests().size(), 0u);
    chart->Live(true);
    charts.pass(*chart, 1s);
    EXPECT_EQ(chart->bars().size(), bars + 5);
}

TEST(Chart, TheScaleFollowsItsKeysAndIsRemembered)
{
    Charts charts;
    const std::vector<std::string> rows{"20249,99,100,98,99,1", "20248,99,99.5,90,99,1"};
    auto chart = charts.chartOf(rows);
    chart->KeyDown(desktop::keys::equals);
    chart->KeyDown(desktop::keys::minus);
    EXPECT_EQ(charts.suite.common.ReadIniValue("TEST100MAX", "MINMAX", charts.suite.config.DBIniFile()), "101.1");
    chart = charts.chartOf(rows);
    EXPECT_EQ(chart->scale().dMaxPrice, 101.1);
    EXPECT_EQ(chart->scale().dMinPrice, 89.01);

    const Scale split = charts.chartOf({"20249,9.9,10,9.8,9.9,1"})->scale();
    EXPECT_EQ(std::pair(split.dMinPrice, split.dMaxPrice), std::pair(9.8, 10.0)) << "The stored ones are of before";

    chart = charts.chartOf({"20249,150000,160000,140000,155000,1"});
    chart->KeyDown('R');
    EXPECT_EQ(chart->scale().dMinPrice, 140000);
    EXPECT_EQ(charts.chartOf({"20249,150000,150000,150000,150000,1"})->scale().dMinPrice, 140000);
}

TEST(Chart, SavesLinesOverWhatItHasRead)
{
    Charts charts;
    const std::string path = charts.suite.config.DBIniDir() + "TEST.doxa";
    files::replaceLines(path, {"T'20248'0'1260'512.35", "H'20000'1", "", "what's this", "H'20260'1"});
    const auto chart = charts.chartOf({"20249,99,100,98,99,1", "20248,99,99.5,90,99,1"});
    EXPECT_EQ(chart->lines().size(), 1u);

    files::append(path, "H'20248'0\r\n"); // by another window
    for (int twice = 0; twice < 2; ++twice)
        chart->addLine({DrawnLine::Kind::horizontal, 20249, true});
    EXPECT_EQ(files::read(path), "H'20260'1\r\nH'20248'0\r\nH'20249'1\r\nT'20248'0'1260'512.35\r\nwhat's this\r\n");
    chart->removeLines(DrawnLine::Kind::horizontal);
    EXPECT_EQ(files::read(path), "T'20248'0'1260'512.35\r\nwhat's this\r\n");
}

TEST(Chart, TrendLinesFollowASplit)
{
    Charts charts;
    const std::string versions = charts.suite.config.VersionsFile();
    files::replaceLines(versions, {"[Settings]", "Default=1000"});
    const auto before = charts.chartOf({"20249,9.9,10,9.8,9.9,1", "20248,99,99.5,90,99,1"});
    before->addLine({DrawnLine::Kind::trend, 20248, true, 150, 101});

    const dfile file(charts.suite, "TEST");
    const auto raise = [&](const char* version) {
        files::replaceLines(versions, {"[Settings]", "Default=1000", std::string("TEST=") + version});
        EXPECT_TRUE(file.dropOtherVersion());
    };
    raise("1001");
    ++charts.suite.config.Files123Date;
    before->Resize();
    EXPECT_EQ(before->lines()[0].price, 101) << "A chart that was left open has the old prices.";
    const std::vector<std::string> split{"20249,9.9,10,9.8,9.9,1", "20248,9.9,9.95,9,9.9,1"};
    files::replaceLines(file.FilePathDOxa(), split);
    raise("1002"); // without a split, and before any chart was opened
    for (int twice = 0; twice < 2; ++twice)
        EXPECT_EQ(charts.chartOf(split)->lines().at(0).price, 10.1);
}

}
