#pragma once
// Waiting without blocking. A function that may let events run returns Task<T> and is called with `co_await`; the
// window goes on working meanwhile. An event handler starts one with its owner's Tasks:
//
//     Task<void> frmNote::refresh()
//     {
//         std::string quote = co_await m_suite.request.GetText(address);   // an error is thrown here, as by any call
//         show(quote);
//     }
//     ...
//     m_tasks.start(refresh());
//
// The owner keeps `events::Tasks m_tasks` as its LAST member: when it goes, its tasks end wherever they wait, and their
// locals are destroyed in order. Arguments are taken by value, because the caller's may be gone after the first wait.
// A task doesn't run before it is awaited or started. Coroutines are named functions, not lambdas with captures.

#include <coroutine>
#include <exception>
#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "platform/events/Clock.h"
#include "platform/events/Faults.h"

namespace events {

class Tasks;
template <class T>
class Task;

namespace detail {

/// One started task with everything that it awaits. Only `resume` enters its code, so it knows when nothing of it is on
/// the stack and it can be destroyed.
struct Root {
    std::coroutine_handle<> top;
    Tasks* owner = nullptr;
    std::list<std::unique_ptr<Root>>::iterator place;
    bool running = false;

    void resume(std::coroutine_handle<> waiting);
};

struct PromiseBase {
    Root* root = nullptr;
    std::coroutine_handle<> parent; // set once the caller waits for this one
    std::exception_ptr error;

    std::suspend_always initial_suspend() noexcept { return {}; }
    void unhandled_exception() noexcept { error = std::current_exception(); }

    struct Final {
        bool await_ready() noexcept { return false; }
        template <class Promise>
        void await_suspend(std::coroutine_handle<Promise> self) noexcept
        {
            // The caller destroys this frame as it goes on: nothing may be touched after this call.
            if (auto parent = self.promise().parent)
                parent.resume();
        }
        void await_resume() noexcept {}
    };
    Final final_suspend() noexcept { return {}; }
};

template <class T>
struct Promise : PromiseBase {
    std::optional<T> value;
    Task<T> get_return_object();
    template <class U>
    void return_value(U&& result)
    {
        value.emplace(std::forward<U>(result));
    }
    T take() { return std::move(*value); }
};

template <>
struct Promise<void> : PromiseBase {
    Task<void> get_return_object();
    void return_void() {}
    void take() {}
};

}

template <class T = void>
class [[nodiscard]] Task
{
public:
    using promise_type = detail::Promise<T>;

    explicit Task(std::coroutine_handle<promise_type> handle) : m_handle(handle) {}
    Task(Task&& other) noexcept : m_handle(std::exchange(other.m_handle, {})) {}
    Task& operator=(Task&& other) noexcept
    {
        std::swap(m_handle, other.m_handle);
        return *this;
    }
    ~Task()
    {
        if (m_handle)
            m_handle.destroy();
    }

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> caller)
    {
        auto& promise = m_handle.promise();
        promise.root = caller.promise().root;
        m_handle.resume();
        if (m_handle.done())
            return false; // It never waited: the caller goes on without growing the stack.
        promise.parent = caller;
        return true;
    }
    T await_resume()
    {
        if (m_handle.promise().error)
            std::rethrow_exception(m_handle.promise().error);
        return m_handle.promise().take();
    }

private:
    friend class Tasks;
    std::coroutine_handle<promise_type> m_handle;
};

template <class T>
Task<T> detail::Promise<T>::get_return_object()
{
    return Task<T>(std::coroutine_handle<Promise<T>>::from_promise(*this));
}
inline Task<void> detail::Promise<void>::get_return_object()
{
    return Task<void>(std::coroutine_handle<Promise<void>>::from_promise(*this));
}

/// The running tasks of one owner. An error that leaves a task goes to the fault handler.
class Tasks
{
public:
    Tasks() = default;
    ~Tasks();
    Tasks(const Tasks&) = delete;
    Tasks& operator=(const Tasks&) = delete;

    /// Runs the task up to its first wait, then returns.
    void start(Task<void> task);
    /// For work that must not overlap: drops the task while another one runs.
    void startIfIdle(Task<void> task)
    {
        if (idle())
            start(std::move(task));
    }

    /// Ends all tasks where they wait. One that is on the stack right now (it is the caller) ends at its next wait.
    void stop();

    bool idle() const { return m_roots.empty(); }

private:
    friend struct detail::Root;
    std::list<std::unique_ptr<detail::Root>> m_roots;
};

/// A value that comes later: from a reply, a click, an answered dialog. Whoever makes it keeps a copy and gives the
/// value once; one task awaits it. Giving again, or when nobody waits any more, does nothing.
template <class T>
class Answer
{
    struct State;

public:
    Answer() : m_state(std::make_shared<State>()) {}

    void give(T value) const
    {
        auto state = m_state; // The task that goes on may destroy this object.
        if (state->value || state->error)
            return;
        state->value.emplace(std::move(value));
        state->wake();
    }
    void fail(std::exception_ptr error) const
    {
        auto state = m_state;
        if (state->value || state->error)
            return;
        state->error = error;
        state->wake();
    }
    bool given() const { return m_state->value || m_state->error; }
    /// Whether a task waits for it now.
    bool awaited() const { return m_state->root != nullptr; }

    struct Awaiter {
        std::shared_ptr<typename Answer::State> state;
        bool await_ready() const noexcept { return state->value || state->error; }
        template <class Promise>
        void await_suspend(std::coroutine_handle<Promise> waiting)
        {
            state->waiting = waiting;
            state->root = waiting.promise().root;
        }
        T await_resume()
        {
            state->root = nullptr;
            if (state->error)
                std::rethrow_exception(state->error);
            return std::move(*state->value);
        }
        explicit Awaiter(std::shared_ptr<typename Answer::State> shared) : state(std::move(shared)) {}
        Awaiter(const Awaiter&) = delete;
        ~Awaiter() { state->root = nullptr; } // The task ended here: a late value finds nobody.
    };
    Awaiter operator co_await() const { return Awaiter(m_state); }

private:
    struct State {
        std::optional<T> value;
        std::exception_ptr error;
        std::coroutine_handle<> waiting;
        detail::Root* root = nullptr;
        void wake()
        {
            if (auto* task = std::exchange(root, nullptr))
                task->resume(waiting);
        }
    };
    std::shared_ptr<State> m_state;
};

/// Waits for a time.
Task<void> pause(Clock& clock, milliseconds time);

/// Lets the event loop handle what is due, then goes on. For long loops.
Task<void> nextTurn();

/// Waits until a condition holds, asking it again at an interval. False when `limit` (0 is none) passed first.
Task<bool> until(Clock& clock, std::function<bool()> condition, milliseconds interval = milliseconds(50),
                 milliseconds limit = milliseconds(0));

/// Something that happens again and again; any number of tasks wait for its next time.
class Signal
{
public:
    Task<void> next();
    void fire();

private:
    std::vector<Answer<bool>> m_waiting;
};

/// Runs one task to its end, with an event loop of its own: for main() and for tests, never for windows.
/// A task that takes longer than `limit` in real time is an error.
void runToEnd(Task<void> task, milliseconds limit = milliseconds(60000));

namespace detail {
template <class T>
Task<void> keepResult(Task<T> task, std::optional<T>* result)
{
    result->emplace(co_await task);
}
}

template <class T>
T runToEnd(Task<T> task, milliseconds limit = milliseconds(60000))
{
    std::optional<T> result;
    runToEnd(detail::keepResult(std::move(task), &result), limit);
    return std::move(*result);
}

}

using events::Task;
