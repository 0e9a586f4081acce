#include "scanner/trackers/TrackerWindow.h"

#include <QScreen>

#include "platform/desktop/Menu.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

TrackerWindow::TrackerWindow(start::Sibling& sibling, std::string section)
    : m_sibling(sibling), m_suite(sibling.suite), m_scripts(sibling.scripts), m_prices(m_scripts),
      m_tools(m_suite, *this, *lv, std::move(section), HeaderRule::descendingFirst),
      m_dayWatch(m_suite.clock, [this] { startWork(watchDay()); })
{
    m_tools.fillWindow();
    m_tools.onSorted = [this](int) { showSorting(); };
    lv->onDoubleClick = [this](desktop::ListRow& row, int) { m_sibling.calls.Wendle(row.key(), 2); };
    // Until the user has stored a size: as many of the columns as the screen takes.
    Width(std::min(desktop::twips(screen()->availableSize().width() - 20), 24000.0));
    Height(7500);
    centerOnScreen();
    m_dayWatch.start(std::chrono::minutes(1));
}

void TrackerWindow::onUnload()
{
    m_dayWatch.stop();
    m_work.stop();
    m_tasks.stop();
    m_tools.saveLayout();
}

desktop::MenuState TrackerWindow::whileIdle(std::function<bool()> checked) const
{
    return {.checked = std::move(checked), .enabled = [this] { return !isWorking(); }};
}

Task<bool> TrackerWindow::isOfPastDay()
{
    const bool isOld = co_await dataIsOld(m_suite);
    showTime(); // After a night, the time needs its date.
    if (isOld)
        ShowMessage(m_suite.marketTime.oldDataNotice());
    co_return isOld;
}

Task<void> TrackerWindow::watchDay()
{
    if (co_await isOfPastDay())
        co_return;
    if (const std::string notice = oldPrices(); !notice.empty())
        ShowMessage(notice);
}

// --- Menus and panels

void TrackerWindow::addStockMenus(Shortcuts shortcuts)
{
    StockActions actions = m_sibling.actions;
    for (const char* side : {"BUY", "SELL"})
        actions.set(side, std::bind_front(&TrackerWindow::trade, this, side));
    actions.disable({"EG", "AAN", "SCREENER"});

    const bool keys = shortcuts == Shortcuts::firstIntervals;
    menus().add(m_tasks, m_tools.barMenu(actions, {.shortcut = keys ? "Ctrl+B" : ""}));
    menus().add(m_tasks, m_tools.excelMenu(actions, {.shortcut = keys ? "Ctrl+E" : ""}));
    menus().add(m_tasks, m_tools.rightClickMenu(actions));
}

Task<void> TrackerWindow::trade(std::string side, std::string name)
{
    m_sibling.calls.tradeBookTransaction(name, m_scripts.Item(name).Price, side, "");
    co_return;
}

desktop::MenuLines TrackerWindow::columnsMenu()
{
    return {
        {0, "mnuColumns", "Columns"},
        {1, "mnuColumnSettings", "Settings", [this] { return m_tools.chooseColumns(); }},
        {1, "mnuSaveSettings", "Save - Settings", [this] { m_tools.saveLayout(); }},
    };
}

void TrackerWindow::addPanels(std::vector<desktop::Panel> leading)
{
    leading.front().stretches = true;
    statusBar().addPanels(m_tasks, leading);
    statusBar().addPanels(m_tasks, {{.text = "Bar", .width = 900, .click = [this] { menus().popup("mnuBar"); }},
                                    {.text = "Excel", .width = 900, .click = [this] { menus().popup("mnuExcel"); }},
                                    {.text = "Sort: Name", .width = 1800},
                                    {.text = text::format(m_suite.marketTime.now(), "dd-mm-YYYY hh:mm")}});
    showCount();
    showSorting();
}

void TrackerWindow::ShowMessage(std::string_view text, int panel, std::string_view toolTip)
{
    statusBar().setText(panel, text);
    statusBar().setPanelToolTip(panel, toolTip);
}

void TrackerWindow::showCount(std::string_view toolTip)
{
    ShowMessage(std::to_string(lv->count()) + " Scripts Found...", 1, toolTip);
}

void TrackerWindow::showFilteredCount(std::string_view toolTip)
{
    ShowMessage("Filtered: " + std::to_string(lv->count()) + " Scripts found...", 1, toolTip);
}

void TrackerWindow::showTime()
{
    ShowMessage(m_prices.time(), statusBar().panelCount());
}

void TrackerWindow::showSorting()
{
    if (lv->sortColumn() >= 0)
        ShowMessage("Sort: " + lv->column(lv->sortColumn()).caption, statusBar().panelCount() - 1,
                    lv->sortOrder() == desktop::SortOrder::ascending ? "Ascending" : "Descending");
}

// --- Rows

desktop::ListRow& TrackerWindow::addRow(const Script& stock, desktop::Color red)
{
    desktop::ListRow& row = lv->add(stock.iName, stock.iName, &stock);
    if (stock.inBan)
        row.setColor(0, red);
    return row;
}

void TrackerWindow::sortAgain()
{
    if (lv->sortColumn() >= 0)
        lv->sort(lv->sortColumn(), lv->sortOrder());
}

// --- Groups

desktop::MenuLine TrackerWindow::groupLine(int group, std::string_view caption, std::string_view shortcut)
{
    bool& ticked = m_groups[group].ticked;
    const auto toggle = [this, &ticked] {
        ticked = !ticked;
        ApplyFilter();
    };
    return {1, m_groups[group].name, caption, shortcut, toggle, {.checked = [&ticked] { return ticked; }}};
}

bool TrackerWindow::isInTickedGroups(const Script& stock) const
{
    return std::ranges::all_of(m_groups, [&](const Group& group) { return !group.ticked || stock.*group.flag; });
}

void TrackerWindow::removeGroups()
{
    for (Group& group : m_groups)
        group.ticked = false;
    ApplyFilter();
}

}
