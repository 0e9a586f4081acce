// One trading day through all eight programs, as their user would spend it, and an evening, a night and a day with a
// computer that sleeps. Every figure that is looked at is compared with the sample market's own.

#include <algorithm>
#include <csignal>
#include <gmock/gmock.h>

#include "platform/text/Numbers.h"
#include "wholeday/RunningSuite.h"

namespace {

using namespace std::chrono_literals;
using Row = RemoteWindow::Row;
using testing::IsEmpty;

std::string price(double value)
{
    return text::fixed(value, 2);
}

/// Empty when the list has no such row.
Row rowOf(const RemoteWindow& window, const std::string& name, int list = 0)
{
    for (Row& row : window.rows(list))
        if (row["Name"] == name)
            return row;
    return {};
}

class TradingDay : public testing::Test
{
protected:
    void TearDown() override { EXPECT_THAT(suite.complaints(), IsEmpty()); }

    const server::Stock& stock(const std::string& name) const { return *market.find(name); }
    Moment at(int hour, int minute) const
    {
        return std::chrono::floor<std::chrono::days>(suite.now()) + std::chrono::minutes(hour * 60 + minute);
    }
    server::Quote quote(const std::string& name, Moment when) const { return market.quote(stock(name), when); }

    /// Whether every stock stands as it did at that moment, give or take a part of its price.
    bool standsAsAt(Moment when, double tolerance = 0) const
    {
        return std::ranges::all_of(watch.rows(), [&](Row& row) {
            const server::Quote then = quote(row["Name"], when);
            const auto shows = [&](const char* column, double figure) {
                return std::abs(text::leadingNumber(row[column]) - figure) <= tolerance * figure + 0.001;
            };
            return then.price == 0 || (shows("Open", then.open) && shows("High", then.high) && shows("Low", then.low) &&
                                       shows("Price", then.price));
        });
    }
    /// The prices are the market's of this moment, and the status says so. A program that read the server's clock while
    /// time was jumping is a minute ahead.
    bool isLive()
    {
        constexpr std::string_view said = "last updated ";
        const RemoteWindow now = suite.window("frmGoogle");
        const std::string& status = now.texts.front();
        const auto time = text::date(status.substr(std::min(said.size(), status.size())), "hh:nn:ss");
        return status.starts_with(said) && time &&
               std::chrono::abs(at(text::hour(*time), text::minute(*time)) - suite.now()) < 2min &&
               standsAsAt(suite.now(), 0.002);
    }

    void startAndTakeTheDaysFiles()
    {
        suite.start();
        watch = suite.window("frmGoogle", "10.06.2025");
        const std::string lastClose = price(quote("ACC", at(9, 0)).lastClose);
        ASSERT_EQ(watch.rows().size(), market.stocks().size());
        EXPECT_EQ(rowOf(watch, "ACC")["Price"], lastClose) << "yesterday, as it ended";
        watch.rightClickRow("ACC", "Excel - DAILY");
        const RemoteWindow early = suite.window("frmOxa3", "ACC");

        suite.passUntil("09:10");
        suite.hurryUntil([&] { return watch.shows("11.06.2025"); });
        EXPECT_EQ(rowOf(watch, "ACC")["LDC"], lastClose);

        suite.passUntil("09:20");
        suite.hurryUntil([&] { return rowOf(watch, "ACC")["Open"] == price(quote("ACC", at(9, 20)).open); });
        suite.hurryUntil([&] { return early.rows().at(0)["Open"] == price(quote("ACC", at(9, 20)).open); });
        EXPECT_EQ(early.rows().at(1)["Close"], lastClose);
        early.close();
    }

    /// The prices must go on with the files that are here; and in the next scene, the alerts.
    void askForFilesThatTheServerRefuses()
    {
        suite.server.fail("/190/getfile.php", server::Fault::errorPage());
        watch.choose("File > Update Files...");
        suite.answer("Are you sure you want to continue files update?", "Yes");
        suite.answer("The server sent damaged data files.", "OK");
        suite.server.heal();
        watch = suite.window("frmGoogle", "11.06.2025");
        suite.pass(2min);
        suite.hurryUntil([&] { return isLive(); });
    }

