#pragma once
// What a user can do with a stock from any list: the one table behind all right-click menus. A program makes one and
// changes single rows; a window with rows of its own ("BUY", "SELL") changes a copy of the program's:
//
//     StockActions actions = program.actions;
//     actions.set("BUY", [this](std::string name) { return trade(name, "BUY"); });
//     actions.disable({"EG", "SCREENER"});
//
// A row that nobody has given a function is in no menu, unless it is disabled: then it stands there greyed.

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/events/Task.h"
#include "shared/stock/Interval.h"

class Scripts;
class Suite;

class StockActions
{
public:
    using Function = std::function<Task<void>(std::string name)>;

    /// The rows as the programs in the fox folder have them: through `Calls`, or in the user's browser.
    StockActions(Suite& suite, Scripts& scripts);

    /// Runs a row, whether or not a menu offers it. An empty name, an unknown tag and a row without a function do
    /// nothing. The task doesn't need this object any more.
    Task<void> RightClick(std::string name, std::string_view tag) const;

    // --- Changing rows. A tag that the table doesn't have is an error.

    void set(std::string_view tag, Function function) { row(tag).function = std::move(function); }
    void disable(std::initializer_list<std::string_view> tags);
    void hide(std::initializer_list<std::string_view> tags);
    void show(std::initializer_list<std::string_view> tags); // "PELMAR" begins hidden

    /// Sets "AAN" to a program's way to a new alert. It is called with the day's high as the price, and five days until
    /// the alert expires.
    using AddAlert = std::function<Task<bool>(std::string name, double price, std::string text, int days)>;
    void setAddAlert(AddAlert addAlert);

    // --- Menus

    struct Entry {
        std::string_view caption; // "-" is a separator
        std::string_view tag;
    };
    /// The right-click menu from top to bottom. Separators stand only between entries.
    std::vector<Entry> menu() const;
    /// To be asked when the menu opens: minute bars are there only while the quote service is in use.
    bool isEnabled(std::string_view tag) const;

    /// The tags of an interval's bar chart ("B5", "BD") and chart table ("E5", "ED"), and by the other numbers of the
    /// interval menus those of the web chart and the tracker.
    static std::string barTag(int interval);
    static std::string tableTag(int interval);

private:
    struct Row {
        Function function;
        bool enabled = true;
        bool visible = true;
    };
    Row& row(std::string_view tag);

    Suite* m_suite;
    Scripts* m_scripts;
    std::vector<Row> m_rows; // in the order of the table
};
