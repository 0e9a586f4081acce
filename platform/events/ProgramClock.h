#pragma once
// The clock that a program's main() hands down. It is the computer's own. No setting or option changes that: only the
// tests' probe (wholeday/probe), a library that no installation holds, can put one in its place that is set and
// hurried.

#include "platform/events/Clock.h"

namespace events {

/// The property of the application object in which the probe leaves its `Clock*`, as a `void*`.
inline constexpr const char* probeClockProperty = "probeClock";

class ProgramClock final : public Clock
{
public:
    /// Needs the application object.
    ProgramClock();

    Moment now() const override { return m_clock.now(); }
    milliseconds elapsed() const override { return m_clock.elapsed(); }
    AlarmId setAlarm(milliseconds delay, std::function<void()> callback) override;
    void cancelAlarm(AlarmId alarm) override { m_clock.cancelAlarm(alarm); }

private:
    friend Clock& forAnswers(Clock& clock);
    SystemClock m_computer;
    Clock& m_clock;
};

/// The clock by which to wait for a server or another program: they answer no sooner because a program is hurried.
Clock& forAnswers(Clock& clock);

}
