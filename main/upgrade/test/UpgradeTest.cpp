#include "main/upgrade/Upgrade.h"

#include <filesystem>
#include <gmock/gmock.h>

#include "main/Program.h"
#include "platform/desktop/Menu.h"
#include "platform/desktop/Window.h"
#include "platform/files/Zip.h"
#include "platform/programs/Programs.h"
#include "server/Installation.h"
#include "server/pages/Signer.h"
#include "testing/HastyClock.h"
#include "testing/StagedInstallation.h"
#include "testing/Waiting.h"

using namespace testing;
using events::runToEnd;
using server::Fault;

namespace {

struct UpgradeTest : Test, ServedInstallation, MarketWatch {
    /// With a weekly file, and a bar chart that runs.
    UpgradeTest() : ServedInstallation({.stocks = 20, .administrator = true})
    {
        EXPECT_TRUE(runToEnd(suite.config.Start()));
        files::replace(suite.config.WeeklyFile(), "rows");
        std::filesystem::copy_file("/bin/sleep", suite.config.WendleExe());
        programs::start(suite.config.WendleExe(), "600");
        waitFor([this] { return chartRuns(); });
        program.attach(*this);
    }
    ~UpgradeTest() override { runToEnd(program.siblings.end({"wendle"})); }

    bool chartRuns() const { return !program.siblings.running().empty(); }
    bool startGoesOn()
    {
        return runToEnd(CheckAndUpgradeBrackmoor(program, [](std::string_view) {}));
    }
    std::string runnerArguments()
    {
        const std::string noted = suite.config.fireDir() + "Lorrik.exe.started";
        waitFor([&] { return files::exists(noted); });
        return files::readOrEmpty(noted);
    }
    void upgradeFromMenu()
    {
        desktop::Window window;
        desktop::Menus& menus = window.menus();
        events::Tasks tasks;
        menus.add(tasks, {{0, "mnuHelp", "Help"}, upgradeLine(program)});
        menus("mnuUpgradeVersion").click();
        waitFor([&] { return tasks.idle(); });
    }
    void close() override { closed = true; }

    HastyClock hasty;
    Suite suite{root(), hasty};
    NotingScreen& screen = NotingScreen::install(suite);
    Program program{suite};
    bool closed = false;
};

/// Takes the second button of the choice between everything and the application.
struct OnlyAppScreen final : Screen {
    Task<bool> ask(MessageBox box) override { co_return box.secondButton != "Only App"; }
    std::unique_ptr<LoadingWindow> loading(std::string_view, int, int) override { return {}; }
};

}

TEST_F(UpgradeTest, IsDueOnlyForAHigherNumber)
{
    screen.answer = false;
    for (const auto [live, due] : {std::pair{"", false}, {"23.7", false}, {"23.10", false}, {"24", true}}) {
        suite.config.LiveVersion = live;
        EXPECT_EQ(startGoesOn(), !due) << live;
    }
    EXPECT_EQ(screen.boxes.size(), 1u);
    EXPECT_EQ(server.count("/downloads/Lorrik.zip"), 0);
}

TEST_F(UpgradeTest, ASignedRunnerStartsAfterTheOthersEnded)
{
    suite.config.LiveVersion = "24";
    EXPECT_FALSE(startGoesOn());
    EXPECT_EQ(runnerArguments(), "/upgrade\n");
    EXPECT_FALSE(chartRuns());
    EXPECT_THAT(files::list(suite.config.fireDir()), ElementsAre("Lorrik.exe", "Lorrik.exe.started"));
}

TEST_F(UpgradeTest, FromTheMenuEverythingEndsTheProgram)
{
    upgradeFromMenu();
    EXPECT_EQ(runnerArguments(), "/upgrade\n");
    EXPECT_TRUE(closed);
}

TEST_F(UpgradeTest, TheApplicationAloneLeavesItRunning)
{
    suite.screen = std::make_unique<OnlyAppScreen>();
    upgradeFromMenu();
    EXPECT_EQ(runnerArguments(), "onlyApp\n");
    EXPECT_FALSE(closed);
}

TEST_F(UpgradeTest, ARefusedPackageEndsAndDeletesNothing)
{
    const server::Signer maker, stranger;
    const files::ZipEntry runner{"Lorrik.exe", "#!/bin/sh\n", true};
    const std::string good = files::zip({runner}), other = files::zip({{"other", "x"}});
    const std::string escaping = files::zip({runner, {"../../../escaped", "x"}});
    const auto body = &Fault::body;
    const struct {
        std::string key;
        Fault archive, signature;
        const char* told;
    } cases[] = {
        {"", body(good), body(maker.sign(good)), "no key"},
        {maker.publicKey(), body(good + " "), body(maker.sign(good)), "not signed"},
        {maker.publicKey(), body(good), body(stranger.sign(good)), "not signed"},
        {maker.publicKey(), body(good), Fault::empty(), "not signed"},
        {maker.publicKey(), body(good), Fault::status(404), "signature did not come"},
        {maker.publicKey(), body(escaping), body(maker.sign(escaping)), "no name inside a folder"},
        {maker.publicKey(), body(other), body(maker.sign(other)), "download the setup"},
        {maker.publicKey(), Fault::status(404), Fault::status(404), "download the complete setup"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.told);
        server::trustPackages(iniFile(), one.key);
        server.heal();
        server.fail("/downloads/Lorrik.zip", one.archive);
        server.fail("/downloads/Lorrik.zip.sig", one.signature);
        upgradeFromMenu();
        EXPECT_THAT(screen.boxes.back().text, AllOf(StartsWith("Upgrade is not successful."), HasSubstr(one.told)));
        EXPECT_FALSE(closed);
        EXPECT_TRUE(chartRuns());
        EXPECT_FALSE(files::exists(folder / "escaped"));
        for (const auto& left : std::filesystem::directory_iterator(suite.config.fireDir()))
            EXPECT_THAT(left.path().filename().string(), AnyOf("wtessap", "log.txt"));
        EXPECT_TRUE(files::exists(suite.config.WeeklyFile()));
    }
    suite.config.LiveVersion = "24";
    EXPECT_FALSE(startGoesOn()) << "a due one that fails";
}

TEST(UpgradeAtTheStart, ComesBeforeTheDataFilesAndEndsTheProgram)
{
    StagedInstallation staged;
    Suite suite(staged.root(), staged.realClock);
    const std::string values = runToEnd(suite.request.GetText(suite.config.aspUrl() + "start.php", "", 10,
                                                              suite.config.setting(defaults::StartHeader)));
    staged.server.fail("/190/start.php", Fault::body(text::replace(values, "7.32==", "42=="))); // written backwards

    programs::start(suite.config.BrackmoorExe(), "");
    waitFor([&] {
        if (staged.raise(messageTitle))
            EXPECT_EQ(std::system("xdotool key Return"), 0);
        return staged.server.count("/downloads/Lorrik.zip") > 0;
    });
    waitFor([&] {
        return files::exists(suite.config.fireDir() + "Lorrik.exe.started") && staged.running("Brackmoor") == 0;
    });
    EXPECT_EQ(staged.server.count("/190/getfile.php"), 0);
}
