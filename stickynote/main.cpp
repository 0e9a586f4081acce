// The sticky note: one stock's price above all other windows.

#include "platform/desktop/Application.h"
#include "platform/events/ProgramClock.h"
#include "platform/programs/Launch.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/SuiteScreen.h"
#include "stickynote/frmSticky.h"

namespace {

Task<void> showNote(Note note, Suite& suite)
{
    desktop::makeWindow<frmSticky>(std::move(note), suite)->show();
    co_return;
}

}

int main(int argc, char** argv)
{
    const std::string iniFile = programs::installationFolder() + "/fox/Brackmoor.ini";
    const std::optional<Note> note = Note::fromCommand(programs::commandText(), iniFile);
    if (!note)
        return argc > 1 ? 1 : 0;

    desktop::Application application(argc, argv);
    events::ProgramClock clock;
    Suite suite(programs::installationFolder(), clock);
    suite.screen = std::make_unique<SuiteScreen>(suite);
    suite.config.GetIniSettings();
    return desktop::Application::run(showNote(*note, suite));
}