    void setAnAlertAndSeeItsCard()
    {
        suite.passUntil("09:31");
        // Above all that the stock has seen, and below where it will stand for a while.
        const double level = quote(rising, suite.now() + 2min).high + 0.05;
        ASSERT_GT(quote(rising, at(10, 15)).price, level);

        watch.choose("Alerts > ON");
        watch.rightClickRow(rising, "Alert - Add New");
        const RemoteWindow dialog = suite.window("frmAlert", rising);
        dialog.fill(0, price(level));
        dialog.click("Save");
        watch.choose("Alerts > Alerts Manager");
        alerts = suite.window("frmAlertsManager");
        suite.waitUntil([&] { return rowOf(alerts, rising)["Status"] == "ON"; });

        while (quote(rising, suite.now() + 1min).high < level)
            suite.pass(1min);
        suite.hurryUntil([&] { return rowOf(alerts, rising)["Status"] != "ON"; });
        EXPECT_GE(quote(rising, suite.now()).high, level) << "it fired too early";
        EXPECT_TRUE(suite.window("frmCard", "North Cross " + price(level)).shows(rising));
        suite.hurryUntil([&] { return suite.running("quistel") == 0; });
    }

    void writeAFilter()
    {
        watch.choose("Filters > Code Filters");
        const RemoteWindow filters = suite.window("frmSQLFilters");
        filters.choose("Code > New");
        const RemoteWindow dialog = suite.window("frmSQL");
        dialog.fill(0, "Gap up");
        dialog.fill(1, "Open > LDC");
        dialog.click("OK");
        suite.waitUntil([&] { return filters.rows().size() == 1; });
        filters.clickRow("Gap up");
        suite.waitUntil([&] { return watch.shows("Filtered"); });

        std::vector<std::string> expected, shown;
        for (const server::Stock& each : market.stocks())
            if (const server::Quote day = market.quote(each, suite.now()); day.open > day.lastClose)
                expected.push_back(each.name);
        for (Row& row : watch.rows())
            shown.push_back(row["Name"]);
        EXPECT_THAT(shown, testing::UnorderedElementsAreArray(expected));

        filters.choose("Code > Remove - Code Filter");
        suite.waitUntil([&] { return watch.rows().size() == market.stocks().size(); });
        filters.close();
    }

    void defineAView()
    {
        watch.choose("File > TUPKA");
        view = suite.window("frmMiTupka");
        view.choose("File > Edit - View1");
        const RemoteWindow editor = suite.window("frmMiTupkaDef");
        editor.fill(0, "Opening range");
        editor.click("New Column");
        const RemoteWindow column = suite.window("frmMiTupkaColumn");
        column.fill(0, "First high");
        column.fill(1, "High(916 to 930)");
        column.click("Add & Close");
        suite.waitUntil([&] { return !column.isShown() && editor.rows().size() == 1; });
        editor.click("Save & Close");
        suite.waitUntil([&] { return !editor.isShown() && rowOf(view, "ACC").contains("First high"); });
    }

    void backfillByTheScanner()
    {
        // The refreshes saw a price now and then; only the minutes' bars know each high.
        auto knowsEveryHigh = [&] {
            return std::ranges::all_of(std::array{"ACC", "M&M", "SUVARNA", "SBIN", "^NIFTY"}, [&](const char* name) {
                return rowOf(view, name)["First high"] == price(quote(name, at(9, 30)).high);
            });
        };
        EXPECT_FALSE(knowsEveryHigh());
        watch.choose("Intra > Backfill - Brackmoor");
        suite.waitUntil([&] { return suite.server.count("/public/chart/ACC.NS") > 0 && suite.running("zorv") == 0; });
        suite.hurryUntil(knowsEveryHigh);
    }

    void scanAndOpenAHit()
    {
        suite.passUntil("11:02");
        watch.choose("Scan... > Indicators");
        const RemoteWindow scanner = suite.window("frmScanner");
        scanner.pick("DAILY Chart");
        scanner.click("UnSelect All");
        scanner.fill(12, "2.Close > 1000 & 2.Close < 2000");
        scanner.click("Start");
        const RemoteWindow result = suite.window("frmScanResult");

        std::vector<std::string> expected, hits;
        for (const server::Stock& each : market.stocks())
            if (const double close = market.quote(each, suite.now()).lastClose; close > 1000 && close < 2000)
                expected.push_back(each.name);
        for (Row& row : result.rows())
            hits.push_back(row["Name"]);
        EXPECT_THAT(hits, testing::UnorderedElementsAreArray(expected));

        result.rightClickRow("ACC", "Excel - 05 MIN");
        table = suite.window("frmOxa3", "ACC - 5MIN");
        result.rightClickRow("ACC", "Bar - 05 MIN");
        chart = suite.window("frmWendle3", "ACC - 5MIN");
        suite.waitUntil([&] { return !table.rows().empty(); });
        auto isTheBar = [](Row& row) {
            return row["Time"].starts_with("2025-06-11") && row["Time"].ends_with("10:00");
        };
        std::vector<Row> bars = table.rows();
        const auto bar = std::ranges::find_if(bars, isTheBar);
        ASSERT_NE(bar, bars.end());
        EXPECT_EQ((*bar)["Close"], price(quote("ACC", at(10, 0)).price));
    }

