#include "wholeday/probe/PacedClock.h"

#include <algorithm>
#include <cmath>

namespace probe {

PacedClock::PacedClock()
{
    m_timer.setSingleShot(true);
    m_timer.setTimerType(Qt::PreciseTimer);
    QObject::connect(&m_timer, &QTimer::timeout, [this] { ringWhatIsDue(); });
}

void PacedClock::follow(const Pace& pace, std::int64_t asleep)
{
    m_pace = pace;
    m_asleep = asleep;
    ringWhatIsDue();
}

std::int64_t PacedClock::time() const
{
    if (m_ringing)
        return m_told;
    // Time doesn't pass an alarm that is still to go off.
    const std::int64_t time = m_alarms.empty() ? m_pace.now() : std::min(m_pace.now(), m_alarms.begin()->first);
    return m_told = std::max(m_told, time);
}

events::Clock::AlarmId PacedClock::setAlarm(events::milliseconds delay, std::function<void()> callback)
{
    m_alarms.emplace(time() + std::max<std::int64_t>(delay.count(), 1), Alarm{++m_lastId, std::move(callback)});
    waitForNext();
    return m_lastId;
}

void PacedClock::cancelAlarm(AlarmId alarm)
{
    std::erase_if(m_alarms, [&](const auto& entry) { return entry.second.id == alarm; });
}

void PacedClock::ringWhatIsDue()
{
    m_ringing = true;
    for (const std::int64_t end = m_pace.now(); !m_alarms.empty() && m_alarms.begin()->first <= end;) {
        auto due = m_alarms.extract(m_alarms.begin());
        m_told = std::max(m_told, due.key());
        due.mapped().callback();
    }
    m_ringing = false;
    waitForNext();
}

void PacedClock::waitForNext()
{
    if (m_alarms.empty() || m_ringing)
        return;
    const double wait = std::ceil(double(m_alarms.begin()->first - m_pace.now()) / m_pace.speed);
    m_timer.start(int(std::clamp(wait, 0.0, 3'600'000.0)));
}

}
