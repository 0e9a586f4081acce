#pragma once
// The choice of days for a history table, in the main window and in the table's own.

#include <functional>
#include <optional>

#include "platform/desktop/MenuLine.h"

namespace desktop {
class Window;
}
class Suite;

/// "mnuHistory", with entries named by their days: "mnuDaysHistory30". "Custom..." gives no number.
desktop::MenuLines BuildHistoryMenu(std::function<Task<void>(std::optional<int> days)> onChoice);

/// 0 when the user gave none.
Task<int> askHistoryDays(Suite& suite, desktop::Window* owner);
