#pragma once
// What main() of every program with windows stands on. The program ends when its last loaded window is gone and its
// start has been carried out:
//
//     int main(int argc, char** argv)
//     {
//         desktop::Application application(argc, argv);
//         events::SystemClock clock;
//         Suite suite(...);
//         return application.run(start(suite));
//     }
//
//     Task<void> start(Suite& suite)               // may show dialogs, or do a whole job without any window
//     {
//         auto splash = desktop::makeWindow<frmSplash>(suite);
//         splash->show();
//         co_return;
//     }
//
// Hidden windows count as much as visible ones: only unloading ends them.

#include <QApplication>

#include "platform/events/Task.h"

namespace desktop {

class Application : public QApplication
{
public:
    /// Sets the suite's look. Under Wayland, where no window may place or raise itself, the program runs through
    /// XWayland.
    Application(int& argc, char** argv);

    /// Runs `start`, then goes on until no window is loaded and nothing else keeps the program running. When it
    /// returns, every window that belongs to itself is gone, so windows may refer to whatever main() made before.
    /// Returns the program's exit code.
    static int run(Task<void> start);

    /// Ends the program now, whatever is loaded; windows aren't asked.
    static void end(int exitCode = 0);

    bool notify(QObject* receiver, QEvent* event) override;
};

/// Keeps the program running while it exists, for work that goes on without a window.
class KeepsRunning
{
public:
    KeepsRunning();
    ~KeepsRunning();
    KeepsRunning(const KeepsRunning&) = delete;
    KeepsRunning& operator=(const KeepsRunning&) = delete;
};

}
