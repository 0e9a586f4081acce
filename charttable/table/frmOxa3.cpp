#include "charttable/table/frmOxa3.h"

#include <QScopeGuard>
#include <QScrollBar>

#include "charttable/settings/Parameters.h"
#include "charttable/table/Columns.h"
#include "charttable/table/Texts.h"
#include "platform/desktop/StatusBar.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/windows/list/ColumnProfile.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;
using desktop::WindowState;

namespace charttable {

namespace {

constexpr std::string_view windowProfile = "OXA.PROFILE"; // of the parameter file

ColumnProfile profileOf(std::string_view view)
{
    return {"oxa" + text::replace(view, " ", "")};
}

}

Task<void> OpenChartTable(start::Sibling& sibling, std::string name, int interval, std::string section)
{
    Suite& suite = sibling.suite;
    const std::string frame = intervalText(interval);
    const auto window = desktop::makeWindow<frmOxa3>(sibling, name, interval);
    const auto loading = showLoading(suite, "   " + name + ":   Loading " + frame + " Excel - Live");
    if (co_await window->LoadChart(section))
        suite.common.PostServerLog("OXA - " + name + " - " + frame, 3);
}

frmOxa3::frmOxa3(start::Sibling& sibling, const std::string& name, int interval)
    : StockWindow(sibling, name, "frmOxa3"), m_table(m_suite, sibling.scripts, name, interval),
      m_ticks(m_suite.clock, [this] { tick(); }), m_secondEscape(m_suite.clock, [this] {
          m_secondEscape.stop();
          showDefaultNotice();
      })
{
}

void frmOxa3::onLoad()
{
    // Set from the first moment, so that a second click finds this window instead of opening another.
    setCaption(tableCaption(m_name, m_table.interval()));
    BuildColumns(m_tools, m_table.interval());
    lv->computeCells<Line>([this](const Line& line, int number, desktop::Cell& cell) {
        fillCell(m_table, line, number, m_tools.colors(), cell);
        if (line.showsPrimes && number >= column::open && number <= column::close) {
            cell.bold = isPrime(text::leadingNumber(cell.text()));
            cell.color = cell.bold ? m_tools.colors().BlueColor : m_tools.colors().TextColor;
        }
    });
    lv->onKeyDown = nullptr; // The menu handles Ctrl+C.
    lv->onDoubleClick = [this](desktop::ListRow&, int) { m_tasks.start(addAlert()); };
    m_tools.onColumnsChosen = [this] {
        widenPrices(*lv);
        saveProfile();
    };
    m_tools.onColorsChanged = [this] { widenColumns(*lv); }; // for a larger font
    m_table.onChanged = [this] { showChanges(); };
    buildMenus();
    BuildStatusBar();
    Initialize();
    m_tasks.start(m_sibling.fillEachDay([this] { return takeNewDay(); }));
}

Task<bool> frmOxa3::takeNewDay()
{
    if (m_loading)
        co_return false; // The running load may have the old day's files.
    co_await loadTable(m_table.Params(), ChartTable::Prices::update);
    co_return true;
}

void frmOxa3::Initialize()
{
    const auto stored = [this](std::string_view key) {
        return text::leadingNumber(m_suite.common.ReadIniValue(key, windowProfile, m_suite.config.CSettingsIni()));
    };
    Left(0);
    if (stored("WindowState") == int(WindowState::maximized))
        return setState(WindowState::maximized);
    if (stored("Height") > 0)
        Height(stored("Height"));
    if (stored("Width") > 0)
        Width(stored("Width"));
}

void frmOxa3::onUnload()
{
    m_ticks.stop();
    m_refresh.stop();
    m_tasks.stop();
    StockWindow::onUnload();
}

void frmOxa3::onKeyDown(desktop::Key& key)
{
    if (!key.is(desktop::keys::escape))
        return;
    key.handled = true;
    if (m_secondEscape.enabled())
        return unload();
    ShowMessage("Press Esc again to exit");
    m_secondEscape.start(3s);
}

// --- Loading

events::Answer<bool> frmOxa3::LoadChart(std::string_view section)
{
    auto unloading = qScopeGuard([this] { unload(); }); // Parameters that can't be read leave no window behind.
    const TechParams params = readParameters(m_suite, m_name, section);
    unloading.dismiss();
    load();
    return open(m_tasks, loadTable(params, ChartTable::Prices::update));
}

Task<void> frmOxa3::loadTable(TechParams params, ChartTable::Prices prices)
{
    m_refresh.stop();
    {
        m_loading = true;
        const QScopeGuard done([this] { m_loading = false; });
        co_await m_table.load(params, prices);
    }
    m_trouble.clear();
    showTable();
    m_ticks.start(10s);
    m_refresh.start(refresh()); // The window doesn't wait for the quote.
}

/// After an error the old table goes on.
Task<void> frmOxa3::reload(TechParams params, ChartTable::Prices prices)
{
    ShowMessage("Loading...");
    const std::optional<Error> error = co_await errorOf(loadTable(params, prices));
    if (!error)
        co_return;
    showDefaultNotice();
    co_await m_suite.tell(error->description());
}

void frmOxa3::showTable()
{
    const bool isFirst = lv->count() == 0;
    {
        desktop::ListView::Filling filling(*lv);
        lv->clear();
        showChanges();
    }
    showDay();
    showDefaultNotice();
    showParameters();
    if (isFirst) { // Later the user may have chosen otherwise.
        widenColumns(*lv);
        m_alertsAlwaysOn = m_suite.common.ReadIniValue("ExcelAlertsON", "Settings") == "1";
        if (m_alertsAlwaysOn)
            setAlertsOn(true);
        SetColumnProfile(m_suite.config.GetLastChartView());
    }
    for (const char* key : {"5EMA", "20EMA", "520EMA%"}) // Their captions grow with the periods.
        widenColumn(*lv, lv->column(key));
}

void frmOxa3::showChanges()
{
    const std::deque<Line>& lines = m_table.lines();
    const int fresh = int(lines.size()) - lv->count();
    const int scrolled = lv->count() > 0 ? lv->verticalScrollBar()->value() : 0;
    for (int gone = fresh; gone < 0; ++gone)
        lv->remove(lv->row(0));
    for (int index = 0; index < fresh; ++index) {
        const Line& line = lines[std::size_t(index)];
        const std::string key = text::fromNumber(line.row->idate); // A damaged file may have a date twice.
        lv->insert(index, lv->find(key) ? "" : key, "", &line);
    }
    // Whoever reads further down keeps the same rows in view.
    if (fresh != 0 && scrolled > 0) {
        lv->doItemsLayout();
        lv->verticalScrollBar()->setValue(scrolled + fresh * lv->rowHeight());
    }
    lv->refresh();
    if (m_table.Rows().Count() > 0) {
        const double close = m_table.Rows().Item(1).iclose;
        statusBar().setText(price, m_name + ": " + text::format(close, text::Pattern::decimals2));
    }
}

// --- Live

/// Runs also for a table that takes no prices: when its day has passed, the window must say so.
void frmOxa3::tick()
{
    if (!m_loading)
        m_refresh.startIfIdle(refresh());
}

Task<void> frmOxa3::refresh()
{
    LivePrices& prices = m_table.prices();
    std::string trouble;
    try {
        if (prices.isLive())
            co_await prices.refresh();
        else
            co_await m_suite.marketTime.confirm();
        trouble = prices.trouble();
    } catch (const Error& error) { // The notifier may be missing.
        trouble = std::string(LivePrices::refreshError) + error.description();
    }
    if (std::exchange(m_trouble, trouble) != trouble)
        showDefaultNotice();
    showDay();
}

/// A table is live while prices come. One of a past day says so, and stays as it is.
void frmOxa3::showDay()
{
    const bool isLive = m_table.prices().isLive() && m_trouble.empty();
    setCaption(tableCaption(m_name, m_table.interval()) + std::string(isLive ? liveMark : ""));
    if (m_table.prices().bars.oldNotice().empty())
        return;
    m_ticks.stop();
    showDefaultNotice();
}

void frmOxa3::showDefaultNotice()
{
    const std::string old = m_table.prices().bars.oldNotice();
    ShowMessage(!old.empty() ? old : !m_trouble.empty() ? m_trouble : "Double-click a row to set an alert");
}

// --- Views

void frmOxa3::SetColumnProfile(std::string name)
{
    m_view = std::move(name);
    showVolumeOfView(); // A view that was never saved changes no widths.
    ApplyColumnProfile(m_suite, profileOf(m_view), *lv);
    hideVolumeOfIndex();
    // The view may have been saved in a table whose times are dates, or of a cheaper stock.
    widenColumn(*lv, column::time);
    widenPrices(*lv);
    if (m_view != m_suite.config.GetLastChartView())
        m_suite.config.SetLastChartView(m_view);
    statusBar().setText(view, "View: " + m_view);
}

/// Gives the volume column the width that the view has for stocks; the table of an index hides the column.
void frmOxa3::showVolumeOfView()
{
    lv->setColumnWidth(column::volume, std::max(lv->columnWidth(column::volume), m_volumeOfView));
}

void frmOxa3::hideVolumeOfIndex()
{
    if (!m_name.starts_with('^'))
        return;
    m_volumeOfView = lv->columnWidth(column::volume);
    lv->setColumnWidth(column::volume, 0);
}

void frmOxa3::resetColumns()
{
    m_view = "View 1";
    ResetColumns(*lv, 1000);
    hideVolumeOfIndex();
    widenColumns(*lv);
    statusBar().setText(view, "default");
}

void frmOxa3::saveProfile()
{
    {
        const double shown = lv->columnWidth(column::volume);
        const QScopeGuard saved([=, this] { lv->setColumnWidth(column::volume, shown); });
        showVolumeOfView();
        SaveColumnProfile(m_suite, profileOf(m_view), *lv);
    }
    files::IniEntries entries{{"WindowState", text::fromNumber(int(state()))}};
    if (state() != WindowState::minimized)
        entries.insert(entries.end(), {{"Height", text::fromNumber(Height())}, {"Width", text::fromNumber(Width())}});
    files::writeIni(m_suite.config.CSettingsIni(), windowProfile, entries);
}

// --- Rows

std::string frmOxa3::TradeNote(const desktop::ListRow& row) const
{
    return tradeNote(m_table, row.index());
}

void frmOxa3::goTo(const std::string& time)
{
    constexpr int shownBelow = 20;
    for (desktop::ListRow& row : lv->rows()) {
        if (row.text() != time)
            continue;
        lv->setCurrent(row);
        lv->scrollIntoView(lv->row(std::min(row.index() + shownBelow, lv->count() - 1)));
        lv->scrollIntoView(row); // In a low window it is this one that must show.
        return;
    }
}

}
