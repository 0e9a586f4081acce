#include "platform/desktop/Application.h"

#include <QStyleFactory>
#include <QTimer>
#include <cstdlib>

#include "platform/desktop/Icon.h"
#include "platform/desktop/Monitors.h"
#include "platform/desktop/PlainText.h"
#include "platform/desktop/Window.h"
#include "platform/events/Faults.h"

namespace desktop {

namespace {

int reasonsToRun = 0;
bool running = false;

/// Qt reads the platform from the environment, before the application object exists.
int& preparePlatform(int& argc)
{
    if (std::getenv("DISPLAY") && std::getenv("WAYLAND_DISPLAY"))
        setenv("QT_QPA_PLATFORM", "xcb", 0);
    return argc;
}

Task<void> keepRunning(Task<void> start)
{
    KeepsRunning untilStarted;
    co_await start;
}

}

KeepsRunning::KeepsRunning()
{
    ++reasonsToRun;
}

KeepsRunning::~KeepsRunning()
{
    if (--reasonsToRun > 0 || !running)
        return;
    // Asked again from the event loop: a window may go just before the next one comes.
    QTimer::singleShot(0, [] {
        if (running && reasonsToRun == 0)
            Application::end();
    });
}

Application::Application(int& argc, char** argv) : QApplication(preparePlatform(argc), argv)
{
    setQuitOnLastWindowClosed(false); // Hidden windows count too.
    setStyle(QStyleFactory::create(QStringLiteral("fusion")));
    // Task bars group windows by this name, and it is the caption of a window that has none.
    setApplicationName(QStringLiteral("Brackmoor"));
    setWindowIcon(suiteIcon());
    installEventFilter(new PlainText(this));
    followMonitors(*this);
}

int Application::run(Task<void> start)
{
    running = true;
    events::Tasks tasks;
    // From inside the loop, so that the start may also end the program.
    QTimer::singleShot(0, qApp, [&] { tasks.start(keepRunning(std::move(start))); });
    int code = exec();
    running = false;
    tasks.stop();
    Window::deleteOwnWindows();
    return code;
}

void Application::end(int exitCode)
{
    QCoreApplication::exit(exitCode);
}

bool Application::notify(QObject* receiver, QEvent* event)
{
    try {
        return QApplication::notify(receiver, event);
    } catch (...) {
        events::reportFault(std::current_exception());
        return false;
    }
}

}
