#include "platform/desktop/Monitors.h"

#include <QGuiApplication>
#include <QScreen>
#include <QTimer>
#include <algorithm>

#include "platform/desktop/Window.h"

namespace desktop {

void followMonitors(QGuiApplication& application)
{
    auto* settled = new QTimer(&application);
    settled->setSingleShot(true);
    settled->setInterval(1000); // The window manager moves the windows first.
    settled->callOnTimeout(bringWindowsBack);
    auto follow = [settled](QScreen* screen) {
        QObject::connect(screen, &QScreen::geometryChanged, settled, [settled] { settled->start(); });
    };
    std::ranges::for_each(QGuiApplication::screens(), follow);
    QObject::connect(&application, &QGuiApplication::screenAdded, settled, follow);
    QObject::connect(&application, &QGuiApplication::screenRemoved, settled, [settled] { settled->start(); });
}

void bringWindowsBack()
{
    auto area = [](const QRect& rect) { return std::int64_t(rect.width()) * rect.height(); };
    for (Window* window : loadedWindows()) {
        const QRect place = window->frameGeometry();
        std::int64_t inSight = 0;
        for (const QScreen* screen : QGuiApplication::screens())
            inSight += area(screen->availableGeometry() & place);
        if (!window->isVisible() || window->state() != WindowState::normal || 2 * inSight >= area(place))
            continue;
        const QRect space = window->screen()->availableGeometry();
        window->move(std::max(space.left(), std::min(place.x(), space.right() + 1 - place.width())),
                     std::max(space.top(), std::min(place.y(), space.bottom() + 1 - place.height())));
    }
}

}
