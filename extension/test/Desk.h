#pragma once
// One user's installation, with the extension program running in the test's own process.

#include <gmock/gmock.h>

#include "extension/Application.h"
#include "platform/desktop/ListView.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "server/Installation.h"
#include "server/SampleServer.h"
#include "shared/stock/Scripts.h"
#include "testing/Installation.h"
#include "testing/WindowDriver.h"

/// Stands still until the test moves it, but pauses of up to three seconds pass by themselves.
class SteppedClock final : public events::Clock
{
public:
    Moment now() const override { return time.now(); }
    events::milliseconds elapsed() const override { return time.elapsed(); }
    AlarmId setAlarm(events::milliseconds delay, std::function<void()> callback) override
    {
        return delay <= std::chrono::seconds(3) ? -m_real.setAlarm({}, callback) : time.setAlarm(delay, callback);
    }
    void cancelAlarm(AlarmId alarm) override { alarm < 0 ? m_real.cancelAlarm(-alarm) : time.cancelAlarm(alarm); }

    events::TestClock time{text::moment(2025, 6, 11, 10, 30)};

private:
    events::SystemClock m_real;
};

/// A window as its user reads it.
struct Seen {
    desktop::Window& window;
    desktop::ListView& list = *window.findChild<desktop::ListView*>();

    std::vector<std::string> column(std::string_view key) const
    {
        std::vector<std::string> cells;
        for (const desktop::ListRow& row : list.rows())
            cells.push_back(row.text(list.column(key)));
        return cells;
    }
    std::string cell(std::string_view row, std::string_view key) const
    {
        return list.find(row)->text(list.column(key));
    }
    const std::string& status() const { return window.statusBar().text(1); }
    desktop::MenuItem& menu(std::string_view name) const { return window.menus()(name); }
};

struct Desk {
    Desk(const server::SampleServer& server, std::int64_t user)
    {
        server.writeSettings(installation.iniFile());
        server::pointSettings(installation.iniFile(), server.url() + "users/" + std::to_string(user) + "/");
        EXPECT_TRUE(events::runToEnd(suite.config.Start()));
    }

    bool command(std::string_view word, std::string_view argument = "ABCD")
    {
        suite.config.FlushIni();
        const std::string line =
            Common::ScrambleText(suite.common.stampedCommand(word, argument), suite.config.commandKey());
        return events::runToEnd(start::serve(sibling, extension::ostryn, line));
    }
    /// The window that the command opened.
    Seen open(std::string_view word, std::string_view argument = "ABCD")
    {
        const std::size_t before = WindowDriver::shown().size();
        if (!command(word, argument) || WindowDriver::shown().size() != before + 1)
            throw std::runtime_error("no window: " + told());
        return {*WindowDriver::shown().back()};
    }
    /// Takes the texts of the boxes so far.
    std::string told()
    {
        std::string texts;
        for (const MessageBox& box : std::exchange(screen.boxes, {}))
            texts += box.text + "\n";
        return texts;
    }
    bool waitUntilTold(std::string_view part)
    {
        std::string texts;
        const bool was = waitFor([&] { return text::contains(texts += told(), part); });
        EXPECT_TRUE(was) << part << " is not in " << texts;
        return was;
    }
    std::string dataFile(std::string_view name) const { return suite.config.fireDir() + std::string(name); }

    Installation installation;
    SteppedClock clock;
    Suite suite{installation.root(), clock};
    NotingScreen& screen = NotingScreen::install(suite);
    Scripts scripts{suite};
    start::Sibling sibling{suite, scripts};
};

struct ExtensionTest : testing::Test, WindowDriver {
    ~ExtensionTest() override
    {
        stop();
        while (!desktop::loadedWindows().empty())
            delete desktop::loadedWindows().front();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    server::SampleServer server{{.stocks = 20}};
    Desk user{server, 70000}; // beyond 16 bits
    Desk administrator{server, 1};
};
