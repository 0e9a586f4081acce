#include "extension/upgrade/Upgrade.h"

#include <csignal>

#include "platform/programs/Arguments.h"
#include "platform/programs/Programs.h"
#include "shared/launch/Package.h"
#include "shared/launch/SuitePrograms.h"
#include "shared/settings/Suite.h"

namespace extension {

namespace {

constexpr const char* setup = "Sabrel.exe";

/// The maker reads these numbers in the error's text.
enum class Step { download = 24, check = 28, install = 29, start = 35 };

/// Kills the main program: if it were asked to end, it would first end all others, this one too.
void killMainProgram(const Suite& suite)
{
    if (suite.siblings)
        for (const programs::Running& program : suite.siblings->running())
            if (program.name == "Brackmoor")
                kill(program.pid, SIGKILL);
}

/// False when the package holds no setup.
Task<bool> startSetup(Suite& suite, Step& step)
{
    const Configuration& config = suite.config;
    const auto loading = suite.common.ShowLoading("Brackmoor Upgrading With New Version...");
    suite.common.PostServerLog("Upgrade2 - Started", 3);
    suite.common.PostServerLog("Upgrade2 - Downloading - Sabrel.Zip", 3);
    Package package = co_await Package::fetch(suite, {config.WebUrl() + "downloads/Sabrel.zip", "", 100});
    suite.common.PostServerLog("Upgrade2 - Downloaded - Sabrel.Zip", 3);
    if (!package.holds(setup))
        co_return false;

    step = Step::install;
    killMainProgram(suite);
    co_await package.install({
        .program = setup,
        .folder = config.fireDir(),
        .ending = programsEndedBy(EndedBy::setup),
        .deleting = {config.fireDir() + "Sabrel.zip", config.WeeklyFile()},
    });
    step = Step::start;
    const std::string root = suite.root.substr(0, suite.root.size() - 1);
    programs::startWith(config.fireDir() + setup, {"/DIR=" + root, "/SILENT", "/CLOSEAPPLICATIONS"},
                        programs::WindowStyle::minimised);
    suite.common.PostServerLog("Brackmoor - OFF", 2);
    co_return true;
}

}

Task<void> Upgrade2(Suite& suite)
{
    Step step = Step::check;
    std::string failure;
    const auto describe = [](const std::exception& error, Step where) {
        return error.what() + (" (" + std::to_string(int(where)) + ")");
    };
    try {
        if (co_await startSetup(suite, step))
            co_return;
    } catch (const NoPage& error) {
        failure = describe(error, Step::download);
    } catch (const std::exception& error) {
        failure = describe(error, step);
    }
    suite.common.PostServerLog(
        failure.empty() ? "Upgrade - Error: Sabrel.exe not found" : "Upgrade2 - Error: " + failure, 1);
    co_await suite.tell(upgradeFailure(suite) + (failure.empty() ? "" : "\nError: " + failure));
}

}
