// The menus and the status bar of a chart table's window, and the commands that change no prices.

#include "charttable/common/AddAlert.h"
#include "charttable/settings/frmOxaSettings.h"
#include "charttable/table/Columns.h"
#include "charttable/table/Texts.h"
#include "charttable/table/frmOxa3.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/files/Files.h"
#include "platform/programs/Programs.h"
#include "shared/launch/SuitePrograms.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

namespace charttable {

void frmOxa3::buildMenus()
{
    const desktop::MenuState unlessLoading{.enabled = [this] { return !m_loading; }};
    const auto chooseView = [this](desktop::MenuItem& item) { SetColumnProfile(item.caption()); };
    // clang-format off
    menus().add(m_tasks, {
        {0, "mnuFiles", "Files"},
        {1, "mnuSettings", "Setting - Parameters", [this] { return editParameters(); }, unlessLoading},
        {1, "", "-"},
        {1, "mnuAlertsAdd", "Alert - Add New", "Ctrl+A", [this] { return addAlert(); }},
        {1, "mnuNotificationAlertsON", "Notification Alerts - ON", [this] { setAlertsOn(!m_table.alertsOn); },
            {.checked = [this] { return m_table.alertsOn; }}},
        {1, "mnuNotificationAlertsAlwaysON", "Notification Alerts - Always ON - All Stocks",
            [this] { toggleAlertsAlwaysOn(); }, {.checked = [this] { return m_alertsAlwaysOn; }}},
        {1, "", "-"},
        {1, "mnuApplySplit", "Apply Split", [this] { return applySplit(); },
            {.enabled = [this] { return m_table.isIntraday() && !m_loading; }}},
        {1, "", "-"},
        {1, "mnuExportToExcel", "Export to Excel", [this] { return m_tools.exportToExcel(caption()); }},
        {1, "mnuCopy", "&Copy", "Ctrl+C", [this] { copy(); }},
        {1, "mnuMarkPrimes", "Mark Primes", "Ctrl+P", [this] { loadPrimes(); m_table.markPrimes(); }},
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "", "-"},
        {1, "mnuCloseAllChart", "Close All External App", "Ctrl+K", [this] { return closeAllPrograms(); }},
        {1, "mnuClose", "Close", [this] { unload(); }},
        {0, "mnuColumnS", "&Columns"},
        {1, "mnuColumnSettings", "Settings ...", [this] { return m_tools.chooseColumns(m_view); }, unlessLoading},
        {1, "mnuSaveProfile", "Save Column Profile...", "Ctrl+S", [this] { saveProfile(); }, unlessLoading},
        {1, "mnuResetColumns", "Reset...", [this] { resetColumns(); }},
        {0, "mnuView", "&View"},
        {1, "mnuViewMexico", "View 1", "Ctrl+V", chooseView},
        {1, "mnuViewNorway", "View 2", chooseView},
        {1, "mnuViewOman", "View 3", chooseView},
        {1, "mnuViewPeru", "View 4", chooseView},
        {1, "mnuViewQatar", "View 5", chooseView},
    });
    addStockMenus(m_tasks, {"TRADINGVIEW"});
    menus().add(m_tasks, {
        {0, "mnuAdmin", "&Admin", {.visible = [this] { return m_suite.config.AdminUser; }}},
        {1, "mnuLoadMaxData", "Load Max Data", [this] { return loadMaxData(); }, unlessLoading},
        {1, "mnuReportAnalysis", "Report Analysis", [this] { showReport(); }},
        {1, "mnuBuyCPVariance", "Buy - CP Variance", [this] { return askVariance("Buy"); }},
        {1, "mnuSellCPVariance", "Sell - CP Variance", [this] { return askVariance("Sell"); }},
        {1, "mnuLoadChart", "Load Chart", [this] { m_table.markGaps(); }},
        {1, "mnuCreateImportFile", "Create Inmport File",
            [this] { return tellingErrors(m_suite, "", createImportFile()); }},
        {0, "mnuHelp", "&Help"},
        {1, "mnuExcelHelp", "Excel - Help", [this] { return showHelp(); }},
    });
    // clang-format on
}

