#pragma once

#include <optional>
#include <string>

#include "platform/events/Task.h"
#include "platform/text/Error.h"

class Suite;

/// Runs the task. Its error comes back instead of being thrown, since a handler of errors can't wait.
Task<std::optional<Error>> errorOf(Task<void> task);

/// Runs the task; an error of it is told behind `prefix`.
Task<void> tellingErrors(Suite& suite, std::string prefix, Task<void> task);
/// The same as "Error 13 (its description)".
Task<void> tellingNumberedErrors(Suite& suite, Task<void> task);
