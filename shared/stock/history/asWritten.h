#pragma once
// Figures of formulas pass through their text, which has 15 digits: 0.1 + 0.2 is 0.3 there, and equal levels compare as
// equal.

#include <cmath>

#include "platform/text/Numbers.h"

/// The number that the text of `value` gives back.
inline double asWritten(double value)
{
    // Prices, volumes and what is added up from them have few decimals. Where the last digit of fifteen can't tell the
    // two apart, the short number is the written one.
    const double shorter = std::nearbyint(value * 1e5) / 1e5;
    if (std::abs(value) < 1e10 && std::abs(value - shorter) <= std::abs(value) * 4e-16)
        return shorter;
    return text::round(value, 15);
}
