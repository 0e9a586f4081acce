#pragma once
// An installation as the main program leaves it for a chart: the day's values handed over, the data files with the
// prices of the moment. Its clock and the server's move together, and only when the test says so.

#include <gmock/gmock.h>

#include "barchart/Program.h"
#include "barchart/chart/Chart.h"
#include "shared/stock/Scripts.h"
#include "testing/ServedInstallation.h"
#include "testing/Waiting.h"

using namespace std::chrono_literals;

struct Charts : ServedInstallation {
    explicit Charts(const char* at = "10:30") : ServedInstallation({.at = at, .stocks = 20})
    {
        Configuration& config = suite.config;
        EXPECT_TRUE(events::runToEnd(config.Start()));
        config.Files123Date = config.NewFilesDate;
        config.RefreshON = true;
        config.tickSource = 1;
        const std::string page = config.aspUrl() + "getfile.php";
        events::runToEnd(suite.request.GetTextInFile(page, "id=11", config.DailyFile()));
        events::runToEnd(suite.request.GetTextInFile(page, "id=12", config.WeeklyFile()));
        events::runToEnd(suite.request.GetTextInFile(config.FilesUrl() + "Gann.txt", "a=b", config.GannFile()));
        events::runToEnd(suite.request.GetTextInFile(config.FilesUrl() + "futures.txt", "a=b", config.FuturesFile()));
        scripts.LoadFiles();
        events::runToEnd(scripts.UpdateFromGoogle(true));
        std::vector<std::string> daily, weekly;
        for (const Script& record : scripts) {
            daily.push_back(record.dailyFilesRow());
            weekly.push_back(record.weeklyFilesRow());
        }
        files::replaceLines(config.DailyFile(), daily);
        files::replaceLines(config.WeeklyFile(), weekly);
        config.FlushIni();
    }

    /// Runs a task that may pause between its tries.
    void finish(Task<void> task)
    {
        std::exception_ptr error;
        events::Tasks tasks;
        tasks.start(keepError(std::move(task), error));
        waitFor([&] {
            if (!tasks.idle() && hurries)
                clock.advance(1s);
            return tasks.idle();
        });
        if (error)
            std::rethrow_exception(error);
    }

    /// Opens a chart and waits for its first tick.
    std::shared_ptr<barchart::Chart> open(const std::string& name, int interval)
    {
        auto chart = program.newChart(name, interval);
        finish(chart->OpenChart());
        waitFor([&] {
            if (chart->isTicking() && hurries)
                clock.advance(1s);
            return !chart->isTicking();
        });
        return chart;
    }

    void pass(barchart::Chart& chart, std::chrono::seconds time)
    {
        for (; time > 0s; time -= 1s) {
            server.setTime(server.now() + 1s);
            clock.advance(1s);
            if (chart.isTicking())
                waitFor([&] { return !chart.isTicking(); });
        }
    }

    void stopServer()
    {
        server.stop();
        hurries = true;
    }

    std::string priceFile(const std::string& name, int interval)
    {
        dfile file(suite);
        file.iname(name);
        return file.FilePath(interval);
    }
    /// A daily chart that nothing moves, of these lines of a price file.
    std::shared_ptr<barchart::Chart> chartOf(const std::vector<std::string>& newestFirst)
    {
        if (!scripts.Exists("TEST"))
            scripts.Add("TEST", "TEST");
        suite.config.DOxa123Date1 = 0;
        files::replaceLines(priceFile("TEST", interval::daily), newestFirst);
        return open("TEST", interval::daily);
    }

    Suite suite{root(), clock};
    NotingScreen& screen = NotingScreen::install(suite);
    Scripts scripts{suite};
    start::Sibling sibling{suite, scripts};
    barchart::Program program{sibling};
    bool hurries = false; // through the pauses between the tries of a server that is off

private:
    static Task<void> keepError(Task<void> task, std::exception_ptr& error)
    {
        try {
            co_await task;
        } catch (...) {
            error = std::current_exception();
        }
    }
};
