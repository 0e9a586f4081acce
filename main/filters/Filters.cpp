#include "main/filters/Filters.h"

#include <algorithm>
#include <utility>

#include "main/Program.h"
#include "main/alerts/AlertDesk.h"
#include "main/filters/frmFilters.h"
#include "main/hooks/Hooks.h"
#include "main/notifications/Notifications.h"
#include "main/refresh/LiveRefresh.h"
#include "platform/text/Numbers.h"
#include "shared/alerts/Alerts.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using desktop::MenuLine;
using desktop::MenuLines;
namespace keys = desktop::keys;

namespace {

constexpr const char* firstSet = "Favorites-1";
constexpr const char* secondSet = "Favorites-2";

Alert membershipNote(const Script& stock, bool added)
{
    constexpr int typeWithoutText = 4;
    return Alerts::GetNewAlert(typeWithoutText, "Note - " + stock.iName + " - " + text::fromNumber(stock.Price),
                               added ? "ADDED In Filter Scripts" : "REMOVED From Filter Scripts",
                               desktop::rgb(0, 128, 0),
                               "dLow: " + text::fromNumber(stock.dLow) + "; dHigh: " + text::fromNumber(stock.dHigh));
}

}

Filters::Filters(Program& program) : m_program(program), m_config(program.suite.config)
{
    Hooks& hooks = program.hooks;
    MenuLines lines = menu();
    lines.push_back(placeFor("mnuSQLFilters"));
    hooks.menus.add(lines);
    hooks.menus.add({{1,
                      "mnuFiltersNotificationON",
                      "&Filters Notification - ON",
                      [this] { toggleNotification(); },
                      {.checked = [this] { return m_ticks.notification; }}}});
    hooks.listKeys.push_back({keys::escape, 0, [this] {
                                  if (m_program.watch().rowCount() != m_program.scripts.Count())
                                      FilterRemove();
                              }});

    hooks.refresh.filter = [this](Script& stock) {
        if (followsPrices())
            UpdateFilterMembership(stock);
    };
    hooks.refresh.filteredCount = [this] {
        if (followsPrices())
            showCount();
        if (m_rowsChanged)
            tellRowsChanged();
    };
    hooks.readyNotice = [this] {
        return m_ticks.futures ? "Filtered Future Stocks only..."
               : m_ticks.nifty ? "Filtered Nifty Stocks only..."
                               : "";
    };
    program.alertDesk.onlyFutures = [this] { return m_ticks.futures; };
    hooks.opened.add([this] { restore(); });
    hooks.newFiles.add([this] { FilterRemove(); });
    hooks.closing.add([this] { closePicker(); });
}

Filters::~Filters()
{
    delete m_picker.get();
}

/// Each main window begins without filters, but for the two ticks that are stored.
void Filters::restore()
{
    m_choice = {};
    m_ticks = {};
    m_wasFiltering = false;
    SQLScripts.clear();
    m_config.FilterLoaded = false;
    m_program.watch().ShowMessage("Click to Filter...", StatusPanel::filters);
    auto stored = [this](std::string_view key) {
        return m_program.suite.common.ReadIniValue(key, "Settings") == "True";
    };
    if (stored("OnlyFutures"))
        FilterFuturesStocks();
    else if (stored("OnlyNifty"))
        FilterNiftyStocks();
}

MenuLines Filters::menu()
{
    auto tick = [this](std::string_view name, std::string_view caption, void (Filters::*toggle)(), bool Ticks::*on) {
        return MenuLine(1, name, caption, [this, toggle] { (this->*toggle)(); },
                        {.checked = [this, on] { return m_ticks.*on; }});
    };
    auto size = [this](int number, std::string_view caption) {
        return MenuLine(2, "mnuFilterSize" + std::to_string(number), caption, [this, number] { setPickerSize(number); },
                        {.checked = [this, number] { return m_config.FilterWindowsSize() == number; }});
    };
    const MenuLine separator{1, "", "-"};
    return {
        {0, "mnuFilter", "F&ilters"},
        {1, "mnuFiltersOpen", "Open", "Ctrl+F", [this] { FiltersOpen(); }},
        {1, "mnuFilterRemove", "Remove", "Ctrl+R", [this] { FilterRemove(); }},
        separator,
        {1, "mnuRefreshFilters", "Refresh", "Ctrl+Z", [this] { ApplyFilter(); }},
        tick("mnuAutoRefreshFilters", "Refresh - Automatic ON", &Filters::AutoRefreshFilters, &Ticks::autoRefresh),
        separator,
        {1, "mnuFiltersSaveInFavorites1", "Save - In Favorites-1", "Ctrl+F1",
         [this] { return SaveFiltersInFavorites(firstSet); }},
        {1, "mnuFiltersSaveInFavorites2", "Save - In Favorites-2", "Ctrl+F2",
         [this] { return SaveFiltersInFavorites(secondSet); }},
        {1, "mnuFiltersApplyFavorites1", "Apply -  Favorites-1", "Shift+F1",
         [this] { ApplyFavoritesFilters(firstSet); }},
        {1, "mnuFiltersApplyFavorites2", "Apply -  Favorites-2", "Shift+F2",
         [this] { ApplyFavoritesFilters(secondSet); }},
        separator,
        {1, "mnuFilterWindowSize", "Window Size"},
        size(0, "Smaller"),
        size(1, "Medium"),
        size(2, "Larger"),
        separator,
        tick("mnuFilterFutures", "Filter - Only »  Future Stocks", &Filters::FilterFuturesStocks, &Ticks::futures),
        tick("mnuFilterNiftyStocks", "Filter - Only »  Nifty Stocks", &Filters::FilterNiftyStocks, &Ticks::nifty),
        tick("mnuFilterBankStocks", "Filter - Only »  Bank Stocks", &Filters::FilterBankStocks, &Ticks::bank),
        {1,
         "mnuFilterFavoriteStocks",
         "Filter - Only »  Favorite Stocks",
         [this] { FilterFavoriteStocks(); },
         {.checked = [this] { return m_config.Favorite() == 1; }}},
        separator,
    };
}

