#pragma once
// What keeps the prices moving: the timer of the live refresh, each refresh itself, and the way back after a lost
// connection. Whatever a user should know of it stands in the first panel of the status bar.

#include <optional>

#include "main/Program.h"
#include "main/hooks/RefreshSteps.h"
#include "platform/desktop/MenuLine.h"
#include "platform/events/Task.h"

class LiveRefresh
{
public:
    explicit LiveRefresh(Program& program);
    LiveRefresh(const LiveRefresh&) = delete;

    /// Where the day of the records stands: worked out anew from facts whenever somebody asks. Nobody sets it, so
    /// nothing that fails can leave it wrong.
    enum class Day {
        behind,  // the server has values of the day, or data files for this hour, that are not here, or not loaded
        resting, // the records are of a past trading day, and have all of it
        early,   // they are of the next one, which opens later
        running, // from a minute before the bell until they have the closing prices
        closed,
    };
    Day day() const;
    /// Brings `RefreshON` into line with `day()`, for all who read that, and starts the refresh when the day begins to
    /// run.
    void followDay();

    /// To be called when the window has been filled: starts the refresh if the market is open.
    void start();
    /// To be called when the window goes, or other records come: a refresh under way ends where it is.
    void stop();

    /// The pace: 10, 20, 30, 40 or 60, or 0 to stop. Without a connection the user is told, and nothing changes.
    void RefreshInterval(int setting);

    /// One refresh now. While one is under way this does nothing.
    void RefreshSheet();
    /// The same, and waits until that refresh, or the one under way, is over. It may have failed: the status tells.
    Task<void> refreshAndWait();

    /// The space bar, in any window: one refresh now, or a pause of the replay that runs.
    void spaceKey();

    bool refreshing() const { return m_refreshing; }
    bool running() const { return m_timer.enabled(); } // at its pace
    int pace() const { return m_pace; }
    events::milliseconds interval() const { return m_timer.interval(); }
    bool simulating() const;

    /// Whether the window has the Refresh menu: once there was something to refresh.
    bool offered() const { return m_offered; }
    void offer(bool offered = true);

    /// Set when a refresh was the first to learn the time after a sleep of the computer. `MarketDay` clears it.
    bool hasWoken = false;
    /// Whether the records have the closing prices.
    bool hasClose() const;
    /// Does the day's last refresh from its end-of-day files, when the one from the feed was missed.
    void takeClose(const Scripts& filed);

private:
    Task<void> refreshAndTell();
    Task<void> refresh();
    Task<void> waitForGap();
    Task<void> takePrices();
    Task<void> UpdateSheetFromGoogle();
    void closeMarket();
    void replayMinute();
    void showResult(const RefreshResult& result, const std::string& status);
    Task<void> tellOffLine();
    RefreshSteps stepsOfThisPass() const;
    void setPace(int setting);
    void stopUntilReachable();
    void goOnAgain();
    void countFailure();

    Program& m_program;
    events::Timer m_timer;
    events::Timer m_reconnect; // while the refresh waits for the connection or the server
    int m_pace = 0;
    int m_paceBefore = 0; // the pace to go on with after such a wait
    int m_failures = 0;
    bool m_noQuotes = false; // the last refresh failed
    int m_minRefreshGap = 0; // seconds between the end of a refresh and the next
    std::optional<events::milliseconds> m_lastRefresh;
    std::optional<Moment> m_lastPrices; // by the market's time, which goes on while the computer sleeps
    std::int64_t m_closedDay = 0;       // whose closing prices the records have
    bool m_refreshing = false;
    bool m_offered = false;
    bool m_firstUpdateDone = false; // in this window
    events::Signal m_over;
    events::Tasks m_tasks;
};

desktop::MenuLines refreshMenu(LiveRefresh& refresh);
