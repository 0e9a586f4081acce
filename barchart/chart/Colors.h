#pragma once
// The colours of a chart. They are the same in the light and the dark theme, since its ground is white or gray in both.

namespace barchart {

using Color = int; // red + 256 × green + 65536 × blue

namespace colors {
inline constexpr Color white = 0xFFFFFF;
inline constexpr Color gray = 0xE0E0E0; // the other ground
inline constexpr Color ground = -1;     // whichever of the two it is
inline constexpr Color black = 0;
inline constexpr Color darkGray = 0x404040;
inline constexpr Color grayText = 0x6D6D6D;
inline constexpr Color silver = 0xC0C0C0;
inline constexpr Color red = 0x0000FF;
inline constexpr Color green = 0x008000;
inline constexpr Color brightGreen = 0x00C000;
inline constexpr Color lime = 0x00FF00;
inline constexpr Color paleGreen = 0xC0FFC0;
inline constexpr Color orange = 0x0080FF;
inline constexpr Color yellow = 0x00FFFF;
inline constexpr Color paleYellow = 0x80FFFF;
inline constexpr Color blue = 0xFF0000;
inline constexpr Color gridBlue = 0xFF8080;
inline constexpr Color paleBlue = 0xFFC0C0;
inline constexpr Color pink = 0xC0C0FF;

/// As text, on either ground: the brightest ones couldn't be read there.
constexpr Color ink(Color color)
{
    return color == brightGreen ? 0x007000 : color == orange ? 0x0048A0 : color;
}
}

}
