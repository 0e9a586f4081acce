#pragma once

#include <string>

#include "shared/windows/start/Sibling.h"

namespace charttable {

/// Asks the user for a price alert and hands it to the main program, which keeps the alerts. `days` until it expires.
/// True once that has confirmed it; if it doesn't, the user is told.
Task<bool> AddAlert(start::Sibling& sibling, std::string name, double price, std::string text, int days);

}
