#pragma once

#include <vector>

#include "platform/programs/Launch.h"

namespace programs {

/// As `start`, for an outside program that takes several arguments. Each reaches it as it is.
void startWith(const std::string& program, const std::vector<std::string>& arguments, WindowStyle style);

}
