#pragma once
// Addresses that come from messages and links, and so from anybody.

#include <string>
#include <string_view>

#include "platform/events/Task.h"

class Suite;

namespace extension {

/// Stands behind an address that is to open in the user's browser and not in the web window.
inline constexpr std::string_view outsideBrowser = "&&ie=1";

/// The address to open: "www.…" gets "https://" in front, and "&&", which separates the fields of a page's command,
/// becomes "&". An error unless it is http or https.
std::string webAddress(std::string_view written);

enum class Opens { outside, inWebWindow };
/// Starts this program once more for the link; tells the user when it is no web address.
Task<void> openLink(Suite& suite, std::string written, Opens where);

}
