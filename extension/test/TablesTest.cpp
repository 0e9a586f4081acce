// The futures, the history and the files' status.

#include "extension/history/History.h"
#include "extension/test/Desk.h"
#include "server/market/Market.h"
#include "shared/settings/windows/ColorSettings.h"
#include "testing/Recorder.h"

using namespace extension;
using namespace testing;
using namespace std::chrono_literals;
using events::runToEnd;
using server::Fault;

namespace {

struct TablesTest : ExtensionTest {
    TablesTest()
    {
        const Configuration& config = user.suite.config;
        runToEnd(user.suite.request.GetTextInFile(config.aspUrl() + "getfile.php", "id=11", config.DailyFile()));
        runToEnd(user.suite.request.GetTextInFile(config.aspUrl() + "getfile.php", "id=12", config.WeeklyFile()));
        runToEnd(user.suite.request.GetTextInFile(config.FilesUrl() + "futures.txt", "a=b", config.FuturesFile()));
        user.suite.config.Files123Date = server::sampleDay;
    }
};

std::string price(double value)
{
    return text::format(value, text::Pattern::decimals2);
}

}

TEST_F(TablesTest, FuturesShowTheFileByExpiry)
{
    files::replace(user.dataFile("futures.in"), "ACC'20265'1'x'3'4'5'-1.5'7.123'none\r\n \r\n"
                                                "ACC'20300'1'2'3'4'5'0\r\nZED'20265\r\nODD'soon'9\r\n");
    files::replace(user.dataFile("futures.in.day"), std::to_string(server::sampleDay - 1));
    const Seen seen = user.open("FUTURES");
    EXPECT_EQ(seen.window.caption(), "Futures - EOD - 10-JUN-2025 - Brackmoor™");
    EXPECT_EQ(server.count("/190/getfile.php?id=23"), 0);
    EXPECT_THAT(seen.column("Name"), ElementsAre("ACC", "ZED"));
    std::string cells;
    for (int column = 1; column <= 10; ++column)
        cells += seen.list.row(0).text(column) + "|";
    EXPECT_EQ(cells, "26-Jun-2025|1.00|x|3.00|4.00|5.00|-1.50%|7.123|0.00%||");
    EXPECT_EQ(seen.list.row(0).color(7), GridColors().RedColor);
    EXPECT_FALSE(seen.menu("mnurClickBUY").enabled());

    EXPECT_EQ(seen.menu("mnuExpiryDate2").caption(), "31-Jul-2025");
    seen.menu("mnuExpiryDate2").click();
    EXPECT_THAT(seen.column("Gain%"), ElementsAre("0.00%"));
    seen.menu("mnuExpiryAll").click();
    EXPECT_THAT(seen.column("Expiry"), ElementsAre("26-Jun-2025", "31-Jul-2025", "26-Jun-2025", ""));
    seen.menu("mnurClickAAN").click();
    EXPECT_EQ(user.told(), "Use Brackmoor Window to add Alerts\n");
}

TEST_F(TablesTest, AFailedDownloadIsNotKept)
{
    for (const Fault& fault : {Fault::errorPage(), Fault::empty(), Fault::status(500)}) {
        server.fail("/190/getfile.php", fault);
        server.fail("/190/geteq.php", fault);
        EXPECT_THAT(user.open("FUTURES").status(), HasSubstr("did not come"));
        user.command("HISTORY", "30");
        EXPECT_THAT(user.told(), StartsWith("Error: "));
        EXPECT_FALSE(files::exists(user.dataFile("futures.in")));
        EXPECT_THAT(files::list(user.dataFile(""), "HISTORY.*"), IsEmpty());
        server.heal();
    }
    files::replace(user.dataFile("futures.in"), "ACC'20265'1\r\n"); // Of an earlier day, for all that is known.
    server.fail("/190/getfile.php", Fault::status(500));
    EXPECT_THAT(user.open("FUTURES").status(), StartsWith("These may be of an earlier day."));
    server.heal();
    EXPECT_GT(user.open("FUTURES").list.count(), 1);
    files::replace(user.dataFile("HISTORY.20250512.30"), "<html>");
    EXPECT_GT(user.open("HISTORY", "30").list.count(), 0);
    EXPECT_THAT(files::read(user.dataFile("HISTORY.20250512.30")), StartsWith("From 12-May-2025"));
}

