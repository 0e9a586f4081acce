#include "charttable/table/ChartTable.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

using text::round2;

namespace charttable {

namespace {

constexpr int linesWhileOpen = 200; // listed while the newest bar is still to come
constexpr int ticksOfMinute = 6;
constexpr int rowsWithoutCodes = 3; // the oldest

/// "[5EMA]- [SK BUY]" as its codes.
std::set<std::string> codesIn(const std::string& notifications)
{
    const std::string spaced = " " + notifications;
    const std::vector<std::string_view> pieces = text::split(spaced, " [");
    return {pieces.begin() + 1, pieces.end()};
}

/// Oldest first.
std::vector<dRow> barsOfNewestDay(const CRows& rows)
{
    std::vector<dRow> bars;
    for (const CRow& row : rows) {
        if (!bars.empty() && barOf(row).day() != bars.front().day())
            break;
        bars.push_back(barOf(row));
    }
    std::ranges::reverse(bars);
    return bars;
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
      m_interval(interval), m_file(suite), m_rows(std::make_unique<CRows>(scripts.market())),
      m_bars(suite, interval, {})
{
    if (!isCharted(interval))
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
    std::optional<dRow> running;
    if (prices == Prices::anew)
        co_await m_file.FetchAnew(m_interval);
    else if (prices == Prices::update && isIntraday())
        running = co_await m_file.UpdateLive(m_interval);
    else if (prices == Prices::update)
        co_await m_file.Update(m_interval);

    const Configuration& config = m_suite.config;
    auto rows = std::make_unique<CRows>(m_market);
    rows->tp = params;
    rows->tp.iMinutes = m_interval;
    rows->SetCPVar(m_file.iname());
    rows->SetArrN();
    if (files::exists(PriceFilePath()))
        rows->Load(PriceFilePath(), config.NumberOfRows, config.NumberOfRows);
    if (rows->Count() == 0)
        throw Error(errors::outOfRange, "There are no " + intervalText(m_interval) + " prices of " + m_file.iname());
    rows->UpdateNotifications(rows->Count() - rowsWithoutCodes);

    m_rows = std::move(rows);
    const LiveBars before = std::exchange(m_bars, LiveBars(m_suite, m_interval, barsOfNewestDay(*m_rows)));
    m_olderRows = m_rows->Count() - int(m_bars.rows().size());
    const std::int64_t newest = m_bars.rows().back().idate;
    const bool isOpen = awaitsBarOfFiles();
    m_live = isOpen && (isIntraday() || (m_stock && config.Files123Date > config.DOxa123Date1));
    listRows(std::size_t(linesWhileOpen + (isOpen ? 0 : config.NumberOfRows)));
    if (isOpen && !isIntraday())
        computeFrom(takeRunningPeriod());
    for (const dRow& bar : before.rows()) // What has come today since the file's last bar goes on.
        if (isIntraday() && !before.areOfPastFiles() && bar.idate > newest)
            computeFrom(m_bars.put(bar));
    if (running)
        computeFrom(m_bars.put(*running));
    noteCodes();
}

/// Whether the last bar of the files' day or week is still to come.
bool ChartTable::awaitsBarOfFiles() const
{
    if (!m_stock)
        return true; // which may trade at other hours
    const Configuration& config = m_suite.config;
    const auto weekOf = [](std::int64_t date) { return Configuration::GetWeeks(Configuration::GetDate(date)); };
    if (m_interval == interval::weekly)
        return weekOf(config.Files123Date) > weekOf(m_bars.rows().back().idate);
    return (isIntraday() ? config.Files123CloseTime() : config.Files123Date) > m_bars.rows().back().idate;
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

/// Today's bar or this week's, from the stock record.
std::size_t ChartTable::takeRunningPeriod()
{
    const std::optional<RunningBar> bar = !m_stock                         ? std::nullopt
                                          : m_interval == interval::weekly ? barOfWeek(*m_stock)
                                                                           : barOfDay(*m_stock);
    return bar ? m_bars.put({m_suite.config.Files123Date, bar->open, bar->high, bar->low, bar->close, bar->volume})
               : m_bars.rows().size();
}

// --- The newest rows

/// Only the newest row can be computed, so those above a changed one are computed anew. Their lines stay.
void ChartTable::computeFrom(std::size_t bar)
{
    const std::vector<dRow>& bars = m_bars.rows();
    if (bar == bars.size())
        return;
    const int before = m_rows->Count();
    while (m_rows->Count() > m_olderRows + int(bar))
        m_rows->Remove(1);
    const std::size_t changed = bars.size() - bar;
    for (; bar < bars.size(); ++bar)
        m_rows->add(bars[bar], CRows::Profile::full, true);

    for (int gone = before - m_rows->Count(); gone > 0 && !m_lines.empty(); --gone)
        m_lines.pop_front();
    for (int fresh = m_rows->Count() - before; fresh > 0; --fresh)
        m_lines.emplace_front();
    for (std::size_t line = std::min(changed, m_lines.size()); line-- > 0;) {
        m_lines[line].row = &m_rows->Item(int(line) + 1);
        m_lines[line].gap.reset();
        m_lines[line].breakout = breakoutOf(line);
        if (periodsDiffer(line))
            m_lines[line + 1].marksPeriod = true;
    }
}

void ChartTable::showFrom(std::size_t bar)
{
    computeFrom(bar);
    onChanged();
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

ChartTable::Pass ChartTable::nextPass()
{
    if (!isIntraday())
        return Pass::price;
    const bool barHasEnded = m_bars.takeTurn();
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

    if (pass == Pass::minutes) {
        const bool areFinal =
            m_stock && m_suite.marketTime.session(0, MarketTime::minutesOfClosing) == MarketTime::Session::after;
        co_await refreshBars();
        m_live = !areFinal; // This pass still takes the official close.
    }
    // Without a quote the record's price is older than the table's.
    if (m_stock && co_await m_stock->Update(0, false, true)) {
        m_lacksQuotes = false;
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

Task<void> ChartTable::refreshBars()
{
    m_tickCount = std::max(0, ticksOfMinutes() - ticksOfMinute); // After a failure: again in a minute.
    const std::optional<dRow> running = co_await m_file.UpdateLive(m_interval);
    drows stored(m_suite);
    stored.LoadFileForChart(PriceFilePath(), 1);
    m_tickCount = 0;
    showFrom(m_bars.take({stored.begin(), stored.end()}));
    tellChange(); // The next price goes into another row: what this one ended with is told now.
    if (running)
        showFrom(m_bars.put(*running));
}

void ChartTable::takeQuote(Pass pass)
{
    const double price = m_stock->Price;
    if (price <= 0)
        return;
    const bool moved = round2(price) != round2(m_rows->Item(1).iclose);
    showFrom(isIntraday() ? m_bars.takePrice(*m_stock) : takeRunningPeriod());
    if (pass == Pass::first)
        noteCodes();
    else if (moved)
        tellChange();
}

void ChartTable::tellChange()
{
    if (m_alertsOn && hasNewCodes())
        notifyOfChange();
    noteCodes(); // Not after an error: the next price tries again.
}

/// One that comes and goes with the price is news only once.
bool ChartTable::hasNewCodes() const
{
    const CRow& row = m_rows->Item(1);
    const std::set<std::string> codes = codesIn(row.iNotifications);
    return row.idate == m_notedBar ? !std::ranges::includes(m_noted, codes) : !codes.empty();
}

void ChartTable::noteCodes()
{
    const CRow& row = m_rows->Item(1);
    if (std::exchange(m_notedBar, row.idate) != row.idate)
        m_noted.clear();
    m_noted.merge(codesIn(row.iNotifications));
}

void ChartTable::notifyOfChange()
{
    const CRow& row = m_rows->Item(1);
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
        noteCodes();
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
