#pragma once
// The program's objects as the main program's start leaves them, with a local server and a clock that the test moves.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "charttable/Words.h"
#include "charttable/table/frmOxa3.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/StatusBar.h"
#include "shared/stock/Scripts.h"
#include "testing/Recorder.h"
#include "testing/ServedInstallation.h"
#include "testing/WindowDriver.h"

struct TableProgram : testing::Test, ServedInstallation, WindowDriver {
    explicit TableProgram(std::string at = "10:30") : ServedInstallation({.at = at, .stocks = 20})
    {
        Configuration& config = suite.config;
        EXPECT_TRUE(events::runToEnd(config.Start()));
        config.Files123Date = config.NewFilesDate;
        fetchFiles("id=11", "id=12");
        recorder.standInForAll();
    }
    ~TableProgram() override
    {
        stop();
        closeAll();
    }

    void fetchFiles(const char* daily, const char* weekly)
    {
        const Configuration& config = suite.config;
        for (auto [id, path] : {std::pair(daily, config.DailyFile()), {weekly, config.WeeklyFile()}})
            events::runToEnd(suite.request.GetTextInFile(config.aspUrl() + "getfile.php", id, path, 60));
    }

    static void closeAll()
    {
        while (!desktop::loadedWindows().empty()) {
            desktop::loadedWindows().front()->unload();
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
    }

    /// Runs a command as the main program sends it. False after an error.
    bool serve(const std::string& command)
    {
        suite.config.FlushIni();
        const std::string line = Common::ScrambleText(command, suite.config.commandKey());
        return events::runToEnd(start::serve(sibling, charttable::oxa, line));
    }

    template <class Window>
    static Window& newest()
    {
        const std::vector<desktop::Window*> windows = desktop::loadedWindows();
        for (auto window = windows.rbegin(); window != windows.rend(); ++window)
            if (auto* found = dynamic_cast<Window*>(*window))
                return *found;
        throw std::runtime_error("no such window");
    }

    charttable::frmOxa3& open(const std::string& name, int interval, const std::string& section = "Settings")
    {
        EXPECT_TRUE(serve("EXCEL|" + name + "|" + std::to_string(interval) + "|" + section));
        auto& window = newest<charttable::frmOxa3>();
        waitFor([&] { return window.isIdle(); });
        return window;
    }

    /// So many times ten seconds pass, here and at the server.
    void tick(charttable::frmOxa3& window, int times = 1)
    {
        for (; times > 0; --times) {
            server.setTime(server.now() + std::chrono::seconds(10));
            clock.advance(std::chrono::seconds(10));
            waitFor([&] { return window.isIdle(); });
        }
    }

    /// The computer sleeps, and wakes ten seconds before the next tick.
    void sleep(std::chrono::minutes time)
    {
        server.setTime(server.now() + time);
        clock.set(clock.now() + time);
    }

    std::string priceFile(const std::string& name, int interval)
    {
        dfile file(suite);
        file.iname(name);
        return file.FilePath(interval);
    }

    /// A daily file up to the last trading day, of bars "open,high,low,close,volume" that run oldest first.
    void writeDays(const std::string& name, const std::vector<std::string>& bars)
    {
        std::vector<std::string> lines;
        std::int64_t day = suite.config.DOxa123Date1;
        for (auto bar = bars.rbegin(); bar != bars.rend(); ++bar)
            lines.push_back(std::to_string(day--) + "," + *bar);
        files::replaceLines(priceFile(name, interval::daily), lines);
    }

    template <class Window>
    static std::string cell(Window& window, int row, std::string_view key)
    {
        return window.lv->row(row).text(window.lv->column(key));
    }
    template <class Window>
    static desktop::Color color(Window& window, int row, std::string_view key)
    {
        return window.lv->row(row).color(window.lv->column(key));
    }
    /// Types into the input box that is open, and presses Enter.
    static void answer(desktop::Window& owner, const char* text)
    {
        waitFor([&] { return shown().back() != &owner && shown().back()->isActiveWindow(); });
        desktop::Window& box = *shown().back();
        type(box, text);
        press(box, Qt::Key_Return);
    }

    const GridColors colors;
    Suite suite{root(), clock};
    NotingScreen& screen = NotingScreen::install(suite);
    Recorder recorder{suite};
    Scripts scripts{suite};
    start::Sibling sibling{suite, scripts};
};
