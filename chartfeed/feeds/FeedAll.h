#pragma once
// Backfill & Feed, of the snapshot and the day window: one button that fills the listed stocks and then feeds them all
// until it is pressed again or the market closes.

#include <functional>
#include <optional>

#include "platform/events/Task.h"

namespace chartfeed {

class Backfill;
class LiveFeed;
struct Session;

class FeedAll
{
public:
    FeedAll(Session& session, Backfill& backfill, LiveFeed& live);

    Task<void> StartBackfillAndFeed();
    void StopBackfillAndFeed();
    /// This feed and that of the chart in front, whichever runs.
    void StopAllFeed();

    std::function<void()> onFailedSnapshot = [] {};
    /// Snapshots go on after a sleep or an outage, and the minutes between are missing.
    std::function<void()> onGap = [] {};

    bool isFeeding() const { return TimerSnap.enabled(); }
    /// Whether the last snapshot of the day was taken before it ended.
    bool missedClose() const;
    /// Day candles are fed until they have the close, also when it came during a sleep or an outage.
    bool awaitsClose() const;
    bool isSnapping() const { return !m_snapshots.idle(); }

private:
    void arm();
    void finishStart();
    void stopTimers();
    void onTimerSnap();
    void noteGap();
    Task<void> SnapShot();

    Session& m_session;
    Backfill& m_backfill;
    LiveFeed& m_live;
    events::Timer TimerSnap;
    events::Timer Timer1InFeedAll; // feeds the chart in front meanwhile
    int m_starts = 0;              // A stopped pass stays stopped, even when the next start comes before it notices.
    std::optional<Moment> m_stopped;
    std::optional<Moment> m_lastSnap; // the market's time
    events::Tasks m_snapshots;
};

}
