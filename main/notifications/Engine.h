#pragma once
// The notification engine: what a stock's latest move means. It keeps nothing between calls: what makes a signal new is
// in the stock's record, so it must see the record after `Script::Refresh` and before `RefreshAfterNotifications`.

#include <cstdint>
#include <functional>

struct Alert;
class NotifySwitches;
class Script;

/// Takes one note. `bAlert`: it is for the outside notifier too.
using NoteTaker = std::function<void(const Script& record, const Alert& note, bool bAlert)>;

/// Raises a note for each signal that the switches ask for: spikes, breaks of the day's high, low and open, then the
/// chosen conditions.
void DisplayNotifications(Script& record, const NotifySwitches& switches, std::int64_t ServerTime,
                          const NoteTaker& take);
