// The notifier: shows alerts as cards above whatever window is in front.

#include "platform/desktop/Application.h"
#include "platform/events/ProgramClock.h"
#include "platform/programs/Launch.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/Look.h"
#include "standins/notifier/Notifier.h"

int main(int argc, char** argv)
{
    desktop::Application application(argc, argv);
    events::ProgramClock clock;
    Suite suite(programs::installationFolder(), clock, programs::commandText());
    Look look(suite);
    Notifier notifier(suite);
    return desktop::Application::run(notifier.run(suite.commandLine));
}
