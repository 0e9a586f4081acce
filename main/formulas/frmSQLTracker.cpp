#include "main/formulas/frmSQLTracker.h"

#include "main/Program.h"
#include "main/hooks/Hooks.h"
#include "main/refresh/LiveRefresh.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/launch/StockActions.h"
#include "shared/settings/Suite.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;
using desktop::ListRow;
using text::Pattern;
namespace keys = desktop::keys;

namespace {

// The columns behind the name and the figures.
enum { atTime = 1 + std::size(trackedFigures), atPrice, atPricePerc, atLDVPerc };

constexpr double figureWidth = 860.189;
constexpr desktop::Color lightGray = desktop::rgb(192, 192, 192);
constexpr desktop::Color grayText = desktop::rgb(128, 128, 128);

std::string clockText(std::int64_t minute)
{
    return text::format(Configuration::GetDate(minute), "hh:mm");
}

}

frmSQLTracker::frmSQLTracker(Program& program)
    : txtSQL(new FormulaBox(program.suite, *this, lv, lightGray, 585)), m_program(program), m_suite(program.suite),
      m_tools(m_suite, *this, *lv, "frmSQLTracker", HeaderRule::figuresDescending), m_tracker(program.scripts),
      Timer1(m_suite.clock, [this] { tick(); })
{
    Timer1.setInterval(10s);
    m_tracker.onAdded = [this](const TrackedStock& entry) { added(entry); };
    m_tracker.onDropped = [this](const TrackedStock& entry) { lv->remove(*lv->find(entry.stock->iName)); };
}

void frmSQLTracker::onLoad()
{
    Height(6600);
    statusBar().addPanels(m_tasks, {{.stretches = true}, {.width = 900, .align = desktop::Align::center}});
    txtSQL->setPlaceholderText(QStringLiteral("Write Script Here Or Open Script File"));
    desktop::on(txtSQL, &QLineEdit::textChanged, [this] {
        txtSQL->setTextColor(notApplied);
        ShowMessage("Apply After Change File - Apply Or Ctrl+A Or Enter");
    });
    desktop::on(txtSQL, &QLineEdit::editingFinished, [box = txtSQL] {
        if (text::trim(box->formula()).empty())
            box->clear(); // so that the hint shows
    });

    LoadColumns();
    lv->computeCells<TrackedStock>(
        [this](const TrackedStock& entry, int column, desktop::Cell& cell) { fillCell(entry, column, cell); });
    lv->onHeaderClick = [this](int column) { sortBy(column); };
    lv->onDoubleClick = [this](ListRow& row, int) { m_tasks.start(m_program.actions.RightClick(row.text(), "B2")); };

    StockActions actions = m_program.actions;
    for (const char* side : {"BUY", "SELL"})
        actions.set(side, [this, side](std::string name) { return trade(std::move(name), side); });
    loadSwitches();
    menus().add(m_tasks, fileMenu());
    menus().add(m_tasks, m_tools.rightClickMenu(actions));
}

void frmSQLTracker::onUnload()
{
    Timer1.stop();
    m_tasks.stop();
    lv->clear(); // Its rows refer to the tracker's entries.
}

void frmSQLTracker::onKeyDown(desktop::Key& key)
{
    const bool inBox = focusWidget() == txtSQL;
    if (key.is('A', keys::ctrl) || (inBox && key.code == keys::enter)) { // The box would keep Ctrl+A from the menu.
        key.handled = true;
        m_tasks.start(apply());
    } else if (!inBox && key.code == keys::space && m_suite.config.Simulating) {
        key.handled = true;
        m_program.refresh.spaceKey();
    }
}

// --- The list

void frmSQLTracker::LoadColumns()
{
    lv->clearColumns();
    m_tools.stopSorting();
    m_tools.addColumns({{"Name", 1400.811}});
    for (const TrackedFigure& figure : trackedFigures)
        m_tools.addColumns({{figure.key, figureWidth}});
    for (const char* key : {"@Time", "@Price", "@Price%", "@LDV%"})
        m_tools.addColumns({{key, figureWidth}});
    std::vector<std::string_view> widest(std::size_t(lv->columnCount()), "-00.00%");
    widest[0] = "^NIFTYPHARMA";
    widest[1] = widest[atPrice] = "000000.00";
    if (const double all = widenColumns(*lv, widest); !isVisible())
        Width(all);
    m_tools.loadLayout();
}

void frmSQLTracker::fillCell(const TrackedStock& entry, int column, desktop::Cell& cell) const
{
    switch (column) {
    case 0:
        return;
    case atTime:
        cell.set(clockText(entry.minute));
        if (entry.atFirstPass)
            cell.color = grayText;
        return;
    case atPrice:
        return cell.set(entry.price, Pattern::decimals2);
    case atPricePerc:
        return m_tools.setChange(cell, entry.sinceEntry(), "%");
    case atLDVPerc:
        return m_tools.setChange(cell, entry.LDVPerc, "%");
    }
    const auto figure = std::size_t(column - 1);
    if (trackedFigures[figure].key.ends_with('%'))
        m_tools.setChange(cell, entry.figures[figure], "%");
    else
        cell.set(entry.figures[figure], Pattern::decimals2);
}

