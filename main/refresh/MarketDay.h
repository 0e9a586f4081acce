#pragma once
// The market's clock, and what the day brings by it: new data files before the open, the start of the live refresh, its
// end after the close, and messages for the user. It goes by the server's time, not by the computer's.

#include "main/Program.h"
#include "platform/events/Task.h"

class LiveRefresh;

class MarketDay
{
public:
    /// Runs from here on. The main window owns it.
    explicit MarketDay(Program& program);
    MarketDay(const MarketDay&) = delete;

    /// Whether it waits for the server.
    bool busy() const { return m_busy || m_awaitingLists; }

private:
    void tick();
    void watchComputerClock();
    void showClock();
    events::milliseconds restOfMinute() const;
    Task<void> CheckMessages();

    Task<void> followTheDay();
    Task<void> readServerClock();
    bool isMarketNear() const;
    Task<void> catchUp();
    Task<void> fetchLists();
    void tellAwaitedLists();
    bool takeDaysEnd();
    bool showNewFiles();

    Program& m_program;
    LiveRefresh& m_refresh;
    events::Timer m_minute;
    events::Timer m_watch;
    events::Timer m_clock;
    int m_questions = 0; // for the time, since the computer woke
    bool m_busy = false; // with a server that may take its time; the clock goes on
    bool m_awaitingLists = false;
    events::Tasks m_tasks;
};
