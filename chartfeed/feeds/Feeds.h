#pragma once
// A feed window without its widgets: what its buttons start and stop, and the watcher that follows the market's opening
// and close.

#include "chartfeed/Session.h"
#include "chartfeed/bars/Backfill.h"
#include "chartfeed/feeds/FeedAll.h"
#include "chartfeed/feeds/LiveFeed.h"

namespace chartfeed {

class Feeds
{
public:
    explicit Feeds(Session& session);

    /// Writes the format files, connects, reads the server's clock and sets the controls by all that.
    Task<void> LoadMe(LoadingWindow* loading);

    // The buttons.
    Task<void> clickStartFeed();
    Task<void> clickBackFillAll();
    Task<void> clickAutoBackFill();

    bool isFeeding() const { return live.Timer1.enabled() || all.isFeeding(); }
    /// Nothing is under way; timers may be on.
    bool isIdle() const { return tasks.idle() && !live.isTicking() && !all.isSnapping(); }

    Backfill backfill;
    LiveFeed live;
    FeedAll all;

private:
    Task<void> backfillOnce();
    Task<void> autoBackfill();

    Task<void> watchMarket();
    bool awaitsClose() const { return m_session.is(Feed::minute) ? live.awaitsClose() : all.awaitsClose(); }
    void takeNewDay();
    Task<void> fillGap();
    Task<void> fillAgain();
    Task<void> finishDay();
    Task<void> noticeClosedBroker();
    void openMarket();
    void closeMarket();

    Session& m_session;
    events::Timer Timer2;   // the automatic backfill
    events::Timer TimerOne; // the watcher

public:
    /// Whatever uses these feeds runs here, and so ends with them.
    events::Tasks tasks;
};

}