void frmSQLTracker::sortBy(int column)
{
    // An unsorted list counts as one by its names, and a click turns that round.
    if (column == 0 && lv->sortColumn() < 0 && lv->count() > 0)
        lv->sort(0, desktop::SortOrder::descending);
    else
        m_tools.sortBy(column);
}

Task<void> frmSQLTracker::trade(std::string name, std::string side)
{
    const ListRow* row = lv->find(name);
    if (!row)
        co_return;
    const CommandFields command(Common::command({side, name, row->text(lv->column("Price")), ""}));
    co_await m_program.hooks.words.at(side).await(command);
}

// --- Tracking

void frmSQLTracker::LoadMe(const std::string& formula, const std::string& title)
{
    load();
    txtSQL->loadFontSize();
    txtSQL->formula(formula);
    txtSQL->setCursorPosition(0);
    if (title.empty())
        nameAfterFormula();
    else
        setCaption(title + " - Code Tracker");
    if (m_suite.config.Simulating)
        Timer1.setInterval(replayPace(1s));
    Timer1.setEnabled(true);
    m_tools.useColorsOf("frmSQLTracker");
    track(formula);
    if (text::trim(formula).empty()) {
        txtSQL->setFocus();
    } else {
        showCount(" Stocks Found...");
        lv->setFocus();
    }
}

void frmSQLTracker::track(const std::string& formula)
{
    const desktop::ListView::Filling filling(*lv);
    lv->clear();
    m_fault.clear();
    try {
        m_tracker.track(formula);
    } catch (const Error& error) {
        m_fault = "Error in Code: " + text::replace(error.description(), "\n", " ");
    }
    txtSQL->setTextColor(m_fault.empty() ? FormulaBox::blue : notApplied);
    pricesAreNew();
    RefreshFilters();
}

void frmSQLTracker::RefreshFilters()
{
    using enum CodeTracker::Unmatched;
    m_newcomers = false;
    m_tracker.pass(m_suite.config.ServerTime, m_switches.keep ? keep : drop);
    lv->refresh();
    if (m_newcomers && m_switches.flash) {
        flash(7s);
        if (m_switches.sound)
            m_suite.common.PlaySound("notify.wav");
    }
}

void frmSQLTracker::added(const TrackedStock& entry)
{
    const Script& stock = *entry.stock;
    lv->add(stock.iName, stock.iName, &entry);
    if (entry.atFirstPass)
        return;
    m_newcomers = true;
    if (!m_switches.alert)
        return;
    const std::string change = " (" + text::fromNumber(stock.dChangePerc) + "%)";
    try {
        m_suite.common.ShowAlertPopup(
            {.name = stock.iName,
             .title = "JexFAlert - " + stock.iName + " - " + text::fromNumber(stock.Price) + change,
             .text = stock.iName + change + " - " + caption(),
             .details = txtSQL->formula()});
    } catch (const Error&) {
        // Without the notifier the list still tells.
    }
}

void frmSQLTracker::tick()
{
    const Configuration& config = m_suite.config;
    // After a sleep the prices may be of any day, until the market watch knows it.
    if (m_suite.marketTime.inDoubt() && !config.Simulating)
        return showCount(" Stocks Found...");
    const bool anew = pricesAreNew(); // The list begins as if it were opened now.
    if (anew) {
        lv->clear();
        m_tracker.beginAnew();
    }
    const PriceTime prices(m_suite, m_program.scripts);
    const bool wasFinal = std::exchange(m_isFinal, prices.isFinal());
    const bool hasClosed = m_isFinal != wasFinal; // The last prices deserve a pass, too.
    if (anew || hasClosed || config.RefreshON || config.Simulating) {
        RefreshFilters();
        Timer1.setInterval(config.Simulating ? replayPace(2s) : 2s);
    } else {
        m_tracker.close();
        lv->refresh();
    }
    showCount(" Stocks Found...");
    statusBar().setText(2, config.Simulating ? clockText(config.ServerTime) : prices.text());
}

/// Whether the records have gone on to another day since the last call, or their day has had its first trades.
bool frmSQLTracker::pricesAreNew()
{
    const std::pair before = m_prices;
    const std::int64_t day = m_suite.config.Files123Date;
    m_prices = {day, before == std::pair(day, true) || haveTraded(m_program.scripts)};
    return m_prices != before;
}

events::milliseconds frmSQLTracker::replayPace(events::milliseconds whilePaused) const
{
    return m_program.refresh.running() ? m_program.refresh.interval() : whilePaused;
}

void frmSQLTracker::showCount(std::string_view behind)
{
    if (!m_fault.empty())
        return ShowMessage(m_fault);
    const std::string old = PriceTime(m_suite, m_program.scripts).oldNotice();
    ShowMessage(std::to_string(lv->count()).append(behind) + (old.empty() ? "" : " " + old));
}
