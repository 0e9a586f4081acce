#pragma once

#include "platform/text/Numbers.h"

/// How much of all movement went up, from 0 to 100. It is 100 where nothing fell.
inline double relativeStrength(double rises, double falls)
{
    return falls > 0 ? text::round2(100 - 100 / (rises / falls + 1)) : 100;
}
