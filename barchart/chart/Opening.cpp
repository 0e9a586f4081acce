// How a chart gets its bars and its first scale.

#include <algorithm>
#include <cmath>

#include "barchart/chart/Chart.h"
#include "platform/files/Files.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace barchart {

namespace {

constexpr int openingFailed = 100000;
constexpr int dailyBars = 220; // or weekly ones

struct Intraday {
    int interval;
    int days;
    int firstBar; // its stamp, in minutes after the market's start
};
constexpr Intraday intradays[] = {{2, 1, 1}, {5, 3, 5}, {15, 8, 15}};

const Intraday* intraday(int interval)
{
    const auto row = std::ranges::find(intradays, interval, &Intraday::interval);
    return row == std::end(intradays) ? nullptr : row;
}

Bar barOfRow(const dRow& row)
{
    return {Configuration::GetDate(row.idate), row.iopen, row.ihigh, row.ilow, row.iclose, row.ivolume};
}

std::optional<Bar> barOfRunning(Moment time, const std::optional<RunningBar>& bar)
{
    if (!bar)
        return std::nullopt;
    return Bar{time, bar->open, bar->high, bar->low, bar->close, std::round(bar->volume * text::lakh)};
}

}

Task<void> Chart::OpenChart()
{
    const bool minutes = isIntraday(m_interval);
    try {
        m_file.iname(m_name);
        if (!minutes)
            co_await openDailyOrWeekly();
        else if (intraday(m_interval))
            co_await openIntraday();
    } catch (const Error& error) {
        throw Error(openingFailed,
                    "Error Opening Chart: " + error.description() + (minutes ? "" : "\r\nPlease try again"));
    }
    if (minutes && m_bars.empty())
        throw Error(openingFailed,
                    m_name + ": Failed to retrieve data from Brackmoor Server. Please try again or Contact Author");
}

/// Gives the running bar, if one came.
Task<std::optional<Bar>> Chart::updateFile()
{
    std::optional<dRow> running;
    try {
        if (isIntraday(m_interval))
            running = co_await m_file.UpdateLive(m_interval);
        else
            co_await m_file.Update(m_interval);
        m_updateFailure.reset();
    } catch (const UpdateError& error) {
        m_updateFailure = error;
    }
    co_return running ? std::optional(barOfRow(*running)) : std::nullopt;
}

/// In order, without rows that have no price, and of two rows with one key the first.
std::vector<Bar> Chart::barsOf(const drows& rows) const
{
    std::vector<Bar> bars;
    for (const dRow& row : rows) {
        if (std::min({row.iopen, row.ihigh, row.ilow, row.iclose}) > 0)
            bars.push_back(barOfRow(row));
    }
    const auto key = [this](const Bar& bar) { return keyOf(bar); };
    std::ranges::stable_sort(bars, {}, key);
    bars.erase(std::ranges::unique(bars, {}, key).begin(), bars.end());
    return bars;
}

// --- Minutes

std::vector<Bar> Chart::storedMinutes() const
{
    drows rows(m_suite);
    if (const std::string path = m_file.FilePath(m_interval); files::exists(path))
        rows.LoadFileForChart(path, intraday(m_interval)->days);
    return barsOf(rows);
}

Task<void> Chart::openIntraday()
{
    const Configuration& config = m_suite.config;
    m_record = m_scripts.find(m_name);
    if (!m_record) {
        m_record = &m_scripts.Add(m_name, m_name);
        m_scripts.SetGoogleNameExchange(*m_record);
        co_await m_record->UpdateFromGoogleFinance();
    }
    std::optional<Bar> running = co_await updateFile();
    m_bars = storedMinutes();
    if (!running && m_suite.marketTime.session() != MarketTime::Session::before)
        running = madeUpBar();
    if (running && (m_bars.empty() || running->time > m_bars.back().time)) {
        m_bars.push_back(*running);
        m_unfinished = 1;
    }
    if (m_bars.empty())
        co_return;
    takeOpens();

    const bool filesAreFinal = config.Files123Date == config.DOxa123Date1;
    const bool isOld = m_suite.marketTime.dataIsOld();
    const bool live = !filesAreFinal && !isOld && !isClosed();
    // Until the files are final, the record's price may be one of noon.
    if (filesAreFinal && endsToday() && m_record->Price > 0)
        m_bars.back().close = m_record->Price;
    setPrice(endsToday() || m_record->Price <= 0 ? m_bars.back().close : m_record->Price);

    m_scale = extremes();
    m_scale.dMaxPrice = text::round2(m_scale.dMaxPrice * 1.0007);
    m_scale.dMinPrice = text::round2(m_scale.dMinPrice * 0.9993);
    widenBySavedScale();
    if (live && m_interval == 2)
        leaveRoomAtExtreme();
    countVolume();
    Resize();

    // The first quote isn't waited for: the chart shows at once.
    if (live)
        startTicks(7s);
    else if (!filesAreFinal && !isOld)
        tick();
}

