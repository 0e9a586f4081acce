#pragma once
// What is to be done in the installation's folders before the program can use them.

#include <functional>
#include <string_view>

#include "platform/events/Task.h"

class Suite;

/// Makes the folders that are missing, and deletes what older versions left.
void PrepareFolders(Suite& suite);

/// For a start with "/log": whether files can be written and the servers answer. Tells the user what is wrong, and the
/// maker's server how far it came. False after a fault.
Task<bool> VerifySystem(Suite& suite, std::function<void(std::string_view)> showStatus);