void Filters::KeyDown(desktop::Key& key)
{
    key.handled = true;
    if (key.code == keys::pause && m_config.Simulating) {
        m_program.refresh.RefreshInterval(0);
    } else if (key.is('R', keys::ctrl)) {
        RemoveAllFilters();
    } else if (key.code == keys::f1 || key.code == keys::f1 + 1) {
        const char* set = key.code == keys::f1 ? firstSet : secondSet;
        if (key.shift == keys::ctrl)
            m_tasks.start(SaveFiltersInFavorites(set));
        else
            ApplyFavoritesFilters(set);
    } else {
        key.handled = false;
        m_program.watch().viewKey(key);
    }
}

// --- The list

bool Filters::PassesFilters(const Script& stock) const
{
    if ((m_ticks.futures && !stock.inFuture) || (m_config.Favorite() == 1 && !stock.inFavorite) ||
        (m_ticks.nifty && !stock.inNifty) || (m_ticks.bank && !stock.inBank) || !m_choice.allows(stock))
        return false;
    try {
        return std::ranges::all_of(SQLScripts, [&](const std::string& code) { return stock.ExecuteSQL(code); });
    } catch (const Error&) {
        return false; // The formula divides by the range of a stock that hasn't moved yet, say.
    }
}

void Filters::ApplyFilter()
{
    MarketWatch& watch = m_program.watch();
    // Rows that filters let back in stand at the end. Once nothing filters, all are listed in the order of the files.
    if (std::exchange(m_wasFiltering, isFiltering()) && !m_wasFiltering)
        watch.LoadScripts(Rows::rebuild);
    else
        watch.showRows([this](const Script& stock) { return PassesFilters(stock); });
    showCount();
    watch.ShowMessage("Ready...");
    tellRowsChanged();
}

void Filters::FilterRemove()
{
    m_choice.clear();
    SQLScripts.clear();
    choiceReplaced();
    m_config.FilterLoaded = false;
    ApplyFilter();
}

void Filters::RemoveAllFilters()
{
    FilterRemove();
    m_program.watch().ShowMessage("Click to Filter...", StatusPanel::filters);
    m_program.suite.common.PostServerLog("Filter - Removed", 3);
}

bool Filters::isFiltering() const
{
    return m_ticks.futures || m_ticks.nifty || m_ticks.bank || m_config.Favorite() == 1 || m_choice.anyCondition() ||
           !SQLScripts.empty();
}

bool Filters::followsPrices() const
{
    return m_ticks.autoRefresh && (m_config.FilterLoaded || !SQLScripts.empty());
}

void Filters::UpdateFilterMembership(const Script& stock)
{
    const bool passes = PassesFilters(stock);
    if (passes == m_program.watch().hasRow(stock))
        return;
    m_program.watch().showRow(stock, passes);
    m_rowsChanged = true;
    Notifications& notifications = m_program.notifications;
    if (m_ticks.notification && (stock.inFuture || !notifications.switches.NotifyFutureStocks))
        notifications.Add(stock, membershipNote(stock, passes), false);
}

void Filters::showCount()
{
    MarketWatch& watch = m_program.watch();
    watch.ShowMessage(isFiltering() ? "Filtered: " + std::to_string(watch.rowCount()) + " Scripts found..."
                                    : "Click to Filter...",
                      StatusPanel::filters);
}

