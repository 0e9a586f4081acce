#include "main/views/frmMiTupka.h"

#include "main/Program.h"
#include "main/hooks/Hooks.h"
#include "main/launcher/BrackmoorB.h"
#include "main/notifications/Notifications.h"
#include "main/refresh/LiveRefresh.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/alerts/Alert.h"
#include "shared/settings/Suite.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnWidths.h"

using desktop::Align;
using desktop::ListRow;
using desktop::ListView;
namespace keys = desktop::keys;

namespace {

enum Panel { status = 1, viewName, dailyAdvances = 4, weeklyAdvances, filesDate = 9, serverTime };

}

frmMiTupka::frmMiTupka(Program& program)
    : m_program(program), m_suite(program.suite), m_tools(m_suite, *this, *lv, "frmMiTupka", HeaderRule::tenSeconds)
{
}

// --- Building

void frmMiTupka::onLoad()
{
    buildList();
    BuildPannel();
    buildMenus();
    Width(18000);
    Height(9600);
    centerOnScreen();
    Common::DeleteFile(ViewFile::path(m_suite, ViewFile::library)); // The editor fetches the newest one.
    m_suite.common.PostServerLog("TUPKA", 4);
}

void frmMiTupka::buildList()
{
    m_tools.fillWindow();
    m_tools.holdsFigures = [](int column) { return column > 0; };
    m_tools.onColorsChanged = [this] { lv->refresh(); };
    lv->computeCells<ViewRow>(
        [this](const ViewRow& row, int column, desktop::Cell& cell) { fillCell(row, column, cell); });
    // Rows are sorted by the value, not by the cell's text: a format may put anything around a figure.
    lv->sortText = [](const ListRow& row, int column) {
        return column == 0 ? row.key() : row.record<ViewRow>().cells.at(std::size_t(column - 1)).toText();
    };
    lv->onKeyDown = [this](desktop::Key& key) { listKey(key); };
    lv->onDoubleClick = [this](ListRow&, int) { m_tasks.start(doubleClick()); };
    lv->onRightClick = [this] {
        menus().popup(setting("TupkaRightClick", "2") == "2" ? "mnurClick2" : "mnuRightClick");
    };
}

void frmMiTupka::BuildPannel()
{
    auto panel = [](std::string text, double width, std::string toolTip, desktop::Action click = {}) {
        return desktop::Panel{.text = text, .width = width, .align = Align::center, .toolTip = toolTip, .click = click};
    };
    statusBar().addPanels(
        m_tasks,
        {
            {.text = "ready...", .width = 6000, .stretches = true},
            panel("Views", 3000, "Click for Views", [this] { menus().popup("mnuViewS"); }),
            panel("Filters", 1100, "Click to Filters", [this] { menus().popup("mnuFilter"); }),
            panel("", 800, "Daily Advances (Greens)"),
            panel("", 800, "Weekly Advances (Greens)"),
            panel("Messenger", 1500, "Click to open Messenger", [this] { return BrackmoorB::Messenger(m_program); }),
            panel("Links", 800, "Click to open Knowledge Links", [this] { return BrackmoorB::Links(m_program); }),
            panel("Brackmoor", 1500, "About Box"),
            panel("", 1000, "Working File Date"),
            panel("", 1000, "Server Time"),
        });
}

// --- The view

void frmMiTupka::OpenFirst()
{
    load();
    const double last = text::leadingNumber(setting("MiTupkaIndex", "1"));
    showChosen(last >= 1 && last <= ViewFile::ownViews ? int(last) : 1);
}

void frmMiTupka::LoadViewAgain()
{
    OpenView(m_view.number());
}

void frmMiTupka::OpenView(int view)
{
    OpenedView opened(m_suite, m_program.scripts, view); // A file that can't be read leaves all as it is.
    ListView::Filling filling(*lv);
    m_tools.stopSorting();
    lv->clearColumns();
    m_view = std::move(opened);

    m_tools.useColorsOf("frmMiTupka");
    setBackColor(lv->look().backColor);
    lv->addColumn({.key = "Name", .width = 1500});
    widenColumns(*lv, {"^NIFTYPHARMA"}); // The others have the widths that their user gave them.
    for (int index = 0; index < m_view.count(); ++index) {
        const MiColumn& column = m_view.column(index);
        lv->addColumn({.caption = column.ColName, .width = double(column.Length), .align = Align(column.Allignment)});
    }
    nameView();
    startAnew();
    m_suite.common.PostServerLog("TUPKA - " + ViewFile::title(view) + " - " + m_view.name(), 4);
}

void frmMiTupka::nameView()
{
    const std::string title = ViewFile::title(m_view.number()), &name = m_view.name();
    setCaption("TUPKA - " + title + (name.empty() ? "" : " - " + name) + " - Brackmoor");
    statusBar().setText(viewName, name.empty() ? title : name + " - " + title);
}

void frmMiTupka::SaveWidths()
{
    std::vector<double> widths;
    for (int column = 1; column < lv->columnCount(); ++column)
        widths.push_back(lv->columnWidth(column));
    m_view.SaveWidths(widths);
}

// --- Rows and cells

void frmMiTupka::startAnew()
{
    ListView::Filling filling(*lv);
    lv->clear();
    m_rows.clear();
    for (const Script& stock : m_program.scripts) {
        if (m_program.watch().hasRow(stock))
            addRow(stock);
    }
    m_hadTrade = haveTraded(m_program.scripts);
    RefreshView(Alerting::off);
}

ViewRow& frmMiTupka::addRow(const Script& stock)
{
    ViewRow& row = m_rows.emplace(&stock, ViewRow{&stock}).first->second;
    lv->add(stock.iName, stock.iName, &row).setToolTip(stock.inBan ? "Ban in F&O" : "");
    return row;
}

