#include <gtest/gtest.h>

#include "shared/stock/Holdings.h"
#include "shared/stock/OutsideQuotes.h"
#include "testing/Exchange.h"
#include "testing/HastyClock.h"
#include "testing/ServedInstallation.h"
#include "testing/Spoilt.h"

namespace {

using events::runToEnd;

struct SpoiltStocks : testing::Test, ServedInstallation {
    SpoiltStocks() : ServedInstallation({.stocks = 4})
    {
        EXPECT_TRUE(runToEnd(config.Start()));
        config.Files123Date = config.NewFilesDate;
        config.RefreshON = true;
        const std::string page = config.aspUrl() + "getfile.php";
        runToEnd(suite.request.GetTextInFile(page, "id=11", config.DailyFile()));
        runToEnd(suite.request.GetTextInFile(page, "id=12", config.WeeklyFile()));
        scripts.LoadFiles();
        feed = runToEnd(scripts.GetDataString());
        name = scripts.Item(4).iName;
    }

    Script& stock() { return scripts.Item(name); }

    /// As a refresh of the market watch does, and a formula that names every word.
    void use()
    {
        for (Script& record : scripts) {
            record.Refresh(record.Price);
            record.RefreshPriceVolumeTree();
            spoilt::expectFinite(record.GetNotifications() + " " + record.GetNotifications2() + " " + record.dRow() +
                                 " " + record.wRow() + " " + record.dailyFilesRow() + " " + record.weeklyFilesRow());
            record.VolSum(1, 375);
            record.RefreshAfterNotifications();
            for (const expression::Member& word : Script::formulaClass().members) {
                try {
                    if (!word.isFunction && word.number && !std::isfinite(word.number(&record)))
                        ADD_FAILURE() << word.name << " of " << record.iName;
                } catch (const Error&) {
                }
            }
        }
    }

    HastyClock hasty;
    Suite suite{root(), hasty};
    Configuration& config = suite.config;
    Scripts scripts{suite};
    std::string feed, name;
};

TEST_F(SpoiltStocks, DataFilesAndLists)
{
    for (auto [list, path] : {std::pair("futures.txt", config.FuturesFile()), {"Join.txt", config.JoinFile()}})
        runToEnd(suite.request.GetTextInFile(config.FilesUrl() + list, "a=b", path));
    const std::string years = config.fireDir() + "yearFile.txt", months = config.fireDir() + "monthFile.txt";
    for (const std::string& path : {years, months})
        files::replaceLines(path, {name + ",HIGH,120'130'110", name + ",LOW,90'80'70", name + ",AGE,7"});
    files::replace(config.FavoriteFile(), "|^NIFTY|" + name + "|");
    files::replaceLines(config.PrimesFile(), {"2", "3", "5"});

    const std::pair<std::string, int> readers[] = {{config.DailyFile(), 150},
                                                   {config.WeeklyFile(), 100},
                                                   {years, 25},
                                                   {months, 25},
                                                   {config.FuturesFile(), 6},
                                                   {config.JoinFile(), 6},
                                                   {config.FavoriteFile(), 6},
                                                   {config.PrimesFile(), 15}};
    for (const auto& [path, cases] : readers) {
        spoilt::file(path, cases, [&] {
            scripts.LoadFiles();
            scripts.LoadPrimes();
            use();
            scripts.applyFeed(feed, true);
            use();
        });
    }
}

TEST_F(SpoiltStocks, TheFeedAndTheMinutesOfTheDay)
{
    spoilt::text(feed, 150, [&](const std::string& text) {
        ++config.ServerTime;
        scripts.applyFeed(text, true);
        use();
    });
    spoilt::page(suite, server, "/190/feed3.php", 20, [&] {
        config.RefreshON = false;
        files::remove(config.fireDir() + "uwtuwtr.txt");
        runToEnd(scripts.UpdateFromGoogle(true));
        use();
    });
    spoilt::text("~100'101'99'500'500~102'103'100'700'1200~101'102'100'300'1500", 60, [&](const std::string& text) {
        stock().BackFill(text);
        use();
    });
}

TEST_F(SpoiltStocks, QuotesOfOutsideServices)
{
    const std::string symbol = stock().YahooName;
    const std::pair<std::string, int> services[] = {{"/public/summary/" + symbol, quotes::yahooSummary},
                                                    {"/public/chart/" + symbol, quotes::yahooChart},
                                                    {"/public/money1/currentstatus.php", quotes::indexOrRediff},
                                                    {"/public/finance", quotes::google},
                                                    {"/public/finance", -1},
                                                    {"/public/indices", quotes::index}};
    for (const auto& [page, source] : services) {
        stock().mControlID = source == quotes::index ? 9 : 0;
        spoilt::page(suite, server, page, 40, [&] {
            runToEnd(source < 0 ? stock().UpdateFromGoogleFinanceWI() : stock().Update(source, true));
            use();
        });
    }

    spoilt::text("100'105'99'104'1.5", 30, [&](const std::string& shared) {
        files::writeIni(config.JoinFile(), name,
                        {{"data", shared}, {"time", std::to_string(text::seconds(hasty.now()))}});
        runToEnd(stock().Update());
        use();
    });
}

}
