#include "shared/exchange/Request2.h"

#include <QUrl>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/ExchangePages.h"
#include "shared/settings/RequestRules.h"
#include "shared/settings/Suite.h"

namespace {

constexpr const char* quoteAgent = "Mozilla/5.0 (Windows NT 6.1; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) "
                                   "Chrome/58.0.3029.110 Safari/537.36";

/// The exchange's site turns away who doesn't look like a browser.
http::Headers browserHeaders(const std::string& site)
{
    return {
        {"authority", QUrl(QString::fromStdString(site)).host().toStdString()},
        {"method", "GET"},
        {"scheme", "https"},
        {"Accept", "text/html,application/xhtml+xml,application/xml;q=0.9,image/avif,image/webp,image/apng,*/*;q=0.8,"
                   "application/signed-exchange;v=b3;q=0.7"},
        {"Accept-Encoding", "gzip, deflate, br, zstd"},
        {"Accept-Language", "en-US,en;q=0.9"},
        {"Cache-Control", "no-cache"},
        {"Pragma", "no-cache"},
        {"Priority", "u=0, i"},
        {"Sec-Ch-Ua", R"("Not/A)Brand";v="8", "Chromium";v="126", "Google Chrome";v="126")"},
        {"Sec-Ch-Ua-Mobile", "?0"},
        {"Sec-Ch-Ua-Platform", "\"Windows\""},
        {"Sec-Fetch-Dest", "document"},
        {"Sec-Fetch-Mode", "navigate"},
        {"Sec-Fetch-Site", "none"},
        {"Sec-Fetch-User", "?1"},
        {"Upgrade-Insecure-Requests", "1"},
        {"User-Agent", "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) "
                       "Chrome/126.0.0.0 Safari/537.36"},
    };
}

http::Request toQuoteService(std::string address)
{
    http::Request request = SiteClient::plain(std::move(address));
    request.headers.emplace_back("User-Agent", quoteAgent);
    return request;
}

http::Request forEffect(const Configuration& config, const std::string& address, const std::string& query)
{
    http::Request request = requests::withLogin(
        config, address + "?" + query + "&rnd=" + text::fromNumber(config.GetTime()), SiteClient::patience);
    requests::addServerHeader(request, config, {});
    return request;
}

void declareForm(http::Request& request)
{
    request.headers.emplace_back("Content-Type", "application/x-www-form-urlencoded");
}

Task<bool> worked(Task<http::Reply> call)
{
    try {
        co_return (co_await call).status == 200;
    } catch (const Error&) {
        co_return false;
    }
}

}

Task<std::string> Request2::GetText(std::string address, std::string query, int seconds, std::string backAddress)
{
    const std::string since = std::exchange(If_Modified_Since, {});
    http::Reply reply;
    for (const std::string* place : {&address, &address, &backAddress}) {
        if (place->empty())
            continue;
        http::Request request = SiteClient::plain(SiteClient::page(*place, query), seconds);
        if (!since.empty())
            request.headers.emplace_back("If-Modified-Since", since);
        reply = co_await m_client.send(std::move(request));
        if (reply.status == 304 && !since.empty())
            co_return "";
        if (reply.status == 200) {
            Last_Modified = reply.header("Last-Modified");
            co_return Common::TrimLeadingLF(reply.text());
        }
    }
    if (!backAddress.empty())
        m_client.logRefusal(backAddress, query, reply);
    throw NoPage("Network Error", reply.status);
}

Task<void> Request2::PostText(std::string address, std::string query)
{
    co_await worked(m_client.send(forEffect(m_suite.config, address, query)));
}

Task<void> Request2::PostText2(std::string address, std::string query, std::string body)
{
    http::Request request = forEffect(m_suite.config, address, query);
    request.method = "POST";
    request.body = std::move(body);
    declareForm(request);
    co_await worked(m_client.send(std::move(request)));
}

Task<http::Reply> Request2::TryGetTextInFile(std::string address, std::string query, std::string path, int seconds,
                                             std::string header)
{
    const Configuration& config = m_suite.config;
    http::Request request = m_client.forFile(address, query, seconds);
    if (Common::ContainsText(address, config.setting(defaults::NseDomain))) {
        request.headers = browserHeaders(config.setting(defaults::Nse));
    } else {
        requests::addServerHeader(request, config, std::move(header));
        declareForm(request);
    }
    return m_client.save(std::move(request), std::move(path));
}

Task<void> Request2::GetTextInFile(std::string address, std::string query, std::string path, int seconds,
                                   std::string header, bool useBackAddress)
{
    http::Reply reply;
    for (const bool last : {false, true}) {
        reply = co_await TryGetTextInFile(address, query, path, seconds, header);
        if (reply.status == 200)
            co_return;
        if (last)
            m_client.logRefusal(address, query, reply);
        co_await m_suite.common.WaitSeconds(1);
    }
    const Configuration& config = m_suite.config;
    if (!useBackAddress || config.useBackUrl == 0 || config.backUrl.empty() ||
        (co_await TryGetTextInFile(config.backUrl, requests::backQuery(address, query), path, seconds, header))
                .status != 200)
        throw NoPage("Service Error", reply.status);
}

Task<bool> Request2::FileExists(std::string address)
{
    return worked(m_client.send(m_client.forFile(address, {})));
}

Task<std::string> Request2::GetYahooCrumb()
{
    // The page sets its cookies although it answers with status 404.
    const http::Reply first = co_await m_client.send(toQuoteService(m_suite.config.setting(defaults::YahooCookies)));
    std::vector<std::string> cookies;
    for (const auto& [name, value] : first.headers)
        if (text::equalNoCase(name, "Set-Cookie"))
            cookies.emplace_back(text::trim(text::piece(value, ';', 0)));
    if (first.status == 0)
        throw NoPage("Network Error", 0);

    http::Request request = toQuoteService(m_suite.config.setting(defaults::YahooApi) + "/v1/test/getcrumb");
    if (!cookies.empty())
        request.headers.emplace_back("Cookie", text::join(cookies, "; "));
    const http::Reply reply = co_await m_client.send(std::move(request));
    // The crumb is kept for good: a page that says "Too Many Requests" must not pass for one.
    if (reply.status != 200 || reply.bytes.empty() || reply.bytes.find_first_of("<{ ") != std::string::npos)
        throw NoPage("Network Error", reply.status);
    co_return reply.text();
}

Task<std::string> Request2::GetYahooData(std::string address)
{
    std::string& crumb = m_suite.config.YahooCrumb;
    if (crumb.empty())
        crumb = co_await GetYahooCrumb();
    const http::Reply reply = co_await m_client.send(toQuoteService(address + "&crumb=" + Common::URLEncode(crumb)));
    co_return reply.status == 200 ? reply.text() : "";
}
