// The second way to the maker's files. It answers what this server itself answers at an address, and fetches nothing
// from anywhere else.

#include "platform/text/Text.h"
#include "server/pages/Pages.h"

namespace server {

Reply backPage(const Call& call)
{
    constexpr std::string_view start = "url=", separator = "'''''";
    std::string_view asked = call.query;
    if (!asked.starts_with(start))
        return notFound();
    asked.remove_prefix(start.size());
    const std::string target = text::replace(asked, "%27", "'"); // some clients encode it
    const std::size_t end = target.find(separator);
    if (end == std::string::npos)
        return notFound();
    std::string path = text::replace(decoded(std::string_view(target).substr(0, end)), "~~~~~", "&");
    const std::string query = target.substr(end + separator.size());
    if (!path.starts_with(call.user.url))
        return notFound();
    path.erase(0, call.user.url.size());

    const Page* page = findPage(path);
    if (!page || page->answer == backPage || page->access != Access::login)
        return notFound();
    const Call there{call.site, path, std::string_view(path).substr(std::min(path.size(), page->path.size())),
                     query,     {},   call.user};
    return page->answer(there);
}

}
