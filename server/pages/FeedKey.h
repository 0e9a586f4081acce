#pragma once

#include <string>

#include "server/pages/Site.h"

namespace server {

/// The eleven letters that stand for "0" to "9" and "." in the live feed. Each trading
/// day has its own.
std::string feedKey(const Site& site);

}
