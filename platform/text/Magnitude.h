#pragma once
// How large and how small a number from outside may be. No price, volume or date comes near either bound; within them,
// products, squares and ratios of such numbers stay finite, so nothing that computes with them has to ask.

#include <cmath>

namespace text {

inline constexpr double largestNumber = 1e30;
inline constexpr double smallestNumber = 1e-30;

/// The value, or 0 when it lies outside these bounds.
inline double withinBounds(double value)
{
    return std::abs(value) <= largestNumber && std::abs(value) >= smallestNumber ? value : 0;
}

}
