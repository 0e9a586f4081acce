#include "charttable/table/ChartTable.h"

#include <algorithm>

#include "charttable/common/Quote.h"
#include "platform/files/Files.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/pricefiles/ChartBars.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

using text::round2;

namespace charttable {

namespace {

constexpr int intervals[] = {2, 5, 15, interval::daily, interval::weekly};
constexpr int linesWhileOpen = 200; // listed while the newest bar is still to come
constexpr int lastCode = 31;
constexpr int ticksOfMinute = 6;
constexpr int rowsWithoutCodes = 3; // the oldest

/// The official close is no trade of the last minutes.
dRow closedAt(dRow bar, double price)
{
    bar.iclose = price;
    return bar;
}

dRow movedTo(dRow bar, double price)
{
    bar.iclose = price;
    bar.ihigh = std::max(bar.ihigh, price);
    bar.ilow = bar.ilow > 0 ? std::min(bar.ilow, price) : price;
    return bar;
}

}

dRow barOf(const CRow& row)
{
    return {row.idate, row.iopen, row.ihigh, row.ilow, row.iclose, row.ivolume};
}

std::string tableCaption(std::string_view name, int interval)
{
    return std::string(name) + " - " + intervalText(interval) + " OXA";
}

ChartTable::ChartTable(Suite& suite, Scripts& scripts, const std::string& name, int interval)
    : m_suite(suite), m_market(scripts.market()), m_stock(scripts.Exists(name) ? &scripts.Item(name) : nullptr),
      m_interval(interval), m_file(suite), m_rows(std::make_unique<CRows>(scripts.market())), m_minuteRows(suite),
      m_barClock(suite, interval)
{
    if (std::ranges::find(intervals, interval) == std::end(intervals))
        throw Error(errors::invalidArgument, "There are no chart tables of interval " + std::to_string(interval));
    m_file.iname(name);
    m_file.hasMarketHours = m_stock != nullptr;
}

std::string ChartTable::timeOf(const CRow& row) const
{
    return text::format(Configuration::GetDate(row.idate), isIntraday() ? "YYYY-MM-DD   HH:NN" : "YYYY-MM-DD");
}

// --- Loading

Task<void> ChartTable::load(TechParams params, Prices prices)
{
    if (prices == Prices::update)
        co_await m_file.Update(m_interval);
    else if (prices == Prices::anew)
        co_await m_file.FetchAnew(m_interval);

    const Configuration& config = m_suite.config;
    auto rows = std::make_unique<CRows>(m_market);
    rows->tp = params;
    rows->tp.iMinutes = m_interval;
    rows->SetCPVar(m_file.iname());
    rows->SetArrN(0, lastCode);
    if (files::exists(PriceFilePath()))
        rows->Load(PriceFilePath(), config.NumberOfRows, config.NumberOfRows);
    if (rows->Count() == 0)
        throw Error(errors::outOfRange, "There are no " + intervalText(m_interval) + " prices of " + m_file.iname());
    rows->UpdateNotifications(rows->Count() - rowsWithoutCodes);

    m_rows = std::move(rows);
    m_newestBar = barOf(m_rows->Item(1));
    m_runningBars = 0;
    const bool isOpen = awaitsBarOfFiles();
    m_live = isOpen && (isIntraday() || (m_stock && config.Files123Date > config.DOxa123Date1));
    listRows(std::size_t(linesWhileOpen + (isOpen ? 0 : config.NumberOfRows)));
    if (const std::optional<dRow> bar = isOpen && !isIntraday() ? runningBar() : std::nullopt)
        addRunning(*bar);
    m_lastNotifications = m_rows->Item(1).iNotifications;
}

/// Whether the last bar of the files' day or week is still to come.
bool ChartTable::awaitsBarOfFiles() const
{
    if (!m_stock)
        return true; // which may trade at other hours
    const Configuration& config = m_suite.config;
    const auto weekOf = [](std::int64_t date) { return Configuration::GetWeeks(Configuration::GetDate(date)); };
    if (m_interval == interval::weekly)
        return weekOf(config.Files123Date) > weekOf(m_newestBar.idate);
    return (isIntraday() ? config.Files123CloseTime() : config.Files123Date) > m_newestBar.idate;
}

void ChartTable::listRows(std::size_t most)
{
    m_lines.clear();
    for (const CRow& row : *m_rows) {
        if (m_lines.size() == most || !row.has(CRow::stochastics))
            break;
        m_lines.push_back({&row});
    }
    for (std::size_t line = 0; line < m_lines.size(); ++line) {
        m_lines[line].marksPeriod = line > 0 && periodsDiffer(line);
        m_lines[line].breakout = breakoutOf(line);
    }
}

/// From the stock record: today's bar, this week's, or the first of today's minute bars.
std::optional<dRow> ChartTable::runningBar() const
{
    if (!m_stock)
        return std::nullopt;
    const std::optional<RunningBar> bar = m_interval == interval::weekly ? barOfWeek(*m_stock) : barOfDay(*m_stock);
    if (!bar)
        return std::nullopt;
    dRow row{m_suite.config.Files123Date, bar->open, bar->high, bar->low, bar->close, bar->volume};
    if (isIntraday()) {
        row.idate = m_suite.config.Files123OpenTime() + (m_interval == 2 ? 1 : m_interval);
        row.ivolume = double(text::whole(row.ivolume * text::lakh));
    }
    return row;
}

// --- The newest row

void ChartTable::addBar(const dRow& bar)
{
    m_lines.push_front({&m_rows->Add(1)});
    setNewest(bar);
}

void ChartTable::setNewest(const dRow& bar)
{
    CRow& row = m_rows->Item(1);
    row.setBar(bar);
    m_rows->UpdateCRow(row, true);
    if (m_lines.empty())
        return; // The table is too young to list anything.
    m_lines[0].gap.reset();
    m_lines[0].breakout = breakoutOf(0);
    if (periodsDiffer(0))
        m_lines[1].marksPeriod = true;
}

void ChartTable::addRunning(const dRow& bar)
{
    addBar(bar);
    ++m_runningBars;
}

void ChartTable::setRunning(const dRow& bar)
{
    if (m_runningBars > 0)
        setNewest(bar);
    else
        addRunning(bar);
}

/// Which fetched bars then replace.
void ChartTable::keepOldestRunning()
{
    for (; m_runningBars > 1; --m_runningBars) {
        onRemove();
        m_rows->Remove(1);
        m_lines.pop_front();
    }
}

/// Only the newest row can be computed, so the running one steps aside.
void ChartTable::correctBelowRunning(const dRow& bar)
{
    const dRow running = barOf(m_rows->Item(1));
    m_rows->Remove(1);
    m_rows->Item(1).setBar(bar);
    m_rows->UpdateCRow(m_rows->Item(1), true);
    m_lines[0].row = &m_rows->Add(1);
    setNewest(running);
    if (m_lines.size() > 1)
        m_lines[1].breakout = breakoutOf(1);
}

/// From the line below.
bool ChartTable::periodsDiffer(std::size_t line) const
{
    if (m_lines.size() < 3 || line + 1 >= m_lines.size())
        return false;
    const auto period = [this](const Line& of) {
        const Moment time = Configuration::GetDate(of.row->idate);
        return isIntraday() ? text::days(time) : text::months(time);
    };
    return period(m_lines[line]) != period(m_lines[line + 1]);
}

int ChartTable::breakoutOf(std::size_t line) const
{
    constexpr std::size_t before = 4;
    if (line + before >= m_lines.size())
        return 0;
    const double close = round2(m_lines[line].row->iclose);
    bool above = true;
    bool below = true;
    for (std::size_t older = line + 1; older <= line + before; ++older) {
        above &= close > round2(m_lines[older].row->ihigh);
        below &= close < round2(m_lines[older].row->ilow);
    }
    return above ? 1 : below ? -1 : 0;
}

// --- Live

bool ChartTable::isLive() const
{
    return m_live && !m_barClock.dayIsOver();
}

ChartTable::Pass ChartTable::nextPass()
{
    if (!isIntraday())
        return Pass::price;
    const bool barHasEnded = m_barClock.takeTurn();
    const bool wasAsleep = m_suite.marketTime.inDoubt(); // The bars that it missed come first.
    if (m_tickCount++ < ticksOfMinutes() && !barHasEnded && !wasAsleep)
        return Pass::price;
    m_tickCount = 0;
    return Pass::minutes;
}

Task<bool> ChartTable::RefreshLive(Pass pass)
{
    if (!co_await m_suite.marketTime.confirm() && m_live)
        throw Error(errors::network, "The server doesn't tell the time");
    if (!isLive())
        co_return false;

    std::optional<dRow> running;
    if (pass == Pass::minutes) {
        m_tickCount = std::max(0, ticksOfMinutes() - ticksOfMinute); // After a failure: again in a minute.
        if (m_interval == 2) {
            co_await m_file.RefreshGRows(m_minuteRows, m_interval, 1);
        } else {
            running = co_await m_file.UpdateLive(m_interval);
            m_minuteRows = drows(m_suite);
            m_minuteRows.LoadFileForChart(PriceFilePath(), 1);
        }
        m_tickCount = 0;
        const std::int64_t known = m_newestBar.idate;
        takeBars(m_minuteRows);
        if (m_interval >= 5 && m_newestBar.idate > known) {
            // The next price goes into another row: what this one ended with is told now.
            if (m_alertsOn)
                notifyOfChange();
            m_lastNotifications = m_rows->Item(1).iNotifications;
        }
    } else if (pass == Pass::first && awaitsBarOfToday()) {
        const drows minutes = co_await m_file.GetOneMinRows(1);
        if (minutes.Count() > 0)
            running = barsOfMinutes(minutes, m_interval).back();
    }
    if (running && running->idate > m_newestBar.idate)
        takeRunning(*running);
    // Without a quote the record's price is older than the table's.
    if (m_stock && co_await bringQuote(m_suite, *m_stock)) {
        m_lacksQuotes = false;
        if (isIntraday() && m_newestBar.day() >= m_suite.config.Files123Date &&
            m_barClock.isTooLateFor(m_newestBar.idate))
            co_return false;
        takeQuote(pass);
        co_return true;
    }
    if (isIntraday()) {
        // No prices are left but those of the bars: at the next tick, and from then on every minute.
        if (m_stock && hasTraded(*m_stock))
            m_tickCount = std::max(m_tickCount, ticksOfMinutes() - (m_lacksQuotes ? ticksOfMinute : 0));
        m_lacksQuotes = true;
        co_return pass == Pass::minutes;
    }
    // There may be no quote of a stock that hasn't traded. Then the clock tells whether anybody answers.
    if (hasTraded(*m_stock) || !co_await m_suite.config.SyncServerTime())
        throw Error(errors::network, "No new prices come");
    co_return true;
}

/// What has been traded since the last finished bar.
void ChartTable::takeRunning(const dRow& bar)
{
    if (m_runningBars == 0)
        setNewest(m_newestBar);
    setRunning(bar);
    onChanged();
}

void ChartTable::takeBars(const drows& bars)
{
    // Live prices went into the newest bar, and these may not bring it again.
    const bool areNewer = bars.LastUpdated() > m_newestBar.idate;
    if (areNewer && m_runningBars == 0)
        setNewest(m_newestBar);
    if (areNewer)
        keepOldestRunning();
    for (const dRow& bar : bars) {
        if (bar.idate < m_newestBar.idate || m_runningBars > 1)
            continue;
        if (bar.idate == m_newestBar.idate && m_runningBars > 0)
            correctBelowRunning(bar);
        else if (std::exchange(m_runningBars, 0) > 0 || bar.idate == m_newestBar.idate)
            setNewest(bar);
        else
            addBar(bar);
        m_newestBar = bar;
    }
    onChanged();
}

void ChartTable::takeQuote(Pass pass)
{
    const double price = m_stock->Price;
    if (price <= 0)
        return;
    const CRow& newest = m_rows->Item(1);
    const bool moved = round2(price) != round2(newest.iclose);
    if (isIntraday() && m_newestBar.day() >= m_suite.config.Files123Date) {
        const std::int64_t end = m_barClock.endOfPresentBar();
        const bool isOver = m_suite.marketTime.session() == MarketTime::Session::after;
        if (moved && awaitsBarOfToday() && end > newest.idate)
            addRunning({end, price, price, price, price});
        else if (moved)
            setNewest(isOver ? closedAt(barOf(newest), price) : movedTo(barOf(newest), price));
    } else if (const std::optional<dRow> bar = runningBar(); !bar) {
        return;
    } else {
        setRunning(*bar);
    }
    onChanged();

    if (pass != Pass::first && !moved)
        return;
    if (pass != Pass::first && m_alertsOn)
        notifyOfChange();
    m_lastNotifications = m_rows->Item(1).iNotifications; // Not after an error: the next price tries again.
}

void ChartTable::notifyOfChange()
{
    const CRow& row = m_rows->Item(1);
    if (row.iNotifications.empty() || row.iNotifications == m_lastNotifications)
        return;
    const std::string& name = m_file.iname();
    const std::string frame = intervalText(m_interval);
    m_suite.common.ShowAlertPopup({
        .name = name,
        .title = name + " - " + text::format(row.iclose, text::Pattern::decimals2) + " - " + frame,
        .text = name + " - " + frame + " - " + row.iNotifications,
        .details = "Change in Selected Indicators",
        .seconds = 10,
        .flag = -1,
    });
}

void ChartTable::setAlertsOn(bool on)
{
    m_alertsOn = on;
    if (m_rows->Count() > 0)
        m_lastNotifications = m_rows->Item(1).iNotifications;
}

// --- Marks

void ChartTable::markPrimes()
{
    for (Line& line : m_lines)
        line.showsPrimes = true;
    onChanged();
}

void ChartTable::markGaps()
{
    for (std::size_t line = 0; line + 1 < m_lines.size(); ++line) {
        const CRow& row = *m_lines[line].row;
        const double open = round2(row.iopen);
        const double closeBefore = round2(m_lines[line + 1].row->iclose);
        const bool up = open == round2(row.ilow) && open > closeBefore;
        const bool down = open == round2(row.ihigh) && open < closeBefore;
        m_lines[line].gap = up ? "TRUE" : down ? "FALSE" : "";
    }
    onChanged();
}

}
