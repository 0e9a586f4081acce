#include "main/replay/Replay.h"

#include <QScopedValueRollback>

#include "main/commands/Lines.h"
#include "main/filters/Filters.h"
#include "main/handover/Replies.h"
#include "main/hooks/Hooks.h"
#include "main/notifications/Notifications.h"
#include "main/refresh/LiveRefresh.h"
#include "main/replay/ReplayFeed.h"
#include "main/startup/DataFiles.h"
#include "platform/files/Files.h"
#include "shared/alerts/Alerts.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr int minutesBeforeNewFiles = 20; // from then on the morning belongs to the live market
constexpr const char* sideDailyFile = "newdtessap";
constexpr const char* sideWeeklyFile = "newwtessap";

}

Replay::Replay(Program& program)
    : m_program(program), m_config(program.suite.config),
      m_watch(program.suite.clock, [this] { m_tasks.start(endBeforeNewDay()); })
{
    Hooks& hooks = program.hooks;
    hooks.menus.add(menu());
    hooks.refresh.replayedFeed = [this] { return nextMinute(); };
    hooks.closing.add([this](Ending ending) {
        if (running() && ending == Ending::updateFiles)
            m_program.scripts.LoadFiles(); // in case no new ones come
        leave();
    });
    hooks.opened.add([this] { m_held.reset(); });
    hooks.newFiles.add([this] {
        leave(); // These files were on their way when the replay began.
        m_held.reset();
        for (const std::string& ofAnotherDay : {m_config.BakDailyFile(), m_config.fireDir() + sideDailyFile})
            Common::DeleteFile(ofAnotherDay);
    });
}

desktop::MenuLines Replay::menu()
{
    desktop::MenuState state = withMinutes(m_program);
    state.checked = [this] { return running(); };
    state.caption = [this] { return running() ? "Stop Simulation" : "Simulate"; };
    return {
        {1, "mnuSimulate", "", [this] { return Simulate(); }, state},
        {1, "mnuSimulateAgain", "Simulate Again", [this] { return SimulateAgain(); }, {.visible = state.checked}},
    };
}

Task<void> Replay::Simulate()
{
    if (m_busy)
        co_return;
    if (!running())
        co_return co_await start();
    const bool sure = co_await m_program.suite.confirm("Are you sure you want to end Simulation?");
    if (!sure || !running() || m_busy)
        co_return;
    const std::string failure = co_await end();
    if (!failure.empty())
        co_await m_program.suite.tell(failure);
}

Task<void> Replay::SimulateAgain()
{
    if (m_busy)
        co_return;
    m_program.refresh.RefreshInterval(0);
    co_await start();
}

// --- The start

Task<void> Replay::start()
{
    std::string obstacle;
    try {
        QScopedValueRollback busy(m_busy, true);
        if (!running())
            m_program.watch().runMenu("mnuSave"); // The end of the replay loads what this writes.
        m_program.watch().ShowMessage("Starting Simulation...");
        obstacle = refusal();
        if (obstacle.empty()) {
            const DayFiles morning = co_await fetchMorning();
            m_opens = co_await fetchOpens();
            obstacle = refusal(); // The day went on meanwhile.
            if (obstacle.empty())
                begin(morning);
        }
    } catch (const Error& error) {
        obstacle = error.description();
    }
    if (obstacle.empty())
        co_return;
    if (running()) {
        const std::string failure = co_await end();
        if (m_held)
            obstacle += "\n" + failure;
    }
    m_program.watch().ShowMessage("Ready...");
    co_await m_program.suite.tell(obstacle);
}

/// Why there can be no replay now; empty when there can.
std::string Replay::refusal() const
{
    const std::int64_t sinceNewFiles = m_program.suite.marketTime.minute() - m_config.NewFilesUpdateTime;
    const int tradingDay = m_config.MARKET_CLOSE_MINUTE - m_config.MARKET_OPEN_MINUTE;
    if (m_config.RefreshON || (sinceNewFiles > -minutesBeforeNewFiles && sinceNewFiles < tradingDay))
        return "Please use Simulation after Market Close + 15 Minutes.";
    return wholeDayIsBackFilled(m_program) ? "" : "Please Backfill Brackmoor first and try the Simulation again.";
}

/// The data files as they were before the first trade of their day.
Task<Replay::DayFiles> Replay::fetchMorning()
{
    co_await m_config.Start(); // The server turns to the next day in the evening.
    const bool dayIsFiled = m_config.Files123Date == m_config.DOxa123Date1;
    DayFiles morning{m_config.fireDir() + sideDailyFile, m_config.fireDir() + sideWeeklyFile};
    if (dayIsFiled)
        morning = {m_config.BakDailyFile(), m_config.BakWeeklyFile()};
    if (!files::exists(morning.daily) || !files::exists(morning.weekly))
        co_await (dayIsFiled ? DownloadBackupFiles : DownloadSimulationFiles)(m_program.suite);
    co_return morning;
}

