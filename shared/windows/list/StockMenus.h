#pragma once
// The menus that every window with stocks shares, as lines for `menus().add(m_tasks, …)`. They keep a copy of the
// actions as those are at the call. `stock` says which stock an entry is for; without one, entries do nothing.

#include <functional>
#include <string>

#include "platform/desktop/MenuLine.h"

class StockActions;

using CurrentStock = std::function<std::string()>;

/// "mnuRightClick", which the bar doesn't show. Its entries are named by their tags: "mnurClickBD".
desktop::MenuLines BuildRightClickMenu(const StockActions& actions, CurrentStock stock);

struct IntervalMenu {
    int depth = 0;        // 1: inside the menu that was added last
    std::string shortcut; // of its first entry
    /// In place of the stock's action: gets 2, 5, 15, 100 (daily), 200 (weekly), 300 (the chart in the web) or 1000
    /// (the tracker of moving averages).
    std::function<Task<void>(int interval)> onChoice;
};

/// "mnuBar" and "mnuExcel". Their entries are named by their intervals: "mnuBar100", "mnuExcel15". A window that offers
/// a default interval adds that line behind them.
desktop::MenuLines BuildBarMenu(const StockActions& actions, CurrentStock stock, IntervalMenu menu = {});
desktop::MenuLines BuildExcelMenu(const StockActions& actions, CurrentStock stock, IntervalMenu menu = {});
