#pragma once
// An installation whose main program has the day's values and files, and starts scanners: in the test's own process,
// where their boxes are noted and the programs that they start are recorded.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "scanner/Words.h"
#include "shared/pricefiles/dfile.h"
#include "shared/stock/Scripts.h"
#include "testing/HastyClock.h"
#include "testing/Recorder.h"
#include "testing/ServedInstallation.h"
#include "testing/WindowDriver.h"

/// What the scanner finds of a main program. `Base` is a ServedInstallation or a StagedInstallation.
template <class Base>
struct WithDayValues : Base {
    explicit WithDayValues(const server::Options& options) : Base(options) { startDay(); }

    /// As a start of the main program at the server's time does.
    void startDay()
    {
        Configuration& config = suite.config;
        EXPECT_TRUE(events::runToEnd(config.Start()));
        config.Files123Date = config.NewFilesDate;
        const auto fetch = [&](const std::string& page, const char* query, const std::string& path) {
            events::runToEnd(suite.request.GetTextInFile(page, query, path));
        };
        fetch(config.aspUrl() + "getfile.php", "id=11", config.DailyFile());
        fetch(config.aspUrl() + "getfile.php", "id=12", config.WeeklyFile());
        fetch(config.FilesUrl() + "futures.txt", "a=b", config.FuturesFile());
        fetch(config.FilesUrl() + "Join.txt", "a=b", config.JoinFile());
        scripts.LoadFiles();
    }

    std::string path(const std::string& stock, int interval)
    {
        dfile file(suite);
        file.iname(stock);
        return file.FilePath(interval);
    }
    std::vector<std::string> lines(const std::string& file) { return files::lines(file, files::EmptyLines::keep); }
    std::string setting(std::string_view key, std::string_view section = "Settings")
    {
        return files::readIni(suite.config.DBIniFile(), section, key, "none");
    }
    void set(std::string_view key, std::string_view value)
    {
        files::writeIni(suite.config.DBIniFile(), "Settings", key, value);
    }

    HastyClock hasty;
    Suite suite{Base::root(), hasty};
    Scripts scripts{suite};
};

struct Scanner : testing::Test, WithDayValues<ServedInstallation>, WindowDriver {
    explicit Scanner(const server::Options& options = {.at = "16:00", .stocks = 20}) : WithDayValues(options) {}
    ~Scanner() override { stop(); }

    /// One process of the scanner. Its result is the texts of its boxes.
    Task<std::vector<std::string>> process(std::string command)
    {
        suite.config.FlushIni();
        Suite own(root(), hasty);
        NotingScreen& screen = NotingScreen::install(own);
        screen.answer = saysYes;
        Scripts stocks(own);
        start::Sibling sibling(own, stocks);
        co_await start::serve(sibling, scanner::zorv, Common::ScrambleText(command, own.config.commandKey()));
        co_await own.request.backgroundDone();
        std::vector<std::string> texts;
        for (const MessageBox& box : screen.boxes)
            texts.push_back(box.text);
        co_return texts;
    }
    std::vector<std::string> run(std::string command)
    {
        return events::runToEnd(process(std::move(command)), std::chrono::minutes(5));
    }

    bool saysYes = true;
    Recorder started{suite, {suite.config.ZorvExe(), suite.config.BrackmoorExe()}};
};
