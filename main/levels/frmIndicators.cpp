#include "main/levels/frmIndicators.h"

#include <algorithm>

#include "platform/desktop/Controls.h"
#include "platform/desktop/Menu.h"
#include "shared/settings/Suite.h"

using namespace std::chrono_literals;
using desktop::ListRow;
namespace keys = desktop::keys;

namespace {

enum { levelColumn, valueColumn, changeColumn, percentColumn, alertColumn };

constexpr desktop::Color firedColor = desktop::rgb(255, 128, 0);
constexpr double smallestFont = 8;    // points; the widths of the columns are given for it
constexpr double scrollBarRoom = 350; // twips
constexpr int shakes = 100;
constexpr double shakeWidth = 50; // twips

}

frmIndicators::frmIndicators(Suite& suite, const Scripts& scripts, StockActions actions, Kind kind, std::string name,
                             std::vector<PriceLevel> levels)
    : m_suite(suite), m_actions(std::move(actions)), m_kind(kind),
      m_tools(suite, *this, *lv, kind == Kind::gann ? "frmGann" : "frmIndicators", HeaderRule::none),
      m_table(suite, scripts, std::move(name), std::move(levels)), m_shaking(suite.clock, [this] { shake(); })
{
}

void frmIndicators::onLoad()
{
    m_tools.fillWindow();
    m_tools.addColumns({{"Level", 1665.071},
                        {"Value", 1019.906},
                        {"Change", 780.0945},
                        {"Change%", 730.2599},
                        {"Alert", 1300, desktop::Align::left}});
    lv->setColumnPosition(valueColumn, 1);
    double width = scrollBarRoom;
    for (int column = 0; column < lv->columnCount(); ++column) {
        lv->setColumnWidth(column, lv->columnWidth(column) * lv->look().fontSize / smallestFont);
        width += lv->columnWidth(column);
    }
    Width(width);
    Height(m_kind == Kind::gann ? 7400 : 9600);
    m_tools.loadLayout();
    m_tools.stopSorting(); // The table has its own order.
    addMenus();
    desktop::closeOnEscape(*this);

    lv->computeCells<LevelRow>(
        [this](const LevelRow& row, int column, desktop::Cell& cell) { fillCell(row, column, cell); });
    lv->onKeyDown = [this](desktop::Key& key) { listKey(key); };
    lv->onRightClick = [this] { popUpMenu(); };
    m_table.onChange = [this] { showRows(); };
    m_table.onFired = [this] { callUser(); };
    showRows();
}

void frmIndicators::onActivate()
{
    if (!std::exchange(m_activated, true))
        lv->scrollIntoView(*lv->find("Price"));
}

void frmIndicators::addMenus()
{
    const desktop::MenuLine separator{1, "", "-"};
    auto showOnly = [this](const char* name, const char* caption, const char* shortcut, PriceLevel::Scope scope) {
        return desktop::MenuLine(1, name, caption, shortcut, [this, scope] { m_table.ShowLevels(scope); });
    };
    desktop::MenuLines lines{
        {0, "mnuAddAlert", ""},
        {1, "mnuAlertMeHere", "Alert Me Here", "Ctrl+A", [this] { return alertMeHere(); }},
        {0, "mnuRemoveAlert", ""},
        {1, "mnuRemoveThisAlert", "Remove This Alert", [this] { m_table.unmark(currentRow()); }},
        {0, "mnuFile", "File"},
        {1, "mnuRefreshNow", "Refresh Now", "F5", [this] { m_table.refresh(); }},
        {1, "mnuStopRefreshing", "Stop Refreshing", [this] { m_table.stopRefreshing(); }},
        separator,
    };
    if (m_kind == Kind::indicators) {
        lines.push_back(showOnly("mnuShowDaily", "Show Only - Daily", "Ctrl+D", PriceLevel::daily));
        lines.push_back(showOnly("mnuShowWeekly", "Show Only - Weekly", "Ctrl+W", PriceLevel::weekly));
        lines.push_back(showOnly("mnuShowAll", "Show All", "Ctrl+R", PriceLevel::both));
        lines.push_back(separator);
    }
    lines.push_back({1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }});
    menus().add(m_tasks, lines);

    for (const char* side : {"BUY", "SELL"})
        m_actions.set(side, [this, side](std::string) { return trade(side, currentRow().level.value); });
    desktop::MenuLines chart = BuildRightClickMenu(m_actions, [this] { return m_table.ScriptName; });
    chart.front() = {0, "mnuChart", "Chart"};
    menus().add(m_tasks, chart);
}

