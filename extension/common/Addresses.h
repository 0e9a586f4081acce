#pragma once
// Addresses that come from messages and links, and so from anybody.

#include <string>
#include <string_view>

#include "platform/events/Task.h"

class Suite;

namespace extension {

/// Behind an address: not in the web window, but in the user's browser.
inline constexpr std::string_view outsideBrowser = "&&ie=1";

/// "www.…" gets "https://" in front. Without "&&", which separates the fields of a page's command. An error unless it
/// is http or https.
std::string webAddress(std::string_view written);

enum class Opens { outside, inWebWindow };
/// Starts this program once more for it; tells the user when it is no web address.
Task<void> openLink(Suite& suite, std::string written, Opens where);

}
