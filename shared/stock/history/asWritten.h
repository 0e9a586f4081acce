#pragma once
// Figures of formulas pass through their text, which has 15 digits: 0.1 + 0.2 is 0.3 there, and equal levels compare as
// equal.

#include <cmath>

#include "platform/text/Numbers.h"

/// The number that the text of `value` gives back.
inline double asWritten(double value)
{
    const double positive = std::abs(value);
    if (positive > 1e-7 && positive < 1e14) {
        // Rounds in units of the fifteenth digit. All powers of ten here are exact, so this gives what the text does,
        // except perhaps next to a half: there the text decides.
        double scale = 1e14;
        while (positive * scale >= 1e15)
            scale /= 10;
        while (positive * scale < 1e14)
            scale *= 10;
        const double units = std::nearbyint(positive * scale);
        if (std::abs(positive * scale - units) < 0.4)
            return std::copysign(units / scale, value);
    }
    return text::leadingNumber(text::fromNumber(value));
}
