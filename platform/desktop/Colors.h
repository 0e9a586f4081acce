#pragma once
// Colours as files, settings and formulas hold them: red + 256 × green + 65536 × blue.

#include <QColor>

namespace desktop {

using Color = int;

/// No colour of its own: what lies beneath decides.
inline constexpr Color noColor = -1;

constexpr Color rgb(int red, int green, int blue)
{
    return red + 256 * green + 65536 * blue;
}

inline constexpr Color black = 0;
inline constexpr Color white = rgb(255, 255, 255);

/// Bits beyond the three colour bytes are ignored.
inline QColor toQColor(Color color)
{
    return QColor(color & 255, color >> 8 & 255, color >> 16 & 255);
}

/// From `a` (share 0) to `b` (share 1).
inline QColor mixed(const QColor& a, const QColor& b, double share)
{
    auto part = [share](int from, int to) { return int(from + (to - from) * share + 0.5); };
    return QColor(part(a.red(), b.red()), part(a.green(), b.green()), part(a.blue(), b.blue()));
}

inline Color toColor(const QColor& color)
{
    return rgb(color.red(), color.green(), color.blue());
}

}
