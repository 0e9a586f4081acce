#pragma once
// A program of the fox folder that meets spoilt input (Spoilt.h). Each `run` is one process of it, from its command to
// the closing of its windows, on the files that the runs before it left.

#include <gtest/gtest.h>

#include <QScopeGuard>

#include "platform/desktop/Menu.h"
#include "platform/desktop/Window.h"
#include "platform/programs/Programs.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/start/Sibling.h"
#include "testing/Recorder.h"
#include "testing/ServedInstallation.h"
#include "testing/Spoilt.h"
#include "testing/Waiting.h"

struct SpoiltProgram : testing::Test, ServedInstallation {
    SpoiltProgram(const start::Program& program, const server::Options& options)
        : ServedInstallation(options), m_program(program)
    {
        EXPECT_TRUE(events::runToEnd(config.Start()));
        config.Files123Date = config.NewFilesDate;
        config.RefreshON = config.ServerTime < config.Files123CloseTime();
        for (auto [id, path] : {std::pair("id=11", config.DailyFile()), {"id=12", config.WeeklyFile()}})
            events::runToEnd(suite.request.GetTextInFile(config.aspUrl() + "getfile.php", id, path));
        for (const std::string list : {"Gann.txt", "futures.txt"})
            events::runToEnd(suite.request.GetTextInFile(config.FilesUrl() + list, "a=b", fire + list));
        events::runToEnd(suite.request.GetTextInFile(config.FilesUrl() + "Join.txt", "a=b", config.JoinFile()));
        config.FlushIni();
        recorder.standInForAll();
    }

    /// Whether the window is still at what it was asked for.
    virtual bool isBusy(desktop::Window&) { return false; }

    /// `then` is what the user does once the windows are filled.
    void run(const std::string& command, const spoilt::Use& then = {})
    {
        clock.set(server.now());
        if (m_handsOver)
            config.FlushIni();
        Suite own(root(), m_clock);
        programs::Programs siblings(clock, root(), std::string(m_program.name));
        own.siblings = &siblings;
        NotingScreen& screen = NotingScreen::install(own);
        Scripts stocks(own);
        start::Sibling sibling(own, stocks);
        const auto end = qScopeGuard([this] {
            m_serving.stop();
            spoilt::closeWindows();
        });
        const bool plain = m_program.form == start::Form::plain;
        m_serving.start(serve(sibling, plain ? command : Common::ScrambleText(command, config.commandKey())));
        settle();
        if (then && !desktop::loadedWindows().empty())
            then();
        spoilt::lookAtWindows(&screen);
    }

    /// Waits until the program has done its work. Pauses pass meanwhile, but no time limit runs out.
    void settle()
    {
        const auto isSettled = [this] {
            return (m_serving.idle() || (endsInDialog && !desktop::loadedWindows().empty())) &&
                   std::ranges::none_of(desktop::loadedWindows(), [this](auto* window) { return isBusy(*window); });
        };
        const auto pause = [&] {
            m_clock.pauses.advance(std::chrono::milliseconds(250));
            return isSettled();
        };
        while (waitFor(pause) && !isSettled()) {
        }
    }
    void pass(int seconds)
    {
        clock.advance(std::chrono::seconds(seconds));
        settle();
    }
    /// Chooses a menu entry in the newest window that has it.
    void choose(std::string_view entry)
    {
        const std::vector<desktop::Window*> windows = desktop::loadedWindows();
        const auto window =
            std::find_if(windows.rbegin(), windows.rend(), [&](auto* each) { return each->menus().find(entry); });
        if (window != windows.rend())
            (*window)->menus()(entry).click();
        settle();
    }

    /// Spoils the settings file, with the day's values and these keys of the program's own. The addresses in it stay
    /// the server's.
    void spoilSettings(const files::IniEntries& keys, int cases, const spoilt::Use& use)
    {
        use();
        config.FlushIni();
        files::writeIni(iniFile(), "Settings", keys);
        m_handsOver = false;
        spoilt::file(iniFile(), cases, [&] {
            server.writeSettings(iniFile());
            use();
        });
        m_handsOver = true;
    }
    void spoilCommand(const std::string& command, int cases, const spoilt::Use& then = {})
    {
        spoilt::text(command, cases, [&](const std::string& spoilt) { run(spoilt, then); });
    }

    Suite suite{root(), clock}; // the main program's
    Configuration& config = suite.config;
    const std::string fire = config.fireDir(), fox = config.foxDir();
    Recorder recorder{suite};
    bool endsInDialog = false; // The command waits for the user.

private:
    /// Alarms of up to three seconds go by a clock of their own.
    struct TwoClocks final : events::Clock {
        explicit TwoClocks(events::TestClock& clock) : time(clock) {}
        Moment now() const override { return time.now(); }
        events::milliseconds elapsed() const override { return time.elapsed() + pauses.elapsed(); }
        AlarmId setAlarm(events::milliseconds delay, std::function<void()> callback) override
        {
            return delay <= std::chrono::seconds(3) ? -pauses.setAlarm(delay, callback)
                                                    : time.setAlarm(delay, callback);
        }
        void cancelAlarm(AlarmId alarm) override { alarm < 0 ? pauses.cancelAlarm(-alarm) : time.cancelAlarm(alarm); }

        events::TestClock& time;
        events::TestClock pauses;
    };

    Task<void> serve(start::Sibling& sibling, std::string command)
    {
        co_await start::serve(sibling, m_program, std::move(command));
    }

    const start::Program& m_program;
    TwoClocks m_clock{clock};
    bool m_handsOver = true;
    events::Tasks m_serving;
};
