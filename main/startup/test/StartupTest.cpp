// The start in this process, with its real windows.

#include <filesystem>

#include <QAbstractButton>
#include <QTimer>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "main/marketwatch/frmGoogle.h"
#include "main/startup/Preparation.h"
#include "main/startup/Startup.h"
#include "main/startup/frmSplash.h"
#include "platform/desktop/Application.h"
#include "platform/desktop/Menu.h"
#include "platform/programs/Programs.h"
#include "server/SampleServer.h"
#include "shared/alerts/Alerts.h"
#include "shared/stock/Scripts.h"
#include "testing/HastyClock.h"
#include "testing/Installation.h"
#include "testing/Waiting.h"

using namespace std::chrono_literals;
using events::runToEnd;
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

/// What main() makes.
struct Process {
    explicit Process(const std::string& root, const std::string& command = {}) : suite(root, clock, command) {}
    ~Process()
    {
        for (desktop::Window* window : desktop::loadedWindows())
            delete window;
    }

    frmGoogle* window() const
    {
        frmGoogle* found = nullptr;
        for (desktop::Window* window : desktop::loadedWindows())
            if (auto* main = dynamic_cast<frmGoogle*>(window)) {
                EXPECT_FALSE(found) << "two main windows";
                found = main;
            }
        return found;
    }
    /// Waits for the main window, and until the splash is gone.
    frmGoogle* started()
    {
        auto ready = [this] { return desktop::loadedWindows().size() == 1 && window() && window()->Activated; };
        EXPECT_TRUE(runToEnd(events::until(clock, ready, 5ms, 20s)));
        return window();
    }
    frmGoogle* start()
    {
        runToEnd(Main(program));
        return started();
    }

    HastyClock clock;
    Suite suite;
    NotingScreen& screen = NotingScreen::install(suite);
    Program program{suite};
};

struct StartupTest : testing::Test {
    StartupTest() { server.writeSettings(installation.iniFile()); }

    std::map<std::string, std::string> data() const
    {
        std::map<std::string, std::string> result;
        for (const std::string& name : files::list(installation.folder / "fire"))
            result[name] = files::readBytes(installation.folder / ("fire/" + name));
        return result;
    }

    Installation installation;
    server::SampleServer server{{.stocks = 20, .administrator = true}};
};

Task<void> closeSplash()
{
    for (desktop::Window* window : desktop::loadedWindows())
        if (dynamic_cast<frmSplash*>(window))
            co_return window->findChild<QAbstractButton*>()->click();
}

}

TEST_F(StartupTest, WithoutTheServerTheListIsThatOfTheLastStart)
{
    {
        Process first(installation.root());
        EXPECT_EQ(first.start()->rowCount(), 20);
        EXPECT_THAT(first.screen.boxes, IsEmpty());
    }
    const auto files = data();
    server.stop();

    Process second(installation.root());
    EXPECT_EQ(second.start()->rowCount(), 20);
    EXPECT_EQ(second.program.scripts.Item("SBIN").iName, "SBIN");
    EXPECT_EQ(data(), files);
    EXPECT_EQ(second.suite.config.Files123Date, server::sampleDay);
    ASSERT_EQ(second.screen.boxes.size(), 1u);
    EXPECT_THAT(second.screen.boxes[0].text, HasSubstr("11-Jun-2025"));
}

TEST_F(StartupTest, WithoutTheServerDamagedFilesAreToldAndNotShown)
{
    Process(installation.root()).start();
    const std::string weekly = installation.folder / "fire/wtessap";
    files::replace(weekly, files::read(weekly).substr(0, files::size(weekly) / 2));
    server.stop();

    Process second(installation.root());
    EXPECT_EQ(second.start()->rowCount(), 0);
    ASSERT_EQ(second.screen.boxes.size(), 1u);
    EXPECT_THAT(second.screen.boxes[0].text, HasSubstr("damaged"));
}

