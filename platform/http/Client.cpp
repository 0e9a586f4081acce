#include "platform/http/Client.h"

#include <algorithm>

#include <QUrl>

#include "platform/events/ProgramClock.h"
#include "platform/files/Files.h"
#include "platform/http/Address.h"
#include "platform/http/Transfers.h"
#include "platform/text/Text.h"

namespace http {

namespace {

constexpr int mostRedirects = 10;

/// The headers that tell a server who asks. A redirect to another server drops them. By `Server`, the maker's pages
/// know the suite's requests.
constexpr std::string_view identifying[] = {"Authorization", "Cookie", "Server"};

QUrl url(const std::string& address)
{
    return QUrl::fromEncoded(QByteArray::fromStdString(encodeAddress(address)));
}

bool isLoopback(const QUrl& url)
{
    QString host = url.host();
    return host == QLatin1String("localhost") || host.startsWith(QLatin1String("127.")) || host == QLatin1String("::1");
}

/// One request on its way. It ends with the task that waits for it.
class Transfer
{
public:
    Transfer(std::shared_ptr<Transfers> transfers, const Request& request);
    ~Transfer()
    {
        m_transfers->remove(m_handle);
        curl_easy_cleanup(m_handle);
        curl_slist_free_all(m_headers);
    }
    Transfer(const Transfer&) = delete;

    events::Answer<CURLcode> done;

    /// What came; throws when `result` says that it isn't whole.
    Reply take(CURLcode result);

private:
    template <class Value>
    void set(CURLoption option, Value value)
    {
        curl_easy_setopt(m_handle, option, value);
    }
    void setHeaders(const Request& request);
    bool hasRoomFor(std::size_t size);
    static std::size_t takeHeader(const char* data, std::size_t, std::size_t size, void* self);
    static std::size_t takeBody(const char* data, std::size_t, std::size_t size, void* self);

