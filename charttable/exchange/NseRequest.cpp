#include "charttable/exchange/NseRequest.h"

#include "platform/files/Files.h"
#include "shared/settings/Suite.h"

namespace charttable {

namespace {

bool saysNotFound(const http::Reply& reply)
{
    return reply.status != 200 && Common::ContainsText(reply.bytes, "not found");
}

}

Task<http::Reply> NseRequest::TryGetText(std::string page)
{
    http::Reply reply = co_await m_client.send(SiteClient::plain(std::move(page)));
    if (saysNotFound(reply))
        m_suite.common.WriteLog("XXX");
    co_return reply;
}

Task<std::string> NseRequest::GetText(std::string address, std::string query)
{
    const std::string page = SiteClient::page(address, query);
    http::Reply reply = co_await TryGetText(page);
    if (saysNotFound(reply))
        co_await TryGetText(m_suite.config.setting(defaults::Nse));
    if (reply.status != 200)
        reply = co_await TryGetText(page);
    if (reply.status == 200)
        co_return Common::TrimLeadingLF(reply.text());
    m_client.logRefusal(address, query, reply);
    throw NoPage("Network Error", reply.status);
}

Task<void> NseRequest::GetTextInFile(std::string address, std::string query, std::string path)
{
    if ((co_await m_client.save(m_client.forFile(address, query), path)).status == 200)
        co_return;
    co_await m_suite.common.WaitSeconds(1);
    const http::Reply reply = co_await m_client.save(m_client.forFile(address, query), path);
    if (reply.status == 200)
        co_return;
    m_client.logRefusal(address, query, reply);
    throw NoPage("Service Error", reply.status);
}

std::string NseRequest::GetFileData(const std::string& name) const
{
    return files::read(m_suite.config.fireDir() + files::safeName(name));
}

Task<bool> nseRequest2::GetDataFile(std::string address, std::string query, std::string path, int seconds)
{
    http::Request request = m_client.forFile(SiteClient::page(address, query), {}, seconds);
    m_status = (co_await m_client.save(std::move(request), std::move(path))).status;
    co_return m_status == 200;
}

}
