#pragma once
// What narrows the market watch. A stock is listed when it passes all that is in force: the "Filter - Only" ticks, the
// conditions chosen in the picker, and the code filters. Rows come and go when a filter changes, and with the automatic
// refresh also when a price does.

#include <functional>
#include <string>
#include <vector>

#include "main/filters/FilterChoice.h"
#include "platform/desktop/MenuLine.h"
#include "platform/desktop/Window.h"

class Configuration;
class Program;
class Script;
class frmFilters;

class Filters
{
public:
    explicit Filters(Program& program);
    ~Filters();
    Filters(const Filters&) = delete;

    // --- What is in force

    /// The code filters, as `Scripts::FormatScript` rewrote them. They count from the next `ApplyFilter` on.
    std::vector<std::string> SQLScripts;
    /// Makes this the only code filter.
    void AddFreeScript(std::string code) { SQLScripts = {std::move(code)}; }

    const FilterChoice& SelectedFilters() const { return m_choice; }

    /// The ticks of the menus. That of the favourites is `Configuration::Favorite`.
    struct Ticks {
        bool futures = false;
        bool nifty = false;
        bool bank = false;
        bool autoRefresh = false;
        bool notification = false;
    };
    const Ticks& ticks() const { return m_ticks; }

    /// A code filter that fails on a stock doesn't hold for it.
    bool PassesFilters(const Script& stock) const;

    // --- The list

    /// Adds and removes rows until the list has just the stocks that pass the filters.
    void ApplyFilter();
    /// Drops the conditions and the code filters; the ticks stay in force.
    void FilterRemove();
    /// The same, as a command of another window. The server's log notes it.
    void RemoveAllFilters();

    /// Called when rows came or went, by a command or in a refresh: `program.watch().rows()` has those that are left.
    std::function<void()> onRowsChanged = [] {};

    // --- Commands

    /// "mnuFilter" with its own entries, for any window. The code filters' entries may follow it.
    desktop::MenuLines menu();

    void FiltersOpen();
    /// A click on that entry of the picker.
    void pick(int number);
    void FilterFuturesStocks();
    void FilterNiftyStocks();
    void FilterBankStocks();
    void FilterFavoriteStocks();
    void AutoRefreshFilters();
    /// `key` is "Favorites-1" or "Favorites-2".
    Task<void> SaveFiltersInFavorites(std::string key);
    void ApplyFavoritesFilters(const std::string& key);

    /// The main window's keys, for windows that work on its list. Sets `handled` for those that it knows.
    void KeyDown(desktop::Key& key);

private:
    void restore();
    void closePicker();
    void setPickerSize(int size);
    void choiceReplaced();
    bool isFiltering() const;
    void toggleList(bool Ticks::*list, bool Ticks::*other, const std::string& name);
    void toggleNotification();
    void logSwitch(const std::string& name, bool on, int level);
    bool followsPrices() const;
    void UpdateFilterMembership(const Script& stock);
    void showCount();
    void tellRowsChanged();

    Program& m_program;
    Configuration& m_config;
    FilterChoice m_choice;
    Ticks m_ticks;
    bool m_rowsChanged = false;  // in this refresh
    bool m_wasFiltering = false; // when the list was last filled
    desktop::WindowRef<frmFilters> m_picker;
    events::Tasks m_tasks;
};