void frmIndicators::onUnload()
{
    stopShaking();
    m_tools.saveLayout();
}

// --- Rows

void frmIndicators::showRows()
{
    auto recordOf = [](const ListRow& row) { return &row.record<LevelRow>(); };
    if (std::ranges::equal(lv->rows(), m_table.listed(), {}, recordOf))
        return lv->refresh();
    desktop::ListView::Filling filling(*lv);
    lv->clear();
    for (const LevelRow* row : m_table.listed()) {
        const auto number = row - &m_table.priceRow();
        lv->add(number == 0 ? "Price" : std::to_string(number), "", row).setToolTip(row->level.description);
    }
}

void frmIndicators::fillCell(const LevelRow& row, int column, desktop::Cell& cell) const
{
    const bool isPrice = &row == &m_table.priceRow();
    const double change = m_table.price() - row.level.value;
    if (isPrice && column <= valueColumn)
        cell.color = m_tools.colors().BlueColor;
    switch (column) {
    case levelColumn:
        cell.set(row.text);
        cell.bold = isPrice;
        break;
    case valueColumn:
        cell.set(row.level.value, text::Pattern::decimals2);
        break;
    case changeColumn:
        m_tools.setChange(cell, change);
        break;
    case percentColumn:
        m_tools.setChange(cell, change / row.level.value * 100, "%");
        break;
    case alertColumn:
        cell.set(row.alertText);
        if (row.fired)
            cell.color = firedColor;
        break;
    }
}

/// The price is always listed, so there is one.
LevelRow& frmIndicators::currentRow() const
{
    return *m_table.listed().at(std::size_t(lv->current()->index()));
}

// --- Keys and mouse

void frmIndicators::onKeyDown(desktop::Key& key)
{
    if (key.is(keys::space)) {
        key.handled = true;
        m_table.refresh();
    }
}

void frmIndicators::listKey(desktop::Key& key)
{
    if (key.code == 'A')
        m_tasks.start(alertMeHere());
    else if (key.is('B', keys::ctrl))
        m_tasks.start(m_actions.RightClick(m_table.ScriptName, "B2"));
    else if (key.is('E', keys::ctrl))
        m_tasks.start(m_actions.RightClick(m_table.ScriptName, "E15"));
    else
        return;
    key.handled = true;
}

void frmIndicators::popUpMenu()
{
    const LevelRow& row = currentRow();
    if (&row == &m_table.priceRow())
        menus().popup("mnuFile");
    else
        menus().popup(row.armed() ? "mnuRemoveAlert" : "mnuAddAlert");
}

// --- Alerts

Task<void> frmIndicators::alertMeHere()
{
    LevelRow& row = currentRow();
    if (&row == &m_table.priceRow())
        co_return;
    const double price = m_table.price();
    if (co_await addAlert(row.level.value, "Indicator Chart: " + row.text, this))
        m_table.mark(row, price);
}

void frmIndicators::callUser()
{
    m_suite.common.PlaySound("talert.wav");
    setState(desktop::WindowState::normal);
    if (!m_shaking.enabled()) {
        m_restLeft = Left();
        m_restTop = Top();
    }
    m_shakeCount = 0;
    m_shaking.start(10ms);
    toFront();
}

void frmIndicators::shake()
{
    if (++m_shakeCount >= shakes)
        return stopShaking();
    const double away = m_shakeCount % 2 * shakeWidth;
    Left(m_restLeft - away);
    Top(m_restTop - away);
}

void frmIndicators::stopShaking()
{
    if (!m_shaking.enabled())
        return;
    m_shaking.stop();
    Left(m_restLeft);
    Top(m_restTop);
}
