#include "platform/http/Client.h"

#include <map>

#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <gmock/gmock.h>

#include "platform/files/Files.h"
#include "platform/http/Address.h"
#include "platform/http/test/Impostor.h"

using namespace http;
using namespace std::chrono_literals;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::Pair;

namespace {

/// Answers each path with the bytes set for it, and then keeps the connection or cuts it.
class Server : public QTcpServer
{
public:
    struct Page {
        std::string bytes;
        bool cut = false;
    };
    std::map<std::string, Page> pages; // a path without one is never answered
    std::vector<std::string> requests;
    int open = 0;

    explicit Server(const char* host = "127.0.0.1")
    {
        EXPECT_TRUE(listen(QHostAddress(QLatin1String(host))));
        connect(this, &QTcpServer::newConnection, [this] {
            auto* socket = nextPendingConnection();
            ++open;
            connect(socket, &QTcpSocket::readyRead, [this, socket] { answer(*socket); });
            connect(socket, &QTcpSocket::disconnected, [this] { --open; });
        });
    }
    ~Server() override
    {
        for (auto* socket : findChildren<QTcpSocket*>())
            socket->disconnect();
    }
    std::string address(const std::string& path) const
    {
        return "http://" + serverAddress().toString().toStdString() + ":" + std::to_string(serverPort()) + path;
    }

private:
    void answer(QTcpSocket& socket)
    {
        requests.push_back(socket.readAll().toStdString());
        std::string path = requests.back().substr(requests.back().find(' ') + 1);
        auto page = pages.find(path.substr(0, path.find_first_of(" ?")));
        if (page == pages.end())
            return;
        socket.write(QByteArray::fromStdString(page->second.bytes));
        if (page->second.cut)
            socket.disconnectFromHost();
    }
};

std::string ok(const std::string& body, const std::string& headers = "")
{
    return "HTTP/1.1 200 OK\r\n" + headers + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

std::string moved(int status, const std::string& location)
{
    return "HTTP/1.1 " + std::to_string(status) + " Moved\r\nLocation: " + location + "\r\nContent-Length: 0\r\n\r\n";
}

struct ClientTest : testing::Test {
    events::SystemClock clock;
    Server server;
    Client client{clock};

    Reply send(Request request) { return events::runToEnd(client.send(std::move(request))); }
    Reply get(const std::string& path) { return send(server.address(path)); }
    NoReply::Why whyNot(Request request)
    {
        try {
            auto reply = send(std::move(request));
            ADD_FAILURE() << "status " << reply.status << " " << reply.bytes;
        } catch (const NoReply& error) {
            return error.why();
        }
        return {};
    }
};

TEST_F(ClientTest, SendsWhatTheRequestSays)
{
    server.pages["/a%5Eb"] = {ok("")};
    Request request(server.address("/a^b?n=M%26M&p=5 %&q='~"));
    request.method = "POST";
    request.headers = {
        {"Server", "suite"}, {"authority", "x\r\nEvil: 1"}, {"Accept", "*/*"}, {"Accept-Encoding", "gzip, br"}};
    request.body = "data=1";
    request.user = "u";
    request.password = "p";
    send(request);
    ASSERT_EQ(server.requests.size(), 1u);
    EXPECT_THAT(server.requests[0], testing::StartsWith("POST /a%5Eb?n=M%26M&p=5%20%25&q='~ HTTP/1.1\r\n"));
    EXPECT_THAT(server.requests[0], HasSubstr("\r\nServer: suite\r\nauthority: x  Evil: 1\r\nAccept: */*\r\n"));
    EXPECT_THAT(server.requests[0], HasSubstr("\r\nAccept-Encoding: gzip, br\r\n"));
    EXPECT_THAT(server.requests[0], HasSubstr("\r\nAuthorization: Basic dTpw\r\n"));
    EXPECT_THAT(server.requests[0], testing::EndsWith("\r\n\r\ndata=1"));
}

TEST_F(ClientTest, GivesStatusHeadersInOrderAndText)
{
    server.pages["/page"] = {ok("\x93NIFTY\x94", "X-B: 1\r\nSet-Cookie: a=1; path=/\r\nSet-Cookie: b=2\r\nX-A: 2\r\n")};
    server.pages["/error"] = {"HTTP/1.1 503 Busy\r\nContent-Length: 4\r\n\r\nwait"};
    Reply reply = get("/page");
    EXPECT_EQ(reply.status, 200);
    EXPECT_EQ(reply.text(), "“NIFTY”");
    EXPECT_EQ(reply.header("set-cookie"), "a=1; path=/");
    EXPECT_THAT(reply.headers, ElementsAre(Pair("X-B", "1"), Pair("Set-Cookie", "a=1; path=/"),
                                           Pair("Set-Cookie", "b=2"), Pair("X-A", "2"), Pair("Content-Length", "7")));

    Reply error = get("/error");
    EXPECT_EQ(error.status, 503);
    EXPECT_EQ(error.text(), "wait");
    EXPECT_THAT(server.requests.back(), AllOf(HasSubstr("a=1"), HasSubstr("b=2")));

    server.pages["/chunks"] = {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n"
                               "2\r\nwh\r\n3\r\nole\r\n0\r\nX-Sum: 1\r\n\r\n"};
    EXPECT_EQ(get("/chunks").text(), "whole");

    Request request(server.address("/page"));
    request.headers = {{"Cookie", "own=3"}};
    send(request);
    EXPECT_THAT(server.requests.back(), HasSubstr("Cookie: own=3\r\n"));
}

TEST_F(ClientTest, TellsWhyThereIsNoWholeReply)
{
    using Why = NoReply::Why;
    server.pages["/short"] = {"HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf", true};
    server.pages["/chunk"] = {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n4\r\nhalf\r\n", true};
    server.pages["/head"] = {"HTTP/1.1 200 OK\r\nContent-Le", true};
    server.pages["/nothing"] = {"", true};
    for (std::string path : {"/short", "/chunk", "/head", "/nothing"})
        EXPECT_EQ(whyNot(server.address(path)), Why::cut) << path;

    server.requests.clear();
    Request order(server.address("/nothing"));
    order.method = "POST";
    order.body = "buy";
    EXPECT_EQ(whyNot(order), Why::cut);
    EXPECT_EQ(server.requests.size(), 1u) << "An order may not be sent twice";

    Request stalled(server.address("/stalls"));
    stalled.limit = 50ms;
    EXPECT_EQ(whyNot(stalled), Why::timeout);
    auto gone = server.address("/");
    server.close();
    EXPECT_EQ(whyNot(gone), Why::noConnection);
    EXPECT_THROW(send(Request("file:///etc/hostname")), Error);
}

TEST_F(ClientTest, NamesACertificateThatProvesNothing)
{
    const Impostor impostor;
    try {
        send(impostor.url());
        FAIL();
    } catch (const NoReply& error) {
        EXPECT_EQ(error.why(), NoReply::Why::untrusted);
        EXPECT_THAT(error.description(), HasSubstr("The certificate of 127.0.0.1 isn't trusted: "));
    }
}

TEST_F(ClientTest, AReplyEndsAtItsLimitHoweverSmallItIsPacked)
{
    const std::string packed = qCompress(QByteArray(largestPage + 1, '0')).mid(4).toStdString();
    server.pages["/packed"] = {ok(packed, "Content-Encoding: deflate\r\n")};
    Request request(server.address("/packed"));
    EXPECT_EQ(whyNot(request), NoReply::Why::tooLarge);
    request.mostBytes = largestFile;
    EXPECT_EQ(send(request).bytes.size(), largestPage + 1);

    server.pages["/headers"] = {ok("", "X-A: " + std::string(2000, 'a') + "\r\n")};
    Request small(server.address("/headers"));
    small.mostBytes = 1000;
    EXPECT_EQ(whyNot(small), NoReply::Why::tooLarge);
}

TEST(Address, TheSameServerHasTheSameSchemeHostAndPort)
{
    struct Case {
        const char *from, *to;
        bool same;
    };
    for (const Case& each : {Case{"https://a.example/", "HTTPS://A.example:443/page?x", true},
                             {"http://a.example/", "https://a.example/", true},
                             {"https://a.example/", "http://a.example/", false},
                             {"https://a.example/", "http://a.example:443/", false},
                             {"https://a.example/", "https://a.example:8443/", false},
                             {"https://a.example/", "https://a.example@b.example/", false},
                             {"", "", false}})
        EXPECT_EQ(sameServer(each.from, each.to), each.same) << each.from << " " << each.to;
}

TEST_F(ClientTest, OnlyWhatMayArriveTwiceSharesAConnection)
{
    server.pages["/log"] = {ok("")};
    Request line(server.address("/log"));
    line.method = "POST";
    line.mayRepeat = true;
    for (int i = 0; i < 3; ++i)
        send(line);
    EXPECT_EQ(server.open, 1);
    line.mayRepeat = false;
    send(line);
    EXPECT_EQ(server.open, 2);
}

TEST_F(ClientTest, RequestEndsWithItsTask)
{
    struct Local {
        static Task<void> run(Client& client, std::string address) { co_await client.send(address); }
    };
    auto openIs = [&](int count) {
        return events::runToEnd(events::until(
            clock, [&, count] { return server.open == count; }, 1ms, 5s));
    };
    events::Tasks tasks;
    tasks.start(Local::run(client, server.address("/stalls")));
    EXPECT_TRUE(openIs(1));
    tasks.stop();
    EXPECT_TRUE(openIs(0));
}

TEST_F(ClientTest, FollowsRedirectsButKeepsTheLoginAtHome)
{
    Server other("127.0.0.2");
    other.pages["/end"] = {ok("there")};
    server.pages["/end"] = {ok("here")};
    server.pages["/away"] = {moved(302, other.address("/end"))};
    server.pages["/again-away"] = {moved(307, other.address("/end"))};
    server.pages["/again"] = {moved(308, "/end")};
    server.pages["/inside"] = {moved(302, "end")};
    server.pages["/round"] = {moved(302, "/round")};
    server.pages["/file"] = {moved(302, "file:///etc/hostname")};
    auto post = [&](const std::string& path, bool follow = true) {
        Request request(server.address(path));
        request.method = "POST";
        request.headers = {{"Server", "suite"}, {"Accept", "text"}};
        request.body = "data=1";
        request.user = "u";
        request.password = "p";
        request.followRedirects = follow;
        return send(request);
    };

    EXPECT_EQ(post("/again-away").status, 307);
    EXPECT_THAT(other.requests, testing::IsEmpty());
    EXPECT_EQ(get("/again-away").text(), "there");
    other.requests.clear();
    EXPECT_EQ(post("/again").text(), "here");
    EXPECT_THAT(server.requests.back(), HasSubstr("data=1"));

    EXPECT_EQ(post("/away").text(), "there");
    EXPECT_THAT(other.requests.at(0), HasSubstr("Accept: text"));
    EXPECT_THAT(other.requests.at(0), Not(HasSubstr("data=1")));
    EXPECT_THAT(other.requests.at(0), Not(HasSubstr("Authorization")));
    EXPECT_THAT(other.requests.at(0), Not(HasSubstr("suite")));

    EXPECT_EQ(post("/inside").text(), "here");
    EXPECT_THAT(server.requests.back(), testing::StartsWith("GET /end"));
    EXPECT_THAT(server.requests.back(), HasSubstr("Authorization"));

    EXPECT_EQ(post("/inside", false).status, 302);
    EXPECT_EQ(post("/round").status, 302);
    EXPECT_EQ(post("/file").status, 302);
}

TEST_F(ClientTest, DownloadReplacesTheFileOnlyWithAWholeOne)
{
    QTemporaryDir folder;
    std::string path = folder.filePath(QStringLiteral("prices")).toStdString();
    auto download = [&](const std::string& page) {
        Request request(server.address(page));
        request.limit = 200ms;
        return events::runToEnd(client.download(request, path));
    };
    server.pages["/old"] = {ok("old")};
    server.pages["/cut"] = {"HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf", true};
    server.pages["/missing"] = {"HTTP/1.1 404 Not Found\r\nContent-Length: 5\r\n\r\nsorry"};
    server.pages["/empty"] = {ok("")};

    EXPECT_EQ(download("/missing").status, 404);
    EXPECT_FALSE(files::exists(path));
    EXPECT_EQ(download("/old").status, 200);
    EXPECT_EQ(download("/missing").status, 404);
    EXPECT_THROW(download("/cut"), NoReply);
    EXPECT_THROW(download("/stalls"), NoReply);
    EXPECT_EQ(files::readBytes(path), "old");
    EXPECT_EQ(download("/empty").status, 200);
    EXPECT_EQ(files::readBytes(path), "");
}

TEST_F(ClientTest, ServersOnThisMachineNeedNoProxy)
{
    qputenv("http_proxy", "http://127.0.0.1:1");
    server.pages["/"] = {ok("near")};
    EXPECT_EQ(get("/").text(), "near");
    qunsetenv("http_proxy");
}

}
