#pragma once

#include "platform/events/Clock.h"

/// A clock on which pauses of a second take no time, so that a download's second try follows at once.
class HastyClock final : public events::Clock
{
public:
    /// How long a minute takes: the time limit of a download.
    events::milliseconds minute = std::chrono::minutes(1);

    Moment now() const override { return m_clock.now(); }
    events::milliseconds elapsed() const override { return m_clock.elapsed(); }
    AlarmId setAlarm(events::milliseconds delay, std::function<void()> callback) override
    {
        if (delay == std::chrono::seconds(1))
            delay = events::milliseconds(0);
        if (delay == std::chrono::minutes(1))
            delay = minute;
        return m_clock.setAlarm(delay, std::move(callback));
    }
    void cancelAlarm(AlarmId alarm) override { m_clock.cancelAlarm(alarm); }

private:
    events::SystemClock m_clock;
};
