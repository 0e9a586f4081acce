#pragma once
// The window of a chart table. frmOxa3.cpp loads and refreshes it; Commands.cpp has its menus and status bar,
// Maintenance.cpp the split and the administrator's commands.
//
// A load and a refresh never overlap: a load ends the refresh that waits, and while it runs no tick and no command that
// loads is taken. An open dialog stops neither.

#include "charttable/common/StockWindow.h"
#include "charttable/table/ChartTable.h"

namespace charttable {

/// `section` of the parameter file is "Settings", or one of the scanner's.
Task<void> OpenChartTable(start::Sibling& sibling, std::string name, int interval, std::string section);

class frmOxa3 : public StockWindow
{
public:
    frmOxa3(start::Sibling& sibling, const std::string& name, int interval);

    /// Loads the table and shows the window: see StockWindow::open.
    events::Answer<bool> LoadChart(std::string_view section);
    ChartTable& table() { return m_table; }
    /// Neither a load nor a refresh is under way.
    bool isIdle() const { return !m_loading && m_refresh.idle() && !m_table.prices().isFetching(); }

protected:
    void onLoad() override;
    void onUnload() override;
    void onKeyDown(desktop::Key& key) override;
    std::string TradeNote(const desktop::ListRow& row) const override;

private:
    enum Panel { notice = 1, price, bar, excel, settings, macd, stochastics, rsi, frame, view, alerts };

    void Initialize();
    Task<void> loadTable(TechParams params, ChartTable::Prices prices);
    Task<bool> takeNewDay();
    Task<void> reload(TechParams params, ChartTable::Prices prices);
    void showTable();
    void showChanges();
    void tick();
    Task<void> refresh();
    void showDefaultNotice();
    void showDay();
    void SetColumnProfile(std::string name);
    void showVolumeOfView();
    void hideVolumeOfIndex();
    void resetColumns();
    void saveProfile();
    void goTo(const std::string& time);

    // Commands.cpp
    void buildMenus();
    void BuildStatusBar();
    void showParameters();
    Task<void> editParameters();
    Task<void> addAlert();
    void setAlertsOn(bool on);
    void toggleAlertsAlwaysOn();
    void copy();
    Task<void> closeAllPrograms();
    Task<void> showHelp();

    // Maintenance.cpp
    Task<std::optional<std::string>> ask(std::string prompt, std::string proposed);
    Task<void> applySplit();
    Task<void> loadMaxData();
    void showReport();
    Task<void> askVariance(std::string side);
    Task<void> createImportFile();

    ChartTable m_table;
    std::string m_view;
    double m_volumeOfView = 0; // the width of the column that an index hides
    bool m_loading = false;
    bool m_alertsAlwaysOn = false;
    std::string m_trouble; // why prices may be missing
    events::Timer m_ticks;
    events::Timer m_secondEscape; // runs while another Esc closes the window
    events::Tasks m_refresh;
    events::Tasks m_tasks;
};

}
