#include "server/SampleServer.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <httplib.h>
#include <map>
#include <thread>

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/Installation.h"
#include "server/market/DataFiles.h"
#include "shared/settings/Defaults.h"
#include "testing/TestFolder.h"

using namespace server;
using namespace testing;
using std::chrono::milliseconds;

namespace {

constexpr int few = 12; // stocks: the special ones

/// Asks like the suite's programs.
class Browser
{
public:
    explicit Browser(const SampleServer& server) : m_client("127.0.0.1", server.port())
    {
        m_client.set_url_encode(false);
    }

    httplib::Result ask(const std::string& target, const httplib::Headers& headers = {})
    {
        return m_client.Get(target, headers);
    }
    std::string get(const std::string& target, std::string_view header = {})
    {
        const httplib::Result reply = ask(target, {{"Server", std::string(header)}});
        return reply && reply->status == 200 ? reply->body : "no reply to " + target;
    }
    std::string load(const std::string& target)
    {
        const httplib::Result reply = ask(target, {login()});
        return reply && reply->status == 200 ? reply->body : "no reply to " + target;
    }
    std::string post(const std::string& target, const std::string& data)
    {
        const httplib::Headers headers = {login(), {"Server", std::string(defaults::PageHeader.value)}};
        const httplib::Result reply =
            m_client.Post(target, headers, "data=" + data, "application/x-www-form-urlencoded");
        return reply ? reply->body : "no reply to " + target;
    }
    std::map<std::string, std::string> start()
    {
        std::string text = get("/190/start.php", defaults::StartHeader.value);
        std::reverse(text.begin(), text.end());
        std::map<std::string, std::string> values;
        for (const std::string_view element : text::split(text, "~~~")) {
            const std::vector<std::string_view> pair = text::split(element, "==");
            values[std::string(pair[0])] = pair.size() > 1 ? pair[1] : "";
        }
        return values;
    }

    static std::pair<std::string, std::string> login()
    {
        return httplib::make_basic_authentication_header(std::string(defaults::LoginName.value),
                                                         std::string(defaults::LoginPassword.value));
    }

private:
    httplib::Client m_client;
};

std::string unscrambled(const std::string& text)
{
    std::string result;
    for (std::size_t i = 0; i + 2 < text.size(); i += 3) {
        int code = 0;
        for (const char letter : text.substr(i, 3))
            code = code * 10 + static_cast<int>(defaults::CommandKey.value.find(letter));
        result += static_cast<char>(code);
    }
    return result;
}

std::string plainFeed(std::string feed, const std::string& key)
{
    for (std::size_t i = 0; i < key.size(); ++i)
        std::replace(feed.begin(), feed.end(), key[i], "0123456789."[i]);
    return text::replace(text::replace(feed, "'''", "^"), "''", "&");
}

/// Text number `index` of a reply that is split at its double quotes.
std::string quoted(const std::string& reply, int index)
{
    return std::string(text::piece(reply, '"', index));
}

}

TEST(SampleServer, TheStartPageOpensTheLiveFeed)
{
    SampleServer server;
    Browser browser(server);
    const auto values = browser.start();
    EXPECT_EQ(values.at("start"), "1");
    EXPECT_EQ(values.at("end"), "1");
    const std::string source = unscrambled(values.at("Source2"));
    ASSERT_THAT(source, StartsWith(server.url()));

    const std::string reply = browser.get(source.substr(server.url().size() - 1) + "?t=1&uid=2888&rnd=7");
    const std::string feed = plainFeed(reply, unscrambled(values.at("encrKey11")));
    const std::vector<std::string_view> records = text::split(feed, "~");
    ASSERT_EQ(records.size(), server.market().stocks().size() + 1);
    EXPECT_EQ(records[0], "OK");
    for (std::size_t i = 1; i < records.size(); ++i) {
        const Stock& stock = server.market().stocks()[i - 1];
        const Quote quote = server.market().quote(stock, server.now());
        std::string expected = stock.name;
        for (const double number : {quote.open, quote.high, quote.low, quote.price, static_cast<double>(quote.volume)})
            expected += "'" + text::fromNumber(number);
        EXPECT_EQ(records[i], expected);
    }
}

