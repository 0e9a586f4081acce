#pragma once

#include "platform/events/Task.h"

class Suite;

/// An administrator's check of the formula language: every line of fox/SQLTest.txt, what it is rewritten to and its
/// value for one stock go side by side into fire/testu.txt, which then opens. The first failing line ends it.
Task<void> RunUnitTest(Suite& suite);
