#pragma once

#include <optional>

#include "main/MarketWatch.h"
#include "main/Program.h"
#include "main/marketwatch/Columns.h"
#include "main/refresh/CommandServer.h"
#include "main/refresh/MarketDay.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/Window.h"
#include "shared/windows/list/ListTools.h"

/// The main window: the live market watch, one row a stock.
///
///     auto window = desktop::makeWindow<frmGoogle>(program);
///     window->LoadMe(); // once the stocks are loaded
///     window->show();
class frmGoogle : public desktop::Window, public MarketWatch
{
public:
    explicit frmGoogle(Program& program);
    ~frmGoogle() override;

    /// Fills the window and starts what moves it.
    void LoadMe();
    /// Whether the window has been shown.
    bool Activated = false;

    void ShowMessage(std::string_view text, StatusPanel panel = StatusPanel::status) override;
    void LoadScripts(Rows rows) override;
    void refreshRows() override { lv->refresh(); }
    int rowCount() const override { return lv->count(); }
    std::vector<const Script*> rows() const override;
    bool hasRow(const Script& stock) const override;
    void showRow(const Script& stock, bool listed) override;
    void showRows(const std::function<bool(const Script&)>& listed) override;
    void setRowToolTip(const Script& stock, std::string_view text) override;
    Script* selected() const override;
    void showPeriod(Period period) override;
    void viewKey(desktop::Key& key) override;
    desktop::Window* asWindow() override { return this; }
    void runMenu(std::string_view name) override { menus()(name).click(); }
    void updateMenuBar() override { menus().update(); }
    void applyColors() override;
    void showInFront() override;
    void close() override { unload(); }

protected:
    void onLoad() override;
    void onActivate() override;
    void onResize() override { KeepTitleOnScreen(*this); }
    desktop::Closing onClose(desktop::ClosedBy by) override;
    void onKeyDown(desktop::Key& key) override;

private:
    // Menus.cpp
    void buildMenus();
    desktop::MenuLines fileMenu();
    desktop::MenuLines columnsMenu();
    desktop::MenuLines favoritesMenu();
    void buildStatusBar();

    void buildList();
    void listKey(desktop::Key& key);

    void showOtherPeriod();
    void OpenView(std::string_view view);
    void chooseView(std::string_view view);
    void applyView();
    void saveView();
    void alwaysOpenThis();
    void save();
    void nameWhatIsShown();
    void showAdvances();
    void leaveProgram();

    // Commands that ask the user or take their time
    Task<void> chooseColumns();
    Task<void> resetFactory();
    Task<void> tellHoliday();
    Task<void> showWelcomePage();
    Task<void> updateFiles();

    Program& m_program;
    Suite& m_suite;
    desktop::ListView* lv = new desktop::ListView(body());
    ListTools m_tools{m_suite, *this, *lv, "frmGoogle", HeaderRule::tenSeconds};
    std::optional<Period> m_period; // none before the list is filled
    std::string m_view;             // "View 1" to "View 6"
    bool m_closing = false;
    bool m_restarting = false;

    MarketDay m_marketDay;
    CommandServer m_commands;
    events::Tasks m_tasks;
};
