// The menus of the custom view window, and their commands.

#include <cmath>

#include "main/alerts/AlertDesk.h"
#include "main/commands/Lines.h"
#include "main/filters/Filters.h"
#include "main/hooks/Hooks.h"
#include "main/launcher/Charts.h"
#include "main/launcher/Purchase.h"
#include "main/replay/Replay.h"
#include "main/views/frmMiTupka.h"
#include "main/views/frmMiTupkaDef.h"
#include "main/views/frmMiTupkaDefSaveAs.h"
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "shared/launch/StockActions.h"
#include "shared/settings/windows/ConfirmationCode.h"
#include "shared/stock/Scripts.h"

using desktop::MenuLine;
using desktop::MenuLines;
using desktop::MenuState;

namespace {

/// What a double click can do. The settings hold the number of a row here.
constexpr StockActions::Entry doubleClickActions[] = {
    {"Default", "DEFAULT"},
    {"Open - EQ Yearly", "EQYEAR"},
    {"Open - EQ Monthly", "EQMONTH"},
    {"Open - EQ Weekly", "EQWEEK"},
    {"Open - EQ Daily", "EQDAY"},
    {"Open - In Screener", "SCREENER"},
    {"Open - In Google Finance", "GOOGLEFINANCE"},
    {"Open - In Yahoo Finance", "YAHOOFINANCE"},
    {"Open - Web Search", "GOOGLESEARCH"},
};

std::size_t doubleClickAction(const Suite& suite)
{
    const double number = text::leadingNumber(suite.common.ReadIniValue("Tupka.DoubleClick", "Settings"));
    return number >= 0 && number < double(std::size(doubleClickActions)) ? std::size_t(number) : 0;
}

void append(MenuLines& lines, const MenuLines& more)
{
    lines.insert(lines.end(), more.begin(), more.end());
}

std::string inQuotes(const std::string& text)
{
    return '"' + text + '"';
}

}

void frmMiTupka::buildMenus()
{
    auto help = [this] {
        return m_suite.common.ShowWebPage(m_suite.config.MiTupkaHelpUrl, "MiView Help", 8000, 16000);
    };
    for (const MenuLines& lines : {
             fileMenu(),
             viewsMenu(),
             mainWindowMenus(),
             m_tools.barMenu(m_program.actions),
             m_tools.excelMenu(m_program.actions),
             alertsMenu(),
             MenuLines{{0, "mnuHelp", "Help"}, {1, "mnuHelpMiTupka", "Help - MiTupka", help}},
             clickMenus(),
         })
        menus().add(m_tasks, lines);
}

std::string frmMiTupka::setting(std::string_view key, std::string_view missing) const
{
    return m_suite.common.ReadIniValue(key, "Settings", {}, missing);
}

// --- File

MenuLines frmMiTupka::fileMenu()
{
    auto titled = [this](std::string before, std::string after) {
        return MenuState{.caption = [=, this] { return before + ViewFile::title(m_view.number()) + after; }};
    };
    auto saveWidths = [this] {
        SaveWidths();
        ShowMessage("Views Width Saved...");
        m_suite.common.PostServerLog("TUPKA - Save Widths " + ViewFile::title(m_view.number()), 2);
    };
    return {
        {0, "mnuFile", "&File"},
        {1, "mnuEditView", "", [this] { return editView(); }, titled("Edit - ", "")},
        separator(),
        {1, "mnuSaveWidths", "", saveWidths, titled("Save - ", " - Widths")},
        separator(),
        {1, "mnuViewSaveAs", "", [this] { return tellingErrors(m_suite, "", saveViewAs()); }, titled("", " Save As")},
        separator(),
        {1, "mnuUploadViewAs", "Online - Share This View", [this] { return tellingErrors(m_suite, "", shareView()); }},
        separator(),
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        separator(),
        {1, "mnuExit", "Exit", [this] { unload(); }},
    };
}

/// Saves the widths on the way to something else, which a failure doesn't stop.
void frmMiTupka::saveWidthsQuietly()
{
    try {
        SaveWidths();
    } catch (const Error& error) {
        m_suite.common.WriteLog(error.description());
    }
}

