#pragma once
// Passwords that keep users from the maker's own commands by mistake. They are never logged or shown.

#include <string>

#include "platform/events/Task.h"
#include "shared/settings/Defaults.h"

class Suite;
namespace desktop {
class Window;
}

namespace defaults {

inline constexpr Setting AdminPassword{"Keys", "AdminPassword", "vex"};
inline constexpr Setting FeederPassword{"Keys", "FeederPassword", "kor7"};

}

/// Whether the user typed exactly that password, which doesn't show meanwhile.
Task<bool> askPassword(const Suite& suite, desktop::Window* owner, std::string prompt, Setting password);
