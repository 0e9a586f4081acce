#include "main/marketwatch/frmGoogle.h"

#include <QVBoxLayout>
#include <algorithm>

#include "main/marketwatch/ColumnProfiles.h"
#include "main/marketwatch/HolidayNotice.h"
#include "main/marketwatch/frmSettings.h"
#include "main/refresh/FeedRecords.h"
#include "main/startup/DataFiles.h"
#include "main/startup/Startup.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/StatusBar.h"
#include "shared/alerts/Alerts.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ConfirmationCode.h"
#include "shared/settings/windows/Look.h"
#include "shared/stock/Scripts.h"

using desktop::Align;
using desktop::ListRow;
using desktop::ListView;
using desktop::StatusBar;
namespace keys = desktop::keys;

namespace {

constexpr std::string_view windowName = "frmGoogle"; // in the colours file

constexpr std::string_view views[] = {"View 1", "View 2", "View 3", "View 4", "View 5", "View 6"};

/// With so many stocks a double click opens the company's chart in the browser.
constexpr int manyStocks = 300;

namespace panels { // of the status bar
constexpr int period = 4;
constexpr int dailyAdvances = 5;
constexpr int weeklyAdvances = 6;
constexpr int fontAndColors = 8;
constexpr int filesDate = 9;
constexpr int about = 10;
constexpr int serverTime = 11;
}

/// A date or time number of the settings; empty before the server gave one.
std::string shown(std::int64_t number, std::string_view pattern)
{
    return number ? text::format(Configuration::GetDate(number), pattern) : std::string();
}

std::string supportAddress(const Configuration& config)
{
    return config.Email.empty() ? config.setting(defaults::ContactEmail) : config.Email;
}

}

frmGoogle::frmGoogle(Program& program)
    : m_program(program), m_suite(program.suite), m_refresh(program, *this), m_marketDay(program, *this, m_refresh),
      m_commands(program, *this)
{
}

// --- Building

void frmGoogle::onLoad()
{
    buildList();
    buildStatusBar();
    buildMenus();
    Width(18000);
    Height(10500);
    setState(desktop::WindowState::maximized);
}

