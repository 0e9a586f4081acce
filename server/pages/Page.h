#pragma once
// What a page is: a function of the request and the site.

#include <string>
#include <string_view>
#include <vector>

#include "server/pages/Site.h"

namespace server {

/// A request that may see its page.
struct Call {
    Site& site;
    std::string_view path;  // decoded, without the "/" at its beginning
    std::string_view name;  // what follows the page's own path, for pages that end in "/"
    std::string_view query; // as sent
    std::string_view body;  // as sent
    User user;
    std::string_view cookies;

    /// A value of the query, decoded or as sent; empty when it isn't there.
    std::string value(std::string_view key) const;
    std::string_view raw(std::string_view key) const;
    int number(std::string_view key) const;
    /// All of the body after "data=", as sent: posted texts hold "&" and line breaks of their own.
    std::string_view data() const;
};

struct Reply {
    std::string body;
    int status = 200;
    std::string type = "text/plain; charset=utf-8";
    std::vector<std::string> cookies; // to be set
};

inline Reply notFound()
{
    return {"Not found\r\n", 404};
}

inline Reply forbidden()
{
    return {"Forbidden\r\n", 403};
}

/// "%26" and its like as the characters that they stand for; a "+" stays.
std::string decoded(std::string_view text);

/// Three letters of the key for each byte.
std::string scrambled(std::string_view text, std::string_view key);

}
