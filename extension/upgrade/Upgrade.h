#pragma once

#include "platform/events/Task.h"

class Suite;

namespace extension {

/// Fetches the maker's setup and starts it on this installation. A failure is logged and told.
Task<void> Upgrade2(Suite& suite);

}
