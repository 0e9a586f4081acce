#include "main/world/frmWorld.h"

#include <QScopedValueRollback>
#include <QScreen>
#include <algorithm>

#include "main/Program.h"
#include "main/hooks/Hooks.h"
#include "main/launcher/Charts.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Interval.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;
using Quote = WorldList::Quote;

namespace {

struct FigureColumn {
    std::string_view key;
    double Quote::*figure;
};

constexpr int firstFigure = 2; // behind the hidden symbol and the index's name
constexpr FigureColumn figureColumns[] = {
    {"Price", &Quote::price}, {"Change", &Quote::change}, {"Change%", &Quote::changePerc}, {"Open", &Quote::open},
    {"High", &Quote::high},   {"Low", &Quote::low},       {"Close", &Quote::close},
};

desktop::Color colorOfText(std::string_view cell, const GridColors& colors)
{
    const bool percent = text::contains(cell, "%");
    if ((percent && text::contains(cell, "-")) || cell == "Sell")
        return colors.RedColor;
    return percent || cell == "Buy" ? colors.GreenColor : desktop::noColor;
}

/// There is one such window at most. It outlives "Update Files", and not the program.
struct WorldWindow {
    desktop::WindowRef<frmWorld> window;
    ~WorldWindow() { delete window.get(); }
};

}

void plugInWorld(Program& program)
{
    auto open = [&program, only = std::make_shared<WorldWindow>()] {
        if (!only->window) {
            only->window = desktop::makeWindow<frmWorld>(program);
            program.suite.common.PostServerLog("File - World.in", 2);
        }
        only->window->toFront();
        only->window->LoadFileWI();
    };
    program.hooks.menus.add({{1, "mnudailyWorld", "Global", "Ctrl+G", open}});
}

frmWorld::frmWorld(Program& program)
    : m_program(program), m_suite(program.suite), m_list(program.suite, program.scripts),
      m_timer(program.suite.clock, [this] { RefreshSheet(); }), m_reconnect(program.suite.clock, [this] {
          if (m_suite.common.IsConnected())
              RefreshSheet();
      })
{
    setCaption("Brackmoor - Global");
}

void frmWorld::onLoad()
{
    buildList();
    statusBar().addPanel({.text = "ready...", .stretches = true});
    menus().add(m_tasks, refreshMenu());
    menus().add(m_tasks, m_tools.barMenu(m_program.actions, {.shortcut = "Ctrl+B"}));
    menus().add(m_tasks, m_tools.excelMenu(m_program.actions));
    // The server's height is that of its rows in the smallest font.
    const double height = std::clamp(text::leadingNumber(m_suite.config.GlobalWindowHeight), 2000.0, 30000.0);
    Height(std::min(height * lv->look().fontSize / desktop::ListLook().fontSize,
                    0.9 * desktop::twips(screen()->availableGeometry().height())));
    centerOnScreen();
}

void frmWorld::buildList()
{
    m_tools.fillWindow();
    m_tools.addColumns({{"Name", 0}, {"Index", 1600, desktop::Align::left}});
    for (const FigureColumn& column : figureColumns)
        m_tools.addColumns({{column.key}});

    m_tools.onColorsChanged = [this] { takeColors(); };
    takeColors();
    lv->computeCells<WorldList::Row>(
        [this](const WorldList::Row& row, int column, desktop::Cell& cell) { fillCell(row, column, cell); });
    lv->onDoubleClick = [this](desktop::ListRow& row, int) {
        m_tasks.start(LaunchBarChart(m_program, row.text(), m_suite.config.useYahoo ? 2 : interval::weekly));
    };
}

/// This window looks like the market watch, unless a setting gives it a background of its own: the market watch's
/// colours are legible only on that one's.
void frmWorld::takeColors()
{
    desktop::ListLook look = lv->look();
    look.gridLines = look.backColor == desktop::white;
    if (const auto own = text::number(m_suite.common.ReadIniValue("BackColor", "Settings")))
        look.backColor = desktop::Color(std::clamp<double>(*own, 0, desktop::white));
    m_colors = look.backColor == m_tools.colors().BackColor ? m_tools.colors() : GridColors();
    look.textColor = m_colors.TextColor;
    lv->setLook(look);

    std::vector<std::string_view> widest(std::size_t(lv->columnCount()), "00000.00");
    widest[1] = "US Technology";
    const double all = widenColumns(*lv, widest);
    const double symbol = lv->columnWidth(0);
    lv->setColumnWidth(0, 0);
    if (!isVisible())
        Width(std::max(8300.0, all - symbol));
}

