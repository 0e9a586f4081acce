#include "chartfeed/feeds/LiveFeed.h"

#include "chartfeed/Session.h"
#include "chartfeed/bars/Backfill.h"
#include "chartfeed/broker/ImportFiles.h"

namespace chartfeed {

namespace {

constexpr int mostErrors = 3;

}

LiveFeed::LiveFeed(Session& session, Backfill& backfill)
    : Timer1(session.suite.clock, [this] { tick(); }), m_session(session), m_backfill(backfill)
{
}

void LiveFeed::start()
{
    m_session.log("Feeding Start", 4);
    Timer1.start(std::chrono::seconds(m_session.kind.tickSeconds));
    m_session.cmdStartFeed.caption = std::string(m_session.kind.stopCaption);
    m_session.cmdStartFeed.running = true;
    m_session.lblfeedingnow.show("feeding...");
}

void LiveFeed::stop()
{
    m_session.log("Feeding Stop", 4);
    Timer1.stop();
    m_ticks.stop();
    ActiveStock.clear(); // By the next start its last bar is old.
    m_session.cmdStartFeed.caption = std::string(m_session.kind.startCaption);
    m_session.cmdStartFeed.running = false;
    m_session.lblfeedingnow.visible = false;
    m_session.ShowMessage("Ready...");
}

bool LiveFeed::awaitsClose() const
{
    return Timer1.enabled() && m_upToDate <= m_session.config.Files123CloseTime();
}

void LiveFeed::tick()
{
    m_ticks.startIfIdle(guardedTick());
}

Task<void> LiveFeed::guardedTick()
try {
    if (m_session.suite.marketTime.inDoubt())
        ActiveStock.clear(); // Asleep meanwhile: its last bar is old.
    if (!co_await m_session.isOfToday())
        co_return showState(false);
    co_await takeActiveChart();
    if (m_session.scripts.Exists(ActiveStock))
        co_await feed(ActiveStock);
    if (std::exchange(TickErrors, 0) >= mostErrors && !Timer1.enabled())
        m_session.lblfeedingnow.visible = false; // The snapshots' own ticks have got over the error.
} catch (const Error& error) {
    ActiveStock.clear();
    if (++TickErrors >= mostErrors) {
        m_session.suite.common.PostServerLog(
            std::string(m_session.kind.tickErrorLog) + error.description() + " - (" + std::to_string(m_step) + ")", 3);
        Timer1.stop();
        m_session.lblfeedingnow.show("Error: " + error.description(), Tone::error);
    }
}

Task<std::string> LiveFeed::GetActiveName()
{
    const std::string shown = co_await m_session.AB.ActiveDocument();
    co_return !shown.empty() ? shown : !ActiveStock.empty() ? ActiveStock : "^NIFTY";
}

Task<void> LiveFeed::takeActiveChart()
{
    m_step = asking;
    const std::string name = co_await GetActiveName();
    if (name == ActiveStock)
        co_return;
    ActiveStock = name;
    LastMinute = m_session.clockMinute();
    const std::int64_t minute = text::minutes(m_session.suite.marketTime.now());
    if (!m_session.scripts.Exists(name)) {
        m_upToDate = minute;
        co_return;
    }

    m_step = filling;
    const std::string failure = co_await m_backfill.CheckActiveStock(name);
    if (!failure.empty() && !m_session.LiveBarsByName.contains(name))
        throw Error(errors::server, failure);
    m_filled = failure.empty();
    if (m_filled)
        m_upToDate = minute;
    showState(m_filled);
}

void LiveFeed::showState(bool feeding)
{
    if (!Timer1.enabled())
        return; // The snapshots have a label of their own.
    const std::string of = m_session.is(Feed::minute) && !ActiveStock.empty() ? " - " + ActiveStock : "...";
    m_session.lblfeedingnow.show((feeding ? "feeding" : "no new prices") + of, feeding ? Tone::plain : Tone::error);
}

Task<void> LiveFeed::feed(std::string name)
{
    m_step = quoting;
    Script& record = m_session.scripts.Item(name);
    const bool quoted = co_await record.Update(0, false, true, m_quotedAt);
    if (quoted)
        m_quotedAt = m_session.suite.clock.now();

    // Looked up only now, since a backfill may have replaced the list while the quote came.
    const auto found = m_session.LiveBarsByName.find(name);
    if (found == m_session.LiveBarsByName.end() && m_session.is(Feed::minute)) {
        ActiveStock.clear();
        co_return;
    }
    if (found == m_session.LiveBarsByName.end())
        throw Error(errors::outOfRange, "There are no live bars of " + name);

    // At the open, and in a thin stock for longer, the day has no bar yet; a later minute's fill brings the first. A
    // last bar that the service didn't bring up to date is over, and gets no more prices.
    if (drows& bars = found->second; m_filled && quoted && record.Price > 0 && bars.Count() > 0) {
        m_step = importing;
        bars.Update(record.Price, bars.AllVolume, bars.LastUpdated());
        std::string rows = "\r\n";
        appendMinuteRow(rows, name, bars.LastRow());
        co_await importRows(m_session, "fennick1.txt", std::move(rows), minuteLayout);
    }
    if (m_session.clockMinute() != LastMinute)
        ActiveStock.clear();
}

}