Task<void> frmMiTupka::editView()
{
    saveWidthsQuietly();
    frmMiTupkaDef editor(m_suite, m_program.scripts);
    editor.LoadMe(m_view.number());
    co_await editor.showDialog(this);
    if (!editor.OK)
        co_return;
    OpenView(editor.view());
    m_program.filters.ApplyFilter();
    m_suite.common.PostServerLog("TUPKA - Edit", 2);
}

Task<void> frmMiTupka::saveViewAs()
{
    auto entry = [this](int view) { return ViewFile::menuText(m_suite, view); };
    frmMiTupkaDefSaveAs dialog(m_view.number(), entry);
    co_await dialog.showDialog(this);
    if (!dialog.OK)
        co_return;
    const std::string chosen = entry(dialog.view());
    if (!co_await m_suite.confirm("Are you sure you want to overwrite " + inQuotes(chosen) + " View?"))
        co_return;
    m_view.saveAs(dialog.view());
    nameView();
    m_suite.common.PostServerLog("TUPKA - SaveAs " + chosen, 2);
}

Task<void> frmMiTupka::shareView()
{
    const Configuration& config = m_suite.config;
    if (!co_await m_suite.confirm("Are you sure you want to upload this View on Brackmoor Server?", Suite::Enter::no))
        co_return;
    if (!co_await AskConfirmationCode(m_suite, 4, this))
        co_return;
    std::string id = text::lower(config.AdminUser ? "1" : config.UID) + "." + std::to_string(m_view.number());
    if (config.AdminUser) {
        id = text::trim((co_await desktop::inputBox(this, {"Enter View ID", "Brackmoor", id})).value_or(""));
        if (id.empty())
            co_return;
    }
    saveWidthsQuietly();
    if (!co_await m_suite.confirm("View will be uploaded As " + inQuotes(id) +
                                  "\n\nYou can View Online this by using this ID or You can share the View Name with "
                                  "Other Users to use it.\nAre you sure you want to continue?"))
        co_return;
    co_await ViewFile::upload(m_suite, id, m_view.number());
    m_suite.common.PostServerLog("TUPKA - Share " + id, 2);
    co_await m_suite.tell("Hureeee View Successfully Saved as " + inQuotes(text::lower(id)) +
                          " On Server\nGo and share your View with other users");
}

// --- Views

MenuLines frmMiTupka::viewsMenu()
{
    auto isOpen = [this](int view) { return [this, view] { return m_view.number() == view; }; };
    MenuLines lines{{0, "mnuViewS", "Views"}};
    for (int view = 1; view <= ViewFile::ownViews; ++view) {
        auto caption = [this, view] { return text::replace(ViewFile::menuText(m_suite, view), "&", "&&"); };
        lines.push_back({1, "mnu" + ViewFile::title(view), "", [this, view] { chooseView(view); },
                         MenuState{.checked = isOpen(view), .caption = caption}});
    }
    lines.push_back(separator());
    lines.push_back({1, "mnu" + ViewFile::title(ViewFile::online), "Get - Online Shared",
                     [this] { return tellingErrors(m_suite, "", DownloadOnlineView()); },
                     MenuState{.checked = isOpen(ViewFile::online)}});
    return lines;
}

void frmMiTupka::chooseView(int view)
{
    saveWidthsQuietly();
    if (view != m_view.number())
        showChosen(view);
}

void frmMiTupka::showChosen(int view)
{
    OpenView(view);
    if (const std::string number = std::to_string(view);
        view <= ViewFile::ownViews && setting("MiTupkaIndex", "") != number)
        m_suite.common.StoreChoice("MiTupkaIndex", number, "Settings");
    m_suite.common.PostServerLog("TUPKA - " + caption(), 2);
}

