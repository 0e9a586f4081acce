#include "shared/exchange/Request2.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "shared/settings/ExchangePages.h"
#include "testing/HastyClock.h"
#include "testing/ServedInstallation.h"

namespace {

using events::runToEnd;
using server::Fault;

class Request2Test : public testing::Test, protected ServedInstallation
{
protected:
    HastyClock hasty;
    Suite suite{root(), hasty};
    Request2 request{suite};
    std::string file = folder / "fire/file";
};

TEST_F(Request2Test, TriesTwiceAndThenTheBackAddress)
{
    const std::string page = server.url() + "help.htm", back = server.url() + "190/st.php";
    server.fail("/help.htm", Fault::cut());
    EXPECT_THROW(runToEnd(request.GetText(page, "", 10)), NoPage);
    EXPECT_EQ(server.count("/help.htm"), 2);
    EXPECT_NE(runToEnd(request.GetText(page, "a=1", 10, back)), "");
    const server::Request sent = server.requests("/190/st.php").at(0);
    EXPECT_EQ(sent.query, "a=1");
    EXPECT_EQ(sent.header, "");
    EXPECT_FALSE(sent.login);
}

TEST_F(Request2Test, AnUnchangedPageIsAnEmptyText)
{
    const std::string page = server.url() + "190/getoxa123.php", query = "table=doxa123&name=^NIFTY&date=0";
    EXPECT_NE(runToEnd(request.GetText(page, query, 10)), "");
    request.If_Modified_Since = request.Last_Modified;
    EXPECT_EQ(runToEnd(request.GetText(page, query, 10)), "");
    EXPECT_EQ(request.If_Modified_Since, "");
}

TEST_F(Request2Test, ADownloadFallsBackAndNeverCostsTheOldFile)
{
    const std::string page = server.url() + "190/in/primes.txt";
    suite.config.backUrl = server.url() + "190/back.php";
    suite.config.useBackUrl = 1;
    server.fail("/190/in/primes.txt", Fault::status(503));
    files::replace(file, "old");
    EXPECT_THROW(runToEnd(request.GetTextInFile(page, "", file, 10, {}, false)), NoPage);
    EXPECT_EQ(files::read(file), "old");
    runToEnd(request.GetTextInFile(page, "a=b", file, 10));
    EXPECT_NE(files::read(file), "old");
    runToEnd(suite.request.backgroundDone());
    EXPECT_THAT(server.logLines(), testing::SizeIs(2));
}

TEST_F(Request2Test, OnlyTheMakerGetsTheLogin)
{
    server::SampleServer other({.stocks = 20});
    for (const server::SampleServer* site : {&server, &other}) {
        const std::string page = site->url() + "help.htm";
        EXPECT_TRUE(runToEnd(request.FileExists(page)));
        runToEnd(request.GetTextInFile(page, "", file, 10));
        runToEnd(request.PostText(page, "a=1"));
        runToEnd(request.PostText2(page, "a=1", "data=x"));
        ASSERT_EQ(site->count("/help.htm"), 4);
        for (const server::Request& sent : site->requests("/help.htm")) {
            EXPECT_EQ(sent.login, site == &server);
            EXPECT_TRUE(site == &server || sent.header.empty());
        }
    }
    EXPECT_FALSE(runToEnd(request.FileExists(other.url() + "missing")));
    EXPECT_FALSE(runToEnd(request.FileExists("no address")));
}

TEST_F(Request2Test, FetchesTheCrumbOnceAndKeepsNoErrorAsOne)
{
    const std::string page = suite.config.setting(defaults::YahooSummary) + "M%26M.NS?modules=price";
    server.fail("/public/yahoo/v1/test/getcrumb", Fault::errorPage(), 1);
    EXPECT_THROW(runToEnd(request.GetYahooData(page)), NoPage);
    EXPECT_EQ(suite.config.YahooCrumb, "");

    EXPECT_THAT(runToEnd(request.GetYahooData(page)), testing::HasSubstr("regularMarketPrice"));
    EXPECT_THAT(server.requests().back().query, testing::HasSubstr("&crumb=Xq7"));
    server.fail("*", Fault::status(401));
    EXPECT_EQ(runToEnd(request.GetYahooData(page)), "");
    EXPECT_EQ(server.count("/public/yahoo/v1/test/getcrumb"), 2);
}

}
