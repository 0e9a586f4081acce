#include "scanner/scans/frmScanResult.h"

#include <QScreen>

#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;
using desktop::ListRow;
using desktop::MenuLines;
using text::fromNumber;

namespace scanner {

namespace {

using Tone = ResultRow::Tone;

constexpr desktop::Color quietColor = desktop::rgb(128, 128, 128);

}

frmScanResult::frmScanResult(Scans& scans)
    : m_scans(scans), m_suite(scans.suite), m_tools(m_suite, *this, *lv, "frmScanResult", HeaderRule::descendingFirst),
      m_prices(scans.sibling.scripts), tmrRefresh(m_suite.clock, [this] { m_refreshing.startIfIdle(follow()); }),
      Timer1(m_suite.clock, [this] { m_rescanning.startIfIdle(minutePassed()); })
{
    setCaption("Scanned Indicator Results - Brackmoor");
}

void frmScanResult::onLoad()
{
    m_tools.fillWindow();
    m_tools.onColorsChanged = [this] { lv->refresh(); };
    lv->setMultiSelect(true);
    lv->computeCells<ResultRow>(std::bind_front(&frmScanResult::paint, this));
    lv->sortText = [](const ListRow& row, int column) {
        const ResultRow::Finding cell = row.record<ResultRow>().cell(column);
        return cell.tone == Tone::quiet ? std::string() : cell.text;
    };
    lv->onDoubleClick = [this](ListRow& row, int) { open(row.key()); };
    lv->onKeyDown = [this](desktop::Key& key) {
        if (key.is(desktop::keys::enter)) // The menu handles the keys for copying.
            m_tools.listKey(key);
    };

    StockActions actions = m_scans.sibling.actions;
    actions.disable({"EG", "AAN", "BUY", "SELL"});
    menus().add(m_tasks, fileMenu());
    menus().add(m_tasks, m_tools.barMenu(actions, {.shortcut = "Ctrl+B"}));
    menus().add(m_tasks, m_tools.excelMenu(actions, {.shortcut = "Ctrl+E"}));
    menus().add(m_tasks, scanMenu());
    menus().add(m_tasks, m_tools.rightClickMenu(actions));
    statusBar().addPanels(m_tasks, {{.width = 2400},
                                    {.text = "Bar", .width = 700, .click = [this] { menus().popup("mnuBar"); }},
                                    {.text = "Excel", .width = 700, .click = [this] { menus().popup("mnuExcel"); }},
                                    {},
                                    {},
                                    {},
                                    {.text = "For study only: no advice to buy or sell", .stretches = true},
                                    {}});

    Width(std::min(desktop::twips(screen()->availableSize().width() - 40), 19000.0));
    Height(7500);
    centerOnScreen();
    tmrRefresh.start(30s);
}

void frmScanResult::onUnload()
{
    tmrRefresh.stop();
    Timer1.stop();
    for (events::Tasks* tasks : {&m_refreshing, &m_rescanning, &m_trendScan, &m_tasks})
        tasks->stop();
}

void frmScanResult::onKeyDown(desktop::Key& key)
{
    if (!key.is(desktop::keys::space))
        return;
    key.handled = true;
    menus()("mnuRefresh").click();
}

MenuLines frmScanResult::fileMenu()
{
    const auto refresh = [this] { m_refreshing.startIfIdle(RefreshPrices()); };
    const auto showOrHidePrices = [this] {
        m_showsPrices = !m_showsPrices;
        lv->refresh();
    };
    const desktop::MenuState forAdministrators{.enabled = [this] { return m_suite.config.AdminUser; }};
    // clang-format off
    return {
        {0, "mnuFile", "&File"},
        {1, "mnuRefresh", "Refresh - Prices", "F5", refresh},
        {1, "mnuCopySelected", "Copy  - Selected", "Ctrl+C", [this] { return CopyToClipboard(false); }, forAdministrators},
        {1, "mnuCopyAll", "Copy  - All", [this] { return CopyToClipboard(true); }, forAdministrators},
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "mnuShowHidePrices", "Show/Hide Prices In Blank Cells", "Ctrl+Q", showOrHidePrices,
            {.visible = [this] { return m_question.has_value(); }}},
        {1, "", "-"},
        {1, "mnuExit", "E&xit", [this] { unload(); }},
    };
    // clang-format on
}

