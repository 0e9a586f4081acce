// A whole refresh of 2,000 stocks with everything that can call the user switched on: all fifty conditions, spikes and
// breaks, 200 price alerts and 20 code alerts. From the feed's text to both painted windows, with every price moving;
// half a frame is 8 ms. The lines for the notifier are left out. Needs a display (or QT_QPA_PLATFORM=offscreen).

#include <benchmark/benchmark.h>

#include "bench/Exchange.h"
#include "bench/Screen.h"
#include "main/hooks/Hooks.h"
#include "main/marketwatch/frmGoogle.h"
#include "main/notifications/Notifications.h"
#include "main/refresh/FeedRecords.h"
#include "server/SampleServer.h"
#include "server/pages/Pages.h"
#include "shared/alerts/Alerts.h"

namespace {

struct Desk {
    Desk()
    {
        server::Site site({.stocks = 1});
        files::replace(config.ColIniFile(), server::columnProfiles({site, "", "", "", ""}).body);
        config.Files123Date = text::days(exchange.clock.now());
        program.scripts.LoadFiles();
        window.LoadMe();
        window.setState(desktop::WindowState::normal);
        showAtFullHD(window);

        for (int minute = 0; minute < 30; ++minute) {
            config.ServerTime = config.Files123OpenTime() + minute;
            refreshRecords(program.scripts, feeds[minute % 2]);
        }
        switchEverythingOn();
        window.menus()("mnuNotificationsOpen").click();
        refresh(); // Each code alert fires for its stocks, and then rests.
    }

    void switchEverythingOn()
    {
        NotifySwitches& switches = notifications.switches;
        switches.IndicatorsNotificationON = switches.NotifySpikes = true;
        switches.NotifyWhenHighLowBroken = switches.NotifyWhenOpenBroken = true;
        for (const NotifyCondition& condition : notifyConditions())
            switches.pick(condition.number);
        notifications.StopAlerts = true;

        config.AlertON(1);
        for (int number = 1; number <= 200; ++number) {
            const Script& stock = program.scripts.Item(10 * number);
            program.alerts.AddAlert(stock.iName, 1.02 * stock.Price, "", 0);
        }
        for (int number = 1; number <= 10; ++number) {
            const std::string percent = text::fromNumber(1 + 0.3 * number);
            program.alerts.addCodeAlert("Strong", "dChangePerc > " + percent + " And Price > d20DMA And dRSI > 60");
            program.alerts.addCodeAlert("Weak", "Price < dS1 And dLDVPerc > 100 And wChangePerc < -" + percent);
        }
    }

    void refresh()
    {
        const RefreshResult result = refreshRecords(program.scripts, feeds[tick++ % 2], program.hooks.refresh);
        window.refreshRows();
        finishRefresh(result, program.hooks.refresh);
        // What the event loop would do next: list the new notes, look for changes, paint them.
        QCoreApplication::processEvents();
        QCoreApplication::processEvents();
        for (desktop::Window* each : desktop::loadedWindows()) {
            QEvent update(QEvent::UpdateRequest);
            QCoreApplication::sendEvent(each, &update);
        }
    }

    BenchApplication application;
    Exchange exchange;
    Configuration& config = exchange.suite.config;
    std::string feeds[2] = {exchange.feed(0), exchange.feed(0.05)};
    int tick = 0;
    Program program{exchange.suite};
    Notifications& notifications = program.notifications;
    frmGoogle window{program};
};

/// Prices go up and down by a tick, between `lower` above the last close and a tick more. With 0 they cross the close
/// itself, where so many levels lie that each refresh raises more notes than a usual hour does.
void refresh(benchmark::State& state, double lower, int earlierRows)
{
    static Desk desk;
    desk.feeds[0] = desk.exchange.feed(lower);
    desk.feeds[1] = desk.exchange.feed(lower + 0.05);
    desk.refresh();
    desk.notifications.clear();
    while (desk.notifications.notes().count() < earlierRows)
        desk.notifications.Add(desk.program.scripts.Item(1), {.aType = Alert::note, .Text1 = "Earlier"}, false);
    desk.refresh();
    const int before = desk.notifications.notes().count();
    for (auto _ : state)
        desk.refresh();
    state.counters["newRows"] = {double(desk.notifications.notes().count() - before),
                                 benchmark::Counter::kAvgIterations};
}
BENCHMARK_CAPTURE(refresh, morning, 0.05, 0)->Iterations(60)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(refresh, after20000Rows, 0.05, 20000)->Iterations(60)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(refresh, storm, 0, 0)->Iterations(30)->Unit(benchmark::kMillisecond);

}
