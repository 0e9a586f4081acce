#pragma once
// The portfolio window: boxes, periods or names at the left, the trades of the current one at the right.

#include "portfolio/boxes/Filters.h"
#include "portfolio/boxes/GroupList.h"
#include "portfolio/common/ListWindow.h"
#include "portfolio/paper/frmPaper.h"
#include "portfolio/positions/PositionList.h"

namespace portfolio {

class frmBox : public ListWindow
{
public:
    explicit frmBox(Session& session);

    /// Shows and fills the window.
    void LoadMe();

    /// Puts quotes into the present rows. Fresh quotes, unlike cached ones, also go into the database, together with
    /// those of names that have no row.
    Task<void> UpdateUsingYahoo2(bool useCache);
    /// Stores the price of every name, listed or not, and fills both lists anew.
    Task<void> UpdateUsingYahoo(bool useCache);
    /// Asks a quote service for the stock of each row, one by one.
    Task<void> UpdateUsingTickSource(bool save);

    desktop::ListView* const lvP = new desktop::ListView(body());

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;

private:
    static constexpr std::string_view stamp = "dd-MMM-YY    hh:mm:ss";

    // --- frmBox.cpp: the lists
    void handleGroupList();
    void handleTradeList();
    void applyColors();
    void setGroupWidth(double twips);
    void showDatabase();
    void PopulateBoxList();
    void rebuildBoxList();
    void RefreshTradeList() { fillTradeList(m_groupByName); }
    void fillTradeList(bool byName);
    void clearTradeList();
    void refreshLists();
    void showPannel();
    void SelectView(ViewBy view);
    void chooseGroup();
    bool isOnName() const { return m_groups.view() == ViewBy::names && m_groups.isOnGroup(); }
    /// The trade of the current row; an error without one.
    const Position& currentTrade() const;

    // --- BoxMenus.cpp
    desktop::MenuState forBoxes() const
    {
        return {.enabled = [this] { return m_groups.view() == ViewBy::boxes; }};
    }
    desktop::MenuLines fileMenus();
    desktop::MenuLines viewMenus();
    desktop::MenuLines stockMenus();
    desktop::MenuLines toolsMenu();
    desktop::MenuLines rightClickMenu();
    void doubleClick();

    // --- BoxFilters.cpp
    void LoadAccountsMenu();
    void chooseAccount(std::optional<std::string> account);
    void filterPeriod(Period period);
    Task<void> setFilterDays();
    Task<void> filterOnPrice();
    void filterThisStock();
    void filterOnly(Filters::Only only);
    void removeFilters();
    void toggleGroupByName();

    // --- BoxEdits.cpp
    Task<void> newPositionLikeCurrent();
    Task<void> NewPosition(std::string name, double price);
    Task<void> editTrade();
    Task<void> deleteTrades();
    Task<void> moveIn();
    Task<void> renameStock();
    Task<std::string> askBoxName(std::string prompt, std::string proposal);
    Task<void> newBox();
    Task<void> editBoxName();
    Task<void> deleteBox();

    // --- BoxCorrections.cpp
    struct Correction;
    Task<void> addBonus();
    Task<void> multiplyPrice();
    Task<void> multiplyQuantity();
    Task<void> copyAs();
    Task<void> correct(Correction correction);

    // --- BoxPrices.cpp
    void showQuotes(const Quotes& quotes);
    void pricesChanged();
    void showTimeOfQuotes();
    /// False when no prices came; the status bar says so.
    Task<bool> fetchPrices();
    void updateEquities();
    void startAutoRefresh();
    Task<void> tick();
    Task<void> updateFunds();
    void refreshFromHoldings();
    Task<void> buildMapping();

    // --- BoxTools.cpp
    Task<void> openDatabase();
    Task<void> openImportManager();
    void openTracker();
    void openPaperTrades();
    Task<void> trackFromHere();
    void rebuildStocksTable();
    Task<void> buildCalendar();
    Task<void> addAlert();
    Task<void> serveCommands();
    Task<void> LinkExecute(std::string command);

    GroupList m_groups{*lvP, m_tools};
    PositionList m_trades{*lv, m_tools, PositionList::Kind::boxes};
    double m_groupWidth = 0;
    bool m_chosenByPress = false; // the press of the mouse that is under way has filled the trade list already

    Filters m_filters;
    std::optional<Period> m_period;
    bool m_filtersRemoved = false;
    std::int64_t FilterDays = 0;
    bool m_groupByName = false;
    bool m_rowsAreGrouped = false; // as shown now; `m_groupByName` is what the menu says

    desktop::WindowRef<frmPaper> m_paper;
    events::Timer Timer1;
    events::Tasks m_link;
};

}
