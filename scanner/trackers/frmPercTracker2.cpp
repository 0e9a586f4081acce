#include "scanner/trackers/frmPercTracker2.h"

#include "platform/desktop/Dialogs.h"
#include "platform/desktop/Menu.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnWidths.h"

namespace scanner {

namespace {

enum { fastColumn = 1, levelColumn, firstDayColumn };
constexpr int indicatorPanel = 2;

}

frmPercTracker2::frmPercTracker2(start::Sibling& sibling, Period period)
    : TrackerWindow(sibling, "frmPercTracker2"), m_period(period)
{
    m_groups[futures].ticked = true;
}

void frmPercTracker2::onLoad()
{
    LoadColumns();
    m_tools.allowReorder = false;
    m_tools.loadLayout();
    m_tools.onColorsChanged = [this] { ApplyFilter(); };
    lv->onDoubleClick = [this](desktop::ListRow& row, int) {
        if (m_period == Period::weekly)
            m_sibling.calls.Wendle(row.key(), interval::weekly);
        else
            m_sibling.calls.DMAOXA(row.key());
    };
    addMenus();
    const auto popUp = [this] { menus().popup("mnuIndicators"); };
    addPanels({{.click = popUp}, {.click = popUp}});
    startWork(PercScanner(Missing::leave));
}

void frmPercTracker2::LoadColumns()
{
    m_tools.addColumns({{"Name", 1500}, {"Price", 1100}, {.key = "IND", .width = 1100, .caption = "Close"}});
    for (int day = 1; day <= Track::length; ++day)
        m_tools.addColumns(
            {{.key = "K" + text::format(day, text::Pattern::twoDigits), .width = 720, .caption = std::to_string(day)}});
}

void frmPercTracker2::addMenus()
{
    desktop::MenuLines lines{
        {0, "mnuFile", "&File"},
        {1, "mnuRefresh", "Refresh", [this] { startWork(PercScanner(Missing::compute)); }, whileIdle()},
        {1, "mnuClearCache", "Clear Cache", [this] { Tracking::clearFiles(m_suite.config); }},
        {1, "", "-"},
        {1, "mnuFontAndColors", "Font && Colors", [this] { return m_tools.editColors(); }},
        {1, "", "-"},
        {1, "mnuExit", "E&xit", [this] { unload(); }},
        {0, "mnuIndicators", "Indicators"},
    };
    for (const Indicator& each : trackerIndicators()) {
        if (!each.isOffered(m_period))
            continue;
        if (each.level)
            lines.push_back({1, "mnuIndicator" + std::string(each.word), each.caption(m_period),
                             [this, &each] { choose(each); },
                             whileIdle([this, &each] { return m_indicator == &each; })});
        else
            lines.push_back({1, "", "-"});
    }
    menus().add(m_tasks, lines);
    menus().add(m_tasks, columnsMenu());
    // clang-format off
    menus().add(m_tasks, {
        {0, "mnuFilters", "Filters"},
        {1, "mnuFiltersRemove", "Remove", "Ctrl+R", [this] { removeGroups(); }},
        {1, "", "-"},
        groupLine(futures, "In Future", "Ctrl+F"),
        groupLine(nifty, "In Nifty", "Ctrl+N"),
        groupLine(bank, "In Bank", "Ctrl+B"),
        groupLine(favorites, "In Favorite", "F8"),
        {1, "mnuInCross", "InCross", "Ctrl+X", [this] { return toggleCross(); },
            {.checked = [this] { return m_crossDays > 0; }}},
    });
    // clang-format on
    addStockMenus(Shortcuts::none);
}

void frmPercTracker2::choose(const Indicator& indicator)
{
    if (isWorking())
        return;
    m_indicator = &indicator;
    m_wasChosen = true;
    m_crossDays = 0;
    startWork(PercScanner(Missing::leave));
    m_suite.common.PostServerLog("%Tracker2 - " + indicator.caption(m_period), 3);
}

Task<void> frmPercTracker2::toggleCross()
{
    constexpr int mostDays = 20;
    if (std::exchange(m_crossDays, 0) == 0) {
        const auto answer = co_await desktop::inputBox(this, {"Please enter between 1 to 20", "Cross In Days", "5"});
        const std::optional<double> days = text::number(answer.value_or(""));
        if (!days || *days <= 0 || *days > mostDays)
            co_return co_await m_suite.tell(days ? "Days not in Range. Please try again" : "Invalid Days");
        m_crossDays = text::wholeInt(*days) >= 1 ? text::wholeInt(*days) : mostDays;
    }
    ApplyFilter();
}

// --- Figures

Task<void> frmPercTracker2::PercScanner(Missing missing)
{
    const std::string caption = m_indicator->caption(m_period);
    setCaption(caption + " Tracker - " + (m_period == Period::weekly ? "Weekly" : "Daily") + " - Brackmoor");
    ShowMessage(caption, indicatorPanel);
    m_tracking = std::make_unique<Tracking>(m_scripts, *m_indicator, m_period);
    if (!m_wasChosen)
        m_tracking->headers[levelColumn] = "Close";
    const bool known = m_tracking->ReadTrackingFile();
    ApplyFilter(); // The last indicator's figures must not stand under this one's name.

    const bool isOfDay =
        m_suite.marketTime.session() != MarketTime::Session::before && (!m_prices.isDue() || co_await m_prices.take());
    bool computed = false;
    if (!known)
        computed = co_await compute([](const Script&) { return true; });
    else if (missing == Missing::compute)
        computed = co_await compute([this](const Script& stock) { return isInTickedGroups(stock); });
    ApplyFilter();
    co_await watchDay();
    // The file serves for the whole day, so it must have today's prices.
    if (computed && isOfDay)
        m_tracking->WriteTrackingFile();
}

/// True when the work came to its end and added some stock.
Task<bool> frmPercTracker2::compute(std::function<bool(const Script&)> wanted)
{
    const int before = m_tracking->count();
    const Outcome outcome = co_await withProgress(loadingText, [&](Show show) {
        return m_tracking->compute(wanted, [this, show](const std::string& text) {
            show(text);
            ShowMessage(text);
        });
    });
    if (outcome.error)
        co_await m_suite.tell(*outcome.error);
    co_return outcome.done && m_tracking->count() > before;
}

void frmPercTracker2::ApplyFilter()
{
    for (int column = 0; const std::string& header : m_tracking->headers)
        lv->setCaption(column++, header);
    {
        desktop::ListView::Filling filling(*lv);
        lv->clear();
        for (const Script& stock : m_scripts) {
            const std::optional<Track> track = m_tracking->of(stock);
            if (!isInTickedGroups(stock) || (m_crossDays > 0 && !(track && track->crossedWithin(m_crossDays))))
                continue;
            desktop::ListRow& row = addRow(stock, m_tools.colors().RedColor);
            if (!track)
                continue;
            row.setText(fastColumn, text::fixed(track->fast, 2));
            row.setText(levelColumn, text::fixed(track->level, 2));
            for (int column = firstDayColumn; double day : track->days)
                m_tools.setChange(row, column++, day, "%");
        }
    }
    widenColumns(*lv);
    showFilteredCount(m_tracking->failures.summary());
    showSorting();
}

}
