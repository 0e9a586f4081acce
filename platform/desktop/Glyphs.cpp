#include "platform/desktop/Glyphs.h"

#include <QFont>
#include <QGlyphRun>
#include <QPainter>
#include <algorithm>
#include <cmath>

namespace desktop {

Glyphs::Glyphs(const QFont& font) : m_font(QRawFont::fromFont(font))
{
    QString letters;
    for (char letter = ' '; letter < 127; ++letter)
        letters += QLatin1Char(letter);
    auto indexes = m_font.glyphIndexesForString(letters);
    auto advances = m_font.advancesForGlyphIndexes(indexes);
    for (qsizetype i = 0; i < std::min(indexes.size(), advances.size()); ++i)
        if (indexes[i])
            m_glyphs[std::size_t(i + ' ')] = {indexes[i], float(advances[i].x())};

    float digit = 0;
    for (char c = '0'; c <= '9'; ++c)
        digit = std::max(digit, m_glyphs[std::size_t(c)].advance);
    for (char c = '0'; c <= '9'; ++c) {
        Glyph& glyph = m_glyphs[std::size_t(c)];
        if (glyph.advance >= 0) {
            glyph.shift = (digit - glyph.advance) / 2;
            glyph.advance = digit;
        }
    }
    m_dots = 3 * m_glyphs['.'].advance;
}

double Glyphs::width(std::string_view text) const
{
    double width = 0;
    for (unsigned char c : text) {
        if (c >= m_glyphs.size() || m_glyphs[c].advance < 0)
            return -1;
        width += m_glyphs[c].advance;
    }
    return width;
}

void GlyphBatch::add(const Glyphs& glyphs, std::string_view text, QPointF baseline, double room, QRgb color)
{
    auto fits = [&](const Run& run) { return run.glyphs == &glyphs && run.color == color; };
    if (m_last >= m_runs.size() || !fits(m_runs[m_last])) {
        m_last = std::size_t(std::ranges::find_if(m_runs, fits) - m_runs.begin());
        if (m_last == m_runs.size())
            m_runs.push_back({&glyphs, color, {}, {}});
    }
    Run& run = m_runs[m_last];
    double x = baseline.x();
    auto put = [&](char letter) {
        const auto& glyph = glyphs.m_glyphs[static_cast<unsigned char>(letter)];
        run.indexes.push_back(glyph.index);
        run.places.emplace_back(x + glyph.shift, baseline.y());
        x += glyph.advance;
    };

    auto putUpTo = [&](double end, std::string_view letters) {
        for (char letter : letters) {
            if (x + glyphs.m_glyphs[static_cast<unsigned char>(letter)].advance > end)
                break;
            put(letter);
        }
    };

    if (glyphs.width(text) <= room) {
        for (char letter : text)
            put(letter);
    } else {
        double end = baseline.x() + room;
        putUpTo(end - glyphs.m_dots, text);
        putUpTo(end, "..."); // A column may be too narrow even for these.
    }
}

void GlyphBatch::paint(QPainter& painter)
{
    for (const Run& run : m_runs) {
        QGlyphRun glyphs;
        glyphs.setRawFont(run.glyphs->font());
        glyphs.setRawData(run.indexes.data(), run.places.data(), int(run.indexes.size()));
        painter.setPen(QColor(run.color));
        painter.drawGlyphRun({}, glyphs);
    }
}

}
