#pragma once
// The suite's clock. Whatever needs the time or waits for it is given a Clock, so that a test can set it and let hours
// pass without sleeping.

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>

#include "platform/text/Dates.h"

namespace events {

using std::chrono::milliseconds;

class Clock
{
public:
    virtual ~Clock() = default;

    /// The computer's local time. It can jump, when the user or the network sets it.
    virtual Moment now() const = 0;

    /// Time since some fixed point, which never jumps: for measuring and waiting.
    virtual milliseconds elapsed() const = 0;

    using AlarmId = std::int64_t;

    /// Calls back once, from the event loop, after `delay`. The callback may set and cancel alarms.
    virtual AlarmId setAlarm(milliseconds delay, std::function<void()> callback) = 0;
    virtual void cancelAlarm(AlarmId alarm) = 0;
};

/// The computer's own clock; alarms come from Qt's event loop.
class SystemClock final : public Clock
{
public:
    SystemClock();
    ~SystemClock() override;
    Moment now() const override;
    milliseconds elapsed() const override;
    AlarmId setAlarm(milliseconds delay, std::function<void()> callback) override;
    void cancelAlarm(AlarmId alarm) override;

private:
    struct Alarms;
    std::unique_ptr<Alarms> m_alarms;
};

/// A clock that stands still until a test moves it.
class TestClock final : public Clock
{
public:
    explicit TestClock(Moment start = text::moment(2026, 12, 24, 10, 30)) : m_now(start) {}

    Moment now() const override { return m_now; }
    milliseconds elapsed() const override { return m_elapsed; }
    AlarmId setAlarm(milliseconds delay, std::function<void()> callback) override;
    void cancelAlarm(AlarmId alarm) override;

    /// Lets time pass; each alarm on the way goes off at its own moment, in order.
    void advance(milliseconds time);
    /// The computer's time is set; waiting is not affected.
    void set(Moment now) { m_now = now; }
    bool hasAlarms() const { return !m_alarms.empty(); }

private:
    struct Alarm {
        AlarmId id;
        std::function<void()> callback;
    };
    Moment m_now;
    milliseconds m_elapsed{0};
    std::multimap<milliseconds, Alarm> m_alarms;
    AlarmId m_lastId = 0;
};

/// Repeats a step at an interval while it is on. An interval of 0 is off, whatever `enabled` says.
class Timer
{
public:
    Timer(Clock& clock, std::function<void()> tick) : m_clock(clock), m_tick(std::move(tick)) {}
    ~Timer() { stop(); }
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;

    /// Changing the interval or switching on begins a whole new interval.
    void setInterval(milliseconds interval);
    milliseconds interval() const { return m_interval; }
    void setEnabled(bool enabled);
    bool enabled() const { return m_enabled; }
    void start(milliseconds interval);
    void stop() { setEnabled(false); }

private:
    void arm();

    Clock& m_clock;
    std::function<void()> m_tick;
    milliseconds m_interval{0};
    bool m_enabled = false;
    Clock::AlarmId m_alarm = 0;
};

}
