#pragma once

#include <functional>

#include "platform/programs/Sockets.h"

namespace programs {

/// Turns the signals that ask a process to end into a call from the event loop. One per process.
class EndSignal
{
public:
    explicit EndSignal(std::function<void()> callback);
    ~EndSignal();

private:
    Readable m_event;
};

}
