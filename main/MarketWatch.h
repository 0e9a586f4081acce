#pragma once
// The main window as the rest of the main program sees it. A test puts its own in its place.

#include <string>
#include <string_view>

class MarketWatch
{
public:
    virtual ~MarketWatch() = default;

    /// Writes a panel of the status bar, counted from 1; 1 is the running status.
    virtual void ShowMessage(std::string_view text, int panel = 1) = 0;

    /// Records changed: the cells that look different now are painted again.
    virtual void refreshRows() = 0;
    virtual int rowCount() const = 0;

    /// Fills the list from the stock collection: 1 makes every row anew, 0 keeps the rows and their order.
    virtual void LoadScripts(int mode) = 0;

    /// The refresh setting (0, 10, 20, 30, 40, 60) whose menu entry is checked; 0 is stopped.
    virtual void showRefreshSetting(int setting) = 0;
    virtual void showRefreshMenu(bool visible) = 0;

    /// Brings the window to the front, maximised: the user started the program a second time.
    virtual void showInFront() = 0;

    /// Ends the program as its user does.
    virtual void close() = 0;
};