TEST(SampleServer, AnOldFeedKeyReadsNoPrice)
{
    SampleServer server({.stocks = few});
    Browser browser(server);
    for (int day = 0; day < 12; ++day) {
        const std::string key = unscrambled(browser.start().at("encrKey11"));
        server.nextDay();
        server.setTime("11:00");
        const std::string feed = plainFeed(browser.get("/190/feed1.php"), key);
        EXPECT_THAT(feed, Not(ContainsRegex("[0-9]"))) << text::format(server.now(), "YYYY-MM-DD");
    }
}

TEST(SampleServer, ReplaysTheSameDayAtAnySpeed)
{
    const std::string bars = "/public/chart/ACC.NS?range=1d&interval=1m";
    SampleServer fast({.speed = 60, .stocks = few});
    SampleServer slow({.speed = 1, .stocks = few});
    while (fast.now() < text::fromDays(sampleDay) + std::chrono::hours(10) + std::chrono::minutes(31))
        std::this_thread::sleep_for(milliseconds(20));
    slow.setTime("10:31");
    const auto open = [](const std::string& reply) {
        const std::size_t start = reply.find("\"open\":[");
        const std::string_view all = std::string_view(reply).substr(start, reply.find(']', start) - start);
        const std::vector<std::string_view> numbers = text::split(all, ",");
        return std::vector<std::string>(numbers.begin(),
                                        numbers.begin() + std::min<std::ptrdiff_t>(76, std::ssize(numbers)));
    };
    const std::vector<std::string> seen = open(Browser(fast).get(bars));
    EXPECT_EQ(seen.size(), 76u);
    EXPECT_EQ(seen, open(Browser(slow).get(bars)));

    fast.speed(0);
    for (const char* time : {"09:15", "10:30:07", "15:29:59"}) {
        fast.setTime(time);
        slow.speed(0);
        slow.setTime(time);
        EXPECT_EQ(Browser(fast).get("/190/feed1.php"), Browser(slow).get("/190/feed3.php")) << time;
    }
}

TEST(SampleServer, WorksForTheNextTradingDayFromTheEveningOn)
{
    const auto day = [](int month, int day) { return text::days(text::moment(2025, month, day)); };
    struct Case {
        Moment now;
        std::int64_t filesDay;
        std::int64_t lastDay;
        std::int64_t lastWeek;
    };
    const std::int64_t week23 = 2892; // the one that ends on Saturday, 7 June
    const Case cases[] = {
        {text::moment(2025, 6, 11, 8, 0), day(6, 11), day(6, 10), week23},
        {text::moment(2025, 6, 11, 15, 45), day(6, 11), day(6, 10), week23},
        {text::moment(2025, 6, 11, 20, 0), day(6, 12), day(6, 11), week23},
        {text::moment(2025, 6, 13, 19, 59), day(6, 13), day(6, 12), week23},
        {text::moment(2025, 6, 13, 20, 0), day(6, 16), day(6, 13), week23 + 1},
        {text::moment(2025, 6, 15, 12, 0), day(6, 16), day(6, 13), week23 + 1},
        {text::moment(2025, 8, 14, 21, 0), day(8, 18), day(8, 14), week23 + 10}, // a holiday on Friday
    };
    SampleServer server({.stocks = few});
    Browser browser(server);
    for (const Case& one : cases) {
        SCOPED_TRACE(text::format(one.now, "dddd dd MMM hh:nn"));
        server.setTime(one.now);
        const auto values = browser.start();
        EXPECT_EQ(values.at("NewFilesDate"), text::fromNumber(one.filesDay));
        EXPECT_EQ(values.at("EODFilesDate"), text::fromNumber(one.lastDay));
        EXPECT_EQ(values.at("DOxa123Date1"), text::fromNumber(one.lastDay));
        EXPECT_EQ(values.at("WOxa123Date1"), text::fromNumber(one.lastWeek));
        EXPECT_EQ(values.at("serverTime"), browser.get("/190/st.php"));
        // The tables end with those days, and hold nothing newer than asked for.
        const std::string rows = "/190/getoxa123.php?name=M%26M&date=";
        EXPECT_THAT(browser.get(rows + "0&table=doxa123"), StartsWith(text::fromNumber(one.lastDay) + ","));
        EXPECT_THAT(browser.get(rows + "0&table=woxa123&rnd=1"), StartsWith(text::fromNumber(one.lastWeek) + ","));
        EXPECT_EQ(browser.get(rows + text::fromNumber(one.lastDay) + "&table=doxa123"), "");
        EXPECT_THAT(browser.get(rows + text::fromNumber(one.lastWeek - 2) + "&table=woxa123"),
                    MatchesRegex("(.*\r\n){2}"));
    }
}

