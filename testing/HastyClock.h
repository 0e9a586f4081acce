#pragma once

#include "platform/events/Clock.h"

/// The computer's clock for tests that talk to the local server, which answers in real time: the pauses between tries
/// take no time, and time limits can run faster.
class HastyClock final : public events::Clock
{
public:
    struct Haste {
        int speed = 1;
        bool skipsPauses = true; // those of up to three seconds
    };
    HastyClock() = default;
    explicit HastyClock(Haste haste) : m_haste(haste) {}

    /// Sets the speed of `elapsed`, and of the alarms that are set from now on.
    void speed(int times)
    {
        m_elapsedBefore = elapsed();
        m_since = m_clock.elapsed();
        m_haste.speed = times;
    }

    Moment now() const override { return m_clock.now(); }
    events::milliseconds elapsed() const override
    {
        return m_elapsedBefore + (m_clock.elapsed() - m_since) * m_haste.speed;
    }
    AlarmId setAlarm(events::milliseconds delay, std::function<void()> callback) override
    {
        bool skipped = m_haste.skipsPauses && delay <= std::chrono::seconds(3);
        return m_clock.setAlarm(skipped ? events::milliseconds(0) : delay / m_haste.speed, std::move(callback));
    }
    void cancelAlarm(AlarmId alarm) override { m_clock.cancelAlarm(alarm); }

private:
    Haste m_haste;
    events::SystemClock m_clock;
    events::milliseconds m_since{0};
    events::milliseconds m_elapsedBefore{0};
};