void frmOxa3::BuildStatusBar()
{
    constexpr auto centered = desktop::Align::center;
    const auto menuPanel = [this](std::string text, double width, std::string toolTip, std::string menu) {
        return desktop::Panel{text, width, false, centered, toolTip, true, [this, menu] { menus().popup(menu); }};
    };
    const auto settingsPanel = [this](std::string text, double width) {
        return desktop::Panel{.text = text,
                              .width = width,
                              .align = centered,
                              .toolTip = "click to modify technical settings",
                              .click = [this] { return editParameters(); }};
    };
    const std::vector<desktop::Panel> panels{
        {.stretches = true},
        {.width = 2000, .align = centered},
        menuPanel("Bar", 600, "Click to open Bar Chart", "mnuBar"),
        menuPanel("Excel", 700, "Click to open Excel Chart", "mnuExcel"),
        settingsPanel("Settings", 900),
        settingsPanel("", 1600),
        settingsPanel("", 1000),
        settingsPanel("", 800),
        settingsPanel(intervalText(m_table.interval()), 900),
        menuPanel("", 1300, "Click to Change View", "mnuView"),
        {.text = "Alert Is OFF", .width = 1200, .align = centered, .click = [this] { setAlertsOn(!m_table.alertsOn); }},
    };
    statusBar().addPanels(m_tasks, panels);
}

// --- Parameters

void frmOxa3::showParameters()
{
    using text::fromNumber;
    const TechParams& params = m_table.Params();
    statusBar().setText(macd, "MACD: " + fromNumber(params.i12EMA) + ", " + fromNumber(params.i26EMA) + ", " +
                                  fromNumber(params.i9EMA));
    statusBar().setText(stochastics, "SS: " + fromNumber(params.iK) + ", " + fromNumber(params.iD));
    statusBar().setText(rsi, "RSI: " + fromNumber(params.iRSI));
    nameAverages(*lv, params);
}

Task<void> frmOxa3::editParameters()
{
    if (m_loading)
        co_return;
    frmOxaSettings dialog(m_suite, m_name, m_table.Params());
    co_await dialog.showDialog(this);
    if (dialog.OKClicked)
        co_await reload(dialog.Params(), ChartTable::Prices::update);
}

// --- Alerts

Task<void> frmOxa3::addAlert()
{
    constexpr int days = 10;
    if (!lv->current())
        co_return;
    const AlertProposal alert = proposeAlert(m_table, lv->current()->index(), m_suite.config.AdminUser);
    co_await AddAlert(m_sibling, m_name, alert.price, alert.message, days);
}

void frmOxa3::setAlertsOn(bool on)
{
    m_table.alertsOn = on;
    statusBar().setText(alerts, on ? "Alert Is ON" : "Alert Is OFF");
}

void frmOxa3::toggleAlertsAlwaysOn()
{
    m_alertsAlwaysOn = !m_alertsAlwaysOn;
    if (m_alertsAlwaysOn && !m_table.alertsOn)
        setAlertsOn(true);
    m_suite.common.StoreChoice("ExcelAlertsON", m_alertsAlwaysOn ? "1" : "0", "Settings");
}

// --- The rest

void frmOxa3::copy()
{
    const std::string text = clipboardText(m_table);
    if (text.empty())
        return;
    try {
        files::replace(m_suite.config.fireDir() + "copy.txt", text);
    } catch (const Error& error) {
        return ShowMessage("Error - " + error.description());
    }
    desktop::copyText(text);
    ShowMessage("Copied...");
}

Task<void> frmOxa3::closeAllPrograms()
{
    if (m_suite.siblings)
        co_await m_suite.siblings->end(programsEndedBy(EndedBy::chartTable));
}

Task<void> frmOxa3::showHelp()
{
    m_suite.common.PostServerLog("Help - Excel Help", 3);
    return m_suite.common.ShowWebPage(m_suite.config.WebUrl() + "help/excel.mht", "Brackmoor Help", 8000, 16000);
}

}
