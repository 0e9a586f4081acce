#pragma once
// The custom view window: a row for each stock that the market watch lists, a column for each formula of the open view.
// Its menus and what they do are in Menus.cpp.

#include <unordered_map>

#include "main/MarketWatch.h"
#include "main/views/OpenedView.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

class Program;

class frmMiTupka : public desktop::Window
{
public:
    explicit frmMiTupka(Program& program);

    /// Opens the view that was used last.
    void OpenFirst();
    /// Loads the view from its file, with empty cells: what Print First and Keep First held is gone.
    void LoadViewAgain();
    /// The same without reading the file, when the records are those of another day.
    void startAnew();

    /// To be called after each refresh of the market watch. The day's first trades begin the cells anew.
    void Update();
    /// Says in the status bar when no refresh has brought prices for some minutes.
    void showOldPrices();
    /// Evaluates without alerts.
    void RefreshListItems() { RefreshView(Alerting::off); }
    /// Takes the stocks that the market watch lists now. Rows that stay keep their cells.
    void ApplyFilter();

    void SetPanTime(std::string_view time);
    void SetDailyWeeklyAdvances(std::string_view daily, std::string_view weekly);
    /// The clock, the advances and the date of the files, as the main window has them.
    void copyStatus();

    desktop::ListView* const lv = new desktop::ListView(body());

protected:
    void onLoad() override;
    void onResize() override { KeepTitleOnScreen(*this); }
    void onKeyDown(desktop::Key& key) override;

private:
    enum class Alerting { off, on };

    void buildList();
    void BuildPannel();
    void fillCell(const ViewRow& row, int column, desktop::Cell& cell) const;
    void listKey(desktop::Key& key);
    void cmdFiltersRemove(); // Esc, as in the market watch
    std::string mainStatus(StatusPanel panel) const;

    void OpenView(int view);
    void nameView();
    ViewRow& addRow(const Script& stock);
    void RefreshView(Alerting alerts);
    void forgetLastClose();
    void tellFaults();
    Task<void> tellLater(std::string text);
    void SaveWidths();

    // Menus.cpp
    void buildMenus();
    desktop::MenuLines fileMenu();
    desktop::MenuLines viewsMenu();
    desktop::MenuLines mainWindowMenus();
    desktop::MenuLines alertsMenu();
    desktop::MenuLines clickMenus();
    std::string setting(std::string_view key, std::string_view missing) const;
    void chooseView(int view);
    void showChosen(int view);
    void saveWidthsQuietly();
    Task<void> editView();
    Task<void> saveViewAs();
    Task<void> shareView();
    Task<void> DownloadOnlineView();
    Task<void> loadBuyAndSellPrices();
    Task<void> addAlert();
    Task<void> trade(std::string name, std::string side);
    Task<void> openBarChart();
    Task<void> doubleClick();

    Program& m_program;
    Suite& m_suite;
    ListTools m_tools;
    OpenedView m_view;
    std::unordered_map<const Script*, ViewRow> m_rows; // what the list's rows stand for
    bool m_hadTrade = false;                           // whether the day had any when the cells began
    events::Tasks m_tasks;
};
