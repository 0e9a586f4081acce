// How a chart stays live. Every tick lays a quote onto the bar that is running; now and then, and when a bar has ended,
// an intraday chart fetches the bars themselves, which are the truth and replace what the quotes have made.

#include <algorithm>

#include "barchart/chart/Chart.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"

using namespace std::chrono_literals;

namespace barchart {

namespace {

constexpr auto slowQuote = 300ms; // A sign of waiting that came and went sooner would be a flicker.
constexpr auto settling = 300ms;  // The user may only be passing this chart on the way down a list.
constexpr int ticksOfMinute = 8;
constexpr int dailyTicksOfMinute = 3;

}

void Chart::startTicks(events::milliseconds interval)
{
    m_timer.start(interval);
    tick();
}

void Chart::Live(bool live)
{
    m_live = live;
    if (!live)
        m_catchUp.stop();
    else if (m_missedTick && !m_catchUp.enabled())
        m_catchUp.start(settling);
}

void Chart::tick()
{
    m_catchUp.stop();
    m_missedTick = !m_live;
    if (endsWithDay())
        return;
    if (!m_live)
        ++m_tickCount;
    else
        m_tasks.startIfIdle(liveTick());
}

bool Chart::endsWithDay()
{
    if (!m_liveBars || !m_liveBars->dayIsOver())
        return false;
    m_timer.stop();
    m_missedTick = false;
    onChange(Change::lastBar);
    return true;
}

Task<void> Chart::liveTick()
{
    if (m_suite.marketTime.inDoubt()) {
        // The computer was asleep, perhaps over night.
        if (!co_await m_suite.config.SyncServerTime())
            co_return note(m_silent, true);
        if (endsWithDay())
            co_return;
        m_tickCount = ticksOfRefresh();
    }
    co_await (isIntraday(m_interval) ? intradayTick() : dailyTick());
}

/// A state that the window shows.
void Chart::note(bool& state, bool now)
{
    if (std::exchange(state, now) != now)
        onChange(Change::lastBar);
}

Task<bool> Chart::fetchQuote()
{
    events::Timer slow(m_suite.clock, [this] { note(m_awaitsQuote, true); });
    slow.start(slowQuote);
    const bool quoted = co_await m_record->Update(0, false, true);
    note(m_awaitsQuote, !quoted && !isIntraday(m_interval));
    co_return quoted && m_record->Price > 0;
}

// --- Days and weeks

Task<void> Chart::dailyTick()
{
    if (m_updateFailure && ++m_tickCount % dailyTicksOfMinute == 0)
        co_await fetchMissingPeriods();
    if (!co_await fetchQuote()) {
        // There may be no quote of a stock that hasn't traded. Then the clock tells whether anybody answers.
        co_return note(m_silent, hasTraded(*m_record) || !co_await m_suite.config.SyncServerTime());
    }
    note(m_silent, false);
    showFrom(takeRunningPeriod());
    countVolume();
    setPrice(m_record->Price);
}

/// Else the chart would keep a hole before the running one.
Task<void> Chart::fetchMissingPeriods()
{
    co_await updateFile();
    if (m_updateFailure || m_liveBars->dayIsOver())
        co_return;
    const bool isFirst = m_bars.empty();
    loadPeriods();
    if (isFirst)
        m_scale = extremes();
    for (const Bar& bar : m_bars)
        makeRoom(bar);
    Resize();
}

// --- Minutes

/// Whether those that are fetched now are the day's last. While none can be fetched, nobody knows.
bool Chart::barsAreFinal() const
{
    return !m_updateFailure &&
           m_suite.marketTime.session(0, MarketTime::minutesOfClosing) == MarketTime::Session::after;
}

Task<void> Chart::intradayTick()
{
    std::optional<double> refreshedPrice;
    if (m_liveBars->takeTurn() || barsAreFinal() || m_tickCount >= ticksOfRefresh()) {
        m_tickCount = 0;
        if (co_await refreshBars() && endsToday())
            refreshedPrice = m_bars.back().close;
        if (barsAreFinal())
            m_timer.stop();
        onChange(Change::lastBar);
    }
    ++m_tickCount;
    // A finished bar's close may be a quarter of an hour old: it is the price only for want of a quote.
    const bool quoted = co_await fetchQuote();
    if (quoted)
        showFrom(m_liveBars->takePrice(*m_record));
    if (quoted || refreshedPrice)
        setPrice(quoted ? m_record->Price : *refreshedPrice);
    // Then no prices are left but those of the bars: at the next tick, and from then on every minute.
    const bool lacksQuotes = !quoted && hasTraded(*m_record) && !m_updateFailure;
    if (lacksQuotes)
        m_tickCount = std::max(m_tickCount, ticksOfRefresh() - (m_lacksQuotes ? ticksOfMinute : 0));
    m_lacksQuotes = lacksQuotes;
    note(m_silent, !quoted && m_updateFailure);
}

/// False when none came.
Task<bool> Chart::refreshBars()
{
    const std::optional<dRow> running = co_await updateFile();
    const std::vector<dRow> stored = m_updateFailure ? std::vector<dRow>() : storedMinutes();
    if (stored.empty())
        co_return false;
    std::size_t first = m_liveBars->take(stored);
    if (running)
        first = std::min(first, m_liveBars->put(*running));
    showFrom(first);

    double today = 0;
    for (const Bar& bar : m_bars)
        today += isToday(bar) ? bar.volume : 0;
    m_record->dVolume = std::max(m_record->dVolume, today / text::lakh);
    countVolume();
    co_return true;
}

}
