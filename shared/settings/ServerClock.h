#pragma once
// Readings of the server's clock, which all programs of an installation share through the settings file. What follows
// from them is MarketTime's.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/events/Clock.h"
#include "platform/files/IniFile.h"

namespace settings {

/// The seconds since 1970 that a reply holds; nothing when it holds something else, such as a page about maintenance.
std::optional<std::int64_t> clockReading(std::string_view reply);

/// A reading with the local time at which it was made, from which every program counts on.
files::IniEntries clockEntries(std::int64_t seconds, const events::Clock& clock);

/// The server's seconds by the last reading in a settings file. Nothing when there is none, or one from the future: it
/// was made before the computer's clock was set back.
std::optional<std::int64_t> countedOn(const std::string& iniFile, const events::Clock& clock);

std::int64_t nearestMinute(std::int64_t seconds);

}
