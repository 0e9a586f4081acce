#include "scanner/trackers/frmPercTracker.h"

#include "platform/desktop/Menu.h"
#include "scanner/database/DBIni.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/list/ColumnWidths.h"

using namespace std::chrono_literals;

namespace scanner {

namespace {

struct Figure {
    std::string_view key;
    double ScriptFields::*value;
};

/// The columns behind the hours.
constexpr Figure figures[] = {
    {"OC%", &Script::dOCPerc},     {"OP%", &Script::dOPPerc},       {"HP%", &Script::dHPPerc},
    {"LP%", &Script::dLPPerc},     {"OH%", &Script::dOHPerc},       {"OL%", &Script::dOLPerc},
    {"LDH%", &Script::dLDHPerc},   {"LDL%", &Script::dLDLPerc},     {"5DLMA%", &Script::d5DLMAPerc},
    {"5DMA%", &Script::d5DMAPerc}, {"5DHMA%", &Script::d5DHMAPerc},
};
constexpr std::string_view hourCaptions[Hours::count] = {"9:30",  "10:00", "11:00", "12:00",
                                                         "13:00", "14:00", "15:00", "15:30"};
enum { priceColumn = 1, changeColumn, firstHourColumn, firstFigureColumn = firstHourColumn + Hours::count };

constexpr std::string_view lastComputed = "hrsscantime"; // in the database's ini file

std::int64_t minutesSince2000(const Suite& suite)
{
    return text::minutes(suite.clock.now()) - text::minutes(text::moment(2000, 1, 1));
}

}

frmPercTracker::frmPercTracker(start::Sibling& sibling)
    : TrackerWindow(sibling, "frmPercTracker"), m_hours(m_scripts),
      m_follower(m_suite.clock, [this] { startWork(follow()); })
{
    setCaption("% Tracker Hourly - Brackmoor");
}

void frmPercTracker::onLoad()
{
    m_tools.addColumns({{"Name", 1500}, {"Price", 1100}, {"Change%", 800}});
    for (std::string_view caption : hourCaptions) {
        const double width = caption == hourCaptions[0] ? 2000 : 800;
        m_tools.addColumns({{.key = "K" + text::replace(caption, ":", ""), .width = width, .caption = caption}});
    }
    for (const Figure& figure : figures)
        m_tools.addColumns({{figure.key, 800}});
    lv->computeCells<Script>(std::bind_front(&frmPercTracker::paint, this));
    m_tools.loadLayout();
    m_tools.onColorsChanged = [this] { widenColumns(*lv); }; // for a larger font
    addMenus();
    addPanels({{}});
    startWork(PercScanner());
}

void frmPercTracker::onUnload()
{
    m_follower.stop();
    TrackerWindow::onUnload();
}

void frmPercTracker::addMenus()
{
    // clang-format off
    menus().add(m_tasks, {
        {0, "mnuFile", "&File"},
        {1, "mnuRefresh", "Refresh - % Tracker", [this] { return refreshIfAllowed(); }, whileIdle()},
        {1, "mnuAutoSortON", "Auto Sort - ON", [this] { m_sortsItself = !m_sortsItself; },
            {.checked = [this] { return m_sortsItself; }}},
        {1, "", "-"},
        {1, "mnuFontAndColors", "Font && Colors",
            [this] { return m_tools.editColors([this] { startWork(PercScanner()); }); }},
        {1, "", "-"},
        {1, "mnuExit", "E&xit", [this] { unload(); }},
    });
    menus().add(m_tasks, columnsMenu());
    menus().add(m_tasks, {
        {0, "mnuFilters", "Filters"},
        {1, "mnuFiltersRemove", "Remove", "Ctrl+R", [this] { removeGroups(); }},
        {1, "", "-"},
        groupLine(futures, "InFuture"),
        groupLine(nifty, "InNifty"),
        groupLine(bank, "InBank"),
        groupLine(favorites, "InFavorite"),
    });
    // clang-format on
    addStockMenus(Shortcuts::firstIntervals);
}

// --- Rows

void frmPercTracker::paint(const Script& stock, int column, desktop::Cell& cell) const
{
    if (column == 0 || !m_hours.has(stock))
        return;
    if (column == priceColumn)
        cell.set(stock.Price, text::Pattern::decimals2);
    else if (column == changeColumn)
        m_tools.setChange(cell, stock.dChangePerc, "%");
    else if (column >= firstFigureColumn)
        m_tools.setChange(cell, stock.*figures[column - firstFigureColumn].value, "%");
    else if (const std::optional<double> change = m_hours.change(stock, column - firstHourColumn))
        m_tools.setChange(cell, *change, "%");
}

void frmPercTracker::list()
{
    desktop::ListView::Filling filling(*lv);
    lv->clear();
    for (const Script& stock : m_scripts)
        if (Hours::tracks(stock) && isInTickedGroups(stock))
            addRow(stock, m_tools.colors().RedColor);
}

void frmPercTracker::ApplyFilter()
{
    list();
    showFilteredCount(m_hours.failures.summary());
}

// --- Figures

Task<void> frmPercTracker::refreshIfAllowed()
{
    constexpr int gap = 15; // minutes
    const std::int64_t elapsed = minutesSince2000(m_suite) - DBIni(m_suite).number(lastComputed);
    if (m_suite.config.AdminUser || elapsed > gap || elapsed < 0)
        startWork(PercScanner());
    else
        co_await m_suite.tell("Manual Refresh allowed only once in 15 minutes.\nTry this after " +
                              std::to_string(gap - elapsed) + " minutes");
}

Task<void> frmPercTracker::compute(Show show)
{
    m_missedLivePrices = m_prices.isDue() && !co_await m_prices.take();
    co_await m_hours.compute(m_suite.marketTime.now(), std::move(show));
}

Task<void> frmPercTracker::PercScanner()
{
    m_follower.stop();
    if (co_await isOfPastDay())
        co_return;
    const Outcome outcome = co_await withProgress(loadingText, [this](Show show) { return compute(show); });
    m_brokeOff = outcome.error.has_value();
    list();
    widenColumns(*lv);
    if (m_missedLivePrices)
        ShowMessage("Old prices: the live ones didn't come.", 1, m_hours.failures.summary());
    else
        showCount(m_hours.failures.summary());

    if (!isFinal())
        m_follower.start(20s);
    showTime();
    if (outcome.done)
        DBIni(m_suite).store(lastComputed, minutesSince2000(m_suite));
    if (outcome.error)
        m_tasks.start(m_suite.tell(*outcome.error));
}

bool frmPercTracker::isFinal() const
{
    return m_suite.config.DOxa123Date1 >= m_suite.config.Files123Date;
}

void frmPercTracker::showTime()
{
    if (isFinal())
        ShowMessage("OFF", statusBar().panelCount());
    else
        TrackerWindow::showTime();
}

Task<void> frmPercTracker::follow()
{
    if (co_await isOfPastDay())
        co_return m_follower.stop();
    if (!m_prices.isDue())
        co_return;
    const bool came = co_await m_prices.take();
    showTime();
    if (!came) {
        // After a computation that broke off, the next one waits for the feed, whose return shows that the network is
        // back. Trying at every tick would bring a box each time.
        m_missedLivePrices = m_missedLivePrices || m_brokeOff;
        co_return;
    }

    const Hours::Due due = m_hours.dueAt(m_suite.marketTime.now());
    if (due == Hours::Due::computing || m_missedLivePrices)
        co_return co_await PercScanner();
    m_hours.takePrices();
    if (due == Hours::Due::nextHour)
        m_hours.NextHourColumn();
    lv->refresh();
    if (m_sortsItself)
        sortAgain();
    ShowMessage("last updated " + text::format(m_suite.marketTime.now(), "hh:mm:ss"), 1, m_hours.failures.summary());
}

}
