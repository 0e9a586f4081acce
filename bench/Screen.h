#pragma once
// What the benchmarks with windows share.

#include <QApplication>
#include <QWidget>
#include <QWindow>

/// Qt's application with the arguments that must outlive it.
struct BenchApplication {
    int argc = 1;
    char name[6] = "bench";
    char* argv[2] = {name, nullptr};
    QApplication application{argc, argv};
};

/// Returns when the window is on the screen.
inline void showAtFullHD(QWidget& window)
{
    window.resize(1920, 1080);
    window.show();
    while (!window.windowHandle()->isExposed())
        QApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

/// Does at once what the event loop would do next: looks for changes and paints them.
inline void paintNow(QWidget& window)
{
    QCoreApplication::processEvents();
    QEvent update(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(&window, &update);
}
