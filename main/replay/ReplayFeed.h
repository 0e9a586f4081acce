#pragma once
// A past day's minutes, in the form of the live feed.

#include <string>

class Scripts;

/// What the feed said at the end of that minute (1 to 375), from the records' opens and minute series. The server's
/// clock stands in that minute, and `Configuration::Simulating` is set.
std::string GetSimulateInnerString(const Scripts& scripts, int minute);
