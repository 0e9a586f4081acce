#include "server/pages/Users.h"

#include <charconv>

#include "server/pages/Site.h"

namespace server {

bool User::mayStore(std::string_view name) const
{
    return administrator || name.substr(0, name.find_first_of(".-")) == std::to_string(id);
}

User takeUser(const Site& site, std::string& path)
{
    User user{firstUser, site.administrator, site.url};
    constexpr std::string_view start = "/users/";
    if (path.starts_with(start)) {
        std::int64_t id = 0;
        const char* end = std::from_chars(path.c_str() + start.size(), path.c_str() + path.size(), id).ptr;
        if (id >= author && *end == '/') {
            user = {id, id == author, site.url + "users/" + std::to_string(id) + "/"};
            path.erase(0, std::size_t(end - path.c_str()));
        }
    }
    while (path.starts_with("//"))
        path.erase(0, 1);
    return user;
}

}