TEST_F(TablesTest, HistoryFigures)
{
    Script& quoted = user.scripts.Add("A", "A");
    quoted.Price = 132, quoted.dHigh = 150, quoted.dLow = 100, quoted.dVolume = 2;
    const Script& unquoted = user.scripts.Add("B", "B");
    const struct {
        const char* line;
        const Script& stock;
        bool live;
        const char* cells; // high, low, close, gain, gain%, volume, HL%, HP%, LP%, MA%
    } cases[] = {
        {"A,100,125,80,120,20,500000,110", quoted, false, "125|80|120|20|20|5|56.25|-4|50|9.09|"},
        {"A,100,125,80,120,20,500000,110", quoted, true, "150|80|132|32|32|7|87.5|-12|65|20|"},
        {"B,100,125,80,120,20,500000,110", unquoted, true, "125|80|120|20|20|5|56.25|-4|50|9.09|"},
        {"A,100,125,0,120,120,0,0", quoted, false, "125|0|120|120||0|0|-4|||"},
        {"A,100,x,80,y,20", quoted, true, "|80|132||||||65||"},
    };
    for (const auto& one : cases) {
        const PeriodFigures f(one.line, one.stock, one.live);
        std::string cells;
        for (const auto& figure :
             {f.high, f.low, f.close, f.gain, f.gainPerc, f.volume, f.hlPerc, f.hpPerc, f.lpPerc, f.maPerc})
            cells += (figure ? text::fromNumber(text::round2(*figure)) : "") + "|";
        EXPECT_EQ(cells, one.cells) << one.line;
    }
}

TEST_F(TablesTest, HistoryFollowsItsMenuAndTheMarket)
{
    const server::Market& market = server.market();
    const auto bars = market.days(*market.find("ACC"), server::sampleDay - 1, 3); // Tuesday, Monday, Friday
    const server::Quote now = market.quote(*market.find("ACC"), server.now());
    const Seen seen = user.open("HISTORY", "2");
    EXPECT_EQ(seen.cell("ACC", "Low"), price(std::min({bars[0].low, bars[1].low, now.low})));
    EXPECT_EQ(seen.cell("ACC", "Volume"), price(double(bars[0].volume + bars[1].volume + now.volume) / 1e5));
    EXPECT_EQ(seen.cell("ACC", "Gain"), price(now.price - bars[2].close));

    const auto choose = [&](std::string days) {
        seen.menu("mnuDaysHistory" + days).click();
        waitFor([&] { return seen.window.caption() == "History " + days + " day's - Brackmoor"; });
    };
    user.suite.common.WriteIniValue("OnlyNifty", "True", "Settings");
    choose("1");
    user.clock.time.advance(29s);
    choose("2");
    EXPECT_EQ(server.count("/190/geteq.php"), 2);
    const auto feeds = [&] { return server.count("/190/feed1.php") + server.count("/190/feed2.php"); };
    EXPECT_EQ(feeds(), 1);
    for (const std::string& name : seen.column("Name"))
        EXPECT_TRUE(market.find(name)->nifty) << name;
    user.suite.common.WriteIniValue("OnlyNifty", "False", "Settings");
    user.clock.time.set(user.clock.now() + 3h); // asleep
    choose("1");
    EXPECT_EQ(feeds(), 2);
    EXPECT_EQ(seen.cell("ACC", "Close"), price(now.price));
    EXPECT_EQ(seen.cell("ACC", "Gain"), price(now.price - bars[1].close));
    EXPECT_EQ(seen.cell("ACC", "Volume"), price(double(bars[0].volume + now.volume) / 1e5));
    EXPECT_NE(seen.cell(server::names::quietToday, "Low"), "0.00");

    user.clock.time.advance(31s);
    for (const char* feed : {"/190/feed1.php", "/190/feed2.php"})
        server.fail(feed, Fault::errorPage());
    choose("2");
    EXPECT_THAT(seen.status(), HasSubstr("No new prices"));
    server.heal();
    user.clock.time.advance(6s);
    choose("1");
    EXPECT_THAT(seen.status(), EndsWith("2025")) << "a failure begins no 30 seconds of rest";

    seen.menu("mnuDeleteCashe").click();
    server.fail("/190/geteq.php", Fault::status(500));
    seen.menu("mnuDaysHistory2").click();
    user.waitUntilTold("Error: Service Error");
    EXPECT_EQ(seen.window.caption(), "History 1 day's - Brackmoor");

    Recorder recorder(user.suite, {user.suite.config.WendleExe()});
    seen.list.onDoubleClick(*seen.list.find("ACC"), 0);
    EXPECT_EQ(recorder.next(), "wendle ~BAR|ACC|100");
}