    std::shared_ptr<Transfers> m_transfers;
    CURL* m_handle = curl_easy_init();
    curl_slist* m_headers = nullptr;
    std::string m_host;
    Reply m_reply;
    std::size_t m_room; // for what is still to come
    bool m_tooLarge = false;
    bool m_headersEnded = false;
    char m_error[CURL_ERROR_SIZE] = "";
};

Transfer::Transfer(std::shared_ptr<Transfers> transfers, const Request& request)
    : m_transfers(std::move(transfers)), m_host(url(request.address).host().toStdString()), m_room(request.mostBytes)
{
    set(CURLOPT_URL, encodeAddress(request.address).c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // Ending a request never waits for a name server that doesn't answer.
    set(CURLOPT_ERRORBUFFER, m_error);
    set(CURLOPT_HEADERFUNCTION, &Transfer::takeHeader);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_WRITEFUNCTION, &Transfer::takeBody);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
    if (isLoopback(url(request.address)))
        set(CURLOPT_PROXY, ""); // A proxy can't reach this machine's own servers.
    if (request.method != "GET") {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        set(CURLOPT_COPYPOSTFIELDS, request.body.data());
        // On a kept connection that turns out dead, curl sends again: an order might arrive twice.
        set(CURLOPT_FRESH_CONNECT, request.mayRepeat ? 0L : 1L);
    }
    if (!request.user.empty()) {
        set(CURLOPT_USERNAME, request.user.c_str());
        set(CURLOPT_PASSWORD, request.password.c_str());
    }
    setHeaders(request);
    m_transfers->add(m_handle, done);
}

void Transfer::setHeaders(const Request& request)
{
    set(CURLOPT_USERAGENT, "Mozilla/5.0"); // Some servers refuse requests without one.
    set(CURLOPT_ACCEPT_ENCODING, "");      // all that curl can unpack
    bool ownCookies = false;
    for (auto& [name, value] : request.headers) {
        // Some values come from replies: a line break in one must not begin a header of its own.
        const std::string line = text::onOneLine(value);
        ownCookies |= text::equalNoCase(name, "Cookie");
        if (text::equalNoCase(name, "Accept-Encoding"))
            set(CURLOPT_ACCEPT_ENCODING, line.c_str());
        else
            m_headers = curl_slist_append(m_headers, (name + (line.empty() ? ";" : ": " + line)).c_str());
    }
    m_headers = curl_slist_append(m_headers, "Expect:"); // The suite's servers don't answer it, and curl would wait.
    set(CURLOPT_HTTPHEADER, m_headers);
    if (!ownCookies) {
        set(CURLOPT_COOKIEFILE, ""); // Switches cookies on.
        set(CURLOPT_SHARE, m_transfers->cookies());
    }
}

/// curl's own limit counts a reply as it travels; a small one can unpack to a thousand times its size.
bool Transfer::hasRoomFor(std::size_t size)
{
    m_tooLarge |= size > m_room;
    m_room -= std::min(size, m_room);
    return !m_tooLarge;
}

std::size_t Transfer::takeHeader(const char* data, std::size_t, std::size_t size, void* self)
{
    auto& transfer = *static_cast<Transfer*>(self);
    if (!transfer.hasRoomFor(size))
        return 0; // ends the transfer
    auto& headers = transfer.m_reply.headers;
    std::string_view line(data, size);
    while (!line.empty() && (line.back() == '\n' || line.back() == '\r'))
        line.remove_suffix(1);
    if (line.starts_with("HTTP/")) { // Any headers before this line were an interim reply's.
        headers.clear();
        transfer.m_headersEnded = false;
    } else if (line.empty()) {
        transfer.m_headersEnded = true;
    } else if (auto colon = line.find(':'); colon != line.npos) {
        headers.emplace_back(line.substr(0, colon), text::trim(line.substr(colon + 1)));
    }
    return size;
}

std::size_t Transfer::takeBody(const char* data, std::size_t, std::size_t size, void* self)
{
    auto& transfer = *static_cast<Transfer*>(self);
    if (!transfer.hasRoomFor(size))
        return 0;
    transfer.m_reply.bytes.append(data, size);
    return size;
}

Reply Transfer::take(CURLcode result)
{
    if (m_tooLarge)
        throw NoReply(NoReply::Why::tooLarge, "The server's reply is too large");
    if (result == CURLE_OK && !m_headersEnded) // curl takes an end among the headers for the end of the reply.
        result = CURLE_PARTIAL_FILE;
    if (result == CURLE_OK) {
        long status = 0;
        curl_easy_getinfo(m_handle, CURLINFO_RESPONSE_CODE, &status);
        m_reply.status = static_cast<int>(status);
        return std::move(m_reply);
    }
    if (result == CURLE_OPERATION_TIMEDOUT)
        throw NoReply(NoReply::Why::timeout, "The server did not answer in time");
    const std::string reason = m_error[0] ? m_error : curl_easy_strerror(result);
    if (result == CURLE_PEER_FAILED_VERIFICATION)
        throw NoReply(NoReply::Why::untrusted, "The certificate of " + m_host + " isn't trusted: " + reason);
    constexpr CURLcode cut[] = {CURLE_GOT_NOTHING,         CURLE_PARTIAL_FILE, CURLE_RECV_ERROR,
                                CURLE_SEND_ERROR,          CURLE_HTTP2,        CURLE_HTTP2_STREAM,
                                CURLE_WEIRD_SERVER_REPLY,  CURLE_WRITE_ERROR,  CURLE_BAD_CONTENT_ENCODING,
                                CURLE_UNSUPPORTED_PROTOCOL};
    bool wasCut = std::ranges::find(cut, result) != std::end(cut);
    throw NoReply(wasCut ? NoReply::Why::cut : NoReply::Why::noConnection, reason);
}

/// Turns the request into the one that a redirecting reply asks for. False when there is nothing to follow, or when it
/// would leave encryption or take the body to another server.
bool redirect(Request& request, const Reply& reply)
{
    constexpr int moved[] = {301, 302, 303, 307, 308};
    std::string location = reply.header("Location");
    if (std::ranges::find(moved, reply.status) == std::end(moved) || location.empty())
        return false;
    std::string to = url(request.address).resolved(url(location)).toEncoded(QUrl::RemoveFragment).toStdString();
    bool staysHome = sameServer(request.address, to);
    bool postsAgain = request.method != "GET" && (reply.status == 307 || reply.status == 308);
    if (!isWebAddress(to) || stepsDown(request.address, to) || (postsAgain && !staysHome))
        return false;

    request.address = to;
    auto drop = [&](std::string_view name) {
        std::erase_if(request.headers, [&](auto& header) { return text::equalNoCase(header.first, name); });
    };
    if (!postsAgain && request.method != "GET") {
        request.method = "GET";
        drop("Content-Type");
    }
    if (!staysHome) {
        request.user.clear();
        std::ranges::for_each(identifying, drop);
    }
    return true;
}

}

std::string Reply::text() const
{
    return text::decode(bytes);
}

std::string Reply::header(std::string_view name) const
{
    for (auto& [key, value] : headers)
        if (text::equalNoCase(key, name))
            return value;
    return {};
}

Client::Client(events::Clock& clock) : m_clock(events::forAnswers(clock)), m_transfers(std::make_shared<Transfers>()) {}

Client::~Client() = default;

Task<Reply> Client::exchange(Request request)
{
    if (!isWebAddress(request.address))
        throw Error(errors::invalidArgument, "Not a web address");
    Transfer transfer(m_transfers, request);
    events::Timer limit(m_clock, [done = transfer.done] { done.give(CURLE_OPERATION_TIMEDOUT); });
    limit.start(request.limit);
    CURLcode result = co_await transfer.done;
    co_return transfer.take(result);
}

Task<Reply> Client::send(Request request)
{
    auto started = m_clock.elapsed();
    auto limit = request.limit;
    for (int redirects = 0;; ++redirects) {
        Reply reply = co_await exchange(request);
        bool follow = request.followRedirects && redirects < mostRedirects && redirect(request, reply);
        if (!follow)
            co_return reply;
        if (limit > milliseconds(0))
            request.limit = std::max(limit - (m_clock.elapsed() - started), milliseconds(1));
    }
}

Task<Reply> Client::download(Request request, std::string path)
{
    Reply reply = co_await send(std::move(request));
    if (reply.status == 200)
        files::replace(path, reply.bytes);
    reply.bytes.clear();
    co_return reply;
}

}
