#include "main/refresh/LiveRefresh.h"

#include <QScopedValueRollback>

#include "main/handover/SaveFiles.h"
#include "main/hooks/Hooks.h"
#include "main/refresh/FeedRecords.h"
#include "main/startup/DataFiles.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Feed.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace {

constexpr int failuresAllowed = 3;
constexpr const char* marketIsClosed = "Market is Closed...";
constexpr auto longestGap = 120s; // Beyond it a change of the price is no sudden move.

struct Pace {
    int setting;
    events::milliseconds interval;
    events::milliseconds simulating;
};
constexpr Pace paces[] = {
    {10, 7s, 1s}, {20, 10s, 1s}, {30, 30s, 3s}, {40, 40s, 5s}, {60, 60s, 10s},
};

}

LiveRefresh::LiveRefresh(Program& program)
    : m_program(program), m_timer(program.suite.clock, [this] { RefreshSheet(); }),
      m_reconnect(program.suite.clock, [this] {
          if (m_program.suite.common.IsConnected())
              RefreshSheet();
      })
{
    m_timer.setInterval(10s);
    m_reconnect.setInterval(5s);
}

LiveRefresh::Day LiveRefresh::day() const
{
    const Suite& suite = m_program.suite;
    const Configuration& config = suite.config;
    if (!config.NetStarted || suite.marketTime.day() > config.ServerDate || !filesOfThisHourAreHere(suite) ||
        config.Files123Date != config.LocalFilesDate)
        return Day::behind;
    if (config.Files123Date != config.NewFilesDate)
        return Day::resting;
    if (suite.marketTime.minute() < config.MarketStartTime - 1)
        return Day::early;
    return hasClose() ? Day::closed : Day::running;
}

void LiveRefresh::followDay()
{
    Configuration& config = m_program.suite.config;
    const bool runs = day() == Day::running;
    if (std::exchange(config.RefreshON, runs) == runs)
        return;
    config.StoreDaysValues();
    if (!runs)
        return;
    m_program.watch().ShowMessage("Refresh Started...");
    if (!running()) // else at a pace that the user chose before the opening
        RefreshInterval(20);
    offer();
    RefreshSheet();
}

void LiveRefresh::start()
{
    Configuration& config = m_program.suite.config;
    m_closedDay = 0;
    config.RefreshON = day() == Day::running;
    config.StoreDaysValues();
    // The refresh starts off line too: its first pass notices, and waits for the connection.
    setPace(config.RefreshON ? 10 : 0);
    m_minRefreshGap = config.AdminUser ? 0 : 6;
    m_firstUpdateDone = m_noQuotes = false;
    m_failures = 0;
    offer(config.RefreshON);
}

void LiveRefresh::stop()
{
    setPace(0);
    m_tasks.stop();
    m_lastRefresh.reset();
    m_lastPrices.reset();
    m_over.fire();
}

void LiveRefresh::offer(bool offered)
{
    m_offered = offered;
    m_program.watch().updateMenuBar();
}

void LiveRefresh::RefreshInterval(int setting)
{
    const Suite& suite = m_program.suite;
    if (setting > 0 && !suite.config.Simulating && !suite.common.IsConnected())
        m_tasks.start(tellOffLine());
    else
        setPace(setting);
}

Task<void> LiveRefresh::tellOffLine()
{
    co_await m_program.suite.config.InternetCheck();
}

void LiveRefresh::setPace(int setting)
{
    m_reconnect.stop();
    m_pace = setting;
    for (const Pace& pace : paces)
        if (pace.setting == setting)
            m_timer.setInterval(m_program.suite.config.Simulating ? pace.simulating : pace.interval);
    m_timer.setEnabled(setting > 0);
}

void LiveRefresh::RefreshSheet()
{
    if (!m_refreshing)
        m_tasks.start(refreshAndTell());
}

bool LiveRefresh::simulating() const
{
    return m_program.suite.config.Simulating;
}

void LiveRefresh::spaceKey()
{
    const Configuration& config = m_program.suite.config;
    if (simulating() && running())
        setPace(0);
    else if (simulating() || (config.RefreshON && config.NetStarted))
        RefreshSheet();
}

Task<void> LiveRefresh::refreshAndWait()
{
    RefreshSheet();
    if (m_refreshing)
        co_await m_over.next();
}

Task<void> LiveRefresh::refreshAndTell()
{
    try {
        co_await refresh();
    } catch (...) {
        events::reportFault(std::current_exception());
    }
    m_over.fire();
}

Task<void> LiveRefresh::refresh()
{
    QScopedValueRollback refreshing(m_refreshing, true);
    Configuration& config = m_program.suite.config;
    if (config.Simulating)
        co_return replayMinute();
    if (!m_program.suite.common.IsConnected()) {
        stopUntilReachable();
        co_return m_program.watch().ShowMessage("Brackmoor Disconnected...");
    }
    co_await waitForGap();
    if (!m_noQuotes) // A failure stays to be read, however often the refresh tries again.
        m_program.watch().ShowMessage("refreshing...");
    try {
        if (config.RefreshON)
            co_await takePrices();
        else
            m_program.watch().ShowMessage(hasClose() ? marketIsClosed : "Ready...");
        m_lastRefresh = m_program.suite.clock.elapsed();
        m_noQuotes = false;
        if (m_reconnect.enabled())
            goOnAgain();
    } catch (const Error&) {
        countFailure();
    }
}

