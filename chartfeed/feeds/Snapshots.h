#pragma once
// All stocks at once, from the suite's live feed: one file and one import a snapshot.

#include <string>

#include "platform/events/Task.h"

namespace chartfeed {

struct Session;

/// The current minute bar of each listed stock that has live bars, but for the one that is fed by itself.
Task<void> snapMinutes(Session& session, std::string activeStock);
/// The day's candle of every stock that has traded.
Task<void> snapDays(Session& session);

}