    void sendAnAlertAndATradeFromTheChart()
    {
        chart.rightClick("Alert - Add New");
        const RemoteWindow alert = suite.window("frmAlert", "ACC");
        alert.fill(0, "2000");
        alert.click("Save");
        suite.hurryUntil([&] { return rowOf(alerts, "ACC")["Alert Price"] == "2000.00"; });

        chart.rightClick("tradebook - Buy");
        const RemoteWindow trade = suite.window("frmTrade", "ACC");
        trade.fill(1, "25");
        trade.fill(2, "1440");
        trade.click("OK");
        suite.waitUntil([&] { return !trade.isShown(); });
        watch.choose("tradebook > Open");
        tradeBook = suite.window("frmTradeBook");
        suite.waitUntil([&] { return tradeBook.rows().size() == 1; });
    }

    void stickANote()
    {
        chart.rightClick("Open - Sticky");
        note = suite.window("frmSticky", "ACC");
    }

    void buyForThePortfolio()
    {
        watch.choose("Feed > 4. Portfolio");
        portfolio = suite.window("frmBox");
        portfolio.choose("File > New - Box");
        const RemoteWindow name = suite.window("InputBox");
        name.fill(0, "Savings");
        name.click("OK");
        suite.waitUntil([&] { return !rowOf(portfolio, "SAVINGS").empty(); });
        portfolio.clickRow("SAVINGS");

        watch.rightClickRow("M&M", "tradebook - Buy"); // An administrator's goes to the portfolio.
        const RemoteWindow position = suite.window("frmPosition", "M&M");
        position.fill(1, "10");
        position.fill(2, "1600");
        position.pick("Open");
        position.click("OK");
        suite.waitUntil([&] { return portfolio.shows("Invested: 16000"); });
    }

    void feedTheChartingProgram()
    {
        suite.passUntil("13:00");
        watch.choose("Feed > 1. Amibroker");
        const RemoteWindow feed = suite.window("frmFeed", "Start Feeding");
        charting = suite.window("frmQuotations");
        suite.waitUntil([&] { return !feed.rows().empty(); });
        feed.clickRow("ACC");
        feed.click("Open In Amibroker");
        suite.waitUntil([&] { return charting.shows("ACC - "); });
        feed.click("Start Feeding");

        suite.passUntil("13:05");
        suite.hurryUntil([&] {
            return std::ranges::any_of(charting.rows(), [&](Row bar) {
                return bar["Date"] == "11-Jun-2025 13:04" && bar["Close"] == price(quote("ACC", at(13, 4)).price);
            });
        });
    }

    void lookAtTheHistory()
    {
        watch.choose("History > 5 Day's...");
        const RemoteWindow history = suite.window("frmHistory", "From 06-Jun-2025 to 10-Jun-2025");
        suite.waitUntil([&] { return !rowOf(history, "ACC").empty(); });
        const server::Bar first = market.days(stock("ACC"), server::sampleDay - 1, 3).back();
        EXPECT_EQ(rowOf(history, "ACC")["Open"], price(first.open));
    }

    void seeTheClose()
    {
        suite.passUntil("15:30");
        const server::Quote day = quote("ACC", at(15, 30));
        // The refresh goes on for three minutes: here time must wait for the server, not the other way round.
        suite.waitUntil([&] { return rowOf(watch, "ACC")["Price"] == price(day.price); });
        suite.passUntil("15:33");
        suite.hurryUntil([&] { return watch.shows("Market is Closed..."); });

        for (const server::Stock& each : market.stocks()) {
            const server::Quote last = market.quote(each, suite.now());
            if (last.price == 0)
                continue;
            Row row = rowOf(watch, each.name);
            EXPECT_EQ((std::array{row["Open"], row["High"], row["Low"], row["Price"]}),
                      (std::array{price(last.open), price(last.high), price(last.low), price(last.price)}))
                << each.name;
        }
        suite.hurryUntil([&] { return note.shows(price(day.price)); });
        suite.hurryUntil([&] { return chart.shows("ACC - " + price(day.price)); });
        suite.hurryUntil([&] { return table.rows().at(0)["Close"] == price(day.price); });
        suite.hurryUntil([&] { return tradeBook.rows().at(0)["Gain"] == price(25 * (day.price - 1440)); });
        portfolio.choose("Update > Update - Equities");
        suite.waitUntil([&] { return rowOf(portfolio, "M&M", 1)["LTP"] == price(quote("M&M", at(15, 30)).price); });
    }