/// A backfill has no opens. The live files have them, or else today's feed.
Task<Replay::Opens> Replay::fetchOpens()
{
    Scripts live(m_program.suite);
    live.LoadFiles();
    if (m_config.Files123Date > m_config.DOxa123Date1)
        co_await live.UpdateFromGoogle(false);
    Opens opens;
    for (const Script& stock : live)
        opens.emplace(stock.iName, stock.dOpen);
    co_return opens;
}

void Replay::begin(const DayFiles& morning)
{
    m_program.refresh.stop();
    if (!running())
        m_program.notifications.save();
    m_running = true;
    m_watch.start(std::chrono::minutes(1));
    m_held.emplace(m_program);
    m_config.ServerTime = m_program.suite.marketTime.minute();
    m_minute = 0;

    load(morning);
    loadMinutes();
    for (Script& stock : m_program.scripts) {
        // Nothing of the day has happened yet.
        stock.HiBC = stock.LoBC = stock.xHighTime = stock.xLowTime = 0;
        stock.xOpenBrokenTime = int(m_config.Files123OpenTime());
        stock.ResetLastMin();
    }
    announce(true);
    showRecords("Start Refresh Or Press SpaceBar to Refresh...");
}

/// Tells this program, the others and the server's log whether a replay runs.
void Replay::announce(bool simulating)
{
    Common& common = m_program.suite.common;
    m_config.Simulating = simulating;
    m_program.refresh.offer(simulating);
    m_program.alerts.forgetFireTimes();
    common.WriteIniValues({{"Simulating", simulating ? "1" : "0"}, {"iSimulating", "0"}}, "Settings");
    common.PostServerLog(simulating ? "Simulating - Started" : "Simulating - Stopped", 3);
}

// --- The minutes

std::optional<std::string> Replay::nextMinute()
{
    if (m_minute == MinuteSeries::lastMinute)
        return {};
    if (++m_minute == 1)
        SimulateFeedOpen();
    m_config.ServerTime = m_config.Files123OpenTime() + m_minute - 1;
    return GetSimulateInnerString(m_program.scripts, m_minute);
}

void Replay::SimulateFeedOpen()
{
    for (const auto& [name, open] : m_opens) {
        if (Script* stock = m_program.scripts.find(name)) {
            stock->dOpen = open;
            stock->OpenPrice(open); // also the week's, if this day began it
        }
    }
}

// --- The end

/// Does all that must happen at the end, even when the window goes. The records stay as they are, and saving stays
/// held.
void Replay::leave()
{
    if (!running())
        return;
    m_program.refresh.stop();
    m_running = false;
    m_watch.stop();
    announce(false);
    m_config.ServerTime = m_program.suite.marketTime.minute();
    m_program.alerts.endReplay();
    m_program.notifications.readBack();
}

/// Gives what went wrong, for the user.
Task<std::string> Replay::end()
{
    QScopedValueRollback busy(m_busy, true);
    leave();
    std::string failure;
    try {
        load({m_config.DailyFile(), m_config.WeeklyFile()});
        m_held.reset();
        loadMinutes();
    } catch (const Error& error) {
        failure = error.description();
    }
    if (m_held)
        failure += "\nThe list still shows the simulation. Please use File - Update Files.";
    showRecords("Ready...");
    co_await m_config.SyncServerTime();
    m_program.watch().ShowMessage(m_program.suite.marketTime.clockText(), StatusPanel::clock);
    co_return failure;
}

Task<void> Replay::endBeforeNewDay()
{
    const MarketTime& time = m_program.suite.marketTime;
    if (co_await time.confirm() && time.dataIsOld() && running() && !m_busy)
        co_await end(); // A failure needs no message: the new files replace the records.
}

// --- The records

void Replay::load(const DayFiles& day)
{
    // Without the weekly file the stocks would load, and be saved, without their weeks.
    if (files::size(day.weekly) == 0 || !m_program.scripts.LoadFiles(day.daily, day.weekly))
        throw Error(errors::fileNotFound, "Can't read " + day.daily + " and " + day.weekly);
}

void Replay::loadMinutes()
{
    try {
        readWholeDay(m_program);
    } catch (const Error& error) {
        throw Error(error.number(), "Error Backfilling - " + error.description());
    }
}

void Replay::showRecords(std::string_view status)
{
    m_program.watch().LoadScripts(Rows::rebuild);
    m_program.filters.FilterRemove();
    m_program.watch().ShowMessage(status);
    events::guarded(onSwitched);
}
