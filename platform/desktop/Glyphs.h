#pragma once
// Drawing many short texts fast. Laying out a text costs far more than putting its glyphs on the screen, so a font's
// glyphs are looked up and measured once, and all texts of one colour are drawn in one call.

#include <QPointF>
#include <QRawFont>
#include <array>
#include <string_view>
#include <vector>

#include "platform/desktop/Colors.h"

class QPainter;

namespace desktop {

/// The glyphs of plain ASCII texts in one font. Digits are equally wide, so figures stand in columns.
class Glyphs
{
public:
    explicit Glyphs(const QFont& font);

    const QRawFont& font() const { return m_font; }
    /// The text's width; less than 0 when it needs real text layout.
    double width(std::string_view text) const;

private:
    friend class GlyphBatch;
    struct Glyph {
        quint32 index = 0;
        float advance = -1; // less than 0: the font has no such glyph
        float shift = 0;    // centres a narrow digit
    };
    QRawFont m_font;
    std::array<Glyph, 128> m_glyphs;
    double m_dots; // the width of "..."
};

/// Collects texts and draws them together.
class GlyphBatch
{
public:
    /// A text wider than `room` ends in "...".
    void add(const Glyphs& glyphs, std::string_view text, QPointF baseline, double room, QRgb color);
    void paint(QPainter& painter);

private:
    struct Run {
        const Glyphs* glyphs;
        QRgb color;
        std::vector<quint32> indexes;
        std::vector<QPointF> places;
    };
    std::vector<Run> m_runs;
    std::size_t m_last = 0;
};

}