TEST_F(TablesTest, HistorySaysSinceWhenItHasNoNewPrices)
{
    const Seen seen = user.open("HISTORY", "1");
    EXPECT_THAT(seen.status(), EndsWith("2025"));
    user.clock.time.advance(4min);
    waitFor([&] { return seen.status().ends_with("2025 - Old prices: none since 10:30"); });
}

TEST_F(TablesTest, TheMorningsHistoryIsNotTheEvenings)
{
    const server::Market& market = server.market();
    const auto bars = market.days(*market.find("ACC"), server::sampleDay, 2);
    const std::string volume = price(double(bars[0].volume + bars[1].volume) / 1e5);
    const auto passTo = [&](std::string_view time) {
        server.setTime(time);
        user.clock.time.advance(server.now() - user.clock.now());
    };
    passTo("16:00");
    const Seen seen = user.open("HISTORY", "1");
    EXPECT_EQ(seen.status(), "From 10-Jun-2025 to 10-Jun-2025");
    EXPECT_EQ(seen.cell("ACC", "Volume"), volume);

    passTo("21:00"); // This program doesn't learn of the evening's files.
    seen.menu("mnuDaysHistory1").click();
    waitFor([&] { return seen.status() == "From 10-Jun-2025 to 11-Jun-2025"; });
    EXPECT_EQ(seen.cell("ACC", "Volume"), volume);

    user.clock.time.set(user.clock.now() + 13h);
    server.setTime(user.clock.now());
    user.clock.time.advance(1min);
    waitFor([&] { return seen.status().starts_with("Old prices: this window is of 11-06."); });
}

TEST_F(TablesTest, FilesStatusGroupsItsLines)
{
    server.fail("/190/fs.php", Fault::body("a~~~1~~~20000\r\nb~~~2~~~28800570\r\n\r\nc~~~x~~~20000\r\n"), 1);
    const Seen seen = user.open("FILESSTATUS");
    EXPECT_THAT(seen.column("File"), ElementsAre("a", "b", "", "c", "", "", "", "", "", ""));
    EXPECT_EQ(seen.list.row(0).text(2), "Friday 04-Oct-2024");
    EXPECT_EQ(seen.list.row(1).text(2), "Friday 04-Oct-24 09:30AM");
    press(dialog(seen.window.caption()), Qt::Key_F5);
    waitFor([&] { return seen.column("Scripts").back() == "20"; });
    press(seen.window, Qt::Key_Escape);
    EXPECT_THAT(shown(), IsEmpty());
}

TEST_F(TablesTest, ALastingFailureOfTheFilesStatusIsToldOnce)
{
    const Seen seen = administrator.open("FILESSTATUS");
    const auto ticks = [&](int count) {
        const int until = server.count("/190/fs.php") + count;
        waitFor([&] {
            administrator.clock.time.advance(1s);
            return server.count("/190/fs.php") >= until;
        });
    };
    for (const std::size_t boxes : {1, 2}) {
        server.fail("/190/fs.php", Fault::errorPage());
        ticks(5);
        EXPECT_EQ(administrator.screen.boxes.size(), boxes);
        EXPECT_EQ(seen.column("File").front(), "New Daily File");
        server.heal();
        ticks(3);
    }
}
