// Live prices and quotes, from the local server.

#include "server/SampleServer.h"
#include "server/market/DataFiles.h"
#include "server/market/Market.h"
#include "shared/stock/Feed.h"
#include "shared/stock/FreshQuotes.h"
#include "testing/Exchange.h"
#include "testing/Waiting.h"

namespace {

/// A program on the morning's files of the sample market, at the server's clock.
struct Live : testing::Test, Exchange {
    server::SampleServer server{{.stocks = 60}};

    Live()
    {
        server.writeSettings(iniFile());
        suite.config.reload();
        events::runToEnd(start());
        files::replace(folder / "fire/dtessap",
                       server::dailyFile(server.market(), server::sampleDay, server::Edition::morning));
        files::replace(folder / "fire/wtessap",
                       server::weeklyFile(server.market(), server::sampleDay, server::Edition::morning));
        suite.config.Files123Date = server::sampleDay;
        suite.config.RefreshON = true;
        setTime(10, 30);
        scripts.LoadFiles();
    }
    Task<void> start()
    {
        bool started = co_await suite.config.Start();
        EXPECT_TRUE(started);
    }
    int requests() const
    {
        return server.count("/190/feed1.php") + server.count("/190/feed2.php") + server.count("/190/feed3.php");
    }
};

}

TEST_F(Live, ATickMovesEveryFigure)
{
    for (int minute = 30; minute < 33; ++minute) {
        setTime(10, minute);
        server.setTime(clock.now());
        events::runToEnd(scripts.UpdateFromGoogle(true));
        for (Script& record : scripts)
            record.RefreshPriceVolumeTree();
    }
    const Script& stock = scripts.Item("M&M");
    const server::Quote quote = server.market().quote(*server.market().find("M&M"), clock.now());
    EXPECT_EQ(stock.Price, quote.price);
    EXPECT_EQ(stock.dHigh, quote.high);
    EXPECT_EQ(stock.ActualVolume, static_cast<double>(quote.volume));
    EXPECT_EQ(stock.dChangePerc, stock.Perc(quote.price, quote.lastClose));
    EXPECT_GE(stock.wHigh, quote.high);
    EXPECT_NE(stock.dRSI, stock.LDRSI);
    EXPECT_GT(stock.wLDVPerc, 0);
    check(stock, {{"LastMin", "78"}, {"Prices(-1) = Price", "True"}, {"VolSum(-2) > 0", "True"}});
    EXPECT_EQ(scripts.Item(server::names::neverTraded).Price, 0);
    expectFiniteFigures(scripts);
}

TEST_F(Live, AllProgramsShareOneRequestInSixSeconds)
{
    Suite otherSuite(root(), clock);
    Scripts other(otherSuite);
    otherSuite.config.encrKey11 = suite.config.encrKey11;

    const std::string feed = events::runToEnd(scripts.GetDataString());
    EXPECT_TRUE(FeedReader(feed).valid());
    clock.advance(events::milliseconds(5999));
    EXPECT_EQ(events::runToEnd(other.GetDataString()), feed);
    EXPECT_EQ(requests(), 1);

    clock.advance(events::milliseconds(1000));
    events::runToEnd(scripts.GetDataString());
    EXPECT_EQ(server.count("/190/feed2.php"), 1); // The two pages take turns.

    clock.set(clock.now() - std::chrono::hours(1)); // Set back: the stamp lies in the future.
    events::runToEnd(scripts.GetDataString());
    files::remove(folder / "fire/uwtuwtr.txt");
    events::runToEnd(scripts.GetDataString());
    EXPECT_EQ(requests(), 4);

    setTime(15, 35);
    events::runToEnd(scripts.GetDataString());
    EXPECT_EQ(server.count("/190/feed3.php"), 1);
}

TEST_F(Live, AReplyThatWaitedForTheComputerToWakeIsSharedWithNobody)
{
    for (const char* page : {"/190/feed1.php", "/public/chart/M&M.NS"})
        server.fail(page, server::Fault::stall(std::chrono::milliseconds(50)), 1);
    events::Tasks tasks;
    std::string error;
    const auto fetch = [](Scripts& stocks, std::string& told) -> Task<void> {
        try {
            co_await stocks.GetDataString();
        } catch (const Error& caught) {
            told = caught.description();
        }
    };
    Script& asked = scripts.Item("M&M");
    const auto figures = [&] { return std::array{asked.Price, asked.dClose, asked.dHigh, asked.dLow, asked.wHigh}; };
    const auto before = figures();
    const auto quote = [](Script& stock) -> Task<void> { EXPECT_FALSE(co_await stock.Update(3, false, true)); };
    ASSERT_TRUE(events::runToEnd(suite.marketTime.confirm())); // else neither is even asked for
    tasks.start(fetch(scripts, error));
    tasks.start(quote(asked));
    clock.set(clock.now() + std::chrono::hours(4));
    ASSERT_TRUE(waitFor([&] { return tasks.idle(); }));
    EXPECT_EQ(requests(), 1);
    EXPECT_NE(error, "");
    EXPECT_FALSE(files::exists(folder / "fire/uwtuwtr.txt"));
    EXPECT_FALSE(files::exists(suite.config.JoinFile()));
    EXPECT_EQ(figures(), before);
    EXPECT_FALSE(events::runToEnd(asked.Update(3))) << "Nobody knows the day yet.";
}

