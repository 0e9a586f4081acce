// The stand-in for the outside charting program.

#include <iostream>

#include "platform/desktop/Application.h"
#include "platform/programs/Launch.h"
#include "platform/programs/Programs.h"
#include "standins/charting/Automation.h"
#include "standins/charting/Quotations.h"
#include "standins/charting/frmQuotations.h"

namespace {

Task<void> openWindow(desktop::Window& window)
{
    window.load();
    if (programs::commandText() == "maximised")
        window.setState(desktop::WindowState::maximized);
    if (programs::startStyle() != programs::WindowStyle::hidden)
        window.show();
    co_return;
}

}

int main(int argc, char** argv)
try {
    desktop::Application application(argc, argv);
    events::SystemClock clock;
    const std::string root = programs::installationFolder();
    programs::Programs siblings(clock, root, "broker");
    if (!siblings.first())
        return 0;
    siblings.onEndAsked([] { desktop::Application::end(); });

    charting::Quotations quotations(root + "/fox/broker.db");
    charting::frmQuotations window(quotations);
    window.load();
    const programs::Listener listener(programs::meetingFolder(root), charting::automationName,
                                      [&](auto& question) { return answer(quotations, window, question); });
    const int result = desktop::Application::run(openWindow(window));
    siblings.leave(); // Whoever waits for the listener to go starts the next one at once.
    return result;
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
