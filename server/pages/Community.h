#pragma once
// What users write to each other, and the links that the administrator keeps for them. Any thread may call these.

#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "server/pages/Users.h"

namespace server {

class Messages
{
public:
    /// Begins with the author's welcome, which is new to nobody.
    Messages();

    void post(std::int64_t from, std::int64_t to, std::string_view text, std::int64_t seconds);
    /// The lines of the messages after an id that the reader may see; from then on they are no longer new to the
    /// reader. The author sees everybody's, or those with one `partner`.
    std::string read(const User& reader, std::int64_t after, std::int64_t partner);
    /// How many messages are new to the reader, and how many of these went to all users: "2,1".
    std::string news(const User& reader) const;
    /// Deletes a message. False when it is neither from nor to this user, who is no administrator.
    bool remove(const User& user, std::int64_t id);

private:
    struct Message {
        std::int64_t id, from, to;
        std::string text;
        std::int64_t seconds;
        std::set<std::int64_t> readBy;

        bool isNewTo(std::int64_t reader) const;
    };
    mutable std::mutex m_mutex;
    std::vector<Message> m_messages;
    std::int64_t m_lastId = 0;
};

class Links
{
public:
    Links();

    struct Change {
        enum class Kind { insert, update, remove, clear } kind;
        std::int64_t id = 0;
        std::string link, text;
    };
    /// Applies all changes, or none when one updates a link that isn't there.
    bool apply(const std::vector<Change>& changes);
    std::string lines() const;

private:
    struct Link {
        std::int64_t id;
        std::string link, text;
    };
    mutable std::mutex m_mutex;
    std::vector<Link> m_links;
    std::int64_t m_lastId = 0; // No id is used twice: a window with an old list can't change the wrong link.
};

}