TEST_F(Live, AFailedFetchChangesNothing)
{
    const double price = scripts.Item("M&M").Price;
    server.fail("*", server::Fault::status(500));
    EXPECT_THROW(events::runToEnd(scripts.GetDataString()), Error);
    events::runToEnd(scripts.UpdateFromGoogle(true));
    EXPECT_FALSE(files::exists(folder / "fire/uwtuwtr.txt"));
    server.heal();
    server.fail("*", server::Fault::errorPage());
    events::runToEnd(scripts.UpdateFromGoogle(true));
    EXPECT_EQ(scripts.Item("M&M").Price, price);
}

TEST_F(Live, AFeedWithoutPricesIsAnErrorOnceStocksTrade)
{
    const struct {
        int hour, minute;
        bool fails;
    } cases[] = {{9, 10, false}, {9, 15, false}, {9, 17, true}, {20, 30, true}};
    suite.config.encrKey11 = "###########"; // another day's
    for (const auto& [hour, minute, fails] : cases) {
        setTime(hour, minute);
        server.setTime(clock.now());
        std::string error;
        try {
            events::runToEnd(refreshQuotes(scripts, false));
        } catch (const Error& caught) {
            error = caught.description();
        }
        EXPECT_EQ(error, fails ? "The server sent no prices" : "") << hour << ":" << minute;
    }
}

TEST_F(Live, RecordsOfTheFeed)
{
    Script& abc = add("ABC");
    abc.Price = 90;
    abc.dVolume = 3;
    abc.wHigh = 110;
    const struct {
        std::string_view feed;
        double price;
        double volume;
    } cases[] = {{"OK~ABC'100'105'99'104'250000", 104, 3}, // A volume never falls.
                 {"OK~ABC'100'105'99'103'350000~", 103, 3.5},
                 {"OK~ABC'100'105'99'0'1~ABC'1~~NONE'1'1'1'1'1", 103, 3.5},
                 {"ERROR~ABC'100'105'99'104'250000", 103, 3.5},
                 {"", 103, 3.5}};
    for (const auto& row : cases) {
        scripts.applyFeed(row.feed, false);
        EXPECT_EQ(abc.Price, row.price) << row.feed;
        EXPECT_EQ(abc.dVolume, row.volume) << row.feed;
    }
    check(abc, {{"xPrice", "104"}, {"dHigh", "105"}, {"wHigh", "110"}, {"wLow", "99"}, {"dOPPerc", "0"}});
}

TEST_F(Live, BackFillGivesTheServersMinutes)
{
    Script& stock = scripts.Item("M&M");
    const std::vector<server::Bar> bars = server.market().minutes(*server.market().find("M&M"), server::sampleDay);
    std::string day;
    std::int64_t total = 0;
    for (const server::Bar& bar : bars) {
        total += bar.volume;
        for (double value : {bar.close, bar.high, bar.low})
            day += text::fromNumber(value) + "'";
        day += text::fromNumber(bar.volume) + "'" + text::fromNumber(total) + "~";
    }
    stock.dOpen = bars.front().open;
    stock.BackFill(day);
    ASSERT_EQ(bars.size(), 375u);
    for (int i = 1; i <= 375; ++i) {
        const server::Bar& bar = bars[static_cast<std::size_t>(i - 1)];
        EXPECT_EQ(stock.Prices(i), bar.close);
        EXPECT_EQ(stock.MaxPrices(i, i), bar.high);
        EXPECT_EQ(stock.MinPrices(i, i), bar.low);
        EXPECT_EQ(stock.Vol(i), bar.volume);
    }
}

TEST_F(Live, EveryQuoteServiceIsRead)
{
    const server::Quote quote = server.market().quote(*server.market().find("M&M"), server.now());
    const server::Quote index = server.market().quote(*server.market().find("^NIFTY"), server.now());
    const struct {
        int source;
        const char* stock;
        double price;
    } cases[] = {
        {1, "M&M", quote.price},    {2, "M&M", quote.price},     {3, "M&M", quote.price}, {4, "M&M", quote.price},
        {2, "^NIFTY", index.price}, {11, "^NIFTY", index.price}, {5, "M&M", 1},           {-1, "M&M", 1}};
    for (const auto& row : cases) {
        Script& record = scripts.Item(row.stock);
        record.Price = 1;
        EXPECT_EQ(events::runToEnd(record.Update(row.source, true)), row.price != 1) << row.source;
        EXPECT_EQ(record.Price, row.price) << row.source;
        EXPECT_TRUE(row.price == 1 || record.dHigh >= record.Price) << row.source;
        EXPECT_TRUE(row.price == 1 || record.dChangePerc == record.Perc(row.price, record.dClose)) << row.source;
    }
    Script& world = scripts.Item("M&M");
    EXPECT_TRUE(events::runToEnd(world.UpdateFromGoogleFinanceWI()));
    EXPECT_EQ(world.Price, quote.price);
    EXPECT_NEAR(world.dClose, quote.lastClose, 0.011);
}

