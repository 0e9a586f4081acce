#pragma once
// The suite's one way to web servers: the maker's, the exchange's and the public quote services.
//
//     http::Request request("https://host/page?query");
//     request.limit = 10s;
//     http::Reply reply = co_await client.send(request);
//     if (reply.status == 200)
//         use(reply.text());
//
// A reply of any status is a Reply; when no whole reply came, `NoReply` is thrown and says why. A request ends when the
// task that waits for it ends. Cookies that sites set are kept as long as the client and sent back to them.

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/events/Task.h"
#include "platform/text/Error.h"

namespace http {

class Transfers;

using events::milliseconds;

/// Names and values in their order. Names ignore case.
using Headers = std::vector<std::pair<std::string, std::string>>;

/// How large a reply may be, unpacked: one that is read as a text, and one that is kept as a file.
inline constexpr std::size_t largestPage = 16 << 20;
inline constexpr std::size_t largestFile = 128 << 20;

struct Request {
    /// http or https. Characters that an address can't hold are encoded; `%26` and the like stay as they are.
    Request(std::string webAddress) : address(std::move(webAddress)) {}

    std::string address;
    std::string method = "GET"; // or "POST"
    Headers headers;            // sent in this order
    std::string body;
    std::string user; // with the password: basic credentials, sent along at once and never to another host
    std::string password;
    milliseconds limit{60000}; // for the whole exchange, redirects included; 0 waits for ever
    std::size_t mostBytes = largestPage;
    bool followRedirects = true;
    bool mayRepeat = false; // a POST that may arrive twice, such as a line for a log: spares it a connection of its own
};

struct Reply {
    int status = 0;
    std::string bytes;
    Headers headers; // in the order of arrival

    /// The body as UTF-8, whether it came as that or as Windows-1252.
    std::string text() const;
    /// The first header of that name; empty when there is none.
    std::string header(std::string_view name) const;
};

/// No whole reply came: nothing of it may be used.
class NoReply : public Error
{
public:
    enum class Why {
        noConnection, // no such host, refused, unreachable, or no encryption
        untrusted,    // the server's certificate doesn't prove who it is
        timeout,
        cut,      // the connection ended before the reply was whole
        tooLarge, // more than the request's `mostBytes`
    };
    NoReply(Why why, const std::string& description) : Error(errors::network, description), m_why(why) {}
    Why why() const { return m_why; }

private:
    Why m_why;
};

class Client
{
public:
    explicit Client(events::Clock& clock);
    ~Client();

    Task<Reply> send(Request request);

    /// Writes the body of a reply with status 200 to a file, in one step: the file that was there stays until the new
    /// one is whole, and for good when anything fails. The reply that comes back has no body.
    Task<Reply> download(Request request, std::string path);

private:
    Task<Reply> exchange(Request request);

    events::Clock& m_clock;
    std::shared_ptr<Transfers> m_transfers;
};
}