void Filters::tellRowsChanged()
{
    m_rowsChanged = false;
    events::guarded(onRowsChanged);
}

// --- The ticks

void Filters::FilterFuturesStocks()
{
    toggleList(&Ticks::futures, &Ticks::nifty, "Future Stocks");
}

void Filters::FilterNiftyStocks()
{
    toggleList(&Ticks::nifty, &Ticks::futures, "Nifty Stocks");
}

void Filters::toggleList(bool Ticks::*list, bool Ticks::*other, const std::string& name)
{
    m_ticks.*list = !(m_ticks.*list);
    m_ticks.*other = false;
    m_program.suite.common.StoreChoices(
        {{"OnlyFutures", m_ticks.futures ? "True" : "False"}, {"OnlyNifty", m_ticks.nifty ? "True" : "False"}},
        "Settings");
    ApplyFilter();
    logSwitch(name, m_ticks.*list, 4);
}

void Filters::FilterBankStocks()
{
    m_ticks.bank = !m_ticks.bank;
    ApplyFilter();
    logSwitch("Bank Stocks", m_ticks.bank, 4);
}

void Filters::FilterFavoriteStocks()
{
    const bool on = m_config.Favorite() != 1;
    m_config.Favorite(on);
    ApplyFilter();
    m_program.watch().ShowMessage(on ? "Showing Favorites..." : "Click to Favorite ", StatusPanel::favorites);
    m_program.suite.common.PostServerLog(on ? "Showing Favorites..." : "Click to Favorites", 5);
}

void Filters::AutoRefreshFilters()
{
    m_ticks.autoRefresh = !m_ticks.autoRefresh;
    m_ticks.notification &= m_ticks.autoRefresh;
    logSwitch("AutoRefresh", m_ticks.autoRefresh, 2);
}

void Filters::toggleNotification()
{
    m_ticks.notification = !m_ticks.notification;
    m_ticks.autoRefresh |= m_ticks.notification;
    logSwitch("Notification", m_ticks.notification, 2);
}

void Filters::logSwitch(const std::string& name, bool on, int level)
{
    m_program.suite.common.PostServerLog("Filters - " + name + (on ? " ON" : " OFF"), level);
}

// --- The two saved sets

Task<void> Filters::SaveFiltersInFavorites(std::string key)
{
    Suite& suite = m_program.suite;
    if (!m_config.FilterLoaded)
        co_return co_await suite.tell("No Filters Selected to Save. Please Select Filters and Save Again.");
    const std::string set = m_choice.text();
    const std::string other = key == firstSet ? secondSet : firstSet;
    if (suite.common.ReadIniValue(other, "Settings") == set)
        co_return co_await suite.tell("You are Saving Filters in " + key + "\nSame Filters Already Saved in " + other +
                                      "\nPlease try with different Filters ");
    files::writeIni(suite.common.DefaultIniFile(), "Settings", key, set); // a failure is an error here
    m_program.watch().ShowMessage("Filters Saved in " + key);
}

void Filters::ApplyFavoritesFilters(const std::string& key)
{
    m_choice = FilterChoice::fromText(m_program.suite.common.ReadIniValue(key, "Settings"));
    m_config.FilterLoaded |= m_choice.anyCondition();
    choiceReplaced();
    ApplyFilter();
    m_program.watch().ShowMessage("Applied Filters " + key);
}

// --- The picker

void Filters::FiltersOpen()
{
    if (!m_picker) {
        m_choice.forgetModes();
        m_picker = desktop::makeWindow<frmFilters>(m_program.suite, *this);
        m_picker->onPeriod = [this](Period period) { m_program.watch().showPeriod(period); };
    }
    m_picker->toFront();
}

void Filters::closePicker()
{
    if (m_picker)
        m_picker->unload();
}

void Filters::setPickerSize(int size)
{
    if (size == m_config.FilterWindowsSize())
        return;
    m_config.FilterWindowsSize(size);
    if (!m_picker)
        return;
    closePicker();
    FiltersOpen();
}

void Filters::choiceReplaced()
{
    if (m_picker)
        m_picker->RefreshSelection();
}

void Filters::pick(int number)
{
    const bool removes = number == FilterChoice::removeAll;
    if (removes && m_choice[number] && SQLScripts.empty())
        return;
    const bool logged = removes ? m_config.FilterLoaded : !m_choice[number] && number != FilterChoice::onlyOne;
    m_choice.pick(number);
    m_config.FilterLoaded = m_choice.anyCondition();
    if (logged)
        m_program.suite.common.PostServerLog("Filters - " + frmFilters::captionOf(number), 4);
    if (removes)
        SQLScripts.clear();
    if (number != FilterChoice::stopSmartSelection && number != FilterChoice::onlyOne)
        ApplyFilter();
}
