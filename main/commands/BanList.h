#pragma once
// The exchange's list of the stocks in which no new futures and options positions may be opened today.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/events/Task.h"

class Program;

/// Nothing when the text is no such list, an error page say.
std::optional<std::vector<std::string>> bannedStocks(std::string_view list);

/// Fetches the list, marks its stocks and shows it. A mark is never taken away.
Task<void> showBanList(Program& program);
