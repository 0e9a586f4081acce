#pragma once
// The maker's server, the public price sources and a sample market in one small server on this machine. Tests start one
// in their own process; `brackmoor-server` is the same as a program. README.md lists the pages and what they answer.
//
//     server::SampleServer server;                         // 11 June 2025, 10:30, the clock stands still
//     server.writeSettings(folder + "/fox/Brackmoor.ini"); // a program on that folder now asks this server
//     server.setTime("10:31");                             // the prices of the next minute
//     server.fail("/190/getfile.php?id=12", server::Fault::status(404), 2);
//     EXPECT_EQ(server.count("/190/st.php"), 1);

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/Dates.h"

namespace server {

class Market;

/// What tests use unless they choose a day: a Wednesday in the middle of a month, without a holiday near it.
inline constexpr std::int64_t sampleDay = 20250; // 11 June 2025

struct Options {
    std::int64_t day = sampleDay; // the clock starts on it, or on the next trading day
    std::string at = "10:30";     // where in that day
    double speed = 0;             // 1 runs like a clock, 60 passes an hour in a minute, 0 stands still
    std::string newDay = "20:00"; // from then on the server announces the next trading day's files
    int port = 0;                 // 0 takes a free one
    int stocks = 0;               // only the first so many of the market (the special ones come first); 0 takes all
    bool administrator = false;   // the start page calls the user an administrator, who may change the server's tables
};

/// How a page misbehaves.
struct Fault {
    enum class Kind { status, stall, cut, body };
    Kind kind;
    int number = 0;   // the status, or for how many milliseconds nothing comes
    std::string text; // the body sent instead of the page's own

    static Fault status(int number) { return {Kind::status, number, {}}; }
    /// Nothing comes for so long, then the page's own answer.
    static Fault stall(std::chrono::milliseconds time) { return {Kind::stall, static_cast<int>(time.count()), {}}; }
    /// The reply announces its whole length and ends in the middle.
    static Fault cut() { return {Kind::cut, 0, {}}; }
    /// Status 200 with a page that says that something is wrong.
    static Fault errorPage();
    static Fault empty() { return {Kind::body, 0, {}}; }
    static Fault body(std::string text) { return {Kind::body, 0, std::move(text)}; }
};

/// One request as it arrived.
struct Request {
    std::string method;
    std::string path;   // "/190/getfile.php", decoded
    std::string query;  // "id=11&rnd=12345", as sent
    std::string body;   // as sent
    std::string header; // the "Server" request header
    bool login = false; // a user name and a password came with it
    int status = 0;     // what was answered; 0 while the answer is not out
};

class SampleServer
{
public:
    explicit SampleServer(const Options& options = {});
    ~SampleServer();
    SampleServer(const SampleServer&) = delete;

    int port() const;
    /// "http://127.0.0.1:PORT/": the base address of the maker's site. The server pages are in "190/" below it, the
    /// downloadable files in "190/in/", the public sources in "public/".
    std::string url() const;
    /// Points every address of an installation's settings file at this server.
    void writeSettings(const std::string& iniFile) const;

    /// No one listens any more; `start` takes the same port again. Clock, faults and log stay.
    void stop();
    void start();

    Moment now() const;
    void setTime(Moment when);
    void setTime(std::string_view time); // "15:31" or "15:31:20" of the same day
    void speed(double times);
    /// Moves the clock to the morning of the next trading day, five minutes before its new files come.
    void nextDay();
    /// Publishes a corrected edition of the data files: their versions go up by one.
    void newFilesVersion();

    /// Requests of a page misbehave: the next `times`, or all until `heal` (0). `page` is a path, with a "?" and a
    /// piece of the query where only such requests are meant ("/190/getfile.php?id=12"), or "*" for every page.
    void fail(const std::string& page, const Fault& fault, int times = 0);
    void heal();

    std::vector<Request> requests() const;
    std::vector<Request> requests(std::string_view page) const; // `page` as in `fail`
    int count(std::string_view page) const { return static_cast<int>(requests(page).size()); }
    void clearLog(); // forgets the requests

    /// The lines that programs posted to the log page, as they arrived after "data=".
    std::vector<std::string> logLines() const;
    /// Leaves a message for a user.
    void sendMessage(int to, const std::string& text);

    /// The market that the pages answer from, for what a test expects to read.
    const Market& market() const;

private:
    struct Parts;
    std::unique_ptr<Parts> m;
};

}
