#pragma once
// What a menu line, a status panel or a key does: a plain function, or one that returns the task to be started.
//
//     [this] { copy(); }
//     [this] { return save(); } // a Task<void>; the lambda itself is no coroutine

#include <functional>
#include <type_traits>
#include <utility>

#include "platform/events/Task.h"

namespace desktop {

/// The function takes all the arguments or none.
template <class... Arguments>
class ActionOf
{
public:
    ActionOf() = default;

    template <class Function>
    requires std::is_invocable_v<Function&, Arguments...> ActionOf(Function function)
    {
        using Result = std::invoke_result_t<Function&, Arguments...>;
        if constexpr (std::is_same_v<Result, Task<void>>) {
            m_task = std::move(function);
        } else {
            static_assert(std::is_void_v<Result>, "An action returns nothing, or a Task<void>.");
            m_plain = std::move(function);
        }
    }

    template <class Function>
    requires(!std::is_invocable_v<Function&, Arguments...> && std::is_invocable_v<Function&>)
        ActionOf(Function function)
        : ActionOf([function](Arguments...) mutable { return function(); })
    {
    }

    explicit operator bool() const { return m_plain || m_task; }
    bool waits() const { return bool(m_task); }

    /// Carries it out, or starts its task among `tasks`, which may be null for one that doesn't wait.
    void run(events::Tasks* tasks, Arguments... arguments) const
    {
        if (m_plain)
            m_plain(arguments...);
        else if (m_task)
            tasks->start(m_task(arguments...));
    }

    /// Carries it out to its end. The action outlives the task.
    Task<void> await(Arguments... arguments) const
    {
        if (m_plain)
            m_plain(arguments...);
        else if (m_task)
            co_await m_task(arguments...);
    }

private:
    std::function<void(Arguments...)> m_plain;
    std::function<Task<void>(Arguments...)> m_task;
};

using Action = ActionOf<>;

}
