#include "charttable/table/ChartTable.h"

#include <algorithm>
#include <ranges>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"
#include "shared/stock/Scripts.h"

using text::round2;

namespace charttable {

namespace {

constexpr int linesWhileOpen = 200; // listed while the newest bar is still to come
constexpr int rowsWithoutCodes = 3; // the oldest
constexpr int rowsWithNews = 3;     // While a page stalls, two bars may end.
constexpr std::chrono::seconds firstPrice(5);

/// The codes of a row, each with its bar: "[5EMA]- [SK BUY]" has two.
std::set<std::pair<std::int64_t, std::string>> codesOf(const CRow& row)
{
    const std::string spaced = " " + row.iNotifications;
    std::set<std::pair<std::int64_t, std::string>> codes;
    for (const std::string_view code : text::split(spaced, " [") | std::views::drop(1))
        codes.emplace(row.idate, code);
    return codes;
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
      m_prices(std::make_unique<LivePrices>(suite, m_file, interval, m_stock))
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
    m_prices->stop(); // A fetch under way would write its old prices over the new ones.
    auto fresh = std::make_unique<LivePrices>(m_suite, m_file, m_interval, m_stock);
    if (prices == Prices::anew)
        co_await m_file.FetchAnew(m_interval);
    if (prices != Prices::stored)
        co_await fresh->open();
    if (fresh->failure())
        throw *fresh->failure();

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
    const std::unique_ptr<LivePrices> before = std::exchange(m_prices, std::move(fresh));
    m_prices->onBars = [this](std::size_t bar) { showFrom(bar); };
    LiveBars& bars = m_prices->bars;
    const LiveBars opened = std::exchange(bars, LiveBars(m_suite, m_interval, barsOfNewestDay(*m_rows)));
    m_olderRows = m_rows->Count() - int(bars.rows().size());
    const bool isOpen = awaitsBarOfFiles();
    listRows(std::size_t(linesWhileOpen + (isOpen ? 0 : config.NumberOfRows)));
    computeFrom(bars.takeLater(opened)); // the running bar
    computeFrom(bars.takeLater(before->bars));
    if (isOpen && !isIntraday() && m_stock)
        computeFrom(bars.takePrice(*m_stock));
    m_loaded = m_suite.clock.elapsed();
    tellChange();
}

/// Whether the last bar of the files' day or week is still to come.
bool ChartTable::awaitsBarOfFiles() const
{
    if (!m_stock)
        return true; // A stock that the data files don't have may trade at other hours.
    const Configuration& config = m_suite.config;
    const auto weekOf = [](std::int64_t date) { return Configuration::GetWeeks(Configuration::GetDate(date)); };
    if (m_interval == interval::weekly)
        return weekOf(config.Files123Date) > weekOf(m_prices->bars.rows().back().idate);
    return (isIntraday() ? config.Files123CloseTime() : config.Files123Date) > m_prices->bars.rows().back().idate;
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

// --- The newest rows

/// Computes the rows from that bar on. Only a table's newest row can be computed, so the rows above a changed one are
/// computed anew. Their lines stay.
void ChartTable::computeFrom(std::size_t bar)
{
    const std::vector<dRow>& bars = m_prices->bars.rows();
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
    tellChange();
}

/// Whether another day begins at this line than at the one below it; in daily and weekly tables, another month.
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

/// Starts the notifier for new codes. Each counts once for its bar, also one that comes and goes with the price, or
/// with the late figures of a bar that has ended. What a load and the price right after it bring is no news. After an
/// error the next price tries again.
void ChartTable::tellChange()
{
    const bool isNews = alertsOn && m_suite.clock.elapsed() - m_loaded >= firstPrice;
    for (int position = std::min(rowsWithNews, m_rows->Count()); position > 0; --position) {
        const CRow& row = m_rows->Item(position);
        const std::set<std::pair<std::int64_t, std::string>> codes = codesOf(row);
        if (isNews && !std::ranges::includes(m_told, codes))
            notifyOfChange(row);
        m_told.insert(codes.begin(), codes.end());
    }
}

void ChartTable::notifyOfChange(const CRow& row)
{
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