void frmGoogle::buildList()
{
    lv = new ListView;
    auto* layout = new QVBoxLayout(body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(lv);
    AddMarketColumns(*lv);
    lv->computeCells<Script>([this](const Script& stock, int column, desktop::Cell& cell) {
        fillCell(stock, column, *m_period, m_colors, cell);
    });
    lv->onHeaderClick = [this](int column) { headerClicked(column); };
    lv->onKeyDown = [this](desktop::Key& key) { listKey(key); };
    lv->onDoubleClick = [this](ListRow& row, int) {
        if (m_program.scripts.Count() >= manyStocks)
            m_suite.common.OpenInBrowser(m_suite.config.setting(defaults::Screener) + "company/" +
                                         Common::URLEncode(row.key()) + "/consolidated/#chart");
    };
    lv->onMouseDown = [this](const ListView::Mouse& mouse) {
        if (mouse.button == 2 && lv->current())
            menus().popup("mnuRightClick");
    };
}

void frmGoogle::buildStatusBar()
{
    // The numbers of the panels are fixed. One that is hidden appears with its first message.
    const desktop::Panel all[] = {
        {.text = "ready...", .width = 6000, .stretches = true},
        {.width = 1500, .visible = false}, // favourites
        {.width = 3000, .visible = false}, // filters
        {.width = 1500},
        {.width = 800, .align = Align::center, .toolTip = "Daily Advances (Greens)"},
        {.width = 800, .align = Align::center, .toolTip = "Weekly Advances (Greens)"},
        {.width = 1000, .align = Align::center, .visible = false}, // messages
        {.text = "Font & Colors", .width = 1300, .align = Align::center, .toolTip = "Click to Set Font & Colors"},
        {.width = 1000, .align = Align::center, .toolTip = "Working File Date"},
        {.width = 1000, .align = Align::center, .toolTip = "About Box"},
        {.width = 1000, .align = Align::center, .toolTip = "Server Time"},
    };
    for (const desktop::Panel& panel : all)
        statusBar().addPanel(panel);
    statusBar().onClick = [this](int panel) { panelClicked(panel); };
}

void frmGoogle::LoadMe()
{
    load();
    const Configuration& config = m_suite.config;
    auto setting = [this](std::string_view key, std::string_view missing) {
        return m_suite.common.ReadIniValue(key, "Settings", {}, missing);
    };
    m_program.alerts.LoadAlerts(true);
    m_colors = ApplyColorSettings(m_suite, windowName, *lv);
    setBackColor(lv->look().backColor);

    OpenView(setting("AlwaysOpenThisFileTag", "View 1"));
    showPeriod(setting("AlwaysOpenThisFile", "").find("weekly") == std::string::npos ? Period::daily : Period::weekly);
    ShowMessage(config.PannelText.empty() ? "Support: " + supportAddress(config) : config.PannelText, panels::about);
    ShowMessage(shown(config.Files123Date, "dd.mm.yyyy"), panels::filesDate);

    // No program of the suite reads these; tools of the user may.
    m_suite.common.WriteIniValues({{"hwnd", std::to_string(winId())}, {"AlertTop", "0"}, {"CDS", "G"}}, "Settings");
    if (config.AdminUser)
        m_suite.config.LogLevel = -3; // An administrator's clicks are no usage.
    m_refresh.start();
}

void frmGoogle::onActivate()
{
    if (std::exchange(Activated, true))
        return;
    ShowMessage(shown(m_suite.config.ServerTime, "hh:mm AMPM"), panels::serverTime);
    m_commands.start();
    if (m_suite.config.RefreshON)
        m_refresh.RefreshSheet();
    m_tasks.start(tellHoliday());
    m_tasks.start(showWelcomePage());
}

Task<void> frmGoogle::tellHoliday()
{
    std::string notice = holidayNotice(m_suite.config);
    if (!notice.empty())
        co_await m_suite.common.ShowMsgBox(notice, 0, "&OK", "&Cancel", "Brackmoor - Message", 20);
}

/// Once in a run of the program, if the server asks for it.
Task<void> frmGoogle::showWelcomePage()
{
    if (!std::exchange(m_suite.config.ShowStartPage, false))
        co_return;
    co_await m_suite.common.WaitSeconds(1);
    std::string address(text::piece(m_suite.config.StartUrl, '|', 0));
    auto number = [this](int piece) {
        return int(text::leadingNumber(text::piece(m_suite.config.StartUrl, '|', piece)));
    };
    co_await m_suite.common.ShowWebPage(address, "Welcome Brackmoor", number(1), number(2));
}

void frmGoogle::onResize()
{
    // Its title bar can always be reached.
    if (state() != desktop::WindowState::normal)
        return;
    if (Left() < 0)
        Left(0);
    if (Top() < 0)
        Top(0);
}

// --- The list

void frmGoogle::LoadScripts(int mode)
{
    if (mode == 1 || lv->count() == 0) {
        ListView::Filling filling(*lv);
        lv->clear();
        for (const Script& stock : m_program.scripts)
            lv->add(stock.iName, stock.iName, &stock);
        showAdvances();
    }
    lv->refresh();
    nameWhatIsShown();
}

void frmGoogle::refreshRows()
{
    lv->refresh();
}

int frmGoogle::rowCount() const
{
    return lv->count();
}

void frmGoogle::showPeriod(Period period)
{
    if (m_period == period)
        return;
    m_period = period;
    lv->stopSorting(); // The rows keep their order, which the other period's figures don't have.
    m_headerClicks = {};
    SetListViewHeaders(*lv, period);
    LoadScripts(0);
    ShowMessage(period == Period::daily ? "Click for Weekly..." : "Click for Daily...", panels::period);
    statusBar().setPanelToolTip(panels::period, period == Period::daily ? "Click for Weekly" : "Click for Daily");
    ShowMessage(std::to_string(lv->count()) + " scripts...");
}

void frmGoogle::showOtherPeriod()
{
    showPeriod(m_period == Period::daily ? Period::weekly : Period::daily);
}

void frmGoogle::headerClicked(int column)
{
    if (lv->count() == 0)
        return;
    lv->sort(column, m_headerClicks.click(column, holdsFigures(column), m_suite.clock.elapsed()));
    lv->scrollIntoView(lv->row(0));
}

void frmGoogle::listKey(desktop::Key& key)
{
    key.handled = true;
    if (key.is('C', keys::ctrl)) {
        if (const ListRow* row = lv->current())
            desktop::copyText(row->key());
    } else if (key.code >= '1' && key.code <= '6') {
        OpenView(views[key.code - '1']);
    } else if (key.code == keys::backspace) {
        showOtherPeriod();
    } else {
        key.handled = false;
    }
}

void frmGoogle::onKeyDown(desktop::Key& key)
{
    if (key.text == " " && m_suite.config.RefreshON && m_suite.config.NetStarted)
        m_refresh.RefreshSheet();
}

// --- Views

void frmGoogle::OpenView(std::string_view view)
{
    m_view = std::ranges::find(views, view) != std::end(views) ? view : views[0];
    ApplyColumnProfile(m_suite, m_view, *lv);
    nameWhatIsShown();
    lv->setFocus();
}

/// The menu's way: the view that is shown stays as the user left it. Its key brings the saved columns back.
void frmGoogle::chooseView(std::string_view view)
{
    if (view != m_view)
        OpenView(view);
}

void frmGoogle::nameWhatIsShown()
{
    bool weekly = m_period == Period::weekly;
    setCaption("Brackmoor - " + std::string(weekly ? "weekly" : "daily") + "-" + m_view);
    menus()("mnuAlwaysOpenThisFile")
        .setCaption("Always &Open " + std::string(weekly ? "Weekly" : "Daily") + "-" + m_view + " When Start");
    menus()("mnuViewSetting").setCaption("Settings - " + m_view);
    menus()("mnuSaveSetting").setCaption("Save Settings - " + m_view);
    for (std::string_view view : views)
        menus()("mnu" + text::replace(view, " ", "")).setChecked(view == m_view);
}

void frmGoogle::saveView()
{
    SaveColumnProfile(m_suite, m_view, *lv);
    m_suite.common.PostServerLog("Columns - Profile Saved", 4);
}

/// As wide as its figures need.
void frmGoogle::showColumn(int column)
{
    constexpr double least = 900;
    lv->setColumnWidth(column, least);
    lv->resizeColumnToContents(column);
    lv->setColumnWidth(column, std::max(least, lv->columnWidth(column)));
}

Task<void> frmGoogle::chooseColumns()
{
    frmSettings dialog(m_suite);
    dialog.LoadColumns(*lv);
    dialog.setCaption("Columns Settings - " + m_view);
    m_suite.common.PostServerLog("Columns - Settings", 4);
    co_await dialog.showDialog(this);
    if (!dialog.OKClicked)
        co_return;
    ListView::Filling quietly(*lv);
    for (int i = 0; i < dialog.lv->count(); ++i) {
        const ListRow& row = dialog.lv->row(i);
        int column = lv->column(row.tag);
        lv->setColumnPosition(column, i + 1);
        if (!row.checked())
            lv->setColumnWidth(column, 0);
        else if (lv->columnWidth(column) == 0)
            showColumn(column);
    }
    saveView();
}

void frmGoogle::alwaysOpenThis()
{
    std::string period = m_period == Period::weekly ? "weekly" : "daily";
    m_suite.common.PostServerLog("Favorites - AlwaysOpen - " + period + " - " + m_view, 5);
    m_suite.common.WriteIniValues({{"AlwaysOpenThisFile", period}, {"AlwaysOpenThisFileTag", m_view}}, "Settings");
}

Task<void> frmGoogle::resetFactory()
{
    Common& common = m_suite.common;
    bool sure = co_await common.ShowMsgBox("This will reset your columns profiles to default given.\n"
                                           "This will applicable to all grids including Excel Charts & Others\n"
                                           "Are you sure you want to continue?",
                                           Common::secondIsDefault);
    if (!sure)
        co_return;
    sure = co_await common.ShowMsgBox("You cannot rollback to your original settings latter using Brackmoor. \n"
                                      "If you want to rollback latter manually, please take the backup of fox folder "
                                      "and Click Continue\n"
                                      "Are you sure you want to contiue reset to Factory Settings?",
                                      Common::secondIsDefault);
    if (!sure) {
        co_await common.ShowMsgBox("OK, try again latter then");
        co_return;
    }
    bool confirmed = co_await AskConfirmationCode(m_suite, 4, this);
    if (!confirmed)
        co_return;

    std::string answer = "Great, Columns profile has been reset to factory given";
    try {
        co_await DownloadFactoryLayouts(m_suite);
        ApplyColumnProfile(m_suite, m_view, *lv);
        common.PostServerLog("Columns - Reset - Factory", 4);
    } catch (const Error& error) {
        answer = "Error Columns Reset: " + error.description();
    }
    co_await common.ShowMsgBox(answer);
}

// --- The status bar

void frmGoogle::ShowMessage(std::string_view text, int panel)
{
    StatusBar& bar = statusBar();
    bar.setText(panel, text == "Ready..." ? "Brackmoor " + std::string(Configuration::VersionNumber) : text);
    bar.setPanelVisible(panel, true);
}

void frmGoogle::showAdvances()
{
    if (m_program.scripts.Count() == 0)
        return;
    int daily = 0, weekly = 0;
    for (const Script& stock : m_program.scripts) {
        daily += stock.dChangePerc >= 0;
        weekly += stock.wChangePerc >= 0;
    }
    ShowMessage(advances(daily, m_program.scripts), panels::dailyAdvances);
    ShowMessage(advances(weekly, m_program.scripts), panels::weeklyAdvances);
}

void frmGoogle::panelClicked(int panel)
{
    if (panel == panels::period)
        showOtherPeriod();
    else if (panel == panels::fontAndColors)
        m_tasks.start(fontAndColors());
    else if (panel == panels::filesDate)
        m_tasks.start(updateFiles());
    else if (panel == panels::about)
        m_tasks.start(about());
}

Task<void> frmGoogle::fontAndColors()
{
    bool changed = co_await EditFontColors(m_suite, std::string(windowName), this);
    if (!changed)
        co_return;
    m_colors = ApplyColorSettings(m_suite, windowName, *lv);
    setBackColor(lv->look().backColor);
    ApplyLook(m_suite);
}

Task<void> frmGoogle::about()
{
    const Configuration& config = m_suite.config;
    std::string lines = "Author - " + config.Author + "\nEmail - " + supportAddress(config) +
                        "\nWrite to us with any question about the program.\n\nUID - " + config.UID +
                        "\n\nVersion# - " + std::string(Configuration::VersionNumber);
    co_await m_suite.common.ShowMsgBox(lines, 0, "&OK", "&Cancel", "Brackmoor - Message", 30);
}

// --- The end

Task<void> frmGoogle::updateFiles()
{
    m_restarting = co_await UpdateFiles(m_program);
    if (m_restarting)
        unload();
}

void frmGoogle::showInFront()
{
    setState(desktop::WindowState::maximized);
    toFront();
}

void frmGoogle::close()
{
    unload();
}

desktop::Closing frmGoogle::onClose(desktop::ClosedBy)
{
    if (m_restarting)
        return desktop::Closing::unload;
    if (!std::exchange(m_closing, true))
        m_tasks.start(CloseProgram(m_program, *this));
    return desktop::Closing::hide;
}
