#pragma once
// Dialogs as their user has them: opened by a task, then clicked and typed into.

#include <QAbstractButton>
#include <QApplication>
#include <QTest>
#include <QWindow>
#include <gmock/gmock.h>
#include <optional>

#include "platform/desktop/Strings.h"
#include "platform/desktop/Window.h"
#include "shared/settings/test/Installation.h"
#include "shared/settings/windows/SuiteScreen.h"

class Dialogs : public testing::Test
{
protected:
    Dialogs()
    {
        suite.screen = std::make_unique<SuiteScreen>(suite);
        suite.config.LogLevel = 0; // There is no server here.
    }

    /// Starts a task that asks the user; its answer comes with `answerOf`.
    template <class T>
    std::shared_ptr<std::optional<T>> start(Task<T> task)
    {
        auto answer = std::make_shared<std::optional<T>>();
        m_tasks.start(keep(std::move(task), answer));
        return answer;
    }
    void start(Task<void> task) { m_tasks.start(std::move(task)); }

    template <class T>
    static T answerOf(const std::shared_ptr<std::optional<T>>& answer)
    {
        if (!QTest::qWaitFor([&] { return answer->has_value(); }))
            throw std::runtime_error("no answer");
        return **answer;
    }

    static std::vector<desktop::Window*> shown()
    {
        std::vector<desktop::Window*> windows = desktop::loadedWindows();
        std::erase_if(windows, [](desktop::Window* window) { return !window->isVisible(); });
        return windows;
    }

    /// The shown window of that caption, once it has the keyboard.
    static desktop::Window& dialog(std::string_view caption)
    {
        desktop::Window* found = nullptr;
        bool there = QTest::qWaitFor([&] {
            for (desktop::Window* window : shown())
                if (window->caption() == caption)
                    found = window;
            if (found && QGuiApplication::platformName() == QLatin1String("offscreen"))
                found->activateWindow(); // as a window manager does when the one above it goes
            return found && found->isActiveWindow();
        });
        if (!there)
            throw std::runtime_error("no window " + std::string(caption));
        QTest::qWait(1); // Its activation comes from the event loop.
        return *found;
    }
    static desktop::Window& message() { return dialog("Brackmoor - Message"); }

    static QAbstractButton& button(desktop::Window& window, std::string_view caption)
    {
        for (auto* button : window.findChildren<QAbstractButton*>())
            if (button->text() == desktop::qt(caption))
                return *button;
        throw std::runtime_error("no button " + std::string(caption));
    }
    static void click(desktop::Window& window, std::string_view caption)
    {
        QTest::mouseClick(&button(window, caption), Qt::LeftButton);
    }
    static void press(desktop::Window& window, int key, Qt::KeyboardModifiers modifiers = {})
    {
        QTest::keyClick(window.windowHandle(), Qt::Key(key), modifiers);
    }
    static void type(desktop::Window& window, const char* text)
    {
        for (; *text; ++text)
            QTest::keyClick(window.windowHandle(), *text);
    }

    Installation installation;
    Suite suite{installation.root(), installation.clock};

private:
    template <class T>
    static Task<void> keep(Task<T> task, std::shared_ptr<std::optional<T>> answer)
    {
        T result = co_await task;
        answer->emplace(std::move(result));
    }

    events::Tasks m_tasks;
};