MenuLines frmScanResult::scanMenu()
{
    const auto trends = [this] { m_trendScan.startIfIdle(tellingErrors(m_suite, "", scanTrends())); };
    const auto repeatable = [this] { return m_question.has_value(); };
    // clang-format off
    return {
        {0, "mnuScan", "Scan"},
        {1, "mnuScannerIndicators", "Scanner - Indicators", [this] { return scanIndicators(); }},
        {1, "mnuScannerIntradayTrend", "Scanner - Intraday Trend", trends},
        {1, "mnuSepScan2", "-", {.visible = repeatable}},
        {1, "mnuAutoScanStart", "Auto Scan - Start", [this] { return startAutoScan(); },
            {.checked = [this] { return m_auto == Auto::started; }, .visible = repeatable}},
        {1, "mnuAutoScanStop", "Auto Scan - Stop", [this] { stopAutoScan(); },
            {.checked = [this] { return m_auto == Auto::stopped; }, .visible = repeatable}},
    };
    // clang-format on
}

// --- Rows

void frmScanResult::showHits(ScanQuestion question, const std::vector<Hit>& hits)
{
    m_question = std::move(question);
    load();
    LoadIndicatorRows(hits);
    SetStatusBar();
    setCaption("Scanned - Brackmoor Indicators  - " + m_question->frame());
    toFront();
}

void frmScanResult::LoadIndicatorRows(const std::vector<Hit>& hits)
{
    lv->clearColumns();
    m_tools.stopSorting();
    m_rows.clear();
    if (hits.empty())
        return;

    m_tools.addColumns({{"Name", 1400}, {"Price", 1000}, {"Change%", 900}});
    // The newest date of each column: any one hit may be too young for all ten, or have had no trade for hours.
    std::vector<Moment> dates;
    for (const Hit& hit : hits) {
        dates.resize(std::max(dates.size(), hit.rows.size()), Moment::min());
        for (std::size_t i = 0; i < hit.rows.size(); ++i)
            dates[i] = std::max(dates[i], Configuration::GetDate(hit.rows[i].date));
    }
    const int frame = m_question->tp.iMinutes;
    for (const Moment date : dates)
        m_tools.addColumns(
            {{.width = 1500, .caption = text::format(date, frame < interval::daily ? "hh:mm" : "DD MMM")}});
    {
        desktop::ListView::Filling filling(*lv);
        for (const Hit& hit : hits)
            add(ResultRow(hit, dates, frame));
    }
    // A finding ends with its price, so several codes need the room of all their letters.
    for (int column = 0; column < lv->columnCount(); ++column)
        widenColumn(*lv, column, Width());
}

void frmScanResult::showTrends(const std::vector<TrendHit>& hits)
{
    load();
    constexpr auto left = desktop::Align::left;
    m_tools.addColumns({{"Name", 1500},
                        {"Price", 1100, left},
                        {"Change", 1000, left},
                        {"Trend", 1000, left},
                        {"Notifications", 13000, left},
                        {"Result", 0, left}});
    for (const TrendHit& hit : hits)
        add(ResultRow(hit));
    widenColumns(*lv);
    SetStatusBar();
    setCaption("Brackmoor - Intra Scanned - " + text::format(m_suite.marketTime.now(), "dd-MMM-YYYY hh:mm"));
    toFront();
}

void frmScanResult::add(ResultRow row)
{
    const ResultRow& record = m_rows.emplace_back(std::move(row));
    ListRow& listed = lv->add(record.stock->iName, record.stock->iName, &record);
    for (int column = ResultRow::firstFinding; const ResultRow::Finding& finding : record.findings) {
        if (!finding.toolTip.empty())
            listed.setToolTip(column, finding.toolTip);
        ++column;
    }
}

void frmScanResult::paint(const ResultRow& row, int column, desktop::Cell& cell) const
{
    const ResultRow::Finding finding = row.cell(column);
    cell.set(finding.tone != Tone::quiet || m_showsPrices ? finding.text : "");
    if (finding.tone == Tone::quiet)
        cell.color = quietColor;
    else if (finding.tone != Tone::plain)
        cell.color = finding.tone == Tone::rising ? m_tools.colors().GreenColor : m_tools.colors().RedColor;
}