    void endTheDay()
    {
        watch.choose("File > Close");
        // The charting program is the user's own, and stays.
        suite.waitUntil([&] { return suite.siblings.running().size() == 1; });
        EXPECT_THAT(suite.server.logLines(), testing::Contains(testing::EndsWith("~~~OFF")));
        charting.close();
        suite.waitUntil([&] { return suite.siblings.running().empty(); });
    }

    RunningSuite suite{{.at = "09:00", .stocks = 30, .administrator = true}};
    const server::Market& market = suite.server.market();
    const std::string rising = "SBIN";
    RemoteWindow watch, alerts, view, table, chart, tradeBook, note, portfolio, charting;
};

TEST_F(TradingDay, GoesThroughAllEightPrograms)
{
    ASSERT_NO_FATAL_FAILURE(startAndTakeTheDaysFiles());
    askForFilesThatTheServerRefuses();
    ASSERT_NO_FATAL_FAILURE(setAnAlertAndSeeItsCard());
    writeAFilter();
    defineAView();
    backfillByTheScanner();
    ASSERT_NO_FATAL_FAILURE(scanAndOpenAHit());
    sendAnAlertAndATradeFromTheChart();
    stickANote();
    buyForThePortfolio();
    feedTheChartingProgram();
    lookAtTheHistory();
    seeTheClose();
    endTheDay();
}

/// The market watch before a computer that sleeps.
class SleepyDay : public TradingDay
{
protected:
    void start()
    {
        suite.start();
        watch = suite.window("frmGoogle");
        suite.waitUntil([&] { return watch.rows().size() == market.stocks().size(); });
    }
};

TEST_F(SleepyDay, BringsNoOldPriceInTheEveningAfterASleepOrTheNextMorning)
{
    suite.pass(at(10, 30) - suite.now());
    start();
    suite.hurryUntil([&] { return isLive(); });
    watch.choose("File > Close");
    suite.waitUntil([&] { return suite.siblings.running().empty(); });

    suite.pass(at(21, 0) - suite.now());
    start();
    EXPECT_TRUE(standsAsAt(at(15, 30))) << "the morning's files are no close";
    watch.rightClickRow("ACC", "Excel - DAILY");
    const RemoteWindow table = suite.window("frmOxa3", "ACC");
    suite.waitUntil([&] { return table.rows().size() > 1; });
    EXPECT_EQ(table.rows()[0]["Close"], price(quote("ACC", at(15, 30)).price));
    EXPECT_EQ(table.rows()[1]["Close"], price(quote("ACC", at(15, 30)).lastClose));

    suite.sleepUntil(at(8, 55) + 24h);
    suite.passUntil("09:20");
    suite.hurryUntil([&] { return watch.shows("12.06.2025") && isLive(); });
    suite.hurryUntil([&] { return table.rows().at(0)["Time"] == "2025-06-12"; });
    EXPECT_EQ(table.rows()[1]["Close"], price(quote("ACC", at(15, 30)).lastClose));

    suite.sleepUntil(at(13, 0));
    suite.hurryUntil([&] { return text::hour(suite.now()) == 13 && isLive(); });
    suite.sleepUntil(at(16, 10));
    suite.hurryUntil([&] { return watch.shows("Market is Closed..."); });
    EXPECT_TRUE(standsAsAt(at(15, 30)));
}

// A day without complaints means something only if these are heard.
TEST(RunningSuiteTest, HearsOfBoxesErrorsAndCrashes)
{
    RunningSuite suite({.stocks = 20});
    suite.start();
    const RemoteWindow watch = suite.window("frmGoogle");
    suite.server.fail("/190/geteq.php", server::Fault::status(500));
    watch.choose("History > 1 Day");
    suite.hurryUntil([&] { return std::ranges::count(suite.windows(), "frmAbout", &RemoteWindow::kind) > 0; });
    for (const programs::Running& program : suite.siblings.running())
        kill(program.pid, SIGKILL);
    suite.waitUntil([&] { return suite.siblings.running().empty(); });

    using testing::HasSubstr;
    EXPECT_THAT(suite.complaints(), testing::IsSupersetOf({HasSubstr("a box of ostryn"), HasSubstr("Status=500"),
                                                           HasSubstr("Brackmoor crashed")}));
}

}
