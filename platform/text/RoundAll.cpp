#include "platform/text/RoundAll.h"

#include <cmath>

#include "platform/text/Numbers.h"

namespace text {

[[gnu::target_clones("avx2", "default")]] void roundAll2(std::span<const double> values, std::span<double> rounded)
{
    // This loop has no call and no branch, so that the processor works on several values at once. Values next to a
    // half, huge ones and NaN are only marked: the second loop rounds them.
    for (std::size_t i = 0; i < values.size(); ++i) {
        const double scaled = std::abs(values[i]) * 100;
        const double nearest = (scaled + 0x1p52) - 0x1p52;
        const double result = std::copysign(nearest / 100, values[i]) + 0.0; // never -0
        const bool certain = (0.5 - std::abs(scaled - nearest) > scaled * 1e-14) & (scaled < 1e13);
        rounded[i] = certain ? result : NAN;
    }
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (std::isnan(rounded[i]))
            rounded[i] = round2(values[i]);
    }
}

}
