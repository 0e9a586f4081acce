#pragma once

#include <algorithm>

#include "platform/text/Numbers.h"

/// How much of all movement went up.
struct RelativeStrength {
    double rises = 0;
    double falls = 0; // as positive numbers

    void add(double change)
    {
        rises += std::max(change, 0.0);
        falls += std::max(-change, 0.0);
    }
    /// From 0 to 100. It is 100 where nothing fell.
    double value() const { return falls > 0 ? text::round2(100 - 100 / (rises / falls + 1)) : 100; }
};
