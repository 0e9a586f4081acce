#pragma once
// The feed's window on a local server, with the real stand-in for the charting program and a clock that the test moves.

#include <csignal>
#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "chartfeed/Program.h"
#include "chartfeed/broker/ImportFiles.h"
#include "chartfeed/windows/frmFeed.h"
#include "platform/desktop/Menu.h"
#include "platform/programs/Programs.h"
#include "testing/ServedInstallation.h"
#include "testing/WindowDriver.h"

using namespace std::chrono_literals;
using namespace chartfeed;
using events::runToEnd;

inline constexpr std::int64_t today = server::sampleDay;

inline std::int64_t at(int hour, int minute, std::int64_t day = today)
{
    return day * 1440 + hour * 60 + minute;
}

struct FeedProgram : testing::Test, ServedInstallation, WindowDriver {
    explicit FeedProgram(std::string time = "10:30", int stocks = 12)
        : ServedInstallation({.at = time, .stocks = stocks})
    {
        EXPECT_TRUE(runToEnd(config.Start()));
        config.Files123Date = std::exchange(config.NewFilesDate, 0); // Only the main program knows that one.
        config.RefreshON = true;
        for (auto [id, path] : {std::pair("id=11", config.DailyFile()), {"id=12", config.WeeklyFile()}})
            runToEnd(suite.request.GetTextInFile(config.aspUrl() + "getfile.php", id, path, 60));
        runToEnd(suite.request.GetTextInFile(config.FilesUrl() + "futures.txt", "a=b", config.FuturesFile()));
        std::filesystem::copy(BROKER, folder / "fox/broker");
    }
    ~FeedProgram() override
    {
        stop();
        for (desktop::Window* loaded : desktop::loadedWindows())
            if (dynamic_cast<frmFeed*>(loaded))
                delete loaded;
        killBroker();
    }

    frmFeed& open(const std::string& word, const std::string& list = "~ACC~SBIN~")
    {
        files::replace(config.fennickListFile(), list + "\r\n");
        config.FlushIni();
        EXPECT_TRUE(runToEnd(start::serve(sibling, fennick, word)));
        window = &dynamic_cast<frmFeed&>(*desktop::loadedWindows().back());
        return *window;
    }
    Session& session() const { return window->session; }
    Broker& AB() const { return session().AB; }
    std::string status() const { return *session().status; }

    void settle() const
    {
        waitFor([this] { return window->isIdle(); });
    }
    void push(std::string_view caption) const
    {
        click(*window, caption);
        settle();
    }
    void choose(std::string_view entry) const
    {
        window->menus()(entry).click();
        settle();
    }
    void select(std::string_view name) const { window->lv->setCurrent(*window->lv->find(name)); }
    /// Lets time pass for the market too; what a timer starts is finished before the next second.
    void pass(std::chrono::seconds time)
    {
        for (; time > 0s; --time) {
            server.setTime(clock.now() + 1s);
            clock.advance(1s);
            settle();
        }
    }

    std::vector<std::string> tickers() const { return runToEnd(AB().GetTickerList()); }
    std::vector<Quotation> bars(std::string ticker, std::int64_t firstDay = today) const
    {
        return runToEnd(AB().Quotations(ticker, firstDay));
    }
    std::string stored(std::string ticker) const
    {
        std::string result;
        for (const Quotation& bar : bars(ticker, 0))
            result += text::format(text::fromMinutes(bar.idate), "DD HH:NN") +
                      bar.Record().substr(bar.Record().find(',')) + " ";
        return result;
    }
    /// Rows of the minute layout.
    void store(const std::string& rows) const
    {
        files::replace(folder / "rows.txt", "\n" + rows);
        runToEnd(ImportIntoAB(session(), folder / "rows.txt", minuteLayout));
    }
    server::Quote quote(std::string_view name) const
    {
        return server.market().quote(*server.market().find(name), server.now());
    }

    void killBroker()
    {
        for (const programs::Running& program : siblings.running())
            kill(program.pid, SIGKILL);
        waitFor([this] { return siblings.running().empty(); });
    }

    Suite suite{root(), clock};
    Configuration& config = suite.config;
    NotingScreen& screen = NotingScreen::install(suite);
    Scripts scripts{suite};
    start::Sibling sibling{suite, scripts};
    programs::Programs siblings{clock, root(), "Test"};
    frmFeed* window = nullptr;
};

struct NearTheClose : FeedProgram {
    NearTheClose() : FeedProgram("15:28") {}
};

struct AfterTheClose : FeedProgram {
    AfterTheClose() : FeedProgram("16:00") {}
};