TEST(SampleServer, ShowsTheLastDayUntilTheNewFilesCome)
{
    SampleServer server({.at = "08:30", .stocks = few});
    Browser browser(server);
    const auto price = [&] {
        return text::leadingNumber(quoted(browser.get("/public/money1/currentstatus.php?companycode=SBIN"), 3));
    };
    const Stock& bank = *server.market().find("SBIN");
    const double lastClose = server.market().days(bank, sampleDay - 1, 1).front().close;
    EXPECT_EQ(price(), lastClose);
    EXPECT_THAT(browser.get("/190/feed3.php"), Not(HasSubstr("~ACC'" + std::string(4, '\''))));
    server.setTime("09:12");
    const std::string key = unscrambled(browser.start().at("encrKey11"));
    EXPECT_THAT(plainFeed(browser.get("/190/feed3.php"), key), HasSubstr("~SBIN'0'0'0'0'0~")) << "not traded yet";
    EXPECT_EQ(price(), lastClose);
}

TEST(SampleServer, HandsOutTheFilesOfItsDays)
{
    SampleServer server({.stocks = few});
    Browser browser(server);
    const Market& market = server.market();
    const auto file = [&](int id) { return browser.load("/190/getfile.php?id=" + text::fromNumber(id) + "&rnd=5"); };
    EXPECT_EQ(file(11), dailyFile(market, sampleDay, Edition::morning));
    EXPECT_EQ(file(12), weeklyFile(market, sampleDay, Edition::morning));
    EXPECT_EQ(file(21), dailyFile(market, sampleDay - 1, Edition::evening));
    EXPECT_EQ(file(22), weeklyFile(market, sampleDay - 1, Edition::evening));
    EXPECT_EQ(file(23), contractsFile(market, sampleDay - 1));
    EXPECT_EQ(file(31), dailyFile(market, sampleDay - 1, Edition::morning));
    EXPECT_EQ(file(32), weeklyFile(market, sampleDay - 1, Edition::morning));

    const std::string changed =
        browser.ask("/190/getfile.php?id=11", {Browser::login()})->get_header_value("Last-Modified");
    EXPECT_EQ(changed, "Wed, 11 Jun 2025 00:00:00 GMT");
    const httplib::Headers same = {Browser::login(), {"If-Modified-Since", changed}};
    EXPECT_EQ(browser.ask("/190/getfile.php?id=11", same)->status, 304);

    for (const char* list :
         {"Join.txt", "futures.txt", "Gann.txt", "primes.txt", "fox/Columns.ini.txt", "fox/CSettings.ini.txt"})
        EXPECT_GT(browser.load(std::string("/190/in/") + list + "?a=b").size(), 50u) << list;
    EXPECT_THAT(browser.load("/190/in/primes.txt"), StartsWith("2\r\n3\r\n5\r\n7\r\n11\r\n"));
}

TEST(SampleServer, KnowsWhoMaySeeAPage)
{
    SampleServer server({.stocks = few});
    Browser browser(server);
    const std::pair<std::string, std::string> wrong = httplib::make_basic_authentication_header("qorn", "guess");
    const auto header = [](std::string_view value) { return std::pair<std::string, std::string>("Server", value); };
    struct Case {
        const char* page;
        httplib::Headers headers;
        int status;
    };
    const Case cases[] = {
        {"/190/st.php", {}, 200},
        {"/190/start.php", {}, 403},
        {"/190/start.php", {header(defaults::StartHeader.value)}, 200},
        {"/190/getfile.php?id=11", {}, 401},
        {"/190/getfile.php?id=11", {wrong}, 401},
        {"/190/getfile.php?id=11", {Browser::login()}, 200},
        {"/190/getfile.php?id=99", {Browser::login()}, 404},
        {"/190/pm.php", {header(defaults::PageHeader.value)}, 401},
        {"/190/pm.php", {Browser::login(), header(defaults::RequestHeader.value)}, 403},
        {"/190/pm.php", {Browser::login(), header(defaults::PageHeader.value)}, 200},
        {"/190/none.php", {Browser::login()}, 404},
    };
    for (const Case& one : cases)
        EXPECT_EQ(browser.ask(one.page, one.headers)->status, one.status) << one.page;
    ASSERT_EQ(server.requests().size(), std::size(cases));
    EXPECT_EQ(server.count("/190/pm.php"), 3);
    EXPECT_EQ(server.count("/190/getfile.php?id=99"), 1);
    EXPECT_TRUE(server.requests().back().login);
    EXPECT_EQ(server.requests().back().status, 404);
}

