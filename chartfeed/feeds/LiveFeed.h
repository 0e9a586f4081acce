#pragma once
// The feed of the chart in front. Its bars come from the chart service once a minute; in between, the live price moves
// the last one's high, low and close.

#include <string>

#include "platform/events/Task.h"

namespace chartfeed {

class Backfill;
struct Session;

class LiveFeed
{
public:
    LiveFeed(Session& session, Backfill& backfill);

    /// These two are for the feed's button.
    void start();
    void stop();
    /// Skipped while the last one still runs. The third that fails in a row switches the timer off.
    void tick();
    bool isTicking() const { return !m_ticks.idle(); }
    /// Whether the feed is on while the chart in front lacks the day's last minutes.
    bool awaitsClose() const;

    events::Timer Timer1;
    /// The stock that is fed now; empty: the next tick takes the chart in front again.
    std::string ActiveStock;

private:
    enum Step { asking = 1, filling, quoting, importing };
    Task<void> guardedTick();
    Task<void> takeActiveChart();
    Task<void> feed(std::string name);
    void showState(bool feeding);
    Task<std::string> GetActiveName();

    Session& m_session;
    Backfill& m_backfill;
    std::int64_t LastMinute = 0; // of the computer's clock, when ActiveStock was taken
    int TickErrors = 0;
    Moment m_quotedAt{};         // when the last quote came
    bool m_filled = false;       // ActiveStock has its bars up to this minute
    std::int64_t m_upToDate = 0; // the market's minute at which the chart in front last lacked nothing
    Step m_step = asking;
    events::Tasks m_ticks;
};

}
