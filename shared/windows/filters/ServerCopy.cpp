#include "shared/windows/filters/ServerCopy.h"

#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/windows/filters/FilterFile.h"

namespace {

constexpr std::string_view lineEnd = "$$$";

std::string copyName(const Suite& suite, const std::string& userId)
{
    return userId + "-" + Common::ScrambleText(userId, suite.config.commandKey()) + ".txt";
}

}

Task<void> storeOnServer(Suite& suite, std::string name, std::string content)
{
    co_await suite.request.PostText2(suite.config.WebUrl() + "data/post.php",
                                     "id=" + Common::URLEncode(files::safeName(name)),
                                     "data=" + Common::URLEncode(content));
    // The reply doesn't tell whether the text was stored: error pages come with status 200 too.
    const std::string stored = co_await fetchFromServer(suite, name);
    if (stored != content)
        throw Error(errors::server, "The server has not stored it.");
}

Task<std::string> fetchFromServer(Suite& suite, std::string name)
{
    const std::string address = suite.config.WebUrl() + "data/" + Common::URLEncode(files::safeName(name));
    try {
        co_return co_await suite.request.GetText(address, "", 60);
    } catch (const NoPage& error) {
        if (error.status() != 404)
            throw;
    }
    co_return "";
}

Task<void> storeFilters(Suite& suite, std::string userId, std::string content)
{
    std::string copy;
    for (std::string_view line : files::linesIn(content, files::EmptyLines::skip)) {
        if (!text::trim(line).empty())
            copy.append(line).append(lineEnd);
    }
    return storeOnServer(suite, copyName(suite, userId), std::move(copy));
}

Task<std::string> fetchFilters(Suite& suite, std::string userId)
{
    const std::string copy = co_await fetchFromServer(suite, copyName(suite, userId));
    // No line ends before its separator: "$$$" there is part of a name.
    std::string content;
    for (std::string_view rest = copy; !rest.empty();) {
        const std::size_t end = std::min(rest.find(lineEnd, rest.find(filterSeparator)), rest.size());
        if (const std::string_view line = rest.substr(0, end); !text::replace(line, lineEnd, "").empty())
            content.append(line).append("\r\n");
        rest.remove_prefix(std::min(end + lineEnd.size(), rest.size()));
    }
    co_return content;
}