/// Refreshes the prices. After a sleep the day is confirmed first. The first prices after the close end the day; until
/// they are here, it has not closed.
Task<void> LiveRefresh::takePrices()
{
    Suite& suite = m_program.suite;
    if (suite.marketTime.inDoubt()) {
        if (!co_await suite.marketTime.confirm())
            throw Error(errors::network, "The server doesn't tell the time");
        hasWoken = true;
    }
    if (!suite.marketTime.closingPricesAreOut())
        co_return co_await UpdateSheetFromGoogle();

    // Some hours after the close the feed is another day's, with a key of its own.
    if (!co_await suite.config.Start() || day() != Day::running)
        throw Error(errors::network, "The server has no closing prices");
    co_await UpdateSheetFromGoogle();
    if (suite.config.RefreshON && suite.marketTime.closingPricesAreOut())
        closeMarket();
}

Task<void> LiveRefresh::waitForGap()
{
    while (m_lastRefresh) {
        events::milliseconds since = m_program.suite.clock.elapsed() - *m_lastRefresh;
        auto left = m_minRefreshGap - std::chrono::floor<std::chrono::seconds>(since).count();
        if (left <= 0)
            break;
        m_program.watch().ShowMessage("refreshing in next " + std::to_string(left) + " seconds...");
        co_await events::pause(m_program.suite.clock, 1s - since % 1s);
    }
}

Task<void> LiveRefresh::UpdateSheetFromGoogle()
{
    const Suite& suite = m_program.suite;
    std::string feed = co_await m_program.scripts.GetDataString();
    if (!suite.config.RefreshON)
        co_return; // The day ended, or new files came, while the reply was on its way.
    const Moment now = suite.marketTime.now();

    const RefreshResult result = refreshRecords(m_program.scripts, feed, stepsOfThisPass());
    // Before the open there is nothing to quote yet.
    if (!result.found && suite.marketTime.minute() > suite.config.Files123OpenTime())
        throw Error(errors::network, "The server sent no quotes of these stocks");
    showResult(result, (result.found ? "last updated " : "last refreshed ") + text::format(now, "hh:mm:ss"));
}

void LiveRefresh::replayMinute()
{
    const std::optional<std::string> feed = m_program.hooks.refresh.replayedFeed();
    if (!feed) {
        setPace(0);
        m_program.watch().ShowMessage("Market Closed");
        return;
    }
    const RefreshResult result = refreshRecords(m_program.scripts, *feed, stepsOfThisPass());
    const Moment minuteEnd = Configuration::GetDate(m_program.suite.config.ServerTime + 1);
    m_program.watch().ShowMessage(text::format(minuteEnd, "hh:mm AMPM"), StatusPanel::clock);
    showResult(result, "last refreshed " + text::format(minuteEnd, "hh:mm:ss"));
    m_lastRefresh = m_program.suite.clock.elapsed();
}

void LiveRefresh::showResult(const RefreshResult& result, const std::string& status)
{
    m_firstUpdateDone |= result.found;
    m_lastPrices = m_program.suite.marketTime.now();

    MarketWatch& watch = m_program.watch();
    if (result.changed) {
        watch.refreshRows();
        watch.ShowMessage(result.dailyAdvances, StatusPanel::dailyAdvances);
        watch.ShowMessage(result.weeklyAdvances, StatusPanel::weeklyAdvances);
    }
    watch.ShowMessage(status);
    finishRefresh(result, m_program.hooks.refresh);
}

RefreshSteps LiveRefresh::stepsOfThisPass() const
{
    const bool isSteady = m_lastPrices && m_program.suite.marketTime.now() - *m_lastPrices < longestGap + 1s;
    RefreshSteps steps{.afterGap = !isSteady && !simulating()};
    if (!m_firstUpdateDone)
        return steps;
    steps.filter = m_program.hooks.refresh.filter;
    if (isSteady)
        steps.engine = m_program.hooks.refresh.engine;
    return steps;
}

void LiveRefresh::countFailure()
{
    m_noQuotes = true;
    if (m_program.suite.marketTime.closingPricesAreOut()) {
        setPace(0); // `MarketDay` tries again.
        m_program.watch().ShowMessage("No closing prices yet, trying again in a minute...");
        return;
    }
    if (++m_failures > failuresAllowed) {
        m_failures = 0;
        if (m_timer.enabled())
            stopUntilReachable();
    }
    m_program.watch().ShowMessage("quotes are not available...");
}

void LiveRefresh::stopUntilReachable()
{
    if (m_reconnect.enabled())
        return;
    m_paceBefore = m_pace;
    setPace(0);
    m_reconnect.setEnabled(true);
}

void LiveRefresh::goOnAgain()
{
    setPace(m_paceBefore);
    m_program.watch().ShowMessage("Internet Connected...");
    m_program.suite.common.PlaySound("notify.wav");
}

bool LiveRefresh::hasClose() const
{
    return m_closedDay == m_program.suite.config.Files123Date;
}

void LiveRefresh::takeClose(const Scripts& filed)
{
    std::string feed = "OK~";
    for (const Script& stock : filed)
        feed += feedText({stock.iName, stock.dOpen, stock.dHigh, stock.dLow, stock.Price, stock.ActualVolume});
    showResult(refreshRecords(m_program.scripts, feed, stepsOfThisPass()), marketIsClosed);
    closeMarket();
}

void LiveRefresh::closeMarket()
{
    setPace(0);
    m_closedDay = m_program.suite.config.Files123Date;
    m_program.suite.config.RefreshON = false;
    m_program.watch().ShowMessage(marketIsClosed);
    events::guarded([this] { SaveFiles(m_program); }); // The other programs take the day's end from there.
    m_program.suite.config.StoreDaysValues();
}
