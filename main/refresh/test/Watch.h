#pragma once
// A program with a market watch that only notes what it is told, on the local server, whose clock goes along.

#include <QCoreApplication>
#include <functional>
#include <gtest/gtest.h>
#include <map>

#include "main/Program.h"
#include "main/refresh/LiveRefresh.h"
#include "main/refresh/MarketDay.h"
#include "main/startup/DataFiles.h"
#include "platform/programs/Programs.h"
#include "server/SampleServer.h"
#include "server/market/Market.h"
#include "shared/alerts/Alerts.h"
#include "shared/stock/Scripts.h"
#include "testing/ServedInstallation.h"
#include "testing/Waiting.h"

using namespace std::chrono_literals;

struct NotingWatch final : MarketWatch {
    explicit NotingWatch(const Scripts& scripts) : stocks(scripts) {}
    std::function<void(std::string_view)> onMessage;
    void ShowMessage(std::string_view text, StatusPanel panel) override
    {
        if (onMessage)
            onMessage(text);
        panels[panel] = text;
        if (panel == StatusPanel::status)
            statuses.emplace_back(text);
    }
    void refreshRows() override { ++painted; }
    int rowCount() const override { return stocks.Count(); }
    void LoadScripts(Rows) override { ++filled; }
    void showInFront() override { ++inFront; }
    void close() override { closed = true; }

    bool said(std::string_view text) const { return std::ranges::find(statuses, text) != statuses.end(); }

    const Scripts& stocks;
    std::map<StatusPanel, std::string> panels; // as they stand
    std::vector<std::string> statuses;         // everything that stood in the first one
    int painted = 0;
    int filled = 0;
    int inFront = 0;
    bool closed = false;
};

/// Tells the program's pauses (before a second try, in a countdown) from its timers and time limits, which are longer.
struct PauseNotingClock final : events::Clock {
    explicit PauseNotingClock(events::Clock& clock) : real(clock) {}
    Moment now() const override { return real.now(); }
    events::milliseconds elapsed() const override { return real.elapsed(); }
    AlarmId setAlarm(events::milliseconds delay, std::function<void()> callback) override
    {
        const AlarmId alarm = real.setAlarm(delay, std::move(callback));
        if (delay <= 1s)
            pauseEnds[alarm] = elapsed() + delay;
        return alarm;
    }
    void cancelAlarm(AlarmId alarm) override
    {
        pauseEnds.erase(alarm);
        real.cancelAlarm(alarm);
    }
    bool pausing() const
    {
        return std::ranges::any_of(pauseEnds, [this](const auto& pause) { return pause.second > elapsed(); });
    }

    events::Clock& real;
    std::map<AlarmId, events::milliseconds> pauseEnds;
};

struct WatchTest : testing::Test, ServedInstallation {
    WatchTest() { program.attach(window); }
    ~WatchTest() override { program.detach(window); }

    PauseNotingClock programClock{clock};
    Suite suite{root(), programClock};
    NotingScreen& screen = NotingScreen::install(suite);
    Program program{suite};
    Scripts& scripts = program.scripts;
    Alerts& alerts = program.alerts;
    LiveRefresh& refresh = program.refresh;
    NotingWatch window{scripts};
    std::unique_ptr<MarketDay> day;

    /// The program as the user sees it after a double click at that time, or after "Update Files".
    void open(std::string_view time, Fetch fetch = Fetch::whenOutdated)
    {
        server.setTime(time);
        clock.set(server.now());
        day.reset();
        refresh.stop();
        suite.config.reload();
        events::Tasks starting;
        starting.start(prepare(fetch));
        waitFor([&] {
            if (programClock.pausing()) // before a second try
                clock.advance(1s);
            return starting.idle();
        });
        scripts.LoadFiles();
        scripts.LoadPrimes();
        day = std::make_unique<MarketDay>(program);
        refresh.start();
        if (suite.config.RefreshON)
            refresh.RefreshSheet();
        settle();
    }
    Task<void> prepare(Fetch fetch)
    {
        bool started = co_await suite.config.Start();
        if (!started)
            co_return; // as off line
        try {
            std::function<void(std::string_view)> status = [](std::string_view) {};
            co_await CheckAndUpdateFiles(suite, std::move(status), fetch);
        } catch (const Error&) {
            // A box tells it. The window opens all the same.
        }
    }

    bool busy() const { return refresh.refreshing() || day->busy(); }
    /// Lets the server answer, however long it takes, while no time passes. What waits for time to pass (for its
    /// second try, say) is left alone.
    void settle()
    {
        auto settled = [this] { return !busy() || programClock.pausing(); };
        if (!settled())
            waitFor(settled);
    }
    void pass(std::chrono::seconds time)
    {
        for (; time > 0s; time -= 1s) {
            server.setTime(server.now() + 1s);
            clock.advance(1s);
            settle();
        }
    }

    int requests() const
    {
        return server.count("/190/feed1.php") + server.count("/190/feed2.php") + server.count("/190/feed3.php");
    }
    server::Quote quote(std::string_view name) const
    {
        return server.market().quote(*server.market().find(name), server.now());
    }
};
