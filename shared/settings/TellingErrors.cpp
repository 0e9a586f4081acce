#include "shared/settings/TellingErrors.h"

#include "shared/settings/Suite.h"

Task<std::optional<Error>> errorOf(Task<void> task)
try {
    co_await task;
    co_return std::nullopt;
} catch (const Error& error) {
    co_return error;
}

Task<void> tellingErrors(Suite& suite, std::string prefix, Task<void> task)
{
    if (const std::optional<Error> error = co_await errorOf(std::move(task)))
        co_await suite.tell(prefix + error->description());
}

Task<void> tellingNumberedErrors(Suite& suite, Task<void> task)
{
    if (const std::optional<Error> error = co_await errorOf(std::move(task)))
        co_await suite.tell("Error " + std::to_string(error->number()) + " (" + error->description() + ")");
}
