#include "extension/history/frmHistory.h"

#include "extension/Application.h"
#include "extension/history/History.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "platform/files/Files.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/history/HistoryDays.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;

namespace extension {

namespace {

enum class Shown { plain, change, percent };

struct Column {
    std::string_view key;
    double width;
    PeriodFigures::Figure PeriodFigures::*figure;
    Shown shown = Shown::plain;
};

using F = PeriodFigures;

/// The columns behind the name.
constexpr Column columns[] = {
    {"Open", 854.9292, &F::open},
    {"High", 854.9292, &F::high},
    {"Low", 854.9292, &F::low},
    {"Close", 899.7166, &F::close},
    {"Gain", 854.9292, &F::gain, Shown::change},
    {"Gain%", 975.1182, &F::gainPerc, Shown::percent},
    {"Volume", 945.0709, &F::volume},
    {"HL%", 975.1182, &F::hlPerc, Shown::percent},
    {"HP%", 975.1182, &F::hpPerc, Shown::percent},
    {"LP%", 884.9764, &F::lpPerc, Shown::percent},
    {"MA", 959.8111, &F::ma},
    {"MA%", 794.8347, &F::maPerc, Shown::percent},
    {"dChange", 1000, &F::dChange, Shown::change},
    {"dChange%", 794.8347, &F::dChangePerc, Shown::percent},
};

void fill(desktop::ListRow& row, const PeriodFigures& figures, const ListTools& tools)
{
    int number = 0;
    for (const Column& column : columns) {
        ++number;
        const PeriodFigures::Figure& figure = figures.*column.figure;
        if (figure && column.shown == Shown::plain)
            row.setText(number, text::format(*figure, text::Pattern::decimals2));
        else if (figure)
            tools.setChange(row, number, text::round2(*figure), column.shown == Shown::percent ? "%" : "");
    }
}

}

frmHistory::frmHistory(Application& application)
    : m_application(application), m_suite(application.suite),
      m_tools(m_suite, *this, *lv, "frmHistory", HeaderRule::toggle),
      m_watch(m_suite.clock, [this] { m_tasks.start(followDay()); })
{
}

void frmHistory::onLoad()
{
    Width(17000);
    Height(10000);
    centerOnScreen();
    m_tools.fillWindow();
    LoadColumns();
    m_tools.onColorsChanged = [this] { widenColumns(*lv); };
    lv->onDoubleClick = [this](desktop::ListRow& row, int) {
        m_tasks.start(m_application.actions.RightClick(row.text(), StockActions::barTag(interval::daily)));
    };
    statusBar().addPanel({.stretches = true});
    statusBar().addPanel({.text = "Volume in Lakhs   "});
    addMenus();
}

void frmHistory::LoadColumns()
{
    m_tools.addColumns({{"Name", 1230.236}});
    for (const Column& column : columns)
        m_tools.addColumns({{column.key, column.width}});
    if (m_suite.config.Files123Date != m_suite.config.DOxa123Date1)
        lv->setCaption(lv->column("Close"), "Price");
    m_tools.loadLayout(Columns::keep);
}

void frmHistory::addMenus()
{
    const StockActions& actions = m_application.actions;
    menus().add(m_tasks,
                {
                    {0, "mnuFile", "&File"},
                    {1, "mnuDeleteCashe", "Delete Cashed Files...", [this] { deleteHistoryFiles(m_suite.config); }},
                    {1, "mnuExport2Excel", "Export to Excel", [this] { return m_tools.exportToExcel(caption()); }},
                    {1, "", "-"},
                    {1, "mnuFontAndColors", "Font && Colors",
                     [this] { return m_tools.editColors([this] { return chooseDays(10); }); }},
                    {1, "", "-"},
                    {1, "mnuClose", "&Close...", [this] { closeAtOnce(); }},
                });
    menus().add(m_tasks, BuildHistoryMenu([this](std::optional<int> days) { return chooseDays(days); }));
    menus().add(m_tasks, m_tools.barMenu(actions, {.shortcut = "Ctrl+B"}));
    menus().add({{1, "", "-"}, {1, "mnuBarDefault", "Set DAILY Default", {.checked = [] { return true; }}}});
    menus().add(m_tasks, m_tools.excelMenu(actions, {.shortcut = "Ctrl+E"}));
    menus().add(m_tasks, m_tools.rightClickMenu(actions));
}

void frmHistory::onKeyDown(desktop::Key& key)
{
    if (key.is(desktop::keys::escape))
        closeAtOnce();
    else if (key.is('T', desktop::keys::ctrl))
        m_tasks.start(m_application.actions.RightClick(m_tools.stock(), "PELMAR"));
    else
        return;
    key.handled = true;
}

void frmHistory::UpdateListView(std::string_view history, bool liveDay, std::string_view notice)
{
    load();
    m_tools.useColorsOf("frmHistory");
    // The main window's filters.
    const bool onlyNifty = m_suite.common.ReadIniValue("OnlyNifty", "Settings") == "True";
    const bool onlyFutures = m_suite.common.ReadIniValue("OnlyFutures", "Settings") == "True";
    const Scripts& scripts = m_application.scripts;

    const desktop::ListView::Filling filling(*lv);
    lv->clear();
    bool isHeading = true;
    for (const std::string_view line : files::linesIn(history, files::EmptyLines::skip)) {
        if (text::trim(line).empty())
            continue;
        if (std::exchange(isHeading, false)) {
            StatusText = line;
            continue;
        }
        const std::string_view name = text::piece(line, ',', 0);
        if (!scripts.Exists(name) || lv->find(name))
            continue;
        const Script& stock = scripts.Item(name);
        if ((stock.inNifty || !onlyNifty) && (stock.inFuture || !onlyFutures))
            fill(lv->add(name, name), PeriodFigures(line, stock, liveDay), m_tools);
    }
    widenColumns(*lv);
    StatusText += notice;
    ShowStatus("");
    m_watch.start(1min);
}

Task<void> frmHistory::followDay()
{
    co_await m_suite.marketTime.confirm();
    ShowStatus("");
}

void frmHistory::ShowStatus(std::string_view text)
{
    const MarketTime& time = m_suite.marketTime;
    const std::string old = PriceTime(m_suite, m_application.scripts).oldNotice();
    const std::string status = time.dataIsOld() ? time.oldDataNotice() : StatusText + (old.empty() ? "" : " - " + old);
    statusBar().setText(1, text.empty() ? status : text);
}

Task<void> frmHistory::chooseDays(std::optional<int> days)
{
    if (!days)
        days = co_await askHistoryDays(m_suite, this);
    if (days == 0)
        co_return;
    ShowStatus("refreshing...");
    co_await tellingErrors(m_suite, "Error: ", m_application.ShowHistory(*days));
    ShowStatus("");
}

void frmHistory::closeAtOnce()
{
    m_savesLayout = false;
    unload();
}

void frmHistory::onUnload()
{
    m_tasks.stop(); // A reply that is under way would open the window again.
    if (m_savesLayout)
        m_tools.saveLayout();
}

}