/// The day so far as its first bar, until the chart has a finished one of that day.
std::optional<Bar> Chart::madeUpBar() const
{
    const std::int64_t start = m_suite.config.Files123OpenTime();
    if (newestFinished() >= start)
        return std::nullopt;
    return barOfRunning(text::fromMinutes(start + intraday(m_interval)->firstBar), barOfDay(*m_record));
}

/// The record and the bars tell each other where the day and the week began. The exchange's own open, from the
/// auction before the start, is better than the chart service's.
void Chart::takeOpens()
{
    Script& record = *m_record;
    if (Bar& first = m_bars.front(); m_interval == 2 && isToday(first)) {
        if (record.dOpen == 0)
            record.dOpen = first.open;
        first.open = record.dOpen;
        first.high = std::max(first.high, first.open);
        first.low = std::min(first.low, first.open);
    }
    if (m_interval == 5 && record.wOpen == 0) {
        const std::int64_t week = Configuration::GetWeeks(text::fromDays(m_suite.config.Files123Date));
        const auto first =
            std::ranges::find(m_bars, week, [](const Bar& bar) { return Configuration::GetWeeks(bar.time); });
        if (first != m_bars.end())
            record.wOpen = first->open;
    }
}

/// A price near the day's high or low is likely to go beyond it, in the morning by more.
void Chart::leaveRoomAtExtreme()
{
    constexpr double near = 0.3;         // percent
    constexpr int midday = 12 * 60 + 30; // minutes
    const Script& record = *m_record;
    if (record.dHigh == 0 || record.dLow == 0)
        return;
    const double room = text::minutes(m_bars.back().time) % 1440 <= midday ? 0.006 : 0.003;
    if (record.PriceNear(record.dHigh, near))
        m_scale.dMaxPrice = text::round2(m_scale.dMaxPrice * (1 + room));
    else if (record.PriceNear(record.dLow, near))
        m_scale.dMinPrice = text::round2(m_scale.dMinPrice * (1 - room));
}

// --- Days and weeks

/// Today or this week, once the stock has traded in it.
std::optional<Bar> Chart::liveBar() const
{
    const Moment today = Configuration::GetDate(m_suite.config.Files123Date);
    return barOfRunning(today, m_interval == interval::daily ? barOfDay(*m_record) : barOfWeek(*m_record));
}

Task<void> Chart::openDailyOrWeekly()
{
    const Configuration& config = m_suite.config;
    m_record = &m_scripts.Item(m_name);
    co_await updateFile();
    if (files::exists(m_file.FilePath(m_interval)))
        m_bars = barsOf(m_interval == interval::daily ? m_file.GetDOxaRowsForBarChart("", dailyBars)
                                                      : m_file.GetWOxaRowsForBarChart("", dailyBars));
    else if (m_updateFailure)
        throw *m_updateFailure;

    const std::optional<Bar> bar = liveBar();
    if (bar && (m_bars.empty() || keyOf(*bar) > keyOf(m_bars.back())))
        m_bars.push_back(*bar);
    else if (bar && m_interval == interval::weekly && keyOf(*bar) == keyOf(m_bars.back()))
        m_bars.back() = *bar; // The stored week may end a day or two earlier.

    m_scale = extremes();
    widenBySavedScale();
    setPrice(m_record->Price);
    countVolume();
    Resize();
    // Without a bar too: the first trade brings it.
    if (config.Files123Date > config.DOxa123Date1 && !m_suite.marketTime.dataIsOld())
        startTicks(20s);
}

}
