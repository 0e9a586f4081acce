#pragma once

#include <string>

#include "platform/events/Task.h"

class Program;

/// Has the open portfolio window ask for a new position in the stock, at its present price. An error when none is open.
Task<void> buyInPortfolio(Program& program, std::string name);
