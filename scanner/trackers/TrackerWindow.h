#pragma once

#include "platform/desktop/StatusBar.h"
#include "platform/desktop/Window.h"
#include "scanner/loop/Live.h"
#include "scanner/loop/Progress.h"
#include "shared/stock/ScriptFields.h"
#include "shared/windows/list/ListTools.h"
#include "shared/windows/start/Sibling.h"

namespace scanner {

/// What the three trackers have in common: a row a stock above a status bar, the stock menus, the stored layout, and
/// one piece of long work at a time, which ends with the window.
class TrackerWindow : public desktop::Window
{
public:
    desktop::ListView* lv = new desktop::ListView(body());

    bool isWorking() const { return !m_work.idle(); }

protected:
    /// `section` names it in the colours file and the columns file.
    TrackerWindow(start::Sibling& sibling, std::string section);
    void onUnload() override;

    /// Does nothing while other work runs.
    void startWork(Task<void> work) { m_work.startIfIdle(std::move(work)); }
    /// For menu lines that start work: they are disabled while other work runs.
    desktop::MenuState whileIdle(std::function<bool()> checked = {}) const;

    /// True when a later trading day than that of the program's start has come, which the window then says. The prices
    /// of that day don't belong beside the program's figures.
    Task<bool> isOfPastDay();
    /// Says in the window when such a day has come, or the prices have become old. Also runs every minute.
    Task<void> watchDay();
    /// What a window says that takes prices only at the user's command.
    virtual std::string oldPrices() const { return {}; }

    // --- Menus and panels

    enum class Shortcuts { none, firstIntervals };
    void addStockMenus(Shortcuts shortcuts);
    desktop::MenuLines columnsMenu();

    /// Adds `leading`, of which the first panel is for messages, then the panels that all trackers have.
    void addPanels(std::vector<desktop::Panel> leading);
    void ShowMessage(std::string_view text, int panel = 1, std::string_view toolTip = {});
    void showCount(std::string_view toolTip = {});
    void showFilteredCount(std::string_view toolTip = {});
    virtual void showTime();
    void showSorting();

    // --- Rows

    /// Banned stocks are red.
    desktop::ListRow& addRow(const Script& stock, desktop::Color red);
    void sortAgain();

    // --- The groups to which the percentage trackers can be narrowed

    struct Group {
        std::string_view name; // of its menu line
        bool ScriptFields::*flag;
        bool ticked = false;
    };
    enum { futures, nifty, bank, favorites };
    Group m_groups[4] = {{"mnuInFuture", &ScriptFields::inFuture},
                         {"mnuInNifty", &ScriptFields::inNifty},
                         {"mnuInBank", &ScriptFields::inBank},
                         {"mnuInFavorite", &ScriptFields::inFavorite}};
    desktop::MenuLine groupLine(int group, std::string_view caption, std::string_view shortcut = {});
    bool isInTickedGroups(const Script& stock) const;
    void removeGroups();

    virtual void ApplyFilter() = 0;

    start::Sibling& m_sibling;
    Suite& m_suite;
    Scripts& m_scripts;
    PriceWatch m_prices;
    ListTools m_tools;
    events::Tasks m_tasks;

private:
    Task<void> trade(std::string side, std::string name);

    events::Timer m_dayWatch;
    events::Tasks m_work;
};

}
