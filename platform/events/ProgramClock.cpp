#include "platform/events/ProgramClock.h"

#include <QCoreApplication>
#include <QVariant>

#include "platform/events/Faults.h"

namespace events {

namespace {

Clock& probeClockOr(Clock& computer)
{
    auto* probe = static_cast<Clock*>(QCoreApplication::instance()->property(probeClockProperty).value<void*>());
    return probe ? *probe : computer;
}

}

ProgramClock::ProgramClock() : m_clock(probeClockOr(m_computer)) {}

Clock::AlarmId ProgramClock::setAlarm(milliseconds delay, std::function<void()> callback)
{
    if (&m_clock == &m_computer)
        return m_computer.setAlarm(delay, std::move(callback));
    // The probe doesn't know the program's fault handler.
    return m_clock.setAlarm(delay, [callback = std::move(callback)] { guarded(callback); });
}

Clock& forAnswers(Clock& clock)
{
    auto* program = dynamic_cast<ProgramClock*>(&clock);
    return program ? program->m_computer : clock;
}

}
