// The process around `serve`.

#include "platform/desktop/Application.h"
#include "platform/events/ProgramClock.h"
#include "platform/programs/Launch.h"
#include "platform/programs/Programs.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/InUse.h"
#include "shared/settings/windows/Look.h"
#include "shared/settings/windows/SuiteScreen.h"
#include "shared/stock/Scripts.h"
#include "shared/windows/start/Sibling.h"

namespace start {

namespace {

/// Less than the three seconds that a program is given to end when another one asks it to.
constexpr int lastLinesSeconds = 2;

Task<void> serveOrEnd(Sibling& sibling, const Program& program)
{
    if (!co_await serve(sibling, program, sibling.suite.commandLine))
        desktop::Application::end(1); // A half-made window may be loaded, and would keep the program running.
}

}

int run(int argc, char** argv, const Program& program)
{
    desktop::Application application(argc, argv);
    events::ProgramClock clock;
    Suite suite(programs::installationFolder(), clock, programs::commandText());
    programs::Programs siblings(clock, suite.root, std::string(program.name));
    siblings.onEndAsked([] { desktop::Application::end(); });
    suite.siblings = &siblings;
    suite.screen = std::make_unique<SuiteScreen>(suite);
    Look look(suite);
    InUse use(suite);

    Scripts scripts(suite);
    Sibling sibling(suite, scripts);
    siblings.onRaise = [&](const std::string& caption) {
        return caption == placeOf(program) ? sibling.makeWay() : sibling.raise(caption);
    };
    const int result = desktop::Application::run(serveOrEnd(sibling, program));

    siblings.onEndAsked([] {});
    siblings.onRaise = nullptr;
    siblings.leave(); // The next start needn't wait until the server has the last lines.
    events::runToEnd(suite.request.backgroundDone(lastLinesSeconds));
    return result;
}

}
