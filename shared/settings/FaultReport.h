#pragma once
// Where errors end that left a task or an event handler: in the local log, and in one message box, however often the
// same trouble comes back while it is open. main() makes it right after the Suite.

#include <exception>
#include <string>

#include "platform/events/Task.h"

class Suite;

class FaultReport
{
public:
    explicit FaultReport(Suite& suite);
    ~FaultReport();
    FaultReport(const FaultReport&) = delete;
    FaultReport& operator=(const FaultReport&) = delete;

private:
    void report(const std::exception_ptr& fault);
    Task<void> show(std::string description);

    Suite& m_suite;
    bool m_showing = false;
    events::Tasks m_tasks;
};
