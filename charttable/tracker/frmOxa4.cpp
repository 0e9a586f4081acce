#include "charttable/tracker/frmOxa4.h"

#include <QScopeGuard>

#include "charttable/tracker/Tracker.h"
#include "platform/desktop/Controls.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/settings/Suite.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;
using desktop::ListRow;

namespace charttable {

std::string trackerCaption(std::string_view name)
{
    return std::string(name) + " - Excel - DMA TRACKER";
}

Task<void> OpenDMATracker(start::Sibling& sibling, std::string name)
{
    const auto window = desktop::makeWindow<frmOxa4>(sibling, name);
    const auto loading = showLoading(sibling.suite, "Loading: " + trackerCaption(name));
    co_await window->LoadMe();
}

frmOxa4::frmOxa4(start::Sibling& sibling, const std::string& name)
    : StockWindow(sibling, name, "frmOxa4"), m_stock(sibling.scripts.Item(name)), m_day(m_suite.config.Files123Date),
      m_dayWatch(m_suite.clock, [this] { m_watching.startIfIdle(watchDay()); })
{
}

void frmOxa4::onLoad()
{
    setCaption(trackerCaption(m_name));
    LoadColumns();
    m_tools.loadLayout();
    m_tools.onColorsChanged = [this] { widenColumns(*lv); }; // for a larger font
    lv->onDoubleClick = [this](ListRow&, int) { m_sibling.calls.Wendle(m_name, interval::daily); };
    statusBar().addPanel({.stretches = true});
    desktop::closeOnEscape(*this);
    // clang-format off
    menus().add(m_tasks, {
        {0, "mnuFile", "&File"},
        {1, "mnuRefresh", "Refresh", [this] { return RefreshSheet(Quote::fresh); }},
        {1, "", "-"},
        {1, "mnuMarkPrimes", "Mark Primes", [this] { markPrimes(); }},
        {1, "", "-"},
        {1, "mnuExportToExcel", "Export to Excel", [this] { return m_tools.exportToExcel(caption()); }},
        {1, "", "-"},
        {1, "mnuFontAndColors", "Font && Colors",
            [this] { return m_tools.editColors([this] { return RefreshSheet(Quote::known); }); },
            {.enabled = [this] { return !m_loading; }}},
        {1, "", "-"},
        {1, "mnuExit", "Exit", [this] { unload(); }},
        {0, "mnuColumns", "Columns"},
        {1, "mnuColumnSettings", "Settings", [this] { return m_tools.chooseColumns(); }},
        {1, "mnuSaveSettings", "Save - Settings", [this] { m_tools.saveLayout(); }},
    });
    // clang-format on
    addStockMenus(m_tasks);
    m_dayWatch.start(10s);
    m_tasks.start(m_sibling.fillEachDay([this] { return takeNewDay(); }));
}

void frmOxa4::onUnload()
{
    m_dayWatch.stop();
    m_watching.stop();
    m_tasks.stop();
    StockWindow::onUnload();
}

void frmOxa4::LoadColumns()
{
    m_tools.addColumns({{"Date", 1100}});
    for (const TrackerColumn& column : trackerColumns())
        m_tools.addColumns({{column.key, column.isPercentage() ? 800.0 : 1100.0}});
}

events::Answer<bool> frmOxa4::LoadMe()
{
    load();
    return open(m_tasks, RefreshSheet(Quote::known));
}

Task<bool> frmOxa4::takeNewDay()
{
    if (m_loading)
        co_return false; // The running load may have the old day's files.
    co_await RefreshSheet(Quote::fresh, true);
    co_return true;
}

Task<void> frmOxa4::RefreshSheet(Quote quote, bool needsAllDays)
{
    if (std::exchange(m_loading, true))
        co_return;
    const QScopeGuard done([this] { m_loading = false; });
    bool hasQuote = true;
    if (quote == Quote::fresh) {
        co_await m_suite.marketTime.confirm(); // The computer may have slept over night.
        hasQuote = co_await m_stock.Update(0, false, true);
    }
    const TrackerSheet sheet = co_await loadTrackerSheet(m_sibling.scripts.market(), m_stock);
    if (needsAllDays && !sheet.failure.empty())
        throw Error(errors::network, sheet.failure); // The old rows still have the day that these lack.
    fill(sheet);
    m_day = m_suite.config.Files123Date;
    widenColumns(*lv);
    // Averages over a file that lacks its last days look as good as any.
    m_warning = !sheet.failure.empty() ? "Days may be missing: " + sheet.failure
                : !hasQuote            ? "No new prices come: these are the last ones"
                                       : "";
    showWarning();
}

Task<void> frmOxa4::watchDay()
{
    co_await m_suite.marketTime.confirm();
    showWarning();
}

void frmOxa4::showWarning()
{
    const std::string text = warning();
    statusBar().setText(1, text);
    statusBar().setVisible(!text.empty());
}

std::string frmOxa4::warning() const
{
    if (m_suite.marketTime.dataIsOld() || m_day != m_suite.config.Files123Date)
        return MarketTime::passingNotice(m_day);
    const PriceTime price(m_suite, m_stock);
    if (!m_warning.empty() || !price.isOld())
        return m_warning;
    const std::string time = price.text();
    return (time.empty() ? "No prices of today yet" : "No new prices since " + time) + ": Refresh brings them";
}

void frmOxa4::fill(const TrackerSheet& sheet)
{
    desktop::ListView::Filling filling(*lv);
    lv->clear();
    for (int position = 1; position <= sheet.days(); ++position) {
        const CRow& day = sheet.rows.Item(position);
        const CRow& before = sheet.rows.Item(position + 1);
        const std::string date = text::format(Configuration::GetDate(day.idate), "YYYY-MM-DD");
        ListRow& row = lv->add(lv->find(date) ? "" : date, date);
        for (int number = 1; const TrackerColumn& column : trackerColumns()) {
            if (column.isPercentage())
                m_tools.setChange(row, number++, column.of(day, before), "%");
            else
                row.setText(number++, text::format(column.of(day, before), text::Pattern::decimals2));
        }
        const Crossed crossed = crossing(day, before);
        if (crossed == Crossed::down)
            row.setColor(lv->column("Low"), m_tools.colors().RedColor);
        else if (crossed == Crossed::up)
            row.setColor(lv->column("High"), m_tools.colors().GreenColor);
    }
}

void frmOxa4::markPrimes()
{
    loadPrimes();
    for (const char* key : {"Open", "High", "Low", "Close", "4DMA"}) {
        const int column = lv->column(key);
        for (ListRow& row : lv->rows()) {
            const bool prime = isPrime(text::leadingNumber(row.text(column)));
            row.setColor(column, prime ? m_tools.colors().BlueColor : m_tools.colors().TextColor);
            row.setBold(column, prime);
        }
    }
}

}