TEST(SampleServer, MisbehavesAsTold)
{
    SampleServer server({.stocks = few});
    Browser browser(server);
    const std::string page = "/190/st.php";
    server.fail(page, Fault::status(500), 2);
    EXPECT_EQ(browser.ask(page)->status, 500);
    EXPECT_EQ(browser.ask("/190/cm.php?uid=2888")->status, 200);
    EXPECT_EQ(browser.ask(page)->status, 500);
    EXPECT_EQ(browser.ask(page)->status, 200) << "only twice";

    server.fail(page, Fault::cut());
    EXPECT_FALSE(browser.ask(page)) << "no whole reply";
    server.heal();
    server.fail("*", Fault::errorPage());
    EXPECT_THAT(browser.get(page), HasSubstr("unavailable"));
    server.heal();
    server.fail(page, Fault::empty(), 1);
    EXPECT_EQ(browser.get(page), "");

    server.fail("/190/getfile.php?id=12", Fault::status(404));
    EXPECT_EQ(browser.ask("/190/getfile.php?id=11", {Browser::login()})->status, 200);
    EXPECT_EQ(browser.ask("/190/getfile.php?id=12", {Browser::login()})->status, 404);
    const std::string back = "/190/back.php?url=" + server.url() + "190/getfile.php'''''id=12&rnd=3";
    EXPECT_EQ(browser.load(back), weeklyFile(server.market(), sampleDay, Edition::morning));
    EXPECT_EQ(browser.ask("/190/back.php?url=http://example.org/'''''a=b", {Browser::login()})->status, 404);

    const auto begin = std::chrono::steady_clock::now();
    server.fail(page, Fault::stall(milliseconds(150)), 1);
    EXPECT_THAT(browser.get(page), Not(IsEmpty()));
    EXPECT_GE(std::chrono::steady_clock::now() - begin, milliseconds(150));
}

TEST(SampleServer, GoesAwayAndComesBackOnTheSamePort)
{
    SampleServer server({.stocks = few});
    Browser browser(server);
    server.fail("/190/st.php", Fault::stall(std::chrono::minutes(5)));
    std::thread waiting([&server] { Browser(server).ask("/190/st.php"); });
    while (server.count("/190/st.php") == 0)
        std::this_thread::sleep_for(milliseconds(5));
    server.stop(); // doesn't wait for the stalled page
    waiting.join();
    EXPECT_FALSE(browser.ask("/190/st.php"));
    server.heal();
    server.start();
    EXPECT_EQ(browser.ask("/190/st.php")->status, 200);
    EXPECT_THROW(SampleServer({.port = server.port(), .stocks = few}), Error) << "the port is taken";
}

TEST(SampleServer, AllQuoteServicesShowOnePrice)
{
    SampleServer server({.at = "11:20"});
    Browser browser(server);
    const auto two = [](double number) { return text::format(number, text::Pattern::decimals2); };
    const Quote stock = server.market().quote(*server.market().find("M&M"), server.now());
    const Quote index = server.market().quote(*server.market().find("^BANKNIFTY"), server.now());

    const std::string indices = browser.get("/public/indices?ind_id=23");
    EXPECT_EQ(quoted(indices, 27), two(index.price));
    EXPECT_EQ(quoted(indices, 47), two(index.high));
    EXPECT_EQ(quoted(indices, 51), two(index.low));

    const std::string finance = browser.get("/public/finance?q=NSE:M%26M&output=json");
    EXPECT_THAT(finance, AllOf(HasSubstr("NSE"), HasSubstr("M%26M")));
    const std::string fromPrice = finance.substr(finance.find("\"l\""), 300);
    EXPECT_EQ(quoted(fromPrice, 3), two(stock.price));
    EXPECT_EQ(quoted(fromPrice, 19), two(stock.high));
    EXPECT_EQ(quoted(fromPrice, 23), two(stock.low));
    EXPECT_EQ(quoted(fromPrice, 27), text::fromNumber(stock.volume));
    const std::string fromChange = finance.substr(finance.find("\"c\""), 300);
    EXPECT_EQ(quoted(fromChange, 3), two(stock.price - stock.lastClose));
    EXPECT_EQ(quoted(fromChange, 19), two(stock.open));

    const std::string status = browser.get("/public/money1/currentstatus.php?companycode=M-M");
    EXPECT_EQ(text::replace(quoted(status, 3), ",", ""), two(stock.price));
    EXPECT_EQ(quoted(browser.get("/public/money1/currentstatus.php?companycode=BAJAJ-AUTO"), 1), "LastTradedPrice");

    const std::string raw = "{\"raw\":" + text::fromNumber(stock.price) + ",";
    EXPECT_THAT(browser.get("/public/summary/M%26M.NS?modules=price"),
                AllOf(HasSubstr("\"regularMarketPrice\":" + raw), HasSubstr("\"symbol\":\"M&M.NS\""),
                      HasSubstr("\"REGULAR\"")));
    EXPECT_THAT(browser.get("/public/chart/M%26M.NS?range=1d&interval=1d"),
                AllOf(HasSubstr("\"high\":[" + text::fromNumber(stock.high) + "]"),
                      HasSubstr("\"regularMarketPrice\":" + text::fromNumber(stock.price) + ","),
                      HasSubstr("\"chartPreviousClose\":" + text::fromNumber(stock.lastClose) + ",")));
    EXPECT_THAT(browser.get("/public/api/timezone/Asia/Kolkata.txt"),
                HasSubstr("unixtime: " + text::fromNumber(text::seconds(server.now()) - 19800) + "\n"));
}