TEST_F(Live, AQuoteWithoutABarLeavesTheDaysRange)
{
    Script& stock = scripts.Item("M&M");
    ASSERT_TRUE(events::runToEnd(stock.Update(3, true)));
    const auto day = [&stock] { return std::array{stock.dOpen, stock.dHigh, stock.dLow, stock.dClose, stock.dVolume}; };
    const auto before = day();
    server.fail("*", server::Fault::body(R"({"meta":{"symbol":"M&M.NS","regularMarketPrice":7},"quote":[{}]})"));
    EXPECT_TRUE(events::runToEnd(stock.Update(3, true)));
    EXPECT_EQ(stock.Price, 7);
    EXPECT_EQ(day(), before);
}

TEST_F(Live, UntilAStockHasTradedAQuoteMovesItsPriceAlone)
{
    const std::string traded = R"("open":[65],"high":[75],"low":[60],"volume":[100000])";
    const std::string untraded = R"("open":[60],"high":[60],"low":[60],"volume":[0])";
    const struct {
        int minute; // after nine
        const std::string& bar;
        double high, close;
    } cases[] = {{10, traded, 0, 68}, // the last day's
                 {20, untraded, 0, 68},
                 {20, traded, 75, 66}};
    for (const auto& each : cases) {
        setTime(9, each.minute);
        server.heal();
        server.fail("*", server::Fault::body(R"({"meta":{"symbol":"M&M.NS","regularMarketPrice":70,)"
                                             R"("chartPreviousClose":66},"quote":[{)" +
                                             each.bar + "}]}"));
        Script stock(scripts.market());
        stock.iName = "M&M";
        stock.dClose = 68;
        EXPECT_TRUE(events::runToEnd(stock.Update(3)));
        EXPECT_EQ((std::array{stock.Price, stock.dClose, stock.dHigh, stock.wHigh}),
                  (std::array{70., each.close, each.high, each.high}));
    }
}

TEST_F(Live, YesterdaysCloseIsNoPriceOfToday)
{
    for (int minute = 30; minute < 33; ++minute) {
        setTime(10, minute);
        server.setTime(clock.now());
        for (Script& record : scripts)
            record.RefreshPriceVolumeTree(); // as the market watch does: before it takes the new price
        events::runToEnd(scripts.UpdateFromGoogle(true));
    }
    for (const Script& record : scripts) {
        const bool traded = server.market().quote(*server.market().find(record.iName), clock.now()).open > 0;
        check(record,
              {{traded ? "MinPrices(-5) >= dLow And MaxPrices(-5) <= dHigh And Prices(-1) > 0" : "MaxPrices(-5) = 0",
                "True"}});
    }
}

TEST_F(Live, FormulasAsUsersHaveStoredThem)
{
    Script& stock = add("ABC");
    stock.Price = 105;
    stock.dClose = 100;
    stock.dOpen = 102;
    stock.inNifty = true;
    for (const char* formula : {"inNifty < 0", "((Price>dClose) And 4) + ((Price>dOpen) And 2) >= 4",
                                "(Price>dClose) = IIF(Price>dOpen,-1,0)", "inNifty = 1", "Not (inNifty = 2)",
                                "Replace(iName, \"B\", vbTab) = Chr(Asc(iName)) + Chr(9) + \"C\""})
        EXPECT_TRUE(stock.ExecuteSQL(scripts.FormatScript(formula))) << formula;
}

TEST_F(Live, AQuoteIsSharedForSixSeconds)
{
    ASSERT_TRUE(events::runToEnd(suite.marketTime.confirm()));
    Script& stock = scripts.Item("M&M");
    suite.config.tickSource = 3;
    ASSERT_TRUE(events::runToEnd(stock.Update(0, false, true)));
    const double price = stock.Price;
    server.clearLog();
    clock.advance(events::milliseconds(6000));
    Script other(scripts.market());
    other.iName = "M&M";
    other.dClose = stock.dClose;
    EXPECT_TRUE(events::runToEnd(other.Update()));
    EXPECT_EQ(other.Price, price);
    EXPECT_EQ(other.dChangePerc, stock.dChangePerc);
    EXPECT_TRUE(server.requests().empty());

    // A quote that wasn't there is not shared.
    clock.advance(events::milliseconds(1000));
    for (const server::Fault& fault : {server::Fault::errorPage(), server::Fault::status(404),
                                       server::Fault::body("{\"symbol\":\"M&M.NS\",\"regularMarketPrice\":null}")}) {
        server.heal();
        server.fail("*", fault);
        EXPECT_FALSE(events::runToEnd(other.Update(0, false, true)));
        EXPECT_EQ(other.Price, price);
    }
}
