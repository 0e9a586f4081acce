#pragma once

#include <optional>

#include "main/MarketWatch.h"
#include "main/Program.h"
#include "main/marketwatch/Columns.h"
#include "main/marketwatch/HeaderClicks.h"
#include "main/refresh/CommandServer.h"
#include "main/refresh/LiveRefresh.h"
#include "main/refresh/MarketDay.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/Window.h"

/// The main window: the live market watch, one row a stock.
///
///     auto window = desktop::makeWindow<frmGoogle>(program);
///     window->LoadMe(); // once the stocks are loaded
///     window->show();
class frmGoogle : public desktop::Window, public MarketWatch
{
public:
    explicit frmGoogle(Program& program);

    /// Fills the window and starts what moves it.
    void LoadMe();
    /// Whether the window has been shown.
    bool Activated = false;

    void ShowMessage(std::string_view text, int panel = 1) override;
    void refreshRows() override;
    int rowCount() const override;
    void LoadScripts(int mode) override;
    void showRefreshSetting(int setting) override;
    void showRefreshMenu(bool visible) override;
    void showInFront() override;
    void close() override;

protected:
    void onLoad() override;
    void onActivate() override;
    void onResize() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;
    void onKeyDown(desktop::Key& key) override;

private:
    // Menus.cpp
    struct MenuEntry;
    static const MenuEntry menuEntries[];
    void buildMenus();
    void openPage(const std::string& tag);

    void buildList();
    void buildStatusBar();
    void listKey(desktop::Key& key);
    void headerClicked(int column);
    void panelClicked(int panel);

    void showPeriod(Period period);
    void showOtherPeriod();
    void OpenView(std::string_view view);
    void chooseView(std::string_view view);
    void saveView();
    void showColumn(int column);
    void alwaysOpenThis();
    void nameWhatIsShown();
    void showAdvances();

    // Commands that ask the user or take their time
    Task<void> chooseColumns();
    Task<void> resetFactory();
    Task<void> fontAndColors();
    Task<void> about();
    Task<void> tellHoliday();
    Task<void> showWelcomePage();
    Task<void> updateFiles();

    Program& m_program;
    Suite& m_suite;
    desktop::ListView* lv = nullptr;
    GridColors m_colors;
    std::optional<Period> m_period; // none before the list is filled
    std::string m_view;             // "View 1" to "View 6"
    HeaderClicks m_headerClicks;
    bool m_closing = false;
    bool m_restarting = false;

    LiveRefresh m_refresh;
    MarketDay m_marketDay;
    CommandServer m_commands;
    events::Tasks m_tasks;
};
