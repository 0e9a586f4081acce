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
    /// True when every line came from the server just now. Any other list must not replace the server's.
    bool isServers = false;
};
/// The server's links; without an answer those of the last time.
Task<LinkList> fetchLinks(Suite& suite);

// Parts of a statement, each of which begins with a blank. Texts must come from `quoted`.
std::string SQLValues(const std::vector<std::string>& values);
std::string SQLSet(const std::vector<std::string>& namesAndValues);
std::string SQLWhere(const std::vector<std::string>& namesAndValues);

/// The link as the server will hold it.
Link asStored(Link link);
std::string saveStatement(const Link& link);
std::string deleteStatement(const Link& link);
std::string replaceAllStatements(const std::vector<Link>& links);

}