TEST(SampleServer, ChartBarsStartInUtcAndCoverTheDaysAskedFor)
{
    SampleServer server({.at = "10:00", .stocks = few});
    Browser browser(server);
    const auto array = [&browser](const std::string& query, const std::string& name) {
        const std::string reply = browser.get("/public/chart/" + query);
        const std::size_t start = reply.find("\"" + name + "\":[") + name.size() + 4;
        const std::string numbers = reply.substr(start, reply.find(']', start) - start);
        const auto pieces = text::split(numbers, ",");
        return std::vector<std::string>(pieces.begin(), pieces.end());
    };
    const std::int64_t open = sampleDay * 86400 + 555 * 60 - 19800;
    EXPECT_THAT(array("ACC.NS?range=1d&interval=15m", "timestamp"),
                ElementsAre(text::fromNumber(open), text::fromNumber(open + 900), text::fromNumber(open + 1800),
                            text::fromNumber(open + 2700)));
    EXPECT_EQ(array("ACC.NS?range=3d&interval=5m", "timestamp").size(), 2u * 75 + 10);
    EXPECT_EQ(array("^NIFTY?range=2d&interval=2m", "close").size(), 188u + 23);
    EXPECT_EQ(array("^NIFTY?range=500d&interval=1d", "close").size(), 500u);
    EXPECT_THAT(array("NIRVANA.NS?range=1d&interval=1m", "close"), AllOf(SizeIs(376), Contains("null")))
        << "quiet today: its last day, with minutes without a trade, and its official close";
    EXPECT_THAT(browser.get("/public/chart/NIRVANA.NS?range=1d&interval=1d"),
                AllOf(HasSubstr(R"("quote":[{}])"), Not(HasSubstr("timestamp"))));
    EXPECT_EQ(browser.ask("/public/chart/NONE.NS?range=1d&interval=1d")->status, 404);
}

TEST(SampleServer, KeepsWhatUsersSend)
{
    SampleServer server({.stocks = few, .administrator = true});
    Browser browser(server);
    EXPECT_EQ(browser.post("/190/log123.php?uid=2888", "PC~~~me~~~23.7~~~it''s & that\r\nis all"), "OK");
    EXPECT_THAT(server.logLines(), ElementsAre("PC~~~me~~~23.7~~~it''s & that\r\nis all"));

    EXPECT_EQ(browser.get("/users/7/190/cm.php?uid=7"), "0,0");
    EXPECT_EQ(browser.post("/190/pm.php?uid=2888&uid2=7", "'hello'"), "OK");
    EXPECT_THAT(browser.get("/users/7/190/cm.php?uid=7"), StartsWith("1,"));

    const std::string theme(20000, 'x');
    EXPECT_EQ(browser.post("/theme/post.php?id=2888.txt", theme + "%3D"), "OK");
    EXPECT_EQ(browser.load("/theme/2888.txt"), theme + "=");
    EXPECT_EQ(browser.ask("/theme/1.txt", {Browser::login()})->status, 404);
}

