#pragma once
// Requests carry no login of a single user, so the server knows its users by the address that each installation was
// given: the whole site stands once more below "users/7/" for user 7. User 1 is the author, an administrator.

#include <cstdint>
#include <string>
#include <string_view>

namespace server {

class Site;

inline constexpr std::int64_t allUsers = 0;
inline constexpr std::int64_t author = 1;
inline constexpr std::int64_t firstUser = 2888; // has the site's own address

struct User {
    std::int64_t id = firstUser;
    bool administrator = false;
    std::string url; // of the site, for this user

    /// Administrators read and write as the author.
    std::int64_t mailbox() const { return administrator ? author : id; }
    bool is(std::int64_t other) const { return other == id || other == mailbox(); }
    /// A user's files begin with the id: "7.txt", "7.2.txt", "7-….txt". Administrators store under any name.
    bool mayStore(std::string_view name) const;
};

/// The user below whose address `path` lies. Takes that part off the path, and leaves one "/" at its beginning.
User takeUser(const Site& site, std::string& path);

}
