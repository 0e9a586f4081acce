#include "shared/settings/TellingErrors.h"

#include "platform/text/Error.h"
#include "shared/settings/Suite.h"

Task<void> tellingErrors(Suite& suite, std::string prefix, Task<void> task)
{
    std::string failure;
    try {
        co_return co_await task;
    } catch (const Error& error) {
        failure = error.description();
    }
    co_await suite.tell(prefix + failure);
}

Task<void> tellingNumberedErrors(Suite& suite, Task<void> task)
{
    std::string failure;
    try {
        co_return co_await task;
    } catch (const Error& error) {
        failure = "Error " + std::to_string(error.number()) + " (" + error.description() + ")";
    }
    co_await suite.tell(failure);
}
