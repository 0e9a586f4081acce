#pragma once
// The maker's pages and tables as this program uses them.

#include <string>
#include <string_view>

#include "platform/events/Task.h"
#include "platform/text/Error.h"

class Suite;

namespace extension {

/// Between the fields of a line that the server sends.
inline constexpr std::string_view fieldSeparator = "~~~";

/// The text of one of the server's pages. It replaces no file: a reply with status 200 may be an error page, so the
/// caller reads it first, and then calls `keepCopy`.
Task<std::string> fetchPage(Suite& suite, std::string page, std::string query, int seconds);
/// Keeps a copy of a page in the data folder. If that fails, the page is fetched again next time.
void keepCopy(const Suite& suite, std::string_view name, std::string_view text);
Error unreadableReply();

/// The text without the separator: "~~~" becomes "~~".
std::string withoutSeparator(std::string text);
/// `Common::SQLQuote`, and backslashes doubled: the server's tables read them as escapes.
std::string quoted(std::string_view text);
/// An error with the server's own words unless it answers "OK".
void needOK(std::string_view reply);
/// Several statements, joined by ";", are applied together or not at all.
Task<void> execute(Suite& suite, std::string statements);

}
