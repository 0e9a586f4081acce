#pragma once
// Where everything ends that nobody caught: an error that leaves a task or an event handler.

#include <exception>
#include <functional>

namespace events {

/// Receives what left a task or an event handler. The program sets it once, when it starts, to log the fault and show
/// it; until then faults go to standard error. One per process, like the handler for termination, because a fault may
/// come from a place that knows no object of the suite.
using FaultHandler = std::function<void(std::exception_ptr)>;
void setFaultHandler(FaultHandler handler);

void reportFault(std::exception_ptr fault) noexcept;

/// Runs one step of an event handler; what it throws is reported instead of reaching the event loop.
template <class Step>
void guarded(Step&& step) noexcept
{
    try {
        step();
    } catch (...) {
        reportFault(std::current_exception());
    }
}

}
