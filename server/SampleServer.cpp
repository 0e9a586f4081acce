#include "server/SampleServer.h"

#include <algorithm>
#include <condition_variable>
#include <httplib.h>
#include <thread>

#include <sys/socket.h>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/Installation.h"
#include "server/market/Calendar.h"
#include "server/pages/Control.h"
#include "server/pages/Pages.h"
#include "shared/settings/Defaults.h"

namespace server {

Fault Fault::errorPage()
{
    return body("<html><head><title>Error</title></head><body><h1>Service temporarily unavailable</h1>"
                "<p>The server is busy. Please try again later.</p></body></html>\r\n");
}

namespace {

/// Whether a request is meant by a page's name: a path, or a path with a piece of the query, or "*".
bool means(std::string_view page, const Request& request)
{
    if (page == "*")
        return true;
    const std::size_t question = page.find('?');
    if (!text::equalNoCase(page.substr(0, question), request.path))
        return false;
    return question == std::string_view::npos || text::contains(request.query, page.substr(question + 1));
}

/// What keeps a request from its page; status 200 when nothing does.
Reply refusal(const Page& page, const httplib::Request& request)
{
    static const std::string login =
        httplib::make_basic_authentication_header(std::string(defaults::LoginName.value),
                                                  std::string(defaults::LoginPassword.value))
            .second;
    const bool needsLogin = page.access == Access::login || page.access == Access::suite;
    if (needsLogin && request.get_header_value("Authorization") != login)
        return {"Login required\r\n", 401};
    const std::string header = request.get_header_value("Server");
    if ((page.access == Access::suite && header != defaults::PageHeader.value) ||
        (page.access == Access::start && header != defaults::StartHeader.value))
        return {"Forbidden\r\n", 403};
    return {};
}

struct Trouble {
    std::string page;
    Fault fault;
    int left; // 0: no end
};

}

struct SampleServer::Parts {
    explicit Parts(const Options& options) : site(options) {}

    Site site;
    int port = 0;
    socket_t listener = -1;
    std::unique_ptr<httplib::Server> http;
    std::thread thread;

    std::mutex mutex; // guards what follows
    std::condition_variable stopped;
    bool running = false;
    std::vector<std::shared_ptr<Request>> requests;
    std::vector<Trouble> troubles;

