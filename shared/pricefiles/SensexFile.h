#pragma once

#include "platform/events/Task.h"

class Suite;

/// ^SENSEX.txt in the fire folder: the daily bars of that index, oldest first, or one line "ERROR - ...".
Task<void> CreateSENSEXFile(Suite& suite, int inDays);