void frmMiTupka::ApplyFilter()
{
    const MarketWatch& watch = m_program.watch();
    {
        ListView::Filling filling(*lv);
        for (int index = lv->count() - 1; index >= 0; --index) {
            if (const Script* stock = lv->row(index).record<ViewRow>().stock; !watch.hasRow(*stock)) {
                lv->remove(lv->row(index));
                m_rows.erase(stock);
            }
        }
        for (const Script& stock : m_program.scripts) {
            if (watch.hasRow(stock) && !m_rows.contains(&stock))
                m_view.RefreshRow(addRow(stock));
        }
    }
    const std::string count = std::to_string(lv->count());
    ShowMessage(lv->count() < m_program.scripts.Count() ? "Filtered: " + count + " Scripts found..."
                                                        : count + " scripts...");
    tellFaults();
}

void frmMiTupka::RefreshView(Alerting alerts)
{
    OpenedView::OnAlert alert;
    if (alerts == Alerting::on) {
        alert = [this](const Script& stock, const std::string& text) {
            m_program.notifications.Add(
                stock, {.aType = Alert::smart, .aName = stock.iName, .Text2 = "MiTupka Alert", .Text1 = text}, true);
        };
    }
    for (ListRow& row : lv->rows()) {
        const Script* stock = row.record<ViewRow>().stock;
        row.setToolTip(stock->inBan ? "Ban in F&O" : "");
        m_view.RefreshRow(m_rows.at(stock), alert);
    }
    lv->refresh();
    ShowMessage(PriceTime(m_suite, m_program.scripts).notice("last refreshed"));
    tellFaults();
}

void frmMiTupka::Update()
{
    RefreshView(setting("MiTupkaAlertsON", "1") == "1" ? Alerting::on : Alerting::off);
    if (!m_hadTrade && haveTraded(m_program.scripts))
        forgetLastClose();
    ShowMessage(mainStatus(StatusPanel::status));
}

/// Computes the cells anew: what they hold from before the day's first trade is of the last close.
void frmMiTupka::forgetLastClose()
{
    m_hadTrade = true;
    for (auto& [stock, row] : m_rows)
        row.cells.clear();
    RefreshView(Alerting::off);
}

void frmMiTupka::showOldPrices()
{
    if (const std::string old = PriceTime(m_suite, m_program.scripts).oldNotice(); !old.empty())
        ShowMessage(old);
}

void frmMiTupka::fillCell(const ViewRow& row, int column, desktop::Cell& cell) const
{
    const GridColors& colors = m_tools.colors();
    if (row.stock->inBan)
        cell.color = colors.RedColor;
    if (column == 0)
        return;
    cell.set(m_view.text(row, column - 1));
    if (const MiColumn& shown = m_view.column(column - 1); shown.ApplyColor && !shown.counts())
        cell.color = OpenedView::isGreen(cell.text()) ? colors.GreenColor : colors.RedColor;
}

void frmMiTupka::tellFaults()
{
    std::vector<std::string> faults = m_view.takeFaults();
    if (faults.empty())
        return;
    constexpr std::size_t mostTold = 8; // The box must fit on the screen.
    if (faults.size() > mostTold + 1) {
        faults[mostTold] = "And " + std::to_string(faults.size() - mostTold) + " more Columns.";
        faults.resize(mostTold + 1);
    }
    m_tasks.start(tellLater("Error in " + ViewFile::title(m_view.number()) + "\n\n" + text::join(faults, "\n")));
}

/// A window that is just opening shows first, and the box above it.
Task<void> frmMiTupka::tellLater(std::string text)
{
    co_await events::nextTurn();
    co_await m_suite.tell(text);
}

// --- Keys

void frmMiTupka::onKeyDown(desktop::Key& key)
{
    if (key.is(keys::space)) {
        key.handled = true;
        m_program.refresh.spaceKey();
    } else if (key.is(keys::escape)) {
        key.handled = true;
        cmdFiltersRemove();
    }
}

void frmMiTupka::cmdFiltersRemove()
{
    if (lv->count() != m_program.scripts.Count())
        m_program.watch().runMenu("mnuFilterRemove");
}

void frmMiTupka::listKey(desktop::Key& key)
{
    if (!lv->current())
        return;
    if (key.is(keys::enter)) {
        key.handled = true;
        m_tasks.start(openBarChart());
    }
    // The code filters and a new tracker, as in the market watch.
    for (const ListKey& other : m_program.hooks.listKeys) {
        if (other.code == keys::slash && key.is(other.code, other.shift)) {
            key.handled = true;
            other.action.run(&m_tasks);
        }
    }
    m_tools.listKey(key);
}

// --- The status bar

void frmMiTupka::SetPanTime(std::string_view time)
{
    statusBar().setText(serverTime, time);
}

void frmMiTupka::SetDailyWeeklyAdvances(std::string_view daily, std::string_view weekly)
{
    statusBar().setText(dailyAdvances, daily);
    statusBar().setText(weeklyAdvances, weekly);
}

void frmMiTupka::copyStatus()
{
    SetPanTime(mainStatus(StatusPanel::clock));
    SetDailyWeeklyAdvances(mainStatus(StatusPanel::dailyAdvances), mainStatus(StatusPanel::weeklyAdvances));
    statusBar().setText(filesDate, mainStatus(StatusPanel::filesDate));
}

std::string frmMiTupka::mainStatus(StatusPanel panel) const
{
    desktop::Window* main = m_program.watch().asWindow();
    return main ? main->statusBar().text(int(panel)) : std::string();
}
