#pragma once
// The alerts belong to the main program. The others ask it to add or delete one, and read the result from the alerts'
// file. While the main program isn't running, asking is an error.

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "platform/events/Task.h"

class Suite;

/// Asks for a new alert. `expiry` is a day number.
void sendAlert(const Suite& suite, std::string_view name, double price, std::string message, std::int64_t expiry);
/// True once the main program has confirmed that it stored the alert; false when it refused, or stayed silent for half
/// a minute. All programs share one answer, which may be meant for another alert: `isStored` checks.
Task<bool> isAlertTaken(Suite& suite, std::function<bool()> isStored);

/// Deletes the stock's alerts at exactly this price. The main program confirms neither of these two commands.
void deleteAlert(const Suite& suite, std::string_view name, double price);
void deleteAllAlerts(const Suite& suite, std::string_view name);
