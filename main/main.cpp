// The main program: the live market watch.

#include "main/Program.h"
#include "main/startup/Startup.h"
#include "platform/desktop/Application.h"
#include "platform/desktop/Window.h"
#include "platform/events/ProgramClock.h"
#include "platform/programs/Launch.h"
#include "platform/programs/Programs.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/InUse.h"
#include "shared/settings/windows/Look.h"
#include "shared/settings/windows/SuiteScreen.h"

int main(int argc, char** argv)
{
    if (std::optional<int> result = forwardCommand(argc, argv))
        return *result;

    desktop::Application application(argc, argv);
    events::ProgramClock clock;
    Suite suite(programs::installationFolder(), clock, programs::commandText());
    programs::Programs siblings(clock, suite.root, "Brackmoor");
    suite.siblings = &siblings;
    if (std::optional<int> result = CheckPrevInstance(suite))
        return *result;
    siblings.onRaise = desktop::raiseByCaption;

    suite.screen = std::make_unique<SuiteScreen>(suite);
    Look look(suite);
    InUse use(suite);
    Program program(suite);
    return desktop::Application::run(Main(program));
}
