#pragma once
// The server's table of links: its lines, and the statements that change it.

#include <cstdint>
#include <string>
#include <vector>

#include "platform/events/Task.h"

class Suite;

namespace extension {

struct Link {
    std::int64_t id = 0; // 0: not stored yet
    std::string link;
    std::string text;
};

struct LinkList {
    std::vector<Link> links;
    /// Every line of it came from the server just now. Any other list must not replace the server's.
    bool isServers = false;
};
/// Without an answer, those of the last time.
Task<LinkList> fetchLinks(Suite& suite);

// Texts come quoted. Each of these begins with a blank.
std::string SQLValues(const std::vector<std::string>& values);
std::string SQLSet(const std::vector<std::string>& namesAndValues);
std::string SQLWhere(const std::vector<std::string>& namesAndValues);

/// As the server will hold it.
Link asStored(Link link);
std::string saveStatement(const Link& link);
std::string deleteStatement(const Link& link);
std::string replaceAllStatements(const std::vector<Link>& links);

}