void frmWorld::fillCell(const WorldList::Row& row, int column, desktop::Cell& cell) const
{
    if (row.quote && column >= firstFigure) {
        const double Quote::*figure = figureColumns[column - firstFigure].figure;
        const double value = *row.quote.*figure;
        cell.set(value, text::Pattern::decimals2);
        if (figure == &Quote::changePerc)
            cell.append("%");
        if (figure == &Quote::change || figure == &Quote::changePerc)
            cell.color = value < 0 ? m_colors.RedColor : m_colors.GreenColor;
    } else if (column > 0 && std::size_t(column) <= row.cells.size()) {
        cell.set(row.cells[std::size_t(column - 1)]);
        cell.color = colorOfText(cell.text(), m_colors);
    }
}

desktop::MenuLines frmWorld::refreshMenu()
{
    constexpr int fastest = 30; // Each row is a request.
    auto pace = [this](std::string_view name, std::string_view caption, int seconds) {
        return desktop::MenuLine(1, name, caption, [this, seconds] { return choosePace(seconds); },
                                 {.checked = [this, seconds] { return m_pace == seconds; },
                                  .enabled = [seconds] { return seconds == 0 || seconds >= fastest; }});
    };
    desktop::MenuLine stop = pace("mnuStop", "", 0);
    stop.state.caption = [this] { return m_pace == 0 ? "Stopped..." : "Stop"; };
    return {
        {0, "mnuRefresh", "&Refresh"},
        {1, "mnuRefreshNow", "&Now", "F5", [this] { RefreshSheet(); }},
        {1, "", "-"},
        stop,
        pace("mnu10Seconds", "Every 07 Seconds...", 7),
        pace("mnu20Seconds", "Every 10 Seconds...", 10),
        pace("mnu30Seconds", "Every 30 Seconds...", 30),
        pace("mnu40Seconds", "Every 40 Seconds...", 40),
        pace("mnu60Seconds", "Every minute...", 60),
    };
}

void frmWorld::onKeyDown(desktop::Key& key)
{
    if (key.text == " " && m_suite.config.NetStarted)
        RefreshSheet();
    else if (key.is(desktop::keys::escape))
        unload();
}

// --- The list

void frmWorld::LoadFileWI()
{
    load();
    if (lv->count() == 0 && !m_busy)
        m_tasks.start(loadAndRefresh());
}

Task<void> frmWorld::loadAndRefresh()
{
    const std::string failure = co_await readList();
    ShowMessage("ready...");
    if (!failure.empty())
        co_return co_await m_suite.tell(failure);
    constexpr int sunday = 1, saturday = 7;
    const int today = text::weekday(m_suite.marketTime.now());
    if (today != saturday && today != sunday)
        setPace(60);
    RefreshSheet();
}

/// Gives what went wrong, for the user.
Task<std::string> frmWorld::readList()
{
    QScopedValueRollback busy(m_busy, true);
    try {
        if (!m_list.hasFile()) {
            ShowMessage("Downloading World Index file...");
            co_await m_list.download();
        }
        if (!m_list.hasFile())
            co_return "File not found. \n" + m_suite.config.WorldFile() +
                "\n\nPlease download required file using File -> Download & Update ";
        m_list.read();
    } catch (const Error& error) {
        co_return "Error while loading file.  " + error.description();
    }
    for (const WorldList::Row& row : m_list.rows())
        lv->add(row.symbol, row.symbol, &row);
    co_return "";
}

// --- The refresh

Task<void> frmWorld::choosePace(int seconds)
{
    if (seconds == 0 || co_await m_suite.config.InternetCheck())
        setPace(seconds);
}

void frmWorld::setPace(int seconds)
{
    m_pace = seconds;
    m_reconnect.stop();
    if (seconds > 0)
        m_timer.start(std::chrono::seconds(seconds));
    else
        m_timer.stop();
}

void frmWorld::RefreshSheet()
{
    if (lv->count() == 0)
        LoadFileWI();
    else if (!m_busy)
        m_tasks.start(UpdateSheet_WI());
}

Task<void> frmWorld::UpdateSheet_WI()
{
    if (!m_suite.common.IsConnected()) {
        ShowMessage("Brackmoor Disconnected...");
        m_reconnect.start(5s);
        co_return;
    }
    m_reconnect.stop();
    QScopedValueRollback busy(m_busy, true);
    ShowMessage("refreshing...");
    const std::string old = oldNotice();
    const WorldList::Outcome outcome = co_await m_list.refresh();
    lv->refresh();
    if (outcome.failed > 0 && outcome.quoted == 0)
        co_return ShowMessage("quotes are not available...");
    ShowMessage("last refreshed " + text::format(m_suite.marketTime.now(), "hh:mm:ss") +
                (outcome.failed > 0 ? ", " + std::to_string(outcome.failed) + " failed" : "") + old);
}

/// Names an index whose figures from the market watch are old: no refresh here renews those.
std::string frmWorld::oldNotice() const
{
    for (const WorldList::Row& row : m_list.rows()) {
        const Script* index = m_program.scripts.find(row.symbol);
        const std::string old = index ? PriceTime(m_suite, *index).oldNotice() : "";
        if (!old.empty())
            return ". " + row.symbol + ": " + old;
    }
    return "";
}
