#include "extension/common/Server.h"

#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace extension {

Task<std::string> fetchPage(Suite& suite, std::string page, std::string query, int seconds)
{
    co_return text::decode(co_await suite.request.GetFile(suite.config.aspUrl() + page, query, seconds, {}, false));
}

void keepCopy(const Suite& suite, std::string_view name, std::string_view text)
{
    try {
        files::replace(suite.config.fireDir() + std::string(name), text);
    } catch (const Error&) {
    }
}

Error unreadableReply()
{
    return Error(errors::server, "The server's reply can't be read");
}

std::string withoutSeparator(std::string text)
{
    while (text::contains(text, fieldSeparator))
        text = text::replace(text, fieldSeparator, "~~");
    return text;
}

std::string quoted(std::string_view text)
{
    return Common::SQLQuote(text::replace(text, "\\", "\\\\"));
}

void needOK(std::string_view reply)
{
    constexpr std::size_t longestReason = 200;
    if (reply == "OK")
        return;
    if (reply.empty() || reply.starts_with('<') || reply.size() > longestReason)
        throw unreadableReply();
    throw Error(errors::server, std::string(reply));
}

Task<void> execute(Suite& suite, std::string statements)
{
    needOK(co_await suite.request.ExecuteSQL(statements, 1, 1));
}

}