TEST_F(StartupTest, AFileThatCantBeWrittenIsNotBlamedOnOthers)
{
    files::makeFolder(installation.folder / "fire/edition/wtessap");
    Process process(installation.root());
    process.start();
    ASSERT_EQ(process.screen.boxes.size(), 1u);
    EXPECT_THAT(process.screen.boxes[0].text, AllOf(HasSubstr("Can't write "), Not(HasSubstr("Please"))));
}

TEST_F(StartupTest, TheSplashCanBeClosedWhileTheServerStalls)
{
    server.fail("/190/start.php", server::Fault::stall(60s));
    Process process(installation.root());
    runToEnd(Main(process.program));
    ASSERT_TRUE(waitFor([&] { return server.count("/190/start.php") > 0; }));
    QPointer<desktop::Window> splash = desktop::loadedWindows().at(0);
    splash->findChild<QAbstractButton*>()->click();
    EXPECT_TRUE(waitFor([&] { return !splash; }));
    EXPECT_THAT(desktop::loadedWindows(), IsEmpty());
}

TEST_F(StartupTest, UpdateFilesBringsNewFilesAndANewWindow)
{
    Process process(installation.root());
    QPointer<desktop::Window> old = process.start();
    files::replace(process.suite.config.DailyFile(), "SBIN,1");
    server.clearLog();

    process.window()->menus()("mnuDownloadUpdate").click();
    runToEnd(events::until(
        process.clock, [&] { return !old; }, 5ms, 20s));
    EXPECT_FALSE(old);
    EXPECT_EQ(process.started()->rowCount(), 20);
    EXPECT_EQ(server.count("/190/getfile.php?id=11"), 1);
    EXPECT_EQ(process.screen.boxes.size(), 1u) << "only the question";
}

TEST_F(StartupTest, ClosingTheSplashOfUpdateFilesEndsTheProgramWhateverWindowsAreLeft)
{
    Process process(installation.root());
    process.start()->menus()("mnuMiTupka").click();
    const std::string daily = files::read(process.suite.config.DailyFile());
    server.clearLog();
    server.fail("/190/getfile.php", server::Fault::stall(60s));
    process.window()->menus()("mnuDownloadUpdate").click();
    ASSERT_TRUE(waitFor([&] { return server.count("/190/getfile.php?id=11") > 0; }));

    QObject patience;
    QTimer::singleShot(20s, &patience, [] { desktop::Application::end(1); });
    EXPECT_EQ(desktop::Application::run(closeSplash()), 0) << "The custom view kept it running";
    EXPECT_EQ(files::read(process.suite.config.DailyFile()), daily);
}

TEST_F(StartupTest, DiagnosticsAreAskedForAndTellHowFarTheyCame)
{
    Process process(installation.root(), "/log");
    process.screen.answer = false;
    runToEnd(Main(process.program));
    EXPECT_THAT(desktop::loadedWindows(), IsEmpty());
    process.screen.boxes.clear();

    std::filesystem::remove(installation.folder / "fire"); // as before an installation's first start
    std::string status;
    const auto show = [&](std::string_view text) { status = text; };
    EXPECT_TRUE(runToEnd(VerifySystem(process.suite, show)));
    EXPECT_THAT(process.screen.boxes, IsEmpty());
    runToEnd(process.suite.request.backgroundDone());
    for (const char* check :
         {"Write Permissions", "connectivity 1", "connectivity 2", "connectivity G", "connectivity G2"})
        EXPECT_THAT(server.logLines(), Contains(testing::ContainsRegex(std::string("Pass: .*") + check)));
    EXPECT_EQ(server.count("/190/feed1.php?q=CIPLA&i=120&p=1d"), 1);

    server.fail("/190/st.php", server::Fault::status(500));
    EXPECT_FALSE(runToEnd(VerifySystem(process.suite, show)));
    EXPECT_EQ(status, "Checking for brackmoor connectivity 2");
    ASSERT_EQ(process.screen.boxes.size(), 1u);
    EXPECT_THAT(process.screen.boxes[0].text, HasSubstr("Network Error"));
}
