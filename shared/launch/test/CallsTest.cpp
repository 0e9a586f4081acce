// Each command as the started program gets it, and the table of the actions on a stock.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "shared/launch/Calls.h"
#include "shared/launch/StockActions.h"
#include "testing/Exchange.h"
#include "testing/Opened.h"
#include "testing/Recorder.h"
#include "testing/Waiting.h"

namespace {

using events::runToEnd;
using testing::ElementsAre;

struct Launcher : testing::Test, Exchange {
    Launcher()
    {
        Script& record = add("M&M");
        record.Price = 1234.5;
        record.dClose = 1200;
        record.dHigh = 1240;
        record.GoogleName = "M%26M";
        suite.config.YahooChartUrl = "https://chart.example/";
        suite.config.RefreshON = true;
        recorder.standInForAll();
    }

    std::string nextPage()
    {
        return waitFor([&] { return opened().size() > pages; }) ? opened()[pages++] : "";
    }
    Task<void> note(std::string what)
    {
        co_await events::nextTurn();
        notes.push_back(what);
    }
    Task<bool> addAlert(std::string name, double price, std::string text, int days)
    {
        co_await note(name + " " + std::to_string(int(price)) + text + " " + std::to_string(days));
        co_return true;
    }

    Recorder recorder{suite};
    Calls calls{suite, scripts};
    StockActions actions{suite, scripts};
    std::size_t pages = 0;
    std::vector<std::string> notes;
};

std::string tagsOf(const StockActions& actions)
{
    std::string tags;
    for (const StockActions::Entry& entry : actions.menu())
        tags += std::string(entry.tag.empty() ? entry.caption : entry.tag) + " ";
    return tags;
}

TEST_F(Launcher, TheMenuStartsEachProgramWithItsCommand)
{
    const std::pair<std::string, std::string> cases[] = {
        {"B2", "wendle ~BAR|M&M|2"},
        {"DEFAULT", "wendle ~BAR|M&M|2"},
        {"DMAOXA", "oxa ~DMAOXA|M&M|0|0"},
        {StockActions::tableTag(1000), "oxa ~DMAOXA|M&M|0|0"},
        {"PELMAR", "pelmar ~PELMAR|M&M|0"},
        {"EI", "Brackmoor IC|M&M"},
        {"EG", "Brackmoor GANN|M&M"},
        {"STKY", "quenby M&M|M%26M.NS|1234.5|1200|True|https://chart.example/|" + suite.config.JoinFile()},
    };
    for (const auto& [tag, expected] : cases) {
        runToEnd(actions.RightClick("M&M", tag));
        EXPECT_EQ(recorder.next(), expected) << tag;
    }
    for (int interval : {2, 5, 15, 100, 200}) {
        runToEnd(actions.RightClick("M&M", StockActions::barTag(interval)));
        EXPECT_EQ(recorder.next(), "wendle ~BAR|M&M|" + std::to_string(interval));
        runToEnd(actions.RightClick("M&M", StockActions::tableTag(interval)));
        EXPECT_EQ(recorder.next(), "oxa ~EXCEL|M&M|" + std::to_string(interval) + "|Settings");
    }
}

TEST_F(Launcher, TheMenuOpensTheStocksPages)
{
    const std::pair<std::string, std::string> cases[] = {
        {"SCREENER", "https://www.screener.in/company/M%26M"},
        {"GOOGLEFINANCE", "https://www.google.com/finance?q=NSE:M%26M"},
        {"YAHOOFINANCE", "https://finance.yahoo.com/chart/M%26M.NS"},
        {StockActions::barTag(300), "https://in.tradingview.com/chart?symbol=NSE:M_M"},
        {"GOOGLESEARCH", "https://www.google.com/search?q=M%26M+Stock+Market+News&tbm=nws"},
    };
    for (const auto& [tag, expected] : cases) {
        runToEnd(actions.RightClick("M&M", tag));
        EXPECT_EQ(nextPage(), expected) << tag;
    }
}

TEST_F(Launcher, TextsArriveAsOneArgument)
{
    calls.tradeBookTransaction("^A\"B$HOME", 1234.5, "BUY", "up | `id` & 50% \"now\"");
    EXPECT_EQ(recorder.next(), "Brackmoor BUY|^A\"B$HOME|1234.5|up / `id` & 50% \"now\"");
    calls.Oxa("^NIFTY", 1000, "Scanner");
    EXPECT_EQ(recorder.next(), "oxa ~DMAOXA|^NIFTY|0|0");
    calls.Oxa("^NIFTY", 5, "Scanner");
    EXPECT_THAT(recorder.rest(), ElementsAre("oxa ~EXCEL|^NIFTY|5|Scanner"));
    calls.Wendle("^NIFTY", 300);
    EXPECT_EQ(nextPage(), "https://in.tradingview.com/chart?symbol=NSE:NIFTY");
}

TEST_F(Launcher, AMenuHoldsOnlyRowsThatDoSomething)
{
    const std::string charts = "B2 B5 B15 BD BW - E2 E5 E15 ED EW - DMAOXA - EI EG - ";
    const std::string shared = charts + "SCREENER TRADINGVIEW YAHOOFINANCE GOOGLEFINANCE - STKY ";
    EXPECT_EQ(tagsOf(actions), shared);

    StockActions own = actions;
    for (std::string_view tag : {"AAN", "BUY", "SELL", "EQDAY"})
        own.set(tag, [this](std::string name) { return note(name); });
    own.show({"PELMAR"});
    own.hide({"SCREENER", "TRADINGVIEW", "YAHOOFINANCE", "GOOGLEFINANCE", "STKY"});
    EXPECT_EQ(tagsOf(own), charts + "PELMAR - AAN - BUY SELL ");
    EXPECT_EQ(tagsOf(actions), shared);
    EXPECT_THROW(own.hide({"b2"}), Error);
}

TEST_F(Launcher, MinuteChartsNeedTheQuoteService)
{
    actions.disable({"EG", "BUY"});
    auto greyed = [&] {
        std::vector<std::string_view> tags;
        for (const StockActions::Entry& entry : actions.menu())
            if (!entry.tag.empty() && !actions.isEnabled(entry.tag))
                tags.push_back(entry.tag);
        return tags;
    };
    EXPECT_THAT(greyed(), ElementsAre("B2", "B5", "B15", "E2", "E5", "E15", "EG", "BUY"));
    suite.config.useYahoo = true;
    EXPECT_THAT(greyed(), ElementsAre("EG", "BUY"));
}

TEST_F(Launcher, AProgramsOwnRowsRunInPlaceOfTheSharedOnes)
{
    auto own = std::make_unique<StockActions>(actions);
    own->set("B2", [this](std::string name) { return note("bars of " + name); });
    own->setAddAlert(std::bind_front(&Launcher::addAlert, this));
    runToEnd(own->RightClick("M&M", "DEFAULT"));
    Task<void> alert = own->RightClick("M&M", "AAN");
    own.reset();
    runToEnd(std::move(alert));
    EXPECT_THAT(notes, ElementsAre("bars of M&M", "M&M 1240 5"));
    EXPECT_THAT(recorder.rest(), testing::IsEmpty());
}

TEST_F(Launcher, ANoteIsToldOfAnOpeningThatIsStillToComeToday)
{
    Configuration& config = suite.config;
    const std::int64_t day = 20250, opening = day * 1440 + 555;
    config.RefreshON = false;
    config.MarketStartTime = opening;
    const struct {
        std::int64_t now, filesOf;
        std::string close, last;
    } cases[] = {
        {opening - 3, day, "1200", "|" + text::fromNumber(opening)},
        {opening - 60, day - 1, "1234.5", "|" + text::fromNumber(opening)},
        {opening - 720, day - 1, "1200", ""},
        {opening + 400, day, "1200", ""},
    };
    for (const auto& each : cases) {
        config.ServerTime = each.now;
        config.Files123Date = each.filesOf;
        calls.OpenSticky("M&M");
        EXPECT_EQ(recorder.next(), "quenby M&M|M%26M.NS|1234.5|" + each.close + "|False|https://chart.example/|" +
                                       config.JoinFile() + each.last);
    }
}

TEST_F(Launcher, ANoteFromAWindowOfAPastDayStartsWithTodaysValues)
{
    constexpr std::int64_t day = 20250;
    Configuration& main = suite.config;
    main.MarketStartTime = day * 1440 + 555;
    main.ServerTime = main.MarketStartTime - 60;
    main.FlushIni();
    Suite window(root(), clock);
    window.config.GetIniSettings();

    clock.advance(std::chrono::days(1) + std::chrono::hours(2));
    Script& record = scripts.Item("M&M");
    record.DayCloses = "1234.5'1200'1190";
    record.Price = 1300;
    files::replaceLines(main.DailyFile(), {record.dailyFilesRow()});
    files::replaceLines(main.WeeklyFile(), {record.weeklyFilesRow()});
    main.Files123Date = day + 1;
    main.MarketStartTime += 1440;
    main.RefreshON = true;
    main.FlushIni();
    Scripts itsStocks(window);
    itsStocks.Add("M&M", "M&M").Price = 1234.5;
    itsStocks.Item("M&M").dClose = 1200;
    Calls(window, itsStocks).OpenSticky("M&M");
    EXPECT_THAT(recorder.next(), testing::HasSubstr("|1300|1234.5|True|"));
}

TEST_F(Launcher, NothingStartsWithoutAStockOrAProgram)
{
    for (const char* tag : {"DDB", "AAN", "b2", "BUY", "HD", ""})
        runToEnd(actions.RightClick("M&M", tag));
    runToEnd(actions.RightClick("", "EI"));
    calls.Wendle("", 5);
    calls.Oxa("", 5, "Settings");
    calls.Oxa("", 1000, "Settings");
    calls.Pelmar("");
    EXPECT_FALSE(files::exists(iniFile())); // The hand-over of the day's values did not run either.
    EXPECT_THROW(runToEnd(actions.RightClick("NONE", "STKY")), Error);
    files::remove(suite.config.WendleExe());
    EXPECT_THROW(calls.Wendle("M&M", 5), Error);
    EXPECT_THAT(recorder.rest(), testing::IsEmpty());
}

}