    std::shared_ptr<Request> note(const httplib::Request& request, std::string path, const std::string& body);
    std::optional<Fault> faultFor(const Request& request);
    void wait(std::chrono::milliseconds time);
    void answer(SampleServer& server, const httplib::Request& request, const std::string& body,
                httplib::Response& response);
    Reply page(const httplib::Request& request, const Request& noted, const User& user, httplib::Response& response);
};

std::shared_ptr<Request> SampleServer::Parts::note(const httplib::Request& request, std::string path,
                                                   const std::string& body)
{
    const auto noted = std::make_shared<Request>();
    noted->method = request.method;
    noted->path = std::move(path);
    const std::size_t question = request.target.find('?');
    noted->query = question == std::string::npos ? std::string() : request.target.substr(question + 1);
    noted->body = body;
    noted->header = request.get_header_value("Server");
    noted->login = request.has_header("Authorization");
    const std::lock_guard lock(mutex);
    requests.push_back(noted);
    return noted;
}

std::optional<Fault> SampleServer::Parts::faultFor(const Request& request)
{
    const std::lock_guard lock(mutex);
    for (auto trouble = troubles.begin(); trouble != troubles.end(); ++trouble) {
        if (!means(trouble->page, request))
            continue;
        const Fault fault = trouble->fault;
        if (trouble->left > 0 && --trouble->left == 0)
            troubles.erase(trouble);
        return fault;
    }
    return std::nullopt;
}

void SampleServer::Parts::wait(std::chrono::milliseconds time)
{
    std::unique_lock lock(mutex);
    stopped.wait_for(lock, time, [this] { return !running; });
}

Reply SampleServer::Parts::page(const httplib::Request& request, const Request& noted, const User& user,
                                httplib::Response& response)
{
    const std::string_view path = std::string_view(noted.path).substr(1);
    const Page* page = findPage(path);
    if (!page)
        return notFound();
    if (Reply refused = refusal(*page, request); refused.status != 200)
        return refused;
    if (page->daily) {
        const std::string changed = text::format(text::fromDays(site.filesDay()), "ddd, dd MMM YYYY") + " 00:00:00 GMT";
        response.set_header("Last-Modified", changed);
        if (request.get_header_value("If-Modified-Since") == changed)
            return {{}, 304};
    }
    return page->answer({site, path, path.substr(std::min(path.size(), page->path.size())), noted.query, noted.body,
                         user, request.get_header_value("Cookie")});
}

void SampleServer::Parts::answer(SampleServer& server, const httplib::Request& request, const std::string& body,
                                 httplib::Response& response)
{
    if (request.path.starts_with("/control/")) {
        const std::size_t question = std::min(request.target.find('?'), request.target.size() - 1);
        const Reply reply = control(server, site, request.path, request.target.substr(question + 1));
        response.status = reply.status;
        response.set_content(reply.body, reply.type);
        return;
    }

    std::string path = request.path;
    const User user = takeUser(site, path);
    const std::shared_ptr<Request> noted = note(request, path, body);
    const std::optional<Fault> fault = faultFor(*noted);
    if (fault && fault->kind == Fault::Kind::stall)
        wait(std::chrono::milliseconds(fault->number));

    Reply reply;
    if (fault && fault->kind == Fault::Kind::status)
        reply = {"Error " + text::fromNumber(fault->number) + "\r\n", fault->number};
    else if (fault && fault->kind == Fault::Kind::body)
        reply = {fault->text};
    else
        reply = page(request, *noted, user, response);

    response.status = reply.status;
    for (const std::string& cookie : reply.cookies)
        response.set_header("Set-Cookie", cookie);
    if (reply.status == 401)
        response.set_header("WWW-Authenticate", "Basic realm=\"Brackmoor\"");
    if (fault && fault->kind == Fault::Kind::cut) {
        const std::string half = reply.body.substr(0, reply.body.size() / 2);
        response.set_content_provider(reply.body.size() + 1, reply.type,
                                      [half](std::size_t offset, std::size_t, httplib::DataSink& sink) {
                                          return offset == 0 && !half.empty() && sink.write(half.data(), half.size());
                                      });
    } else if (reply.status != 304 && !reply.body.empty()) {
        // Handed over in pieces, since the library compresses whole texts: 9 seconds for a daily file.
        response.set_content_provider(
            reply.body.size(), reply.type,
            [body = reply.body](std::size_t offset, std::size_t length, httplib::DataSink& sink) {
                return sink.write(body.data() + offset, length);
            });
    }
    const std::lock_guard lock(mutex);
    noted->status = reply.status;
}

SampleServer::SampleServer(const Options& options) : m(std::make_unique<Parts>(options))
{
    m->port = options.port;
    start();
}

SampleServer::~SampleServer()
{
    stop();
}

int SampleServer::port() const
{
    return m->port;
}

std::string SampleServer::url() const
{
    return "http://127.0.0.1:" + text::fromNumber(m->port) + "/";
}

void SampleServer::writeSettings(const std::string& iniFile) const
{
    pointSettings(iniFile, url());
    trustPackages(iniFile, m->site.signer.publicKey());
}

void SampleServer::start()
{
    if (m->http)
        return;
    m->http = std::make_unique<httplib::Server>();
    httplib::Server& http = *m->http;
    // Without the library's own options: they would let two servers share a port, each with half of the requests.
    http.set_socket_options([this](socket_t socket) {
        const int yes = 1;
        ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        m->listener = socket;
    });
    http.set_tcp_nodelay(true);
    http.set_keep_alive_max_count(1); // a connection that idles would keep one of the few threads
    http.new_task_queue = [] { return new httplib::ThreadPool(16); };
    http.Get(".*", [this](const httplib::Request& request, httplib::Response& response) {
        m->answer(*this, request, {}, response);
    });
    http.Post(".*",
              [this](const httplib::Request& request, httplib::Response& response, const httplib::ContentReader& read) {
                  std::string body;
                  read([&body](const char* data, std::size_t size) {
                      body.append(data, size);
                      return true;
                  });
                  m->answer(*this, request, body, response);
              });

    const std::string host = "127.0.0.1";
    if (m->port == 0)
        m->port = http.bind_to_any_port(host);
    else if (!http.bind_to_port(host, m->port))
        m->port = -1;
    if (m->port < 0) {
        m->http.reset();
        throw Error(errors::network, "The port is taken");
    }
    ::listen(m->listener, SOMAXCONN); // The library lets five clients wait, and each further one comes seconds late.
    m->site.url = url();
    {
        const std::lock_guard lock(m->mutex);
        m->running = true;
    }
    m->thread = std::thread([&http] { http.listen_after_bind(); });
    while (!http.is_running())
        std::this_thread::yield();
}

void SampleServer::stop()
{
    if (!m->http)
        return;
    {
        const std::lock_guard lock(m->mutex);
        m->running = false;
    }
    m->stopped.notify_all();
    m->http->stop();
    m->thread.join();
    m->http.reset();
}

Moment SampleServer::now() const
{
    return m->site.clock.now();
}

void SampleServer::setTime(Moment when)
{
    m->site.clock.set(when);
}

void SampleServer::setTime(std::string_view time)
{
    const std::optional<Moment> moment =
        text::date(time, std::count(time.begin(), time.end(), ':') == 2 ? "hh:nn:ss" : "hh:nn");
    if (!moment)
        throw Error(errors::invalidArgument, "Not a time of the day: " + std::string(time));
    const Moment day = text::fromDays(text::days(now()));
    setTime(day + std::chrono::hours(text::hour(*moment)) + std::chrono::minutes(text::minute(*moment)) +
            std::chrono::seconds(text::second(*moment)));
}

void SampleServer::speed(double times)
{
    m->site.clock.speed(times);
}

void SampleServer::nextDay()
{
    const std::int64_t next = tradingDayFrom(text::days(now()) + 1);
    setTime(text::fromDays(next) + std::chrono::minutes(marketOpen - 10));
}

void SampleServer::newFilesVersion()
{
    m->site.newFilesVersion();
}

void SampleServer::fail(const std::string& page, const Fault& fault, int times)
{
    const std::lock_guard lock(m->mutex);
    m->troubles.push_back({page, fault, times});
}

void SampleServer::heal()
{
    const std::lock_guard lock(m->mutex);
    m->troubles.clear();
}

std::vector<Request> SampleServer::requests() const
{
    return requests("*");
}

std::vector<Request> SampleServer::requests(std::string_view page) const
{
    const std::lock_guard lock(m->mutex);
    std::vector<Request> found;
    for (const std::shared_ptr<Request>& request : m->requests)
        if (means(page, *request))
            found.push_back(*request);
    return found;
}

void SampleServer::clearLog()
{
    const std::lock_guard lock(m->mutex);
    m->requests.clear();
}

std::vector<std::string> SampleServer::logLines() const
{
    return m->site.logLines();
}

void SampleServer::sendMessage(int to, const std::string& text)
{
    m->site.messages.post(author, to, text, text::seconds(now()));
}

const Market& SampleServer::market() const
{
    return m->site.market;
}

}
