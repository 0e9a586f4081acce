#include "main/marketwatch/frmGoogle.h"

#include <algorithm>

#include "main/handover/SaveFiles.h"
#include "main/hooks/Hooks.h"
#include "main/marketwatch/HolidayNotice.h"
#include "main/marketwatch/frmSettings.h"
#include "main/refresh/FeedRecords.h"
#include "main/refresh/LiveRefresh.h"
#include "main/startup/DataFiles.h"
#include "main/startup/Startup.h"
#include "platform/desktop/StatusBar.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ConfirmationCode.h"
#include "shared/settings/windows/Look.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnProfile.h"

using desktop::ListRow;
using desktop::ListView;
using desktop::StatusBar;
namespace keys = desktop::keys;

namespace {

constexpr std::string_view views[] = {"View 1", "View 2", "View 3", "View 4", "View 5", "View 6"};

/// A date or time number of the settings; empty before the server gave one.
std::string shown(std::int64_t number, std::string_view pattern)
{
    return number ? text::format(Configuration::GetDate(number), pattern) : std::string();
}

}

frmGoogle::frmGoogle(Program& program)
    : m_program(program), m_suite(program.suite), m_marketDay(program), m_commands(program)
{
}

frmGoogle::~frmGoogle()
{
    leaveProgram();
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
    m_tools.fillWindow();
    m_tools.holdsFigures = holdsFigures;
    m_tools.onColorsChanged = [this] { applyColors(); };
    AddMarketColumns(*lv);
    lv->computeCells<Script>([this](const Script& stock, int column, desktop::Cell& cell) {
        fillCell(stock, column, *m_period, m_tools.colors(), cell);
    });
    lv->onKeyDown = [this](desktop::Key& key) { listKey(key); };
    lv->onDoubleClick = [this](ListRow&, int) { m_program.hooks.doubleClick.run(&m_tasks); };
}

void frmGoogle::LoadMe()
{
    load();
    m_program.attach(*this);
    const Configuration& config = m_suite.config;
    auto setting = [this](std::string_view key, std::string_view missing) {
        return m_suite.common.ReadIniValue(key, "Settings", {}, missing);
    };
    setBackColor(lv->look().backColor);

    OpenView(setting("AlwaysOpenThisFileTag", "View 1"));
    showPeriod(setting("AlwaysOpenThisFile", "").find("weekly") == std::string::npos ? Period::daily : Period::weekly);
    const std::string email = config.Email.empty() ? config.setting(defaults::ContactEmail) : config.Email;
    ShowMessage(config.PannelText.empty() ? "Support: " + email : config.PannelText, StatusPanel::about);
    ShowMessage(shown(config.Files123Date, "dd.mm.yyyy"), StatusPanel::filesDate);

    // No program of the suite reads these; tools of the user may.
    m_suite.common.WriteIniValues({{"hwnd", std::to_string(winId())}, {"AlertTop", "0"}, {"CDS", "G"}}, "Settings");
    if (config.AdminUser)
        m_suite.config.LogLevel = -3; // An administrator's clicks are no usage.
    m_program.refresh.start();
    m_program.hooks.opened.run(m_tasks);
}

void frmGoogle::onActivate()
{
    if (std::exchange(Activated, true))
        return;
    ShowMessage(m_suite.marketTime.clockText(), StatusPanel::clock);
    m_commands.start();
    if (m_suite.config.RefreshON)
        m_program.refresh.RefreshSheet();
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
        return text::wholeInt(text::leadingNumber(text::piece(m_suite.config.StartUrl, '|', piece)));
    };
    co_await m_suite.common.ShowWebPage(address, "Welcome Brackmoor", number(1), number(2));
}

// --- The list

void frmGoogle::LoadScripts(Rows rows)
{
    if (rows == Rows::rebuild) {
        ListView::Filling filling(*lv);
        lv->clear();
        for (const Script& stock : m_program.scripts)
            lv->add(stock.iName, stock.iName, &stock);
        showAdvances();
    }
    lv->refresh();
    nameWhatIsShown();
}

std::vector<const Script*> frmGoogle::rows() const
{
    std::vector<const Script*> stocks;
    for (const ListRow& row : lv->rows())
        stocks.push_back(&row.record<Script>());
    return stocks;
}

bool frmGoogle::hasRow(const Script& stock) const
{
    return lv->find(stock.iName) != nullptr;
}

