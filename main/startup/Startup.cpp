#include "main/startup/Startup.h"

#include <cstdio>

#include "main/Program.h"
#include "main/startup/frmSplash.h"
#include "platform/desktop/Application.h"
#include "platform/files/Files.h"
#include "platform/programs/Programs.h"
#include "platform/text/Error.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ConfirmationCode.h"

namespace {

constexpr const char* commandTopic = "Brackmoor|DDELink";

/// Someone who looks for a fault has been asked by the maker to start the program with "/log".
Task<bool> mayPostDiagnostics(Suite& suite)
{
    co_return co_await suite.confirm("Use this command only when Author requested. Are you sure you want to continue?",
                                     Suite::Enter::no) &&
        co_await AskConfirmationCode(suite, 5);
}

Task<void> postFault(Suite& suite, std::string description)
{
    suite.common.PostServerLog("Error & End - " + description, 3);
    co_await suite.common.WaitSeconds(2);
}

/// The data files and the settings are read again, by a new main window on the same objects.
void Restart(Program& program)
{
    program.suite.config.reload();
    frmSplash::open(program, Start::again);
}

}

std::optional<int> forwardCommand(int argc, char** argv)
{
    QCoreApplication application(argc, argv);
    events::SystemClock clock;
    Suite suite(programs::installationFolder(), clock, programs::commandText());
    if (!files::exists(suite.config.foxDir() + "run2.txt"))
        return 0; // There is no installation without this marker.

    try {
        programs::Programs siblings(clock, suite.root, "Forwarder");
        events::runToEnd(siblings.execute(commandTopic, suite.commandLine));
        return 0;
    } catch (const Error& error) {
        if (error.number() != programs::nobodyAnswered) {
            std::fprintf(stderr, "%s\n", error.what());
            events::runToEnd(postFault(suite, error.description()));
            return 1;
        }
    }
    if (programs::hasDisplay())
        return {};
    std::fputs("Brackmoor isn't running, and there is no display to start it on.\n", stderr);
    return 1;
}

std::optional<int> CheckPrevInstance(Suite& suite)
{
    std::string fault;
    try {
        if (suite.siblings->first())
            return {};
        events::runToEnd(suite.siblings->execute(commandTopic, suite.commandLine));
        return 0;
    } catch (const std::exception& error) {
        fault = error.what();
    }
    events::runToEnd(postFault(suite, fault));
    return 1;
}

Task<void> Main(Program& program)
{
    Suite& suite = program.suite;
    std::string fault;
    try {
        if (suite.commandLine == "/log" && !co_await mayPostDiagnostics(suite))
            co_return;
        suite.config.PostLog("Brackmoor - Start");
        frmSplash::open(program, Start::first);
        co_return;
    } catch (const std::exception& error) {
        fault = error.what();
    }
    co_await postFault(suite, fault);
    desktop::Application::end(1);
}

Task<bool> UpdateFiles(Program& program)
{
    Suite& suite = program.suite;
    std::string fault;
    try {
        if (!co_await suite.config.InternetCheck())
            co_return false;
        if (!co_await suite.confirm(
                "Please use this option only if Files are not automatically updated while you Started Brackmoor. "
                "The portfolio, charts and other programs of the suite will close, and what is half typed there is "
                "lost. Are you sure you want to continue files update?"))
            co_return false;
        if (!co_await AskConfirmationCode(suite, 4))
            co_return false;
        // Without the server a new window would only lose the live prices.
        if (!co_await suite.config.Start())
            throw Error(errors::network, suite.config.NetFault);
        Restart(program);
        co_return true;
    } catch (const std::exception& error) {
        fault = error.what();
    }
    co_await suite.common.ShowMsgBox("Error while files update: " + fault);
    co_return false;
}
