// What the menus of the main window hold, and what each entry does.

#include <algorithm>

#include "main/marketwatch/frmGoogle.h"
#include "main/startup/Startup.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/StockMenus.h"

struct frmGoogle::MenuEntry {
    desktop::MenuLine line;
    void (*run)(frmGoogle& window) = nullptr;
};

const frmGoogle::MenuEntry frmGoogle::menuEntries[] = {
    {{0, "mnuFile", "&File"}},
    {{1, "mnudailyTessapFile", "Daily", "Ctrl+D"}, [](frmGoogle& window) { window.showPeriod(Period::daily); }},
    {{1, "mnuweeklyTessapFile", "Weekly", "Ctrl+W"}, [](frmGoogle& window) { window.showPeriod(Period::weekly); }},
    {{1, "", "-"}},
    {{1, "mnuDownloadUpdate", "Update Files..."},
     [](frmGoogle& window) { window.m_tasks.start(window.updateFiles()); }},
    {{1, "", "-"}},
    {{1, "mnuFontAndColors", "Font && Colors"},
     [](frmGoogle& window) { window.m_tasks.start(window.fontAndColors()); }},
    {{1, "", "-"}},
    {{1, "mnuCloseAllChartWindows", "Close All External App", "Ctrl+K"},
     [](frmGoogle& window) { window.m_tasks.start(CloseAllChartWindows(window.m_program)); }},
    {{1, "mnuClose", "Close"}, [](frmGoogle& window) { window.close(); }},

    {{0, "mnuRefresh", "&Refresh"}},
    {{1, "mnuRefreshNow", "&Now", "F5"}, [](frmGoogle& window) { window.m_refresh.RefreshSheet(); }},
    {{1, "", "-"}},
    {{1, "mnuStop", "Stop"}, [](frmGoogle& window) { window.m_refresh.RefreshInterval(0); }},
    // The settings 10 and 20 go faster than their numbers.
    {{1, "mnu10Seconds", "Every 07 Seconds..."}, [](frmGoogle& window) { window.m_refresh.RefreshInterval(10); }},
    {{1, "mnu20Seconds", "Every 10 Seconds..."}, [](frmGoogle& window) { window.m_refresh.RefreshInterval(20); }},
    {{1, "mnu30Seconds", "Every 30 Seconds..."}, [](frmGoogle& window) { window.m_refresh.RefreshInterval(30); }},
    {{1, "mnu40Seconds", "Every 40 Seconds..."}, [](frmGoogle& window) { window.m_refresh.RefreshInterval(40); }},
    {{1, "mnu60Seconds", "Every minute..."}, [](frmGoogle& window) { window.m_refresh.RefreshInterval(60); }},

    {{0, "mnuColumn", "&Columns"}},
    // Keys of the list, which are no shortcuts: they type digits elsewhere.
    {{1, "mnuView1", "View 1\t1"}, [](frmGoogle& window) { window.chooseView("View 1"); }},
    {{1, "mnuView2", "View 2\t2"}, [](frmGoogle& window) { window.chooseView("View 2"); }},
    {{1, "mnuView3", "View 3\t3"}, [](frmGoogle& window) { window.chooseView("View 3"); }},
    {{1, "mnuView4", "View 4\t4"}, [](frmGoogle& window) { window.chooseView("View 4"); }},
    {{1, "mnuView5", "View 5\t5"}, [](frmGoogle& window) { window.chooseView("View 5"); }},
    {{1, "mnuView6", "View 6\t6"}, [](frmGoogle& window) { window.chooseView("View 6"); }},
    {{1, "", "-"}},
    {{1, "mnuViewSetting", "Settings"}, [](frmGoogle& window) { window.m_tasks.start(window.chooseColumns()); }},
    {{1, "mnuSaveSetting", "Save Settings"}, [](frmGoogle& window) { window.saveView(); }},
    {{1, "mnuResetFactory", "Reset - Factory"}, [](frmGoogle& window) { window.m_tasks.start(window.resetFactory()); }},

    {{0, "mnuFavoriteS", "&Favorites"}},
    {{1, "mnuAlwaysOpenThisFile", "Always &Open"}, [](frmGoogle& window) { window.alwaysOpenThis(); }},

    {{0, "mnuHelp", "&Help"}},
    {{1, "mnuAbout", "Brackmoor  »  About"}, [](frmGoogle& window) { window.m_tasks.start(window.about()); }},

    {{0, "mnuRightClick", ""}},
    {{1, "mnurClick", "-"}}, // BuildRightClickMenu fills it.
};

namespace {

struct Page {
    std::string_view tag; // of the entry in the menu of the right mouse button
    void (Configuration::*open)(std::string_view stock);
};

constexpr Page pages[] = {
    {"SCREENER", &Configuration::OpenInScreener},
    {"TRADINGVIEW", &Configuration::OpenInTradingView},
    {"YAHOOFINANCE", &Configuration::OpenInYahooFinance},
    {"GOOGLEFINANCE", &Configuration::OpenInGoogleFinance},
};

}

void frmGoogle::buildMenus()
{
    std::vector<desktop::MenuLine> lines;
    for (const MenuEntry& entry : menuEntries)
        lines.push_back(entry.line);
    menus().add(lines);
    for (const MenuEntry& entry : menuEntries)
        if (entry.run)
            menus().onClick(entry.line.name, [this, run = entry.run](desktop::MenuItem&) { run(*this); });

    BuildRightClickMenu(m_suite, *this);
    for (int i = 0; i < menus().groupSize("mnurClick"); ++i) {
        desktop::MenuItem& item = menus()("mnurClick", i);
        item.setVisible(item.caption() == "-" || std::ranges::find(pages, item.tag, &Page::tag) != std::end(pages));
    }
    menus().onClick("mnurClick", [this](desktop::MenuItem& item) { openPage(item.tag); });
}

/// Opens a page about the current stock in the user's browser.
void frmGoogle::openPage(const std::string& tag)
{
    const desktop::ListRow* row = lv->current();
    auto page = std::ranges::find(pages, tag, &Page::tag);
    if (row && page != std::end(pages))
        (m_suite.config.*page->open)(row->key());
}

void frmGoogle::showRefreshSetting(int setting)
{
    menus()("mnuStop").setChecked(setting == 0);
    menus()("mnuStop").setCaption(setting == 0 ? "Stopped..." : "Stop");
    for (int seconds : {10, 20, 30, 40, 60})
        menus()("mnu" + std::to_string(seconds) + "Seconds").setChecked(setting == seconds);
}

void frmGoogle::showRefreshMenu(bool visible)
{
    menus()("mnuRefresh").setVisible(visible);
}