TEST(SampleServer, RunsOnlyTheStatementsThatItKnows)
{
    SampleServer server({.stocks = few, .administrator = true});
    Browser browser(server);
    const std::string settings = browser.post("/190/select.php?db=1&colsep=~~~&rowsep=0&colrow=0",
                                              "select%20*%20from%20settings%20order%20by%20id");
    EXPECT_THAT(settings, HasSubstr("\r\n3~~~EODFilesDate~~~20249\r\n"));
    EXPECT_THAT(browser.post("/190/select.php?db=1", "select * from users"), HasSubstr("Unknown"));

    const std::string execute = "/190/execute.php?db=1&multi=1";
    EXPECT_EQ(browser.post(execute, "delete%20from%20newfiles%20where%20row%20like%20'M%2526M%2525'"), "OK");
    EXPECT_THAT(browser.load("/190/getfile.php?id=11"), AllOf(HasSubstr("\r\nACC,"), Not(HasSubstr("M&M,"))));
    EXPECT_THAT(browser.load("/190/getfile.php?id=21"), HasSubstr("M&M,"));
    EXPECT_THAT(browser.post(execute, "drop table newfiles"), HasSubstr("Unknown"));
    EXPECT_THAT(browser.post(execute, "delete from newfiles where row like 'A' or row like '%'"), HasSubstr("Unknown"));
    EXPECT_EQ(browser.post(execute, "delete from newfiles where row like 'acc,%'"), "OK");
    EXPECT_THAT(browser.load("/190/getfile.php?id=11"), Not(HasSubstr("\r\nACC,")));
    SampleServer other({.stocks = few});
    EXPECT_THAT(Browser(other).post(execute, "delete from newfiles where row like 'A%'"), HasSubstr("administrator"));
}

TEST(SampleServer, OnlyAnAdministratorStoresUnderOtherNames)
{
    SampleServer server({.stocks = few});
    Browser browser(server);
    const std::pair<std::string, bool> names[] = {
        {"7.txt", true},    {"7.2.txt", true},     {"7-abc.txt", true},   {"77.txt", false},
        {"1.2.txt", false}, {"000001.txt", false}, {"000001.TXT", false},
    };
    for (const std::string page : {"data/post.php?id=", "theme/post.php?id="}) {
        for (const auto& [name, own] : names) {
            EXPECT_EQ(browser.post("/users/7/" + page + name, "x") == "OK", own) << page << name;
            EXPECT_EQ(browser.post("/users/1/" + page + name, "x"), "OK") << page << name;
        }
    }
}

TEST(SampleServer, LaysOutAnInstallation)
{
    const TestFolder folder;
    const std::string settings = folder / "fox/Brackmoor.ini";
    SampleServer server({.stocks = few});
    files::makeFolder(folder / "fox");
    files::writeIni(settings, "Settings", "Interval", "30");
    makeInstallation(folder.path(), server.url(), server.market(), sampleDay);
    EXPECT_TRUE(files::exists(folder / "fox/run2.txt"));
    EXPECT_THAT(files::read(folder / "fire/yearFile.txt"), HasSubstr("ACC,HIGH,"));
    EXPECT_THAT(files::read(folder / "fire/monthFile.txt"), HasSubstr("ACC,LOW,"));
    EXPECT_EQ(files::readIni(settings, "Addresses", "WebUrl"), server.url());
    EXPECT_EQ(files::readIni(settings, "Settings", "Interval"), "30") << "the user's own stays";
}

TEST(SampleServer, IsControlledByPagesToo)
{
    SampleServer server({.stocks = few});
    Browser browser(server);
    EXPECT_THAT(browser.get("/control/time?at=15:29"), HasSubstr("15:29:00"));
    EXPECT_EQ(server.now(), text::fromDays(sampleDay) + std::chrono::hours(15) + std::chrono::minutes(29));
    browser.get("/control/fail?page=/190/st.php&kind=status&number=404&times=1");
    EXPECT_EQ(browser.ask("/190/st.php")->status, 404);
    EXPECT_EQ(browser.ask("/190/st.php")->status, 200);
    for (const char* wrong : {"time?at=noon", "speed?times=fast", "fail?page=*&kind=odd", "nothing"})
        EXPECT_EQ(browser.ask(std::string("/control/") + wrong)->status, 400) << wrong;
    EXPECT_EQ(server.requests().size(), 2u) << "these pages aren't noted";
}
