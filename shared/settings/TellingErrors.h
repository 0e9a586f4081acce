#pragma once

#include <optional>
#include <string>

#include "platform/events/Task.h"
#include "platform/text/Error.h"

class Suite;

/// Runs the task. Its error is returned instead of thrown, since a `catch` block can't `co_await`.
Task<std::optional<Error>> errorOf(Task<void> task);

/// Runs the task, and tells the user of its error: `prefix`, then the description.
Task<void> tellingErrors(Suite& suite, std::string prefix, Task<void> task);
/// The same, but the user reads "Error 13 (the description)".
Task<void> tellingNumberedErrors(Suite& suite, Task<void> task);