void frmScanResult::SetStatusBar()
{
    desktop::StatusBar& bar = statusBar();
    bar.setText(messagePanel, std::to_string(lv->count()) + " Scripts Found...");
    showTime();
    if (!m_question)
        return;
    const TechParams& tp = m_question->tp;
    bar.setText(macdPanel, "MACD: " + fromNumber(tp.i12EMA) + "," + fromNumber(tp.i26EMA) + "," + fromNumber(tp.i9EMA));
    bar.setText(stochasticsPanel, "SK FK: " + fromNumber(tp.iK) + "," + fromNumber(tp.iD));
    bar.setText(rsiPanel, "RSI: " + fromNumber(tp.iRSI) + "," + fromNumber(tp.txtRSI1) + "," + fromNumber(tp.txtRSI2));
}

void frmScanResult::showTime()
{
    statusBar().setText(timePanel, text::format(m_suite.marketTime.now(), "dd-mm-YYYY hh:mm"));
}

// --- Commands

void frmScanResult::open(const std::string& name)
{
    if (m_question)
        m_scans.sibling.calls.Oxa(name, m_question->tp.iMinutes, m_question->ScannerKey);
    else
        m_scans.sibling.calls.Wendle(name, 2);
}

void frmScanResult::OpenOxa(std::string_view iName, int iMinutes)
{
    if (iName.empty())
        return;
    const std::string file = m_suite.config.CSettingsIni();
    const TechParams tp = m_question ? m_question->tp : LoadTechParams(file, "Settings");
    files::IniEntries entries = tp.entries();
    entries.emplace_back("iNotifications", tp.Notifications);
    m_suite.common.WriteIniValues(entries, "Scanner", file);
    m_suite.config.FlushIni();
    m_scans.sibling.calls.Oxa(iName, iMinutes, "Scanner");
}

/// The stored parameters, but with a lower RSI bound of at most 30 and an upper one of at least 70.
TechParams frmScanResult::LoadTechParams(const std::string& file, std::string_view section) const
{
    TechParams tp(m_suite);
    tp.LoadParameters(file, section);
    if (tp.txtRSI1 <= 0 || tp.txtRSI1 > 30)
        tp.txtRSI1 = 25;
    if (tp.txtRSI2 < 70)
        tp.txtRSI2 = 75;
    return tp;
}

Task<void> frmScanResult::follow()
{
    if (m_prices.isDue() || co_await dataIsOld(m_suite))
        co_await RefreshPrices();
}

Task<void> frmScanResult::RefreshPrices()
{
    if (co_await dataIsOld(m_suite))
        co_return statusBar().setText(messagePanel, m_suite.marketTime.oldDataNotice());
    const bool came = co_await m_prices.take();
    lv->refresh();
    statusBar().setText(messagePanel, (came ? "Refreshed " : "No prices at ") +
                                          text::format(m_suite.marketTime.now(), "hh:mm:ss") +
                                          (m_missedScan.empty() ? "" : ". " + m_missedScan));
}

Task<void> frmScanResult::CopyToClipboard(bool all)
{
    if (!m_suite.config.AdminUser)
        co_return;
    std::string copy = caption();
    for (const ListRow& row : lv->rows()) {
        if (!all && !row.selected())
            continue;
        copy += "\r\n" + row.key();
        for (int column = 1; column < lv->columnCount(); ++column)
            if (const std::string cell = row.record<ResultRow>().cell(column).text; !cell.empty())
                copy += " - " + lv->column(column).caption + ": " + cell;
    }
    for (int tries = 5; tries > 0; --tries) {
        desktop::copyText(copy);
        if (desktop::copiedText() == copy)
            co_return;
        co_await events::pause(m_suite.clock, 100ms);
    }
    co_await m_suite.tell("The clipboard is in use. Please try again.");
}

void frmScanResult::saveScanList() const
{
    std::vector<std::string> names;
    for (const ListRow& row : lv->rows())
        names.push_back(row.key());
    SaveScanList(m_suite.config, names);
}

Task<void> frmScanResult::scanIndicators()
{
    if (lv->count() == 0)
        return m_suite.tell("No Scripts in list to scan.");
    saveScanList();
    return m_scans.ScanOxa();
}

Task<void> frmScanResult::scanTrends()
{
    saveScanList();
    co_await m_scans.ScanWendle();
}

}
