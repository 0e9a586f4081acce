#pragma once
// The main window as the rest of the main program sees it: `program.watch()`. This class itself is what stands there
// while there is none, as during "Update Files": no rows, and nothing happens. A test overrides what it looks at.

#include <functional>
#include <string>
#include <string_view>
#include <vector>

class Script;
namespace desktop {
class Window;
struct Key;
}

/// The panels of the status bar, from the left.
enum class StatusPanel {
    status = 1,
    favorites,
    filters,
    period,
    dailyAdvances,
    weeklyAdvances,
    messages,
    fontAndColors,
    filesDate,
    about,
    clock,
};

/// Whose figures the list shows.
enum class Period { daily, weekly };

enum class Rows {
    keep,    // those that are listed, in their order
    rebuild, // one for every stock
};

class MarketWatch
{
public:
    virtual ~MarketWatch() = default;

    /// Shows a text in a panel of the status bar, and the panel too if it was hidden. In place of "Ready..." stands
    /// what `Hooks::readyNotice` says, or else the program's version. In a replay the first panel passes over
    /// "Ready..." and begins every other text with "Simulating - ". The clock's panel also runs `Hooks::clockShown`.
    virtual void ShowMessage(std::string_view /*text*/, StatusPanel = StatusPanel::status) {}

    // --- Rows

    /// Fills the list from the stock collection.
    virtual void LoadScripts(Rows) {}
    /// To be called after records have changed: paints the cells that look different now.
    virtual void refreshRows() {}
    virtual int rowCount() const { return 0; }
    /// The listed stocks, from the top.
    virtual std::vector<const Script*> rows() const { return {}; }
    virtual bool hasRow(const Script&) const { return false; }
    /// Lets a stock into the list or takes it out. The other rows keep their places.
    virtual void showRow(const Script&, bool /*listed*/) {}
    /// The same for every stock.
    virtual void showRows(const std::function<bool(const Script&)>& /*listed*/) {}
    /// Nothing for a stock without a row.
    virtual void setRowToolTip(const Script&, std::string_view /*text*/) {}
    /// The stock of the current row; null in an empty list.
    virtual Script* selected() const { return nullptr; }
    /// The name of that stock, or an empty one, for which the launches and the actions on a stock do nothing.
    std::string selectedName() const;

    virtual void showPeriod(Period) {}
    /// The keys that choose the view and the period, pressed in any window. Sets `handled` for those.
    virtual void viewKey(desktop::Key&) {}

    // --- The window

    /// The owner for dialogs; may be null.
    virtual desktop::Window* asWindow() { return nullptr; }
    /// Does what a click on that entry does, whichever folder brought it.
    virtual void runMenu(std::string_view /*name*/) {}
    /// To be called when a menu of the bar has become visible or hidden. Lines inside the menus need no call.
    virtual void updateMenuBar() {}
    /// To be called when the colours file has changed: takes its look, and shows the daily list anew.
    virtual void applyColors() {}
    /// Brings the window to the front, maximised: the user started the program a second time.
    virtual void showInFront() {}
    /// Ends the program as its user does.
    virtual void close() {}
};
