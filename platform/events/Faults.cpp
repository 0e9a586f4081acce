#include "platform/events/Faults.h"

#include <cstdio>

namespace events {

namespace {
FaultHandler& handler()
{
    static FaultHandler instance;
    return instance;
}
}

void setFaultHandler(FaultHandler replacement)
{
    handler() = std::move(replacement);
}

void reportFault(std::exception_ptr fault) noexcept
{
    try {
        if (handler())
            return handler()(fault);
        std::rethrow_exception(fault);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
    } catch (...) {
        std::fprintf(stderr, "unknown fault\n");
    }
}

}
