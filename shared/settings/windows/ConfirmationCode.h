#pragma once

#include "platform/events/Task.h"

namespace desktop {
class Window;
}
class Suite;

/// For commands that need care: the user has to read a code of so many characters and type it. Administrators pass
/// without it. False when the user gave up.
Task<bool> AskConfirmationCode(Suite& suite, int length, desktop::Window* owner = nullptr);
