#pragma once
// The files that hold a window's document: a list of code filters, a tracker.

#include <string>

#include "platform/desktop/Dialogs.h"

class Suite;

/// Asks where to save. The path ends in `ending` (".us"), in whatever case, and the user has agreed to replace a file
/// that is there. Empty when the user gave up.
Task<std::string> askWhereToSave(Suite& suite, desktop::Window* owner, desktop::FileQuestion question,
                                 std::string ending);