Task<void> frmMiTupka::DownloadOnlineView()
{
    saveWidthsQuietly();
    if (!co_await AskConfirmationCode(m_suite, 3, this))
        co_return;
    const std::string answer =
        (co_await desktop::inputBox(this, {"Please enter Online View ID", "Online View"})).value_or("");
    if (answer.empty())
        co_return;
    const std::string id(text::trim(answer));
    if (id.empty())
        co_return co_await m_suite.tell(
            "Please enter Proper View ID. Usually View ID is UID.##, That mean your UID . and then number");
    co_await ViewFile::download(m_suite, id, ViewFile::online);
    m_suite.common.PostServerLog("TUPKA - Download " + id, 2);
    showChosen(ViewFile::online);
}

// --- Intra, Filters and Scan: the main window's commands

MenuLines frmMiTupka::mainWindowMenus()
{
    auto forward = [this](std::string_view name, std::string_view caption, MenuState state = {}) {
        return MenuLine(
            1, name, caption, [this, name] { m_program.watch().runMenu(name); }, state);
    };
    const MenuState minutes = withMinutes(m_program);
    MenuLines lines{
        {0, "mnuIntra", "Intra"},
        forward("mnuBackfill", "Backfill - Brackmoor", minutes),
        separator(),
        {1, "mnuCreateIntraFile", "Load - BP && SP", [this] { return loadBuyAndSellPrices(); }, minutes},
        separator(),
    };
    // A replay that begins or ends must not stop half way because this window closes.
    for (MenuLine line : m_program.replay.menu()) {
        if (line.action)
            line.action = [this, name = line.name] { m_program.watch().runMenu(name); };
        lines.push_back(line);
    }
    append(lines, m_program.filters.menu());
    append(lines, {
                      forward("mnuSQLFilters", "SQL Filters"),
                      separator(),
                      forward("mnuSQLTrackers", "SQL Trackers"),
                      {0, "mnuScan", "Scan"},
                      forward("mnuScannerIndicators", "Scanner - Indicators"),
                      separator(),
                      forward("mnuScannerIntradayTrend", "Scanner - Intraday Trend", minutes),
                      separator(),
                      forward("mnuScanPercTracker", "Scanner - % Tracker - Hourly", minutes),
                      separator(),
                      forward("mnuScanPercTrackerDaily", "Scanner - % Tracker - Daily"),
                      separator(),
                      forward("mnuScanPercTrackerWeekly", "Scanner - % Tracker - Weekly"),
                  });
    return lines;
}

Task<void> frmMiTupka::loadBuyAndSellPrices()
{
    constexpr int halfPastNine = 570;
    const Configuration& config = m_suite.config;
    if (m_suite.marketTime.minute() <
        Configuration::GetMinutes(Configuration::GetDate(config.Files123Date)) + halfPastNine)
        return m_suite.tell("Please try this after 9:30AM only");
    return BrackmoorB::BPSP(m_program, "0");
}

// --- Alerts

MenuLines frmMiTupka::alertsMenu()
{
    AlertDesk& desk = m_program.alertDesk;
    auto isOn = [this] { return setting("MiTupkaAlertsON", "1") == "1"; };
    auto flip = [this, isOn] { m_suite.common.StoreChoice("MiTupkaAlertsON", isOn() ? "0" : "1", "Settings"); };
    return {
        {0, "mnuAlerts", "&Alerts"},
        {1, "mnuAddAlert", "Add New...", [this] { return addAlert(); }},
        {1, "mnuAlertsManager", "Alerts Manager", [&desk] { desk.AlertManager(); }},
        separator(),
        {1, "mnuAddSQLAlert", "Add - SQL Alert", [this, &desk] { return desk.AddNewJex(this); }},
        {1, "mnuAlertsManagerSQL", "Alerts Manager - SQL", [&desk] { desk.AlertManagerJex(); }},
        separator(),
        {1, "mnuAlertFlag", "ON - MiTupka", flip, {.checked = isOn}},
    };
}

Task<void> frmMiTupka::addAlert()
{
    constexpr int expiresInDays = 10;
    if (const Script* stock = m_program.scripts.find(m_tools.stock()))
        co_await m_program.alertDesk.AddNew(stock->iName, stock->Price, "", expiresInDays, this);
}

