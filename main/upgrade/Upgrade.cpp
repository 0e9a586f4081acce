#include "main/upgrade/Upgrade.h"

#include <QScopedValueRollback>

#include "main/Program.h"
#include "main/hooks/Hooks.h"
#include "platform/programs/Arguments.h"
#include "platform/text/Numbers.h"
#include "shared/launch/Package.h"
#include "shared/launch/SuitePrograms.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ConfirmationCode.h"

namespace {

constexpr const char* runner = "Lorrik.exe";

enum class Replace { everything, onlyApp };

/// The maker reads these numbers in the error's text.
enum class Step { check = 9, install = 10, start = 12 };

/// False when the package holds no runner.
Task<bool> startRunner(Suite& suite, Replace replace, Step& step)
{
    const Configuration& config = suite.config;
    const std::string folder = config.fireDir();
    suite.common.PostServerLog("Upgrade - Downloading - Lorrik.Zip", 3);
    Package package = co_await Package::fetch(suite, {config.SetupUrl, "x=y", 200, false});
    suite.common.PostServerLog("Upgrade - Downloaded - Lorrik.Zip", 3);
    if (!package.holds(runner))
        co_return false;

    step = Step::install;
    co_await package.install({
        .program = runner,
        .folder = folder,
        .ending = programsEndedBy(EndedBy::upgrade),
        .deleting = {folder + "market.zip", folder + "market.exe", config.WeeklyFile()},
    });
    suite.common.WriteIniValue("cm", "1", "Settings"); // The main program looks for messages again.
    step = Step::start;
    programs::startWith(folder + runner, {replace == Replace::onlyApp ? "onlyApp" : "/upgrade"},
                        programs::WindowStyle::minimised);
    co_return true;
}

/// False after a failure, which was logged and told.
Task<bool> UpgradeBrackmoorOstryn(Suite& suite, Replace replace, UpgradeStatus showStatus)
{
    showStatus("upgrading...");
    suite.common.PostServerLog("Upgrade - Started", 3);
    Step step = Step::check;
    std::string failure = "Lorrik.exe not found", message = upgradeFailure(suite);
    try {
        if (co_await startRunner(suite, replace, step))
            co_return true;
    } catch (const NoPage&) {
        failure = "Lorrik.zip not found";
        message = upgradeFailure(suite, "complete setup");
    } catch (const std::exception& error) {
        failure = error.what() + (" (" + std::to_string(int(step)) + ")");
        message += "\nError: " + failure;
    }
    suite.common.PostServerLog("Upgrade - Error: " + failure, 1);
    co_await suite.tell(message);
    co_return false;
}

Task<void> upgradeOnDemand(Program& program, bool& busy)
{
    const QScopedValueRollback upgrading(busy, true);
    Suite& suite = program.suite;
    if (!co_await suite.config.InternetCheck())
        co_return;
    if (!co_await suite.common.ShowMsgBox(
            "Please Upgrade only if Requested by Brackmoor Team. Please Click 'Upgrade Now' to Continue",
            Common::twoButtons, "&Upgrade Now", "Cancel"))
        co_return;
    if (!co_await AskConfirmationCode(suite, 10, program.watch().asWindow()))
        co_return;
    suite.common.PostServerLog("Help - Brackmoor Upgrade", 2);
    const UpgradeStatus showStatus = [&program](std::string_view text) { program.watch().ShowMessage(text); };
    showStatus("upgrading...");

    Replace replace = Replace::everything;
    if (suite.config.AdminUser &&
        !co_await suite.common.ShowMsgBox("Please Select Option", Common::twoButtons, "Upgrade All", "Only App"))
        replace = Replace::onlyApp;
    const bool started = co_await UpgradeBrackmoorOstryn(suite, replace, showStatus);
    if (started && replace == Replace::everything)
        co_return program.watch().close();
    if (started)
        suite.common.PostServerLog("OFF", 1);
    showStatus("Ready...");
}

}

Task<bool> CheckAndUpgradeBrackmoor(Program& program, UpgradeStatus showStatus)
{
    Suite& suite = program.suite;
    const Configuration& config = suite.config;
    if (text::leadingNumber(Configuration::VersionNumber) >= text::leadingNumber(config.LiveVersion))
        co_return true;
    const std::string offer =
        config.LiveVersionMessage.empty() ? "Brackmoor " + config.LiveVersion + " is out." : config.LiveVersionMessage;
    if (!co_await suite.common.ShowMsgBox(offer, Common::twoButtons, "&Upgrade Now", "&Cancel"))
        co_return false;
    if (co_await UpgradeBrackmoorOstryn(suite, Replace::everything, showStatus))
        suite.common.PostServerLog("OFF", 1);
    co_return false;
}

desktop::MenuLine upgradeLine(Program& program)
{
    const auto busy = std::make_shared<bool>();
    return {1,
            "mnuUpgradeVersion",
            "Brackmoor  »  Upgrade",
            [&program, busy] { return upgradeOnDemand(program, *busy); },
            {.enabled = [busy] { return !*busy; }}};
}

void plugInUpgrade(Program& program)
{
    program.hooks.menus.add({upgradeLine(program)});
}