void frmGoogle::showRow(const Script& stock, bool listed)
{
    ListRow* row = lv->find(stock.iName);
    if (listed && !row)
        lv->add(stock.iName, stock.iName, &stock);
    else if (!listed && row)
        lv->remove(*row);
}

void frmGoogle::setRowToolTip(const Script& stock, std::string_view text)
{
    if (ListRow* row = lv->find(stock.iName))
        row->setToolTip(text);
}

void frmGoogle::showRows(const std::function<bool(const Script&)>& listed)
{
    std::vector<ListRow*> leaving;
    for (const Script& stock : m_program.scripts) {
        ListRow* row = lv->find(stock.iName);
        if (listed(stock) == (row != nullptr))
            continue;
        if (row)
            leaving.push_back(row);
        else
            lv->add(stock.iName, stock.iName, &stock);
    }
    // From the bottom, so that few rows move up each time. The current row goes last, so that the selection moves on
    // only once.
    const ListRow* current = lv->current();
    std::ranges::sort(leaving, std::greater(), [&](const ListRow* row) { return row == current ? -1 : row->index(); });
    for (ListRow* row : leaving)
        lv->remove(*row);
}

Script* frmGoogle::selected() const
{
    return lv->current() ? m_program.scripts.find(lv->current()->key()) : nullptr;
}

void frmGoogle::showPeriod(Period period)
{
    if (m_period == period)
        return;
    const Rows rows = m_period ? Rows::keep : Rows::rebuild;
    m_period = period;
    m_tools.stopSorting(); // The rows keep their order, which the other period's figures don't have.
    SetListViewHeaders(*lv, period);
    LoadScripts(rows);
    ShowMessage(period == Period::daily ? "Click for Weekly..." : "Click for Daily...", StatusPanel::period);
    statusBar().setPanelToolTip(int(StatusPanel::period),
                                period == Period::daily ? "Click for Weekly" : "Click for Daily");
    ShowMessage(std::to_string(lv->count()) + " scripts...");
}

void frmGoogle::applyColors()
{
    m_tools.useColorsOf("frmGoogle");
    setBackColor(lv->look().backColor);
    ApplyLook(m_suite);
    showPeriod(Period::daily);
    lv->refresh();
}

void frmGoogle::showOtherPeriod()
{
    showPeriod(m_period == Period::daily ? Period::weekly : Period::daily);
}

void frmGoogle::listKey(desktop::Key& key)
{
    const std::vector<ListKey>& others = m_program.hooks.listKeys;
    auto other = std::ranges::find_if(others, [&](const ListKey& one) { return key.is(one.code, one.shift); });
    if (other != others.end()) {
        key.handled = true;
        other->action.run(&m_tasks);
    } else {
        viewKey(key);
        m_tools.listKey(key);
    }
}

void frmGoogle::viewKey(desktop::Key& key)
{
    // Shift+6 types the "^" that the name of an index begins with.
    const bool typesAnother = !key.text.empty() && key.text[0] != key.code;
    key.handled = true;
    if (key.code >= '1' && key.code <= '6' && !typesAnother)
        OpenView(views[key.code - '1']);
    else if (key.code == keys::backspace)
        showOtherPeriod();
    else if (key.is('D', keys::ctrl) || key.is('W', keys::ctrl))
        showPeriod(key.code == 'D' ? Period::daily : Period::weekly);
    else
        key.handled = false;
}

void frmGoogle::onKeyDown(desktop::Key& key)
{
    if (key.text == " ")
        m_program.refresh.spaceKey();
}

// --- Views

void frmGoogle::OpenView(std::string_view view)
{
    m_view = std::ranges::find(views, view) != std::end(views) ? view : views[0];
    applyView();
    nameWhatIsShown();
    lv->setFocus();
}

/// Opens a view from the menu. The one that is shown already stays as the user left it; its key brings the saved
/// columns back.
void frmGoogle::chooseView(std::string_view view)
{
    if (view != m_view)
        OpenView(view);
}

void frmGoogle::nameWhatIsShown()
{
    bool weekly = m_period == Period::weekly;
    setCaption("Brackmoor - " + std::string(weekly ? "weekly" : "daily") + "-" + m_view);
}

void frmGoogle::applyView()
{
    constexpr double widthWithoutProfile = 1000;
    if (IsSaved(m_suite, {m_view}))
        ApplyColumnProfile(m_suite, {m_view}, *lv, Apply::onlyThese);
    else
        ResetColumns(*lv, widthWithoutProfile);
}

