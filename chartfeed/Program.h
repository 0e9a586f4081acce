#pragma once
// The charting feed as a program: three command words, each for one kind of its window.

#include "shared/windows/start/Sibling.h"

namespace chartfeed {

extern const start::Program fennick;

}
