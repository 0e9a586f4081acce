#include "main/refresh/LiveRefresh.h"

#include <QScopedValueRollback>

#include "main/MarketWatch.h"
#include "main/refresh/FeedRecords.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

using namespace std::chrono_literals;

namespace {

constexpr int failuresAllowed = 3;
constexpr int minutesAfterClose = 2;

struct Pace {
    int setting;
    events::milliseconds interval;
    events::milliseconds simulating;
};
constexpr Pace paces[] = {
    {10, 7s, 1s}, {20, 10s, 1s}, {30, 30s, 3s}, {40, 40s, 5s}, {60, 60s, 10s},
};

}

LiveRefresh::LiveRefresh(Program& program, MarketWatch& window)
    : m_program(program), m_window(window), m_timer(program.suite.clock, [this] { RefreshSheet(); }),
      m_reconnect(program.suite.clock, [this] {
          if (m_program.suite.common.IsConnected())
              RefreshSheet();
      })
{
    m_timer.setInterval(10s);
    m_reconnect.setInterval(5s);
}

void LiveRefresh::start()
{
    const Configuration& config = m_program.suite.config;
    // Off line too: then the first refresh notices, and waits for the connection.
    setPace(config.RefreshON ? 10 : 0);
    m_minRefreshGap = config.AdminUser ? 0 : 6;
    m_window.showRefreshMenu(config.RefreshON);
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
    m_window.showRefreshSetting(setting);
    for (const Pace& pace : paces)
        if (pace.setting == setting)
            m_timer.setInterval(m_program.suite.config.Simulating ? pace.simulating : pace.interval);
    m_timer.setEnabled(setting > 0);
}

void LiveRefresh::RefreshSheet()
{
    if (!m_refreshing)
        m_tasks.start(refresh());
}

Task<void> LiveRefresh::refresh()
{
    QScopedValueRollback refreshing(m_refreshing, true);
    Configuration& config = m_program.suite.config;
    if (!m_program.suite.common.IsConnected()) {
        stopUntilReachable();
        m_window.ShowMessage("Brackmoor Disconnected...");
    } else {
        co_await waitForGap();
        if (!m_noQuotes) // Else that stays to be read, however often it is tried again.
            m_window.ShowMessage("refreshing...");
        try {
            if (config.RefreshON)
                co_await UpdateSheetFromGoogle();
            else
                m_window.ShowMessage("Ready...");
            m_lastRefresh = m_program.suite.clock.elapsed();
            m_noQuotes = false;
            if (m_reconnect.enabled())
                goOnAgain();
        } catch (const Error&) {
            countFailure();
        }
    }

    if (!marketIsOver())
        co_return;
    bool sure = co_await config.SyncServerTime();
    if (sure && marketIsOver())
        closeMarket();
}

Task<void> LiveRefresh::waitForGap()
{
    while (m_lastRefresh) {
        events::milliseconds since = m_program.suite.clock.elapsed() - *m_lastRefresh;
        auto left = m_minRefreshGap - std::chrono::floor<std::chrono::seconds>(since).count();
        if (left <= 0)
            break;
        m_window.ShowMessage("refreshing in next " + std::to_string(left) + " seconds...");
        co_await events::pause(m_program.suite.clock, 1s - since % 1s);
    }
}

Task<void> LiveRefresh::UpdateSheetFromGoogle()
{
    const Suite& suite = m_program.suite;
    std::string feed = co_await m_program.scripts.GetDataString();
    if (!suite.config.RefreshON)
        co_return; // The day ended, or new files came, while the reply was on its way.

    RefreshResult result = refreshRecords(m_program.scripts, feed);
    if (result.changed) {
        m_window.refreshRows();
        m_window.ShowMessage(advances(result.dailyGreens, m_program.scripts), 5);
        m_window.ShowMessage(advances(result.weeklyGreens, m_program.scripts), 6);
    }
    m_window.ShowMessage((result.found ? "last updated " : "last refreshed ") +
                         text::format(suite.clock.now(), "hh:mm:ss"));
}

void LiveRefresh::countFailure()
{
    if (++m_failures > failuresAllowed) {
        m_failures = 0;
        if (m_timer.enabled())
            stopUntilReachable();
    }
    m_noQuotes = true;
    m_window.ShowMessage("quotes are not available...");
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
    m_window.ShowMessage("Internet Connected...");
    m_program.suite.common.PlaySound("notify.wav");
}

bool LiveRefresh::marketIsOver() const
{
    const Configuration& config = m_program.suite.config;
    return config.ServerTime > config.Files123CloseTime() + minutesAfterClose;
}

void LiveRefresh::closeMarket()
{
    setPace(0);
    m_program.suite.config.RefreshON = false;
    m_window.ShowMessage("Market is Closed...");
}
