#pragma once
// Windows as their user has them: opened by a task, then clicked and typed into. A fixture inherits it.

#include <QAbstractButton>
#include <QApplication>
#include <QTest>
#include <QWindow>
#include <optional>

#include "platform/desktop/Strings.h"
#include "platform/desktop/Window.h"
#include "testing/Waiting.h"

class WindowDriver
{
public:
    /// Starts a task that asks the user; its answer comes with `answerOf`.
    template <class T>
    std::shared_ptr<std::optional<T>> start(Task<T> task)
    {
        auto answer = std::make_shared<std::optional<T>>();
        m_tasks.start(keep(std::move(task), answer));
        return answer;
    }
    void start(Task<void> task) { m_tasks.start(std::move(task)); }
    /// Ends those tasks. A fixture whose members they use does it in its destructor.
    void stop() { m_tasks.stop(); }

    template <class T>
    static T answerOf(const std::shared_ptr<std::optional<T>>& answer)
    {
        if (!waitFor([&] { return answer->has_value(); }))
            throw std::runtime_error("no answer");
        return **answer;
    }

    static std::vector<desktop::Window*> shown();
    /// The shown window of that caption, once it has the keyboard.
    static desktop::Window& dialog(std::string_view caption);
    static desktop::Window& message() { return dialog("Brackmoor - Message"); }

    static QAbstractButton& button(desktop::Window& window, std::string_view caption);
    static void click(desktop::Window& window, std::string_view caption);
    static void press(desktop::Window& window, int key, Qt::KeyboardModifiers modifiers = {});
    static void type(desktop::Window& window, const char* text);

private:
    template <class T>
    static Task<void> keep(Task<T> task, std::shared_ptr<std::optional<T>> answer)
    {
        answer->emplace(co_await task);
    }

    events::Tasks m_tasks;
};
