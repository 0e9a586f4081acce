#include "chartfeed/feeds/FeedAll.h"

#include "chartfeed/Session.h"
#include "chartfeed/bars/Backfill.h"
#include "chartfeed/broker/Connecting.h"
#include "chartfeed/feeds/LiveFeed.h"
#include "chartfeed/feeds/Snapshots.h"
#include "shared/stock/FreshQuotes.h"

using namespace std::chrono_literals;

namespace chartfeed {

namespace {

constexpr auto shortStop = 30s; // leaves nothing to fill

}

FeedAll::FeedAll(Session& session, Backfill& backfill, LiveFeed& live)
    : m_session(session), m_backfill(backfill), m_live(live), TimerSnap(session.suite.clock, [this] { onTimerSnap(); }),
      Timer1InFeedAll(session.suite.clock, [this] { m_live.tick(); })
{
}

// --- Starting

Task<void> FeedAll::StartBackfillAndFeed()
{
    Button& button = m_session.cmdBackFillAll;
    if (!co_await m_session.config.InternetCheck())
        co_return;
    if (m_session.listed(Listed::all).empty())
        co_return co_await m_session.suite.tell(emptyListText);
    button.enabled = false;
    m_session.ShowMessage("Opening AmiBroker...");
    co_await CreateAB(m_session);
    button.enabled = true;
    arm();

    const int start = ++m_starts;
    const Moment now = m_session.suite.clock.now();
    if (!m_stopped || now < *m_stopped || now - *m_stopped > shortStop) {
        m_session.ShowMessage("BackFilling...");
        noteGap();
        const auto wanted = [this, start] { return start == m_starts && m_session.cmdBackFillAll.running; };
        const bool done = co_await m_backfill.BackFill2(m_session.listed(Listed::all), wanted);
        if (start != m_starts)
            co_return;
        m_session.ShowMessage(!done      ? "Backfilling error..."
                              : wanted() ? "Backfilling done..."
                                         : "Backfill Stopped...");
    }
    finishStart();
}

/// From here on a click stops. Snapshots begin at once, and carry each stock as soon as it is filled.
void FeedAll::arm()
{
    m_session.log("Backfill & Feed", 4);
    m_session.cmdBackFillAll.caption = "Stop Backfill";
    m_session.cmdBackFillAll.running = true;
    m_lastSnap.reset();
    if (m_session.is(Feed::snapshot)) {
        if (m_session.cmdStartFeed.running)
            m_live.stop();
        const bool open = m_session.isTrading(m_session.kind.starts);
        m_session.cmdStartFeed.enabled = !open && !m_session.MarketClosed;
        m_session.lblfeelingnow.show(open ? "feeding..." : "...");
        if (open) {
            m_live.ActiveStock.clear();
            TimerSnap.start(std::chrono::seconds(m_session.kind.snapSeconds));
            Timer1InFeedAll.start(std::chrono::seconds(m_session.kind.tickSeconds));
            m_session.cmdBackFillAll.caption = "Stop Backfill && Feed";
        }
    }
    m_session.ShowMessage("Ready...");
}

void FeedAll::finishStart()
{
    Button& button = m_session.cmdBackFillAll;
    if (!m_session.isTrading(m_session.kind.starts)) {
        StopAllFeed();
        button.caption = std::string(m_session.kind.closedBackfillCaption);
        button.running = false;
        m_session.cmdStartFeed.enabled = false;
        if (*m_session.status != "Backfilling error...")
            m_session.ShowMessage("Market Closed");
        return;
    }
    if (!button.running)
        return;
    // The day window's feed begins here; so does the snapshots', when the market opened during the backfill.
    if (!TimerSnap.enabled()) {
        TimerSnap.start(std::chrono::seconds(m_session.kind.snapSeconds));
        Timer1InFeedAll.start(std::chrono::seconds(m_session.kind.tickSeconds));
        m_session.cmdStartFeed.enabled = false;
    }
    button.caption = "Stop Feed";
    m_session.lblfeelingnow.tone = Tone::running;
}

// --- Stopping

void FeedAll::stopTimers()
{
    TimerSnap.stop();
    Timer1InFeedAll.stop();
    m_snapshots.stop();
    m_session.cmdBackFillAll.running = false;
}

void FeedAll::StopBackfillAndFeed()
{
    stopTimers();
    m_stopped.reset();
    if (!m_backfill.Backfilling())
        m_stopped = m_session.suite.clock.now();
    m_session.log("Backfill & Feed Stopped", 4);
    m_session.cmdBackFillAll.caption = "Backfill && Start Feed";
    m_session.lblfeelingnow.show("Stopped");
    m_session.lblfeedingnow.visible = false;
    if (!m_session.MarketClosed)
        m_session.cmdStartFeed.enabled = true;
    m_session.ShowMessage("Ready...");
}

void FeedAll::StopAllFeed()
{
    if (TimerSnap.enabled())
        StopBackfillAndFeed();
    if (m_live.Timer1.enabled())
        m_live.stop();
}

bool FeedAll::missedClose() const
{
    return m_lastSnap && text::minutes(*m_lastSnap) < m_session.config.Files123CloseTime();
}

bool FeedAll::awaitsClose() const
{
    return m_session.is(Feed::day) && isFeeding() && (!m_lastSnap || missedClose());
}

// --- Feeding

void FeedAll::onTimerSnap()
{
    if (m_session.isTrading(m_session.kind.snaps) || awaitsClose()) {
        if (m_snapshots.idle() && !m_session.listed(Listed::all).empty())
            m_snapshots.start(SnapShot());
        return;
    }
    stopTimers();
    m_session.cmdBackFillAll.caption = "Backfill";
    if (m_session.is(Feed::day))
        m_session.ShowMessage("Market Closed...");
    else
        m_session.lblfeelingnow.show("Market Closed...");
}

/// Called when no snapshot was taken for a while: the fed stocks lack the minutes between.
void FeedAll::noteGap()
{
    for (const auto& [name, bars] : m_session.LiveBarsByName)
        m_session.Gaps.insert(name);
}

Task<void> FeedAll::SnapShot()
try {
    if (m_session.is(Feed::day)) {
        m_session.ShowMessage("Feeding...");
        co_await refreshQuotes(m_session.scripts, false);
        co_await snapDays(m_session);
        m_lastSnap = m_session.suite.marketTime.now();
        m_session.ShowMessage("Last Feed: " + m_session.timeText("HH:NN:SS"));
    } else {
        co_await refreshQuotes(m_session.scripts, false);
        co_await snapMinutes(m_session, m_live.ActiveStock);
        m_session.lblfeelingnow.show("last snap " + m_session.timeText("HH:NN:SS"), Tone::running);
        const Moment now = m_session.suite.marketTime.now();
        const Moment before = std::exchange(m_lastSnap, now).value_or(now);
        if (now - before > 1min) {
            noteGap();
            onGap();
        }
    }
} catch (const Error& error) {
    if (m_session.is(Feed::day))
        m_session.ShowMessage("Error: " + error.description());
    else
        m_session.lblfeelingnow.show("Error: " + error.description(), Tone::error);
    onFailedSnapshot();
}

}
