#pragma once
// "Simulate": outside the market's hours the last trading day runs through the market watch again, a minute at each
// refresh. The records are loaded as they stood that morning, and the scanner's backfill takes the place of the feed.
//
// It ends by itself when a trading day begins: forgotten over night, it would keep that day's prices and alerts away.
//
// From that loading until the live files are loaded again, nothing may be saved over them. Every way out of a replay
// goes through `leave`.

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "main/handover/SaveFiles.h"
#include "platform/desktop/MenuLine.h"

class Configuration;

class Replay
{
public:
    explicit Replay(Program& program);
    Replay(const Replay&) = delete;

    /// Starts a replay, or ends the one that runs if the user is sure.
    Task<void> Simulate();
    /// Back to the morning.
    Task<void> SimulateAgain();
    /// The entries of those two, for any window.
    desktop::MenuLines menu();

    bool running() const { return m_running; }
    /// A replay began, began again or ended: the records were loaded anew, and the list is filled.
    std::function<void()> onSwitched = [] {};

private:
    using Opens = std::map<std::string, double, std::less<>>;
    struct DayFiles {
        std::string daily, weekly;
    };

    Task<void> start();
    std::string refusal() const;
    Task<DayFiles> fetchMorning();
    Task<Opens> fetchOpens();
    void begin(const DayFiles& morning);
    std::optional<std::string> nextMinute();
    void SimulateFeedOpen();
    Task<std::string> end();
    void leave();
    Task<void> endBeforeNewDay();
    void load(const DayFiles& day);
    void loadMinutes();
    void showRecords(std::string_view status);
    void announce(bool simulating);

    Program& m_program;
    Configuration& m_config;
    std::optional<SavingHeld> m_held;
    bool m_running = false;
    Opens m_opens;
    int m_minute = 0;
    bool m_busy = false; // with a start or an end that waits
    events::Timer m_watch;
    events::Tasks m_tasks;
};
