#include "shared/settings/RequestRules.h"

#include <algorithm>

#include "platform/http/Address.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace requests {

namespace {

/// Whether the address is of the maker's site, or of a server that its start page names as the maker's. Nobody else
/// gets the login or the "Server" header; and where the site is encrypted, neither ever travels in the clear.
bool isMakers(const Configuration& config, const std::string& address)
{
    const std::string site = config.WebUrl();
    return !http::stepsDown(site, address) &&
           std::ranges::any_of(std::array{&site, &config.backUrl, &config.Source1, &config.Source2, &config.Source3},
                               [&](const std::string* server) { return http::sameServer(*server, address); });
}

}

http::Request withLogin(const Configuration& config, std::string address, int seconds)
{
    http::Request request(std::move(address));
    request.limit = std::chrono::seconds(seconds);
    if (isMakers(config, request.address)) {
        request.user = config.setting(defaults::LoginName);
        request.password = config.setting(defaults::LoginPassword);
    }
    return request;
}

void addServerHeader(http::Request& request, const Configuration& config, std::string value)
{
    if (isMakers(config, request.address))
        request.headers.emplace_back("Server", value.empty() ? config.RequestHeader : std::move(value));
}

std::string backQuery(const std::string& address, const std::string& query)
{
    return "url=" + text::replace(address, "&", "~~~~~") + "'''''" + query;
}

void logRefusal(Suite& suite, const std::string& page, const http::Reply& reply)
{
    const std::string status = std::to_string(reply.status);
    suite.common.PostServerLog("Error - " + page + "&http.Status=" + status, 8);
    if (suite.config.AdminUser)
        suite.common.WriteLog(page + "\r\nError in http access. status: " + status + "\r\n" +
                              Common::TrimLeadingLF(reply.text()));
}

}
