#include "platform/events/Task.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QTimer>

#include "platform/text/Error.h"

namespace events {

void detail::Root::resume(std::coroutine_handle<> waiting)
{
    bool nested = std::exchange(running, true);
    waiting.resume();
    running = nested;
    if (nested)
        return;

    if (top.done()) {
        auto error = std::coroutine_handle<Promise<void>>::from_address(top.address()).promise().error;
        auto self = owner ? std::move(*place) : std::unique_ptr<Root>(this);
        if (owner)
            owner->m_roots.erase(place);
        top.destroy();
        if (error)
            reportFault(error);
    } else if (!owner) {
        // Its owner went while the task was on the stack; now it waits, and can end.
        top.destroy();
        delete this;
    }
}

void Tasks::start(Task<void> task)
{
    auto handle = std::exchange(task.m_handle, {});
    m_roots.push_back(std::make_unique<detail::Root>());
    auto* root = m_roots.back().get();
    root->top = handle;
    root->owner = this;
    root->place = std::prev(m_roots.end());
    handle.promise().root = root;
    root->resume(handle);
}

Tasks::~Tasks()
{
    while (!m_roots.empty()) {
        auto root = std::move(m_roots.front());
        m_roots.pop_front();
        root->owner = nullptr;
        if (root->running)
            root.release(); // `resume` further up the stack ends it.
        else
            root->top.destroy();
    }
}

void Tasks::stop()
{
    // The tasks end apart from this object, which may be a local variable of one of them.
    Tasks ending;
    ending.m_roots.swap(m_roots);
    for (auto& root : ending.m_roots)
        root->owner = &ending;
}

namespace {
/// Cancels the alarm when the task that waits for it ends early.
struct Alarm {
    Clock& clock;
    Clock::AlarmId id;
    ~Alarm() { clock.cancelAlarm(id); }
};
}

Task<void> pause(Clock& clock, milliseconds time)
{
    Answer<bool> over;
    Alarm alarm{clock, clock.setAlarm(time, [over] { over.give(true); })};
    co_await over;
}

Task<void> nextTurn()
{
    Answer<bool> over;
    QTimer::singleShot(0, [over] { over.give(true); });
    co_await over;
}

Task<bool> until(Clock& clock, std::function<bool()> condition, milliseconds interval, milliseconds limit)
{
    auto start = clock.elapsed();
    while (!condition()) {
        if (limit > milliseconds(0) && clock.elapsed() - start >= limit)
            co_return false;
        co_await pause(clock, interval);
    }
    co_return true;
}

Task<void> Signal::next()
{
    Answer<bool> fired;
    m_waiting.push_back(fired);
    co_await fired;
}

void Signal::fire()
{
    for (auto& waiting : std::exchange(m_waiting, {}))
        waiting.give(true);
}

namespace {
Task<void> watch(Task<void> task, QEventLoop* loop, std::exception_ptr* error, bool* done)
{
    try {
        co_await task;
    } catch (...) {
        *error = std::current_exception();
    }
    *done = true;
    loop->quit();
}
}

void runToEnd(Task<void> task, milliseconds limit)
{
    if (!QCoreApplication::instance())
        throw Error(errors::invalidArgument, "runToEnd needs an application object");
    QEventLoop loop;
    std::exception_ptr error;
    bool done = false;
    Tasks tasks;
    tasks.start(watch(std::move(task), &loop, &error, &done));
    if (!done) {
        QTimer::singleShot(limit, &loop, &QEventLoop::quit);
        loop.exec();
    }
    if (!done)
        throw Error(errors::invalidArgument, "the task did not end in time");
    if (error)
        std::rethrow_exception(error);
}

}
