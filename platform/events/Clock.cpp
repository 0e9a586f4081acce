#include "platform/events/Clock.h"

#include <algorithm>
#include <ctime>
#include <limits>
#include <unordered_map>

#include <QTimer>

#include "platform/events/Faults.h"

namespace events {

struct SystemClock::Alarms {
    std::unordered_map<AlarmId, std::unique_ptr<QTimer>> timers;
    AlarmId lastId = 0;
};

SystemClock::SystemClock() : m_alarms(std::make_unique<Alarms>()) {}
SystemClock::~SystemClock() = default;

Moment SystemClock::now() const
{
    auto now = std::chrono::system_clock::now();
    auto stamp = std::chrono::system_clock::to_time_t(now);
    std::tm local{};
    localtime_r(&stamp, &local);
    auto sinceEpoch = std::chrono::duration_cast<milliseconds>(now.time_since_epoch());
    return Moment(sinceEpoch + std::chrono::seconds(local.tm_gmtoff));
}

milliseconds SystemClock::elapsed() const
{
    return std::chrono::duration_cast<milliseconds>(std::chrono::steady_clock::now().time_since_epoch());
}

Clock::AlarmId SystemClock::setAlarm(milliseconds delay, std::function<void()> callback)
{
    AlarmId id = ++m_alarms->lastId;
    auto timer = std::make_unique<QTimer>();
    timer->setSingleShot(true);
    timer->setTimerType(Qt::PreciseTimer);
    QObject::connect(timer.get(), &QTimer::timeout, [this, id, callback = std::move(callback)] {
        // The timer can't be deleted inside its own signal, and the callback may cancel this very alarm.
        auto found = m_alarms->timers.find(id);
        if (found == m_alarms->timers.end())
            return;
        found->second.release()->deleteLater();
        m_alarms->timers.erase(found);
        auto step = callback;
        guarded(step);
    });
    // A time that has passed is due now; Qt counts in an int, and never comes back to a time below 0.
    timer->start(std::clamp(delay, milliseconds(0), milliseconds(std::numeric_limits<int>::max())));
    m_alarms->timers.emplace(id, std::move(timer));
    return id;
}

void SystemClock::cancelAlarm(AlarmId alarm)
{
    m_alarms->timers.erase(alarm);
}

Clock::AlarmId TestClock::setAlarm(milliseconds delay, std::function<void()> callback)
{
    AlarmId id = ++m_lastId;
    m_alarms.emplace(m_elapsed + delay, Alarm{id, std::move(callback)});
    return id;
}

void TestClock::cancelAlarm(AlarmId alarm)
{
    for (auto it = m_alarms.begin(); it != m_alarms.end(); ++it) {
        if (it->second.id == alarm) {
            m_alarms.erase(it);
            return;
        }
    }
}

void TestClock::advance(milliseconds time)
{
    auto end = m_elapsed + time;
    while (!m_alarms.empty() && m_alarms.begin()->first <= end) {
        auto due = m_alarms.extract(m_alarms.begin());
        auto step = std::max(due.key() - m_elapsed, milliseconds(0));
        m_now += step;
        m_elapsed += step;
        guarded(due.mapped().callback);
    }
    m_now += end - m_elapsed;
    m_elapsed = end;
}

void Timer::setInterval(milliseconds interval)
{
    m_interval = interval;
    arm();
}

void Timer::setEnabled(bool enabled)
{
    if (m_enabled == enabled)
        return;
    m_enabled = enabled;
    arm();
}

void Timer::start(milliseconds interval)
{
    m_interval = interval;
    m_enabled = true;
    arm();
}

void Timer::arm()
{
    if (m_alarm)
        m_clock.cancelAlarm(std::exchange(m_alarm, 0));
    if (!m_enabled || m_interval <= milliseconds(0))
        return;
    m_alarm = m_clock.setAlarm(m_interval, [this] {
        m_alarm = 0;
        arm(); // Before the tick: it may stop the timer, or destroy it.
        auto tick = m_tick;
        tick();
    });
}

}
