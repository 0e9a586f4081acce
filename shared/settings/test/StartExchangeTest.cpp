#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files/IniFile.h"
#include "platform/text/Text.h"
#include "server/SampleServer.h"
#include "shared/settings/Scramble.h"
#include "testing/Installation.h"

namespace {

using events::runToEnd;
using server::Fault;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using text::moment;

class ServerValues : public testing::Test
{
protected:
    ServerValues() { server.writeSettings(installation.iniFile()); }

    std::string stored(std::string_view key) const
    {
        return files::readIni(installation.iniFile(), "Settings", key, "-");
    }

    /// The start page gives these values, framed as a whole reply.
    void reply(std::string values) { replyWhole("start==1~~~" + values + "~~~End == 1"); }
    void replyWhole(const std::string& text) { answer("/190/start.php", Fault::body(settings::reversed(text))); }

    void answer(const std::string& page, const Fault& fault)
    {
        server.heal();
        server.fail(page, fault);
    }

    Installation installation;
    server::SampleServer server{{.stocks = 20}};
    Suite suite{installation.root(), installation.clock};
    Configuration& config = suite.config;
};

TEST_F(ServerValues, TheStartExchangeFillsTheSettingsForThisProgramAndTheOthers)
{
    EXPECT_TRUE(runToEnd(config.Start()));
    EXPECT_TRUE(config.NetStarted);
    EXPECT_TRUE(config.useYahoo);
    EXPECT_EQ(config.ServerTime, Configuration::GetMinutes(server.now()));
    EXPECT_EQ(config.ServerDate, server::sampleDay);
    EXPECT_EQ(config.NewFilesDate, server::sampleDay);
    EXPECT_EQ(config.MarketStartTime, server::sampleDay * 1440 + 555);
    EXPECT_EQ(config.MarketCloseTime, server::sampleDay * 1440 + 930);
    EXPECT_EQ(config.NewFilesUpdateTime, config.MarketStartTime - 5);
    EXPECT_THAT(config.Source1, HasSubstr("feed1.php"));
    EXPECT_THAT(config.YahooChartUrl, HasSubstr("public/chart/"));
    EXPECT_THAT(config.encrKey11, Not(IsEmpty()));

    config.FlushIni();
    Suite child(installation.root(), installation.clock);
    child.config.GetIniSettings();
    EXPECT_EQ(child.config.Source1, config.Source1);
    EXPECT_EQ(child.config.encrKey11, config.encrKey11);
    EXPECT_EQ(child.config.YahooChartUrl, config.YahooChartUrl);
    EXPECT_EQ(child.config.UID, config.UID);
    EXPECT_EQ(child.config.DOxa123Date1, config.DOxa123Date1);
}

TEST_F(ServerValues, AFailedExchangeChangesNothing)
{
    runToEnd(config.Start());
    std::string settings = files::read(installation.iniFile());
    config.NetStarted = false;
    auto staysAsItIs = [&] {
        EXPECT_FALSE(runToEnd(config.Start()));
        EXPECT_FALSE(config.NetStarted);
        EXPECT_EQ(config.NewFilesDate, server::sampleDay);
        EXPECT_EQ(files::read(installation.iniFile()), settings);
    };
    replyWhole("start==1~~~AdminUser==True");
    staysAsItIs();
    replyWhole("start==1~~~AdminUser==True~~~end==0");
    staysAsItIs();
    answer("/190/start.php", Fault::errorPage());
    staysAsItIs();
    server.stop();
    staysAsItIs();
}

TEST_F(ServerValues, HowTheReplyIsRead)
{
    struct Case {
        std::string values;
        std::function<bool()> holds;
    };
    const Case cases[] = {
        {"AdminUser==True", [&] { return config.AdminUser; }},
        {"adminuser == 0", [&] { return !config.AdminUser; }},
        {"MaxAlerts==7~~~MaxAlerts==8", [&] { return config.MaxAlerts() == 7; }},
        {"MaxAlerts==abc", [&] { return config.MaxAlerts() == 7; }},
        {"NewFilesDate==19500~~~MARKET_OPEN_MINUTE==555", [&] { return config.NewFilesUpdateTime == 28080550; }},
        {"NewFilesDate==abc", [&] { return config.NewFilesDate == 0; }},
        {"NewFilesVersion==0012", [&] { return config.NewFilesVersion == "12"; }},
        {"NewFilesVersion==1.50", [&] { return config.NewFilesVersion == "1.5"; }},
        {"useYahoo==0~~~useWorldTime==1", [&] { return config.useYahoo && config.useWorldTime; }},
        {"PannelText==₹ 100==x", [&] { return config.PannelText == "₹ 100"; }},
        {"id==2888~~~LogLevel==2~~~trackIDs==,5,2888,9,~~~trackIdsLogLevel==9", [&] { return config.LogLevel == 9; }},
        {"id==2888~~~LogLevel==2~~~trackIDs==2888~~~trackIdsLogLevel==9", [&] { return config.LogLevel == 2; }},
        {"Source1==" + Common::ScrambleText("https://a", config.commandKey()) + "~~~Source2==",
         [&] { return config.Source2 == "https://a" && stored("Source2").empty(); }},
    };
    for (const Case& c : cases) {
        reply(c.values);
        EXPECT_TRUE(runToEnd(config.Start()));
        EXPECT_TRUE(c.holds()) << c.values;
    }
}

TEST_F(ServerValues, AReplyWithoutAClockLeavesTheClock)
{
    std::int64_t before = config.ServerTime;
    for (std::string values : {"AdminUser==1", "serverTime==0", "serverTime==soon"}) {
        reply(values);
        EXPECT_TRUE(runToEnd(config.Start()));
        EXPECT_EQ(config.ServerTime, before) << values;
        EXPECT_EQ(config.ServerDate, before / 1440) << values;
    }
}

TEST_F(ServerValues, SecretsOfTheReplyStayOutOfTheLog)
{
    events::SystemClock clock;
    Suite traced(installation.root(), clock, "/log");
    reply("RequestHeader==4321~~~encrKey11==QQQ~~~City==Pune");
    runToEnd(traced.config.Start());
    runToEnd(traced.request.backgroundDone());
    std::vector<std::string> log = server.logLines();
    std::string all = text::join(log, "\n");
    EXPECT_THAT(all, HasSubstr("City==Pune."));
    EXPECT_THAT(all, HasSubstr("RequestHeader."));
    EXPECT_THAT(all, Not(HasSubstr("4321")));
    EXPECT_THAT(all, Not(HasSubstr("QQQ")));
}

TEST_F(ServerValues, TheDatesOfTheFilesCanBeAskedForAlone)
{
    NotingScreen& screen = NotingScreen::install(suite);
    EXPECT_TRUE(runToEnd(config.LoadSettings()));
    EXPECT_EQ(config.NewFilesDate, server::sampleDay);

    server.fail("/190/select.php", Fault::status(500));
    EXPECT_FALSE(runToEnd(config.LoadSettings()));
    EXPECT_EQ(config.NewFilesDate, server::sampleDay);
    EXPECT_THAT(screen.boxes.at(0).text, HasSubstr("Error connecting Brackmoor Server."));
}

TEST_F(ServerValues, AllProgramsShareAReadingOfTheClockForTenMinutes)
{
    using namespace std::chrono_literals;
    std::int64_t minute = Configuration::GetMinutes(server.now());
    EXPECT_TRUE(runToEnd(config.SyncServerTime()));
    EXPECT_EQ(config.ServerTime, minute);
    EXPECT_EQ(server.count("/190/st.php"), 1);

    Suite other(installation.root(), installation.clock);
    installation.clock.advance(599s);
    EXPECT_TRUE(runToEnd(other.config.SyncServerTime()));
    EXPECT_EQ(other.config.ServerTime, minute + 10);
    EXPECT_EQ(server.count("/190/st.php"), 1);

    installation.clock.advance(1s);
    EXPECT_TRUE(runToEnd(other.config.SyncServerTime()));
    EXPECT_EQ(server.count("/190/st.php"), 2);
    EXPECT_EQ(other.config.ServerTime, minute);

    installation.clock.set(installation.clock.now() - 24h); // The user set the computer's clock back.
    runToEnd(config.SyncServerTime());
    EXPECT_EQ(server.count("/190/st.php"), 3);
}

TEST_F(ServerValues, TheClockIsRoundedToMinutesAndGoesOnWhenItCannotBeRead)
{
    const std::pair<std::string, std::int64_t> cases[] = {{"1700000000", 28333333}, {"1700000030", 28333334},
                                                          {"1700000070", 28333334}, {"maintenance", 28333344},
                                                          {"0", 28333354},          {"", 28333364}};
    for (auto& [reply, minute] : cases) {
        installation.clock.advance(std::chrono::minutes(10));
        answer("/190/st.php", Fault::body(reply));
        EXPECT_EQ(runToEnd(config.SyncServerTime()), reply.size() > 1 && reply[0] == '1') << reply;
        EXPECT_EQ(config.ServerTime, minute) << reply;
    }
    server.stop();
    EXPECT_FALSE(runToEnd(config.SyncServerTime()));
    EXPECT_EQ(config.ServerTime, 28333364);
}

TEST_F(ServerValues, TheClockMayComeFromTheWorldTimeService)
{
    config.useWorldTime = true;
    EXPECT_TRUE(runToEnd(config.SyncServerTime()));
    EXPECT_EQ(config.ServerTime, Configuration::GetMinutes(server.now()));
    EXPECT_EQ(server.count("/190/st.php"), 0);

    server.fail("/public/api/timezone/Asia/Kolkata.txt", Fault::body("datetime: x\nunixtime: 1700000000\n"));
    EXPECT_EQ(runToEnd(config.GetIndiaTime()), "1700019800");
}

}
