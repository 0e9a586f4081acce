#pragma once
// Sizes and stored positions are in twips, 15 to a pixel; only the window layer knows pixels.

#include <cmath>

namespace desktop {

inline constexpr int twipsPerPixel = 15;

constexpr double twips(int pixels)
{
    return pixels * double(twipsPerPixel);
}

inline int pixels(double twips)
{
    // Damaged settings hold anything; a widget takes no more than this.
    constexpr double most = 16'000'000;
    return std::isfinite(twips) ? int(std::lround(std::fmax(-most, std::fmin(most, twips / twipsPerPixel)))) : 0;
}

}
