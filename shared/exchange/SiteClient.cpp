#include "shared/exchange/SiteClient.h"

#include "platform/files/Files.h"
#include "shared/settings/RequestRules.h"
#include "shared/settings/Suite.h"

SiteClient::SiteClient(Suite& suite) : m_suite(suite), m_client(suite.clock) {}

std::string SiteClient::page(const std::string& address, const std::string& query)
{
    return query.empty() ? address : address + "?" + query;
}

http::Request SiteClient::plain(std::string page, int seconds)
{
    http::Request request(std::move(page));
    request.limit = std::chrono::seconds(seconds);
    return request;
}

http::Request SiteClient::forFile(const std::string& address, const std::string& query, int seconds) const
{
    const std::string number = query.empty() ? "" : "&rnd=" + m_suite.config.GetRandom();
    return requests::withLogin(m_suite.config, page(address, query) + number, seconds);
}

Task<http::Reply> SiteClient::send(http::Request request)
{
    try {
        co_return co_await m_client.send(std::move(request));
    } catch (const http::NoReply&) {
        co_return http::Reply{};
    }
}

Task<http::Reply> SiteClient::save(http::Request request, std::string path)
{
    request.mostBytes = http::largestFile;
    http::Reply reply = co_await send(std::move(request));
    if (reply.status == 200)
        files::replace(path, reply.bytes);
    co_return reply;
}

void SiteClient::logRefusal(const std::string& address, const std::string& query, const http::Reply& reply)
{
    if (reply.status != 0)
        requests::logRefusal(m_suite, address + "?" + query, reply);
}
