#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/http/test/Impostor.h"
#include "platform/text/Text.h"
#include "server/SampleServer.h"
#include "testing/HastyClock.h"
#include "testing/Installation.h"

namespace {

using events::runToEnd;
using server::Fault;
using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::SizeIs;
using testing::StartsWith;

class RequestTest : public testing::Test
{
protected:
    RequestTest() { server.writeSettings(installation.iniFile()); }

    int errorOf(Task<void> call)
    {
        try {
            runToEnd(std::move(call));
            return 0;
        } catch (const Error& error) {
            return error.number();
        }
    }
    static Task<void> ignoringText(Task<std::string> call) { co_await call; }

    Installation installation;
    server::SampleServer server{{.stocks = 20}};
    HastyClock clock{{.speed = 20, .skipsPauses = false}};
    Suite suite{installation.root(), clock};
    Request& request = suite.request;
    std::string file = installation.folder / "fire/dtessap";
};

TEST_F(RequestTest, AddsANumberAgainstCachesAndTheHeader)
{
    std::string page = server.url() + "190/st.php";
    runToEnd(request.GetText(page));
    runToEnd(request.GetText(page + "?a=1"));
    runToEnd(request.GetText(page, "a=1", 10, "special"));
    auto sent = server.requests("/190/st.php");
    ASSERT_THAT(sent, SizeIs(3));
    EXPECT_THAT(sent[0].query, StartsWith("rnd="));
    EXPECT_THAT(sent[1].query, StartsWith("a=1&rnd="));
    EXPECT_THAT(sent[2].query, StartsWith("a=1&rnd="));
    EXPECT_EQ(sent[0].header, suite.config.RequestHeader);
    EXPECT_EQ(sent[2].header, "special");
}

TEST_F(RequestTest, AsksTwiceForAText)
{
    std::string page = server.url() + "190/st.php";
    server.fail("/190/st.php", Fault::status(500), 1);
    EXPECT_FALSE(runToEnd(request.GetText(page)).empty());
    EXPECT_EQ(server.count("/190/st.php"), 2);

    server.heal();
    server.fail("/190/st.php", Fault::stall(std::chrono::seconds(2)));
    EXPECT_EQ(errorOf(ignoringText(request.GetText(page, {}, 10))), errors::network); // The clock is 20 times as fast.
    EXPECT_EQ(server.count("/190/st.php"), 4);
    EXPECT_EQ(server.count("/190/log123.php"), 0);
}

TEST_F(RequestTest, AnUnchangedPageIsAnEmptyText)
{
    server.fail("/190/st.php", Fault::status(304), 1);
    request.If_Modified_Since = "Wed, 11 Jun 2025 05:00:00 GMT";
    EXPECT_EQ(runToEnd(request.GetText(server.url() + "190/st.php")), "");
    EXPECT_EQ(request.If_Modified_Since, "");
    EXPECT_EQ(server.count("/190/st.php"), 1);
}

TEST_F(RequestTest, ADownloadReplacesItsFileOnlyWhenItArrivedWhole)
{
    files::replace(file, "old");
    std::string page = server.url() + "190/getfile.php";
    for (Fault fault : {Fault::cut(), Fault::status(500), Fault::stall(std::chrono::seconds(2))}) {
        server.heal();
        server.fail("/190/getfile.php", fault);
        EXPECT_EQ(errorOf(request.GetTextInFile(page, "id=11", file, 1)), errors::network);
        EXPECT_EQ(files::read(file), "old");
    }
    server.heal();
    server.fail("/190/getfile.php", Fault::empty());
    EXPECT_EQ(errorOf(request.GetTextInFile(page, "id=11", file)), 0);
    EXPECT_EQ(files::read(file), "");

    server.heal();
    EXPECT_EQ(errorOf(request.GetTextInFile(page, "id=11", file)), 0);
    EXPECT_GT(files::size(file), 10000);
}

TEST_F(RequestTest, ABadCertificateIsToldAsWhatItIs)
{
    clock.speed(1); // Greeting a server takes long on a busy machine.
    const Impostor impostor;
    const auto namesIt = HasSubstr("The certificate of 127.0.0.1 isn't trusted: ");
    const auto faultOf = [](Task<void> call) -> std::string {
        try {
            runToEnd(std::move(call));
        } catch (const NoPage& error) {
            return error.description();
        }
        return {};
    };
    EXPECT_THAT(faultOf(ignoringText(request.GetText(impostor.url()))), namesIt);
    EXPECT_THAT(files::read(installation.folder / "fire/log.txt"), namesIt);
    EXPECT_THAT(faultOf(request.GetTextInFile(impostor.url(), "id=11", file)), namesIt);

    suite.common.WriteIniValue("WebUrl", impostor.url(), "Addresses");
    EXPECT_FALSE(runToEnd(suite.config.Start()));
    EXPECT_THAT(suite.config.NetFault, namesIt);
    server.writeSettings(installation.iniFile());
    server.stop();
    EXPECT_FALSE(runToEnd(suite.config.Start()));
    EXPECT_EQ(suite.config.NetFault, "The server doesn't answer.");
}

TEST_F(RequestTest, ADownloadFallsBackToTheSecondServer)
{
    suite.config.backUrl = server.url() + "190/back.php";
    suite.config.useBackUrl = 1;
    suite.config.AdminUser = true;
    server.fail("/190/getfile.php", Fault::status(404));
    std::string page = server.url() + "190/getfile.php";
    EXPECT_EQ(errorOf(request.GetTextInFile(page, "id=11", file)), 0);
    EXPECT_GT(files::size(file), 10000);
    EXPECT_EQ(server.count("/190/getfile.php"), 2);

    runToEnd(request.backgroundDone());
    EXPECT_THAT(server.logLines(), testing::ElementsAre(AllOf(HasSubstr("getfile.php?id=11"), EndsWith("=404"))));
    EXPECT_THAT(files::read(installation.folder / "fire/log.txt"), HasSubstr("Error in http access. status: 404"));

    files::remove(file);
    EXPECT_EQ(errorOf(request.GetTextInFile(page, "id=11", file, 60, {}, false)), errors::network);
    EXPECT_FALSE(files::exists(file));
}

TEST_F(RequestTest, TheLoginAndTheHeaderStayWithTheMakersServers)
{
    struct Case {
        const char* name;
        std::string site, back, feed;
        bool trusted;
    };
    const std::string here = server.url(), otherPort = "http://127.0.0.1:1/";
    const Case cases[] = {
        {"the site", here, "", "", true},
        {"another host", text::replace(here, "127.0.0.1", "localhost"), "", "", false},
        {"another port", otherPort, "", "", false},
        {"the site in the clear", text::replace(here, "http:", "https:"), "", "", false},
        {"the second server", otherPort, here + "190/back.php", "", true},
        {"the feed's server", otherPort, "", here + "190/feed1.php", true},
        {"the second server in the clear", "https://www.brackmoor.example/", here + "190/back.php", "", false},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        suite.common.WriteIniValue("WebUrl", each.site, "Addresses");
        suite.config.backUrl = each.back;
        suite.config.Source1 = each.feed;
        server.clearLog();
        runToEnd(request.GetTextInFile(here + "190/st.php", "", file));
        runToEnd(request.PostText(here + "190/st.php", ""));
        runToEnd(request.GetText(here + "190/st.php"));
        const auto sent = server.requests("/190/st.php");
        ASSERT_THAT(sent, SizeIs(3));
        EXPECT_EQ(sent[0].login, each.trusted);
        EXPECT_EQ(sent[1].login, each.trusted);
        for (const server::Request& one : sent)
            EXPECT_EQ(one.header, each.trusted ? suite.config.RequestHeader : "");
    }
}

TEST_F(RequestTest, OnlyItsOwnerReadsTheFileWithTheLogin)
{
    using std::filesystem::perms;
    const std::string ini = installation.iniFile();
    std::filesystem::permissions(ini, perms(0664));
    for (const char* file : {"of an older version", "missing"}) {
        suite.common.WriteIniValue("cm", "1", "Settings");
        EXPECT_EQ(std::filesystem::status(ini).permissions(), perms(0600)) << file;
        files::remove(ini);
    }
}

TEST_F(RequestTest, StatementsGoToTheServersTables)
{
    std::string rows = runToEnd(request.SelectSQL("select * from settings order by id", 1, {}));
    EXPECT_THAT(rows, HasSubstr("~~~NewFilesDate~~~"));
    EXPECT_THAT(server.requests("/190/select.php")[0].body, EndsWith("%20settings%20order%20by%20id"));

    EXPECT_TRUE(runToEnd(request.SelectSQLInFile("select * from settings order by id", file, 1, {})));
    EXPECT_EQ(files::read(file), rows);

    server.fail("/190/select.php", Fault::status(500), 1);
    EXPECT_FALSE(runToEnd(request.SelectSQLInFile("select * from settings order by id", file, 1, {})));
    EXPECT_EQ(files::read(file), rows);

    request.SQL = "delete from newfiles where row like 'X%'";
    runToEnd(request.ExecuteSQL({}, 1));
    EXPECT_THAT(server.requests("/190/execute.php")[0].body, StartsWith("data=delete%20from"));
    EXPECT_EQ(request.SQL, "");
}

TEST_F(RequestTest, AServerThatIsOffIsAnErrorOnlyForThoseWhoWait)
{
    server.stop();
    std::string page = server.url() + "theme/post.php";
    EXPECT_EQ(errorOf(request.PostText2(page, "id=2888.txt", "data=1")), errors::server);
    EXPECT_EQ(errorOf(ignoringText(request.ExecuteSQL("select 1", 1))), errors::server);
    EXPECT_EQ(errorOf(ignoringText(request.SelectSQL("select 1", 1, {}))), errors::server);
    request.PostText2InBackground(page, "id=2888.txt", "data=1");
    runToEnd(request.backgroundDone());

    server.start();
    for (std::string_view refused : {"/190/execute.php", "/190/pm.php"})
        server.fail(std::string(refused), Fault::status(403), 1);
    EXPECT_EQ(errorOf(ignoringText(request.ExecuteSQL("select 1", 1))), errors::server);
    EXPECT_EQ(errorOf(ignoringText(request.PostMessage(2888, 1, "hello"))), errors::server);
    EXPECT_EQ(errorOf(ignoringText(request.PostMessage(2888, 1, "hello"))), 0);

    server.fail("/theme/post.php", Fault::status(500), 1);
    EXPECT_EQ(errorOf(request.PostText2(page, "id=2888.txt", "data=1")), errors::server);
    server.fail("/theme/post.php", Fault::status(307), 1);
    EXPECT_EQ(errorOf(request.PostText2(page, "id=2888.txt", "data=1")), errors::server);
    EXPECT_EQ(errorOf(request.PostText2(page, "id=2888.txt", "data=1")), 0);
}

TEST_F(RequestTest, ABurstOfLinesForTheLogTakesFewConnections)
{
    server.fail("/190/log123.php", Fault::stall(std::chrono::milliseconds(300)), 6);
    for (int line = 10; line < 40; ++line)
        suite.common.PostServerLog(std::to_string(line), 3);
    EXPECT_FALSE(runToEnd(request.GetText(server.url() + "190/st.php")).empty());
    EXPECT_LE(server.count("/190/log123.php"), 6);

    runToEnd(request.backgroundDone(60));
    std::vector<std::string> lines = server.logLines();
    std::ranges::sort(lines);
    ASSERT_THAT(lines, SizeIs(30));
    EXPECT_THAT(lines.front(), EndsWith("10"));
    EXPECT_THAT(lines.back(), EndsWith("39"));
}

TEST_F(RequestTest, TheServerLogTakesLinesUpToTheUsersLevel)
{
    suite.config.LogLevel = 3;
    suite.config.ComputerName = "my desk";
    suite.common.PostServerLog("it's on", 3);
    suite.common.PostServerLog("not this", 4);
    runToEnd(request.backgroundDone());
    EXPECT_THAT(server.logLines(), testing::ElementsAre("my%20desk~~~~~~23.7~~~it''s on"));
}

}
