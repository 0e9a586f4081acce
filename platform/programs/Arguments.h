#pragma once

#include <vector>

#include "platform/programs/Launch.h"

namespace programs {

/// As `start`, for an outside program that takes several arguments. Each reaches it as it is.
/// `note` is for that one process: other users can read a command line, but not this.
void startWith(const std::string& program, const std::vector<std::string>& arguments, WindowStyle style,
               const std::string& note = {});

/// The note that this program was started with. It is given once, and no program started from here inherits it.
std::string takeStartNote();

}
