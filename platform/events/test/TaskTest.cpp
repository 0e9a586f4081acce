#include "platform/events/Task.h"

#include <gtest/gtest.h>
#include <string>

#include "platform/text/Error.h"

using namespace events;
using namespace std::chrono_literals;

namespace {

struct Trace {
    std::string* log;
    std::string name;
    ~Trace() { *log += name; }
};

Task<int> half(Clock& clock, int value)
{
    co_await pause(clock, 1s);
    if (value % 2)
        throw Error(7, "odd");
    co_return value / 2;
}

Task<void> halves(Clock& clock, int value, std::string* log)
{
    Trace outer{log, "outer "};
    try {
        *log += std::to_string(co_await half(clock, value)) + " ";
    } catch (const Error& error) {
        *log += error.description() + " ";
    }
    Trace inner{log, "inner "};
    co_await pause(clock, 1s);
    *log += "end ";
}

TEST(Task, ReturnsValuesAndErrorsThroughAwait)
{
    TestClock clock;
    std::string log;
    Tasks tasks;
    tasks.start(halves(clock, 8, &log));
    EXPECT_EQ(log, "");
    clock.advance(1s);
    EXPECT_EQ(log, "4 ");
    clock.advance(1s);
    EXPECT_EQ(log, "4 end inner outer ");
    EXPECT_TRUE(tasks.idle());

    log.clear();
    tasks.start(halves(clock, 7, &log));
    clock.advance(2s);
    EXPECT_EQ(log, "odd end inner outer ");
}

TEST(Task, EndsWithItsOwnerWhereverItWaits)
{
    TestClock clock;
    std::string log;
    {
        Tasks tasks;
        tasks.start(halves(clock, 8, &log));
        clock.advance(1s);
    }
    EXPECT_EQ(log, "4 inner outer ");
    EXPECT_FALSE(clock.hasAlarms());
}

Task<void> endOwner(std::unique_ptr<Tasks>* owner, Clock& clock, std::string* log)
{
    Trace trace{log, "gone "};
    co_await pause(clock, 1s);
    owner->reset(); // As a window that closes itself does.
    *log += "still here ";
    co_await pause(clock, 1s);
    *log += "never ";
}

TEST(Task, MayEndItsOwnOwner)
{
    TestClock clock;
    std::string log;
    auto tasks = std::make_unique<Tasks>();
    tasks->start(endOwner(&tasks, clock, &log));
    clock.advance(5s);
    EXPECT_EQ(log, "still here gone ");
}

Task<void> keepOwner(std::unique_ptr<Tasks>, Clock& clock, std::string* log)
{
    Trace trace{log, "gone "};
    co_await pause(clock, 1s);
}

TEST(Task, MayKeepItsOwnOwner)
{
    TestClock clock;
    std::string log;
    auto owner = std::make_unique<Tasks>();
    Tasks& tasks = *owner;
    tasks.start(keepOwner(std::move(owner), clock, &log));
    tasks.stop();
    EXPECT_EQ(log, "gone ");
}

Task<int> ready(int value)
{
    co_return value;
}

Task<long> sum(int count)
{
    long total = 0;
    for (int i = 0; i < count; ++i)
        total += co_await ready(i);
    co_return total;
}

TEST(Task, LongLoopsOfReadyTasksDoNotGrowTheStack)
{
    EXPECT_EQ(runToEnd(sum(1'000'000)), 499999500000L);
}

TEST(Task, UncaughtErrorReachesTheFaultHandler)
{
    TestClock clock;
    std::string fault;
    setFaultHandler([&](std::exception_ptr error) {
        try {
            std::rethrow_exception(error);
        } catch (const std::exception& e) {
            fault = e.what();
        }
    });
    struct Local {
        static Task<void> run(Clock& clock) { co_await half(clock, 3); }
    };
    Tasks tasks;
    tasks.start(Local::run(clock));
    clock.advance(1s);
    EXPECT_EQ(fault, "odd");
    EXPECT_TRUE(tasks.idle());
    setFaultHandler({});
}

Task<void> takeAnswer(Answer<std::string> answer, std::string* log)
{
    *log += co_await answer;
}

TEST(Task, AnswerIsGivenOnceAndMayComeFirstOrLate)
{
    std::string log;
    Answer<std::string> early;
    early.give("a");
    early.give("b");
    Answer<std::string> late;
    {
        Tasks tasks;
        tasks.start(takeAnswer(early, &log));
        tasks.start(takeAnswer(late, &log));
        EXPECT_TRUE(late.awaited());
    }
    EXPECT_FALSE(late.awaited());
    late.give("c");
    EXPECT_EQ(log, "a");
}

Task<void> realWait()
{
    SystemClock clock;
    co_await nextTurn();
    co_await pause(clock, -1ms); // what is left of a time that has passed
    int asked = 0;
    bool held = co_await until(
        clock, [&] { return ++asked == 3; }, 1ms);
    EXPECT_TRUE(held);
    EXPECT_FALSE(co_await until(
        clock, [] { return false; }, 1ms, 5ms));
}

TEST(Task, RunsOnTheRealEventLoop)
{
    runToEnd(realWait());
}

TEST(Timer, TicksWhileOnAndNotAtIntervalZero)
{
    TestClock clock;
    int ticks = 0;
    Timer timer(clock, [&] { ++ticks; });
    timer.start(7s);
    clock.advance(22s);
    EXPECT_EQ(ticks, 3);
    timer.setInterval(0s);
    clock.advance(60s);
    EXPECT_EQ(ticks, 3);
    timer.setInterval(10s); // Still enabled: it goes on.
    clock.advance(10s);
    EXPECT_EQ(ticks, 4);
    timer.stop();
    clock.advance(60s);
    EXPECT_EQ(ticks, 4);
}

TEST(Timer, MayBeDestroyedByItsOwnTick)
{
    TestClock clock;
    std::unique_ptr<Timer> timer;
    int ticks = 0;
    timer = std::make_unique<Timer>(clock, [&] {
        ++ticks;
        timer.reset();
    });
    timer->start(1s);
    clock.advance(5s);
    EXPECT_EQ(ticks, 1);
    EXPECT_FALSE(clock.hasAlarms());
}

}