// --- What the mouse does with a stock

MenuLines frmMiTupka::clickMenus()
{
    const MenuState administrators = forAdministrators(m_program);
    auto stores = [this](std::string_view key, std::string value) {
        return [this, key, value] { m_suite.common.StoreChoice(key, value, "Settings"); };
    };

    MenuLines lines{{0, "mnuDoubleClick", "dClick", administrators}};
    for (std::size_t index = 0; index < std::size(doubleClickActions); ++index) {
        const std::string number = std::to_string(index);
        lines.push_back({1, "mnuDoubleClickAction" + number, doubleClickActions[index].caption,
                         stores("Tupka.DoubleClick", number),
                         MenuState{.checked = [this, index] { return doubleClickAction(m_suite) == index; }}});
    }

    StockActions actions = m_program.actions;
    for (const std::string side : {"BUY", "SELL"})
        actions.set(side, [this, side](std::string name) { return tellingErrors(m_suite, "", trade(name, side)); });
    MenuLines shared = BuildRightClickMenu(actions, [this] { return m_tools.stock(); });
    shared.front() = {0, "mnuRightClick", "rClick1", administrators};
    append(lines, shared);

    auto action = [this, actions = std::make_shared<StockActions>(actions)](
                      std::string_view name, std::string_view caption, std::string_view tag) {
        return MenuLine(1, name, caption, [this, actions, tag] { return actions->RightClick(m_tools.stock(), tag); });
    };
    constexpr std::string_view useThis = "Use this menu for Right Click";
    append(lines, {
                      separator(),
                      {1, "mnuUserRightClick1", useThis, stores("TupkaRightClick", "1")},
                      {0, "mnurClick2", "rClick2", administrators},
                      action("mnutradebookBuy", "tradebook - buy", "BUY"),
                      separator(),
                      action("mnuEQYearly", "EQ - Yearly", "EQYEAR"),
                      action("mnuEQMonthly", "EQ - Monthly", "EQMONTH"),
                      action("mnuEQWeekly", "EQ - Weekly", "EQWEEK"),
                      action("mnuEQDaily", "EQ - Daily", "EQDAY"),
                      separator(),
                      action("mnuOpenInScreener", "Open In Screener", "SCREENER"),
                      action("mnuOpenInTradingView", "Open In TradingView", "TRADINGVIEW"),
                      action("mnuOpenInGoogleFinance", "Open In Google Finance", "GOOGLEFINANCE"),
                      action("mnuOpenInYahooFinance", "Open In Yahoo Finance", "YAHOOFINANCE"),
                      action("mnuGoogleSearch", "Open In Google Search", "GOOGLESEARCH"),
                      separator(),
                      {1, "mnuUserRightClick2", useThis, stores("TupkaRightClick", "2")},
                  });
    return lines;
}

/// An administrator's purchases go to the portfolio program. The trade book is offered the view's first column where
/// that can be a price of the stock, else the stock's own.
Task<void> frmMiTupka::trade(std::string name, std::string side)
{
    const Script& stock = m_program.scripts.Item(name);
    if (side == "BUY" && m_suite.config.AdminUser)
        co_return co_await buyInPortfolio(m_program, name);
    constexpr double farthest = 0.2;
    const double shown = text::number(text::replace(m_view.text(m_rows.at(&stock), 0), ",", "")).value_or(0);
    const double price = std::abs(shown - stock.Price) <= farthest * stock.Price ? shown : stock.Price;
    const CommandFields command(Common::command({side, name, text::fromNumber(price), ""}));
    co_await m_program.hooks.words.at(side).await(command);
}

Task<void> frmMiTupka::openBarChart()
{
    return LaunchBarChart(m_program, m_tools.stock(), m_suite.config.useYahoo ? 2 : interval::daily);
}

Task<void> frmMiTupka::doubleClick()
{
    if (!m_suite.config.AdminUser)
        return openBarChart();
    return m_program.actions.RightClick(m_tools.stock(), doubleClickActions[doubleClickAction(m_suite)].tag);
}
