#include "chartfeed/feeds/Feeds.h"

#include "chartfeed/broker/Connecting.h"
#include "chartfeed/broker/ImportFiles.h"
#include "chartfeed/feeds/Commands.h"
#include "shared/settings/TellingErrors.h"

using namespace std::chrono_literals;

namespace chartfeed {

Feeds::Feeds(Session& session)
    : backfill(session), live(session, backfill), all(session, backfill, live), m_session(session),
      Timer2(session.suite.clock, [this] { tasks.start(autoBackfill()); }),
      TimerOne(session.suite.clock, [this] { tasks.start(watchMarket()); })
{
    all.onFailedSnapshot = [this] { tasks.start(noticeClosedBroker()); };
    all.onGap = [this] { tasks.start(fillGap()); };
}

Task<void> Feeds::LoadMe(LoadingWindow* loading)
{
    const Kind& kind = m_session.kind;
    Configuration& config = m_session.config;
    CreateFormats(config);
    co_await CreateBroker(m_session, loading);
    co_await config.SyncServerTime();
    TimerOne.start(1min);
    m_session.log("Loaded", 4);

    takeNewDay();
    const bool minutes = m_session.is(Feed::minute);
    const bool isOld = m_session.suite.marketTime.dataIsOld();
    // Snapshots don't begin in the minute of the close.
    const bool closed = isOld || !m_session.isTrading({0, minutes ? 0 : -1});
    const bool feeds = !closed && (minutes || !m_session.isDayOver());
    m_session.MarketClosed = closed;
    m_session.ShowMessage(isOld    ? m_session.suite.marketTime.oldDataNotice()
                          : closed ? "Market is Closed..."
                                   : kind.runningText);
    m_session.cmdBackFillAll.caption = std::string(feeds ? kind.backfillCaption : kind.closedBackfillCaption);
    m_session.cmdBackFillAll.enabled = m_session.ABConnected;
    m_session.cmdStartFeed.caption = std::string(kind.startCaption);
    m_session.cmdStartFeed.enabled = feeds && m_session.ABConnected;
    m_session.cmdStartAutoBackFill.caption = "Start Auto Backfill";
    m_session.cmdStartAutoBackFill.enabled = feeds && m_session.ABConnected;
    if (!minutes && m_session.listed(Listed::all).empty())
        m_session.ShowMessage(emptyListText);
}

// --- The buttons

Task<void> Feeds::clickStartFeed()
{
    const bool starts = !m_session.cmdStartFeed.running;
    if (starts && !co_await m_session.config.InternetCheck())
        co_return;
    if (all.isFeeding())
        co_return co_await m_session.suite.tell("Feed is already running", 3);
    if (!starts)
        co_return live.stop();
    if (m_session.is(Feed::snapshot))
        co_await CreateAB(m_session);
    live.start();
}

Task<void> Feeds::clickBackFillAll()
{
    if (m_session.cmdBackFillAll.running)
        co_return all.StopBackfillAndFeed();
    const MarketTime& time = m_session.suite.marketTime;
    co_await time.confirm();
    takeNewDay();
    if (time.dataIsOld())
        co_await m_session.suite.tell(time.oldDataNotice());
    else if (m_session.is(Feed::minute))
        co_await backfillOnce();
    else
        co_await tellingErrors(m_session.suite, "", all.StartBackfillAndFeed());
}

Task<void> Feeds::backfillOnce()
{
    if (!co_await m_session.config.InternetCheck() || backfill.Backfilling())
        co_return;
    m_session.log("Backfill", 4);
    const int gap = m_session.config.BackFillingInterval;
    const std::int64_t elapsed = backfill.minutesSinceLastPass();
    if (elapsed < gap && !m_session.MarketClosed) {
        co_await m_session.suite.tell("Backfill allows only once in " + std::to_string(gap) +
                                      " minutes.\nLast filled " + std::to_string(elapsed) + " minutes ago.");
        co_return m_session.ShowMessage("Ready...");
    }
    m_session.lblfeelingnow.show("filling now...");
    if (co_await backfill.BackFill2(m_session.listed(m_session.toBackfill)))
        m_session.lblfeelingnow.show("filled on " + m_session.timeText("HH:NN"));
    else
        m_session.lblfeelingnow.show("error in filled", Tone::error);
}

Task<void> Feeds::clickAutoBackFill()
{
    Button& button = m_session.cmdStartAutoBackFill;
    if (button.running) {
        m_session.log("Auto Backfill Stop", 4);
        Timer2.stop();
        button.caption = "Start Auto Backfill";
        button.running = false;
        m_session.lblfeelingnow.visible = false;
        co_return;
    }
    if (!co_await m_session.config.InternetCheck() ||
        !co_await m_session.suite.confirm("This will Backfill All Or Checked Stocks every " +
                                          std::to_string(m_session.config.BackFillingInterval) +
                                          " Minutes.\nAre you sure you want to continue?"))
        co_return;
    m_session.log("Auto Backfill Start", 4);
    Timer2.start(1min);
    button.caption = "Stop Auto Backfill";
    button.running = true;
    m_session.lblfeelingnow.visible = true;
    co_await autoBackfill();
}

Task<void> Feeds::autoBackfill()
{
    if (backfill.Backfilling())
        co_return;
    Label& label = m_session.lblfeelingnow;
    const std::int64_t left = m_session.config.BackFillingInterval - backfill.minutesSinceLastPass();
    if (left > 0)
        co_return label.show("Next filling in " + std::to_string(left) + " mins");
    label.show("filling now...");
    const bool done = co_await backfill.BackFill2(m_session.listed(m_session.toBackfill));
    label.caption = done ? "filled just now..." : "error in filled";
    label.tone = done ? Tone::plain : Tone::error;
}

// --- The market watcher

Task<void> Feeds::watchMarket()
{
    const MarketTime& time = m_session.suite.marketTime;
    co_await time.confirm();
    if (!m_session.is(Feed::minute))
        co_await noticeClosedBroker();
    if (time.inDoubt())
        co_return;

    takeNewDay();
    const int margin = m_session.MarketClosed ? 0 : m_session.kind.minutesAfterClose;
    const bool open = !time.dataIsOld() && m_session.isTrading({0, margin});
    if (open && m_session.MarketClosed)
        openMarket();
    else if (!open && !m_session.MarketClosed && (time.dataIsOld() || !awaitsClose()))
        closeMarket();
    else if ((all.isFeeding() || m_session.MarketClosed) && !time.dataIsOld() && !backfill.Backfilling())
        co_await fillAgain();
    if (time.dataIsOld())
        m_session.ShowMessage(time.oldDataNotice());
}

/// A window that was opened before the day's files knows that day's hours already, and needs nothing else of it.
void Feeds::takeNewDay()
{
    Configuration& config = m_session.config;
    const std::int64_t day = text::days(text::fromMinutes(config.MarketStartTime));
    if (day <= config.Files123Date || !m_session.suite.marketTime.dataIsOld())
        return;
    config.Files123Date = day;
    // Yesterday's bars and figures would pass for today's: a record's volume only ever grows.
    m_session.LiveBarsByName.clear();
    m_session.Gaps.clear();
    for (Script& record : m_session.scripts)
        record.dOpen = record.dHigh = record.dLow = record.dVolume = record.ActualVolume = 0;
}

Task<void> Feeds::fillGap()
{
    co_await backfill.BackFill2(m_session.listed(Listed::all), [this] { return m_session.cmdBackFillAll.running; });
}

/// Fills what an earlier pass failed to fill, for the stocks that were fed.
Task<void> Feeds::fillAgain()
{
    std::vector<std::string> names(m_session.Gaps.begin(), m_session.Gaps.end());
    std::erase_if(names, [this](const std::string& name) { return !m_session.LiveBarsByName.contains(name); });
    if (names.empty())
        co_return;
    const bool closed = m_session.MarketClosed;
    const auto wanted = [this, closed] { return closed || m_session.cmdBackFillAll.running; };
    if (co_await backfill.BackFill2(std::move(names), wanted) && closed)
        co_await UpdateClosePrices(m_session, Asking::never);
}

Task<void> Feeds::noticeClosedBroker()
{
    co_await events::nextTurn(); // Lets a snapshot that failed end first: the stop below would cut it off.
    if (!isFeeding() || !m_session.AB.isSet() || co_await isBrokerShown(m_session))
        co_return;
    if (!isFeeding() || m_session.connecting.busy()) // An earlier tick has told the user, or a restart is under way.
        co_return;
    all.StopAllFeed();
    m_session.AB.release();
    tasks.start(m_session.suite.tell(
        "Looks like Amibroker is closed by you. Please run the amibroker and start feed again", 20));
}

void Feeds::openMarket()
{
    m_session.MarketClosed = false;
    m_session.cmdStartAutoBackFill.enabled = true;
    m_session.cmdStartFeed.enabled = !all.isFeeding();
    if (!m_session.is(Feed::minute) && !m_session.cmdBackFillAll.running)
        m_session.cmdBackFillAll.caption = "Backfill && Start Feed All";
    m_session.ShowMessage(m_session.kind.openedText);
}

void Feeds::closeMarket()
{
    if (m_session.is(Feed::minute)) {
        m_session.cmdStartAutoBackFill.enabled = false;
        m_session.cmdStartFeed.enabled = false;
        m_session.lblfeedingnow.visible = false;
        live.Timer1.stop();
        Timer2.stop();
    } else {
        all.StopAllFeed();
    }
    m_session.MarketClosed = true;
    m_session.ShowMessage("market is closed now...");
    if (m_session.is(Feed::snapshot) && m_session.AB.isSet() && !m_session.suite.marketTime.dataIsOld())
        tasks.start(finishDay());
}

/// The close goes into the last bar of each stock, which must be the day's last.
Task<void> Feeds::finishDay()
{
    if (all.missedClose())
        co_await backfill.BackFill2(m_session.listed(Listed::all));
    const std::vector<std::string> others = co_await stocksCutShort(m_session);
    m_session.Gaps.insert(others.begin(), others.end());
    if (!others.empty())
        co_await backfill.BackFill2(others);
    co_await UpdateClosePrices(m_session, Asking::never);
}

}
