#include "testing/WindowDriver.h"

#include <QDeadlineTimer>

std::vector<desktop::Window*> WindowDriver::shown()
{
    std::vector<desktop::Window*> windows = desktop::loadedWindows();
    std::erase_if(windows, [](desktop::Window* window) { return !window->isVisible(); });
    return windows;
}

desktop::Window& WindowDriver::dialog(std::string_view caption)
{
    desktop::Window* found = nullptr;
    QDeadlineTimer patience(100);
    bool there = waitFor([&] {
        found = nullptr;
        for (desktop::Window* window : shown())
            if (window->caption() == caption)
                found = window;
        // As its user would click on it: when one dialog follows another at once, the window manager may hand the
        // keyboard back to their owner, and the offscreen platform hands it to nobody.
        if (found && !found->isActiveWindow() && patience.hasExpired()) {
            found->activateWindow();
            patience.setRemainingTime(100);
        }
        return found && found->isActiveWindow();
    });
    if (!there)
        throw std::runtime_error("no window " + std::string(caption));
    return *found;
}

QAbstractButton& WindowDriver::button(desktop::Window& window, std::string_view caption)
{
    for (auto* button : window.findChildren<QAbstractButton*>())
        if (button->text() == desktop::qt(caption))
            return *button;
    throw std::runtime_error("no button " + std::string(caption));
}

void WindowDriver::click(desktop::Window& window, std::string_view caption)
{
    QTest::mouseClick(&button(window, caption), Qt::LeftButton);
}

void WindowDriver::press(desktop::Window& window, int key, Qt::KeyboardModifiers modifiers)
{
    QTest::keyClick(window.windowHandle(), Qt::Key(key), modifiers);
}

void WindowDriver::type(desktop::Window& window, const char* text)
{
    for (; *text; ++text)
        QTest::keyClick(window.windowHandle(), *text);
}
