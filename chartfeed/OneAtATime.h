#pragma once
// Lets one task at a time through a stretch of code that waits:
//
//     const auto turn = co_await m_pass.enter();

#include <memory>

#include "platform/events/Task.h"

namespace chartfeed {

class OneAtATime
{
public:
    struct Leave {
        void operator()(bool* busy) const { *busy = false; }
    };
    using Turn = std::unique_ptr<bool, Leave>;

    Task<Turn> enter()
    {
        // A waiting task asks again and again instead of being woken: a turn also ends when its window goes, and then
        // no task may go on.
        while (m_busy)
            co_await events::pause(m_clock, events::milliseconds(20));
        m_busy = true;
        co_return Turn(&m_busy);
    }
    bool busy() const { return m_busy; }

private:
    bool m_busy = false;
    events::SystemClock m_clock;
};

}
