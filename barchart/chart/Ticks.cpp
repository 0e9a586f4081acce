// When a chart asks for prices, and what it makes of them beside its bars.

#include "barchart/chart/Chart.h"
#include "shared/stock/PriceTime.h"
#include "shared/stock/Script.h"

using namespace std::chrono_literals;

namespace barchart {

namespace {
constexpr auto settling = 300ms; // The user may only be passing this chart on the way down a list.
}

std::string Chart::oldNotice() const
{
    if (!m_prices)
        return "";
    const std::string ofDay = m_prices->bars.oldNotice();
    // In the evening the bars bring the close, except on a weekly chart.
    const bool lacksClose = !m_prices->isLive() && (m_interval == interval::weekly || updateFailure());
    return ofDay.empty() && lacksClose ? PriceTime(m_suite, *m_record).oldNotice() : ofDay;
}

/// Whether the day brings nothing more.
bool Chart::isComplete() const
{
    return !m_prices->isLive() && !updateFailure() && oldNotice().empty();
}

/// Sets the time between two ticks. Bars are asked for only once in several ticks, more seldom for longer bars.
void Chart::setPace(events::milliseconds interval)
{
    m_timer.start(interval);
    m_prices->pace = (3 * m_interval + 1) * interval - 1s;
}

void Chart::startTicks(events::milliseconds interval)
{
    setPace(interval);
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
    const bool dayIsOver = m_prices->bars.dayIsOver();
    m_missedTick = !m_live && !dayIsOver;
    if (dayIsOver)
        endTicks();
    else if (m_live)
        m_tasks.startIfIdle(liveTick());
}

void Chart::endTicks()
{
    m_timer.stop();
    onChange(Change::lastBar);
}

Task<void> Chart::liveTick()
{
    const bool quoted = co_await m_prices->refresh();
    if (isComplete())
        endTicks();
    countVolume();
    // A finished bar's close may be a quarter of an hour old: it is the price only for want of a quote.
    setPrice(quoted || !endsToday() ? m_record->Price : m_bars.back().close);
}

}
