#pragma once
// A program's clock as the test sets it. However far it jumps and however busy the machine is, every alarm on the way
// goes off at its own moment: a program that counts minutes misses none.

#include <QTimer>
#include <map>

#include "platform/events/Clock.h"
#include "wholeday/probe/Talk.h"

namespace probe {

class PacedClock final : public events::Clock
{
public:
    PacedClock();

    /// Takes over the test's pace, but never goes back in time. The computer has slept for `asleep` milliseconds in
    /// all.
    void follow(const Pace& pace, std::int64_t asleep);

    Moment now() const override { return Moment(events::milliseconds(time() + m_asleep)); }
    events::milliseconds elapsed() const override { return events::milliseconds(time()); }
    AlarmId setAlarm(events::milliseconds delay, std::function<void()> callback) override;
    void cancelAlarm(AlarmId alarm) override;

private:
    std::int64_t time() const;
    void ringWhatIsDue();
    void waitForNext();

    struct Alarm {
        AlarmId id;
        std::function<void()> callback;
    };
    std::multimap<std::int64_t, Alarm> m_alarms;
    AlarmId m_lastId = 0;
    Pace m_pace;
    std::int64_t m_asleep = 0;
    mutable std::int64_t m_told = 0; // the latest time that anybody was told
    bool m_ringing = false;
    QTimer m_timer;
};

}
