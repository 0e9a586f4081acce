// How a chart stays live. Every tick lays a quote onto the bar that is running; now and then, and when a bar has ended,
// an intraday chart fetches the bars themselves, which are the truth and replace what the quotes have made.

#include <algorithm>
#include <array>

#include "barchart/chart/Chart.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/RunningBar.h"
#include "shared/stock/TradedFigures.h"

using namespace std::chrono_literals;

namespace barchart {

namespace {

constexpr auto slowQuote = 300ms; // A sign of waiting that came and went sooner would be a flicker.
constexpr auto settling = 300ms;  // The user may only be passing this chart on the way down a list.
constexpr int ticksOfMinute = 8;
constexpr int minutesAfterClose = 4; // After them a stock without a last bar won't get one.

}

void Chart::startTicks(events::milliseconds interval)
{
    m_barClock.emplace(m_suite, m_interval);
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
    else if (m_tasks.idle())
        m_tasks.start(liveTick());
}

bool Chart::endsWithDay()
{
    if (!m_barClock || !m_barClock->dayIsOver())
        return false;
    m_timer.stop();
    m_missedTick = false;
    changed(Change::lastBar);
    return true;
}

Task<void> Chart::liveTick()
{
    if (m_suite.marketTime.inDoubt()) {
        // The computer was asleep, perhaps over night.
        if (!co_await m_suite.config.SyncServerTime())
            co_return noteSilence(true);
        if (endsWithDay())
            co_return;
        m_tickCount = ticksOfRefresh();
    }
    co_await (isIntraday(m_interval) ? intradayTick() : dailyTick());
}

void Chart::noteSilence(bool silent)
{
    if (std::exchange(m_silent, silent) != silent)
        changed(Change::lastBar);
}

Task<bool> Chart::fetchQuote()
{
    const auto mark = [this](bool awaits) {
        if (std::exchange(m_awaitsQuote, awaits) != awaits)
            changed(Change::lastBar);
    };
    events::Timer slow(m_suite.clock, [&] { mark(true); });
    slow.start(slowQuote);
    Script& record = *m_record;
    const TradedFigures before(record);
    const bool hadOpened = record.dOpen > 0;

    const double priceBefore = record.Price;
    bool quoted = co_await record.Update(0, false, true);
    if (m_suite.marketTime.inDoubt()) { // Asleep meanwhile: the quote may be another day's.
        before.putBack(record);
        record.Price = priceBefore;
        quoted = false;
    }
    // Before the start a service passes the last close, or the last day, off as today's figures.
    const bool isEarly = !hadOpened && m_suite.marketTime.session() == MarketTime::Session::before;
    if (quoted && (isEarly || TradedFigures::showNoTrade(record))) {
        before.putBack(record);
    } else if (quoted) {
        // Not every service's quote reaches the week's figures by itself.
        record.OpenPrice(record.dOpen);
        record.HighPrice(record.dHigh);
        record.LowPrice(record.dLow);
        record.wtVolume = record.dVolume;
    }
    mark(!quoted && !isIntraday(m_interval));
    co_return quoted&& record.Price > 0;
}

// --- Days and weeks

Task<void> Chart::dailyTick()
{
    if (!co_await fetchQuote()) {
        // There may be no quote of a stock that hasn't traded. Then the clock tells whether anybody answers.
        co_return noteSilence(hasTraded(*m_record) || !co_await m_suite.config.SyncServerTime());
    }
    noteSilence(false);
    if (const std::optional<Bar> bar = liveBar()) {
        SetBar(*bar);
        countVolume();
    }
    setPrice(m_record->Price);
}

// --- Minutes

/// Its minute; 0 without one.
std::int64_t Chart::newestFinished() const
{
    const std::size_t finished = m_bars.size() - m_unfinished;
    return finished > 0 ? keyOf(m_bars[finished - 1]) : 0;
}

bool Chart::isClosed() const
{
    return newestFinished() >= m_suite.config.Files123CloseTime();
}

Task<void> Chart::intradayTick()
{
    // The day's last bar is there when its last minute begins.
    const auto lastMinuteIsOver = [this] { return m_closedSince && m_suite.clock.elapsed() - *m_closedSince >= 1min; };
    std::optional<double> refreshedPrice;
    const bool barHasEnded = m_barClock && m_barClock->takeTurn();
    if (barHasEnded || m_tickCount >= ticksOfRefresh() || lastMinuteIsOver()) {
        m_tickCount = 0;
        const bool isLate = m_suite.marketTime.session(0, minutesAfterClose) == MarketTime::Session::after;
        const bool over = lastMinuteIsOver() || isLate;
        if (co_await refreshBars() && endsToday())
            refreshedPrice = m_bars.back().close;
        if (!m_closedSince && isClosed())
            m_closedSince = m_suite.clock.elapsed();
        if (over && (!m_updateFailure || isClosed()))
            m_timer.stop();
        changed(Change::lastBar);
    }
    ++m_tickCount;
    // A finished bar's close may be a quarter of an hour old: it is the price only for want of a quote.
    const bool quoted = co_await fetchQuote();
    if (quoted)
        takeQuote();
    else if (refreshedPrice)
        setPrice(*refreshedPrice);
    // Then no prices are left but those of the bars: at the next tick, and from then on every minute.
    const bool lacksQuotes = !quoted && hasTraded(*m_record) && !m_updateFailure;
    if (lacksQuotes)
        m_tickCount = std::max(m_tickCount, ticksOfRefresh() - (m_lacksQuotes ? ticksOfMinute : 0));
    m_lacksQuotes = lacksQuotes;
    noteSilence(!quoted && m_updateFailure);
}

/// A quote doesn't say what the running bar has traded: the volume is that of the bars that were fetched.
void Chart::takeQuote()
{
    const double price = m_record->Price;
    const bool awaitsBar = m_barClock && m_barClock->awaitsBarAfter(newestFinished());
    if (const std::optional<Bar> first = madeUpBar(); first) {
        // The market may have started since the chart was opened. Its prices don't belong on yesterday's last bar.
        m_unfinished += endsToday() ? 0 : 1;
        SetBar(*first);
    } else if (awaitsBar && m_barClock->endOfPresentBar() > keyOf(m_bars.back())) {
        // The last bar is over. A price that is still its close tells of no trade since.
        if (text::round2(price) != text::round2(m_bars.back().close)) {
            ++m_unfinished;
            SetBar({text::fromMinutes(m_barClock->endOfPresentBar()), price, price, price, price});
        }
    } else if (endsToday() && !(m_barClock && m_barClock->isTooLateFor(newestFinished()))) {
        Bar bar = m_bars.back();
        if (isClosed())
            bar.close = price; // The official close is no trade of the last minutes.
        else
            bar.moveTo(price);
        SetBar(bar);
    }
    setPrice(price);
}

/// False when no bars came that reach the last finished one.
Task<bool> Chart::refreshBars()
{
    std::vector<Bar> fresh;
    std::optional<Bar> running;
    try {
        if (m_interval == 2) {
            drows rows(m_suite);
            co_await m_file.RefreshGRows(rows, m_interval, 1);
            m_updateFailure.reset();
            fresh = barsOf(rows);
        } else {
            running = co_await updateFile();
            if (!m_updateFailure)
                fresh = storedMinutes();
        }
    } catch (const UpdateError& error) {
        m_updateFailure = error;
    } catch (const Error& error) {
        m_updateFailure = UpdateError(UpdateError::Cause::stock, error.description());
    }
    if (fresh.empty() || keyOf(fresh.back()) < newestFinished())
        co_return false;
    merge(fresh, running);
    Resize();
    co_return true;
}

/// `fresh` reaches the last finished bar at least.
void Chart::merge(const std::vector<Bar>& fresh, const std::optional<Bar>& running)
{
    // Days may be missing before these, where the chart was opened without the server.
    const std::vector<Bar> unfinished(m_bars.end() - std::ptrdiff_t(m_unfinished), m_bars.end());
    m_bars.resize(m_bars.size() - unfinished.size());
    m_unfinished = 0;
    const auto from =
        m_bars.empty() ? fresh.begin() : std::ranges::lower_bound(fresh, m_bars.back().time, {}, &Bar::time);
    if (!m_bars.empty() && from->time == m_bars.back().time)
        m_bars.pop_back();
    const std::size_t kept = m_bars.size();
    m_bars.insert(m_bars.end(), from, fresh.end());
    const auto addIfLater = [this](const Bar& bar) {
        if (bar.time > m_bars.back().time) {
            m_bars.push_back(bar);
            ++m_unfinished;
        }
    };
    if (running)
        addIfLater(*running);
    std::ranges::for_each(unfinished, addIfLater);
    takeOpens();
    m_scale.dMaxVolume = extremes().dMaxVolume; // A bar made of quotes may have held more than these.

    double today = 0;
    for (std::size_t i = 0; i < m_bars.size(); ++i) {
        today += isToday(m_bars[i]) ? m_bars[i].volume : 0;
        if (i >= kept)
            makeRoom(m_bars[i]);
    }
    m_record->dVolume = std::max(m_record->dVolume, today / text::lakh);
    countVolume();
}

}