void frmGoogle::saveView()
{
    SaveColumnProfile(m_suite, {m_view}, *lv);
    m_suite.common.PostServerLog("Columns - Profile Saved", 4);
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
    dialog.applyTo(*lv);
    saveView();
}

void frmGoogle::alwaysOpenThis()
{
    std::string period = m_period == Period::weekly ? "weekly" : "daily";
    m_suite.common.PostServerLog("Favorites - AlwaysOpen - " + period + " - " + m_view, 5);
    files::writeIni(m_suite.common.DefaultIniFile(), "Settings",
                    {{"AlwaysOpenThisFile", period}, {"AlwaysOpenThisFileTag", m_view}});
}

/// The first file that can't be written ends it, before anything is called saved.
void frmGoogle::save()
{
    const bool withPrices = SaveFiles(m_program);
    saveView();
    alwaysOpenThis();
    ShowMessage(withPrices ? "file has been saved successfully..." : "view saved, but no prices...");
    m_suite.common.PostServerLog("File - Saved", 4);
}

Task<void> frmGoogle::resetFactory()
{
    if (!co_await m_suite.confirm("This will reset your columns profiles to default given.\n"
                                  "This will applicable to all grids including Excel Charts & Others\n"
                                  "Are you sure you want to continue?",
                                  Suite::Enter::no))
        co_return;
    if (!co_await m_suite.confirm("You cannot rollback to your original settings latter using Brackmoor. \n"
                                  "If you want to rollback latter manually, please take the backup of fox folder "
                                  "and Click Continue\n"
                                  "Are you sure you want to contiue reset to Factory Settings?",
                                  Suite::Enter::no))
        co_return co_await m_suite.tell("OK, try again latter then");
    if (!co_await AskConfirmationCode(m_suite, 4, this))
        co_return;

    std::string answer = "Great, Columns profile has been reset to factory given";
    try {
        co_await DownloadFactoryLayouts(m_suite);
        applyView();
        m_suite.common.PostServerLog("Columns - Reset - Factory", 4);
    } catch (const Error& error) {
        answer = "Error Columns Reset: " + error.description();
    }
    co_await m_suite.tell(answer);
}

// --- The status bar

void frmGoogle::ShowMessage(std::string_view text, StatusPanel panel)
{
    std::string shown(text);
    if (m_suite.config.Simulating && panel == StatusPanel::status) {
        if (text == "Ready...")
            return;
        shown.insert(0, "Simulating - ");
    } else if (text == "Ready...") {
        shown = m_program.hooks.readyNotice ? m_program.hooks.readyNotice() : "";
        if (shown.empty())
            shown = "Brackmoor " + std::string(Configuration::VersionNumber);
    }
    StatusBar& bar = statusBar();
    bar.setText(int(panel), shown);
    bar.setPanelVisible(int(panel), true);
    if (panel == StatusPanel::clock)
        m_program.hooks.clockShown.run(m_tasks, shown);
}

void frmGoogle::showAdvances()
{
    if (m_program.scripts.Count() == 0)
        return;
    int daily = 0, weekly = 0;
    const bool hasBegun = haveTraded(m_program.scripts);
    for (const Script& stock : m_program.scripts) {
        if (hasBegun && !hasTraded(stock))
            continue; // No refresh counts it either.
        daily += stock.dChangePerc >= 0;
        weekly += stock.wChangePerc >= 0;
    }
    ShowMessage(advances(daily, m_program.scripts), StatusPanel::dailyAdvances);
    ShowMessage(advances(weekly, m_program.scripts), StatusPanel::weeklyAdvances);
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

desktop::Closing frmGoogle::onClose(desktop::ClosedBy)
{
    if (std::exchange(m_closing, true))
        return desktop::Closing::hide;
    m_tasks.stop(); // What waits for a refresh must not go on to start a program.
    m_program.refresh.stop();
    m_program.hooks.closing.run(m_tasks, m_restarting ? Ending::updateFiles : Ending::program);
    if (m_restarting) {
        leaveProgram();
        return desktop::Closing::unload;
    }
    m_tasks.start(CloseProgram(m_program, *this));
    return desktop::Closing::hide;
}

void frmGoogle::leaveProgram()
{
    if (&m_program.watch() != this)
        return;
    m_tasks.stop(); // A task that waits for the refresh would go on when that ends.
    m_program.detach(*this);
    m_program.refresh.stop();
}
