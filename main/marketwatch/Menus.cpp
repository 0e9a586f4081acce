// The menus and the status bar of the main window. Its own lines stand here; all others come from `Hooks::menus`.

#include "main/hooks/Hooks.h"
#include "main/marketwatch/frmGoogle.h"
#include "main/startup/Startup.h"
#include "platform/desktop/StatusBar.h"

using desktop::Align;
using desktop::MenuLines;

void frmGoogle::buildMenus()
{
    MenuBar bar = m_program.hooks.menus;
    bar.add(fileMenu());
    bar.add(columnsMenu());
    bar.add(favoritesMenu());
    bar.add(m_tools.rightClickMenu(m_program.actions));
    menus().add(m_tasks, bar.lines());
}

MenuLines frmGoogle::fileMenu()
{
    return {
        {0, "mnuFile", "&File"},
        {1, "mnudailyTessapFile", "Daily", "Ctrl+D", [this] { showPeriod(Period::daily); }},
        {1, "mnuweeklyTessapFile", "Weekly", "Ctrl+W", [this] { showPeriod(Period::weekly); }},
        placeFor("mnuMiTupka"),
        placeFor("mnudailyWorld"),
        placeFor("mnuPreOpen"),
        {1, "", "-"},
        {1, "mnuSave", "&Save", "Ctrl+S", [this] { save(); }},
        {1, "", "-"},
        {1, "mnuDownloadUpdate", "Update Files...", [this] { return updateFiles(); }},
        {1, "", "-"},
        placeFor("mnuTheme"),
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "", "-"},
        placeFor("mnuCopyStockList"),
        {1, "", "-"},
        {1, "mnuCloseAllChartWindows", "Close All External App", "Ctrl+K",
         [this] { return CloseAllChartWindows(m_program); }},
        {1, "mnuClose", "Close", [this] { close(); }},
    };
}

MenuLines frmGoogle::columnsMenu()
{
    MenuLines lines{{0, "mnuColumn", "&Columns"}};
    for (const std::string digit : {"1", "2", "3", "4", "5", "6"}) {
        // The digit is a key of the list, and no shortcut: elsewhere it is typed.
        const std::string view = "View " + digit;
        lines.push_back(
            {1, "mnuView" + digit, view + "\t" + digit, [this, view] { chooseView(view); }, {.checked = [this, view] {
                 return m_view == view;
             }}});
    }
    lines.insert(lines.end(), {
                                  {1, "", "-"},
                                  {1,
                                   "mnuViewSetting",
                                   "",
                                   [this] { return chooseColumns(); },
                                   {.caption = [this] { return "Settings - " + m_view; }}},
                                  {1,
                                   "mnuSaveSetting",
                                   "",
                                   [this] { saveView(); },
                                   {.caption = [this] { return "Save Settings - " + m_view; }}},
                                  {1, "mnuResetFactory", "Reset - Factory", [this] { return resetFactory(); }},
                              });
    return lines;
}

MenuLines frmGoogle::favoritesMenu()
{
    auto caption = [this] {
        return "Always &Open " + std::string(m_period == Period::weekly ? "Weekly-" : "Daily-") + m_view +
               " When Start";
    };
    return {
        {0, "mnuFavoriteS", "&Favorites"},
        placeFor("mnuAddToFavorites"),
        {1, "", "-"},
        {1, "mnuAlwaysOpenThisFile", "", [this] { alwaysOpenThis(); }, {.caption = caption}},
    };
}

void frmGoogle::buildStatusBar()
{
    auto runs = [this](std::string_view entry) { return [this, entry] { runMenu(entry); }; };
    auto opens = [this](std::string_view menu) {
        return [this, menu] {
            if (menus().find(menu))
                menus().popup(menu);
        };
    };
    auto openMessenger = [this] {
        runMenu("mnuMessages");
        ShowMessage("Messenger", StatusPanel::messages); // in place of "New Messages"
    };
    // In the order of StatusPanel. One that is hidden appears with its first message.
    statusBar().addPanels(
        m_tasks,
        {
            {.text = "ready...", .width = 6000, .stretches = true, .click = opens("mnuFilter")},
            {.text = "Click to Favorites...",
             .width = 1500,
             .toolTip = "Click to Favorites",
             .click = opens("mnuFavoriteS")},
            {.width = 3000, .toolTip = "Click to Filters", .visible = false, .click = runs("mnuFiltersOpen")},
            {.width = 1500, .click = [this] { showOtherPeriod(); }},
            {.width = 800, .align = Align::center, .toolTip = "Daily Advances (Greens)"},
            {.width = 800, .align = Align::center, .toolTip = "Weekly Advances (Greens)"},
            {.text = "Messenger",
             .width = 1000,
             .align = Align::center,
             .toolTip = "Click to open Messenger",
             .click = openMessenger},
            {.text = "Font & Colors",
             .width = 1300,
             .align = Align::center,
             .toolTip = "Click to Set Font & Colors",
             .click = runs("mnuFontAndColors")},
            {.width = 1000, .align = Align::center, .toolTip = "Working File Date", .click = runs("mnuDownloadUpdate")},
            {.width = 1000, .align = Align::center, .toolTip = "About Box", .click = runs("mnuAbout")},
            {.width = 1000, .align = Align::center, .toolTip = "Server Time"},
        });
}
