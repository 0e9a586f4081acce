#pragma once
// Readings of the server's clock, which all programs of an installation share through the settings file.

#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/events/Clock.h"
#include "platform/files/IniFile.h"

namespace settings {

/// The seconds since 1970 that a reply holds; nothing when it holds something else, such as a page about maintenance.
std::optional<std::int64_t> clockReading(std::string_view reply);

/// A reading with the local time at which it was made: what every program goes on from for the next ten minutes.
files::IniEntries clockEntries(std::int64_t seconds, const events::Clock& clock);

}
