#pragma once

#include <string>

#include "platform/events/Task.h"

class Suite;

/// Runs the task; an error of it is told behind `prefix`.
Task<void> tellingErrors(Suite& suite, std::string prefix, Task<void> task);
/// The same as "Error 13 (its description)".
Task<void> tellingNumberedErrors(Suite& suite, Task<void> task);
