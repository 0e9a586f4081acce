#include "barchart/drawing/Painting.h"

#include <QFontMetrics>
#include <QPainter>
#include <algorithm>
#include <cmath>

#include "platform/desktop/Colors.h"
#include "platform/desktop/Strings.h"
#include "platform/desktop/Twips.h"

namespace barchart {

namespace {

constexpr int fontPixels = 12;
constexpr int linePixels = 13; // Labels are digits and capitals, which stand closer than running text.

class Painter
{
public:
    Painter(QPainter& painter, const Chart& chart, const Layout& layout, const Look& look, const Box& part)
        : m_painter(painter), m_chart(chart), m_layout(layout), m_look(look), m_part(part),
          m_ratio(painter.device()->devicePixelRatioF()), m_hair(std::max(1, int(m_ratio))), m_frame(dots(layout.frame))
    {
        m_painter.scale(1 / m_ratio, 1 / m_ratio);
        m_painter.setFont(labelFont(m_ratio));
        m_capHeight = m_painter.fontMetrics().capHeight();

        // A body is as much wider than the wick on one side as on the other, and leaves a gap to the next bar.
        const int pitch = dots(layout.pitch());
        m_side = std::max(1, (pitch * 2 / 3 - m_hair + 1) / 2);
        if (pitch - (2 * m_side + m_hair) < 2 && m_side > 1)
            --m_side;
    }

    void paint()
    {
        cells();
        grid();
        levels();
        userLines();
        bars();
        handles();
        gannCaption();
        corner();
    }

private:
    int dots(double twips) const
    {
        return int(std::lround(std::clamp(twips, -1e6, 1e6) * m_ratio / desktop::twipsPerPixel));
    }
    QRect dots(const Box& box) const
    {
        return {QPoint(dots(box.left), dots(box.top)), QPoint(dots(box.right()), dots(box.bottom()))};
    }
    /// The first dot of a thin line at that place.
    int row(double price) const { return dots(m_layout.PriceToY(price)); }
    int column(int bar) const
    {
        const int first = m_layout.firstBar();
        return dots(m_layout.x(first)) - m_hair / 2 + (bar - first) * dots(m_layout.pitch());
    }
    QColor color(Color color) const { return desktop::toQColor(color == colors::ground ? m_look.ground : color); }
    /// Lines that only guide the eye stand back behind the bars and the levels.
    QColor faint(Color line) const
    {
        return desktop::mixed(color(line), color(colors::ground), m_look.ground == colors::white ? 0.5 : 0.2);
    }

    void fill(int left, int top, int width, int height, const QColor& color)
    {
        m_painter.fillRect(left, top, width, height, color);
    }
    void outline(const QRect& rect, const QColor& border, const QColor& inner)
    {
        m_painter.fillRect(rect, border);
        if (const QRect inside = rect.adjusted(m_hair, m_hair, -m_hair, -m_hair); inside.isValid())
            m_painter.fillRect(inside, inner);
    }
    void across(double price, const QColor& color, int thickness)
    {
        fill(m_frame.left(), row(price) - (thickness - m_hair) / 2, m_frame.width(), thickness, color);
    }
    void slanted(QPointF from, QPointF to, const QColor& color, double thickness)
    {
        const QPointF middle(m_hair / 2.0, m_hair / 2.0);
        m_painter.setRenderHint(QPainter::Antialiasing);
        m_painter.setPen(QPen(color, thickness, Qt::SolidLine, Qt::FlatCap));
        m_painter.drawLine(from + middle, to + middle);
        m_painter.setRenderHint(QPainter::Antialiasing, false);
    }
    void write(const Layout::Label& label, Color text)
    {
        if (!label.box.overlaps(m_part.grown(60)))
            return;
        m_painter.setPen(color(colors::ink(text)));
        const int middle = dots(label.box.top + label.box.height / 2);
        m_painter.drawText(dots(label.box.left), middle + (m_capHeight + m_hair) / 2, desktop::qt(label.text));
    }

    void cell(int bar, Color ink, const Box& band)
    {
        if (bar >= m_layout.firstBar() && bar < int(m_chart.bars().size()))
            fill(column(bar) - m_side, dots(band.top), 2 * m_side + m_hair, dots(band.bottom()) - dots(band.top),
                 color(ink));
    }
    void cells()
    {
        cell(m_look.hoveredBar, m_look.hoverColor, m_layout.frame);
        cell(m_look.hoveredBar, m_look.hoverColor, m_layout.volumeBand);
        if (!m_chart.awaitsQuote())
            return;
        const int last = int(m_chart.bars().size()) - 1;
        const bool minutes = isIntraday(m_chart.interval());
        cell(last, minutes ? colors::paleGreen : colors::lime, m_layout.frame);
        if (minutes)
            cell(last, colors::paleGreen, m_layout.volumeBand);
    }

    void grid()
    {
        const int tick = dots(45);
        for (const Layout::Mark& mark : m_layout.marks) {
            const Color line = mark.isHour ? colors::silver : colors::paleBlue;
            const int left = column(mark.bar);
            fill(left, m_frame.top(), m_hair, m_frame.height(), mark.isHour ? faint(line) : color(line));
            fill(left, m_frame.bottom(), m_hair, tick + m_hair, color(line));
            write(mark.label, mark.isHour ? colors::black : colors::blue);
        }
        for (std::size_t i = 0; i < m_layout.scaleLabels.size(); ++i) {
            const double price = m_chart.grid()[i];
            across(price, faint(colors::gridBlue), m_hair);
            fill(m_frame.left() - tick, row(price), tick, m_hair, color(colors::gridBlue));
            write(m_layout.scaleLabels[i], colors::black);
        }
        if (m_chart.scale().dMaxVolume > 0)
            fill(m_frame.left(), dots(m_layout.volumeBand.bottom()), m_frame.width(), m_hair, color(colors::silver));
        write(m_layout.volumeLabel, colors::black);
    }

    void levels()
    {
        const std::vector<Level>& all = m_chart.levels();
        for (const Level& level : all) {
            if (level.kind == Level::Kind::grid &&
                m_look.ground == colors::white) // On gray it would wipe the grid out.
                across(level.price, faint(level.color), m_hair);
        }
        const QColor border = color(colors::silver);
        for (int top : {m_frame.top(), m_frame.bottom()})
            fill(m_frame.left(), top, m_frame.width() - 1 + m_hair, m_hair, border);
        for (int left : {m_frame.left(), m_frame.right()})
            fill(left, m_frame.top(), m_hair, m_frame.height(), border);

        const bool showsLabels = m_part.right() > m_layout.frame.right();
        for (std::size_t i = 0; i < all.size(); ++i) {
            const Level& level = all[i];
            if (!level.isNumber())
                across(level.price, color(level.color), m_hair);
            const Layout::Label& label = m_layout.levelLabels[i];
            if (!showsLabels || label.box.width == 0)
                continue;
            const QPoint from(m_frame.right() + m_hair, row(level.price));
            const QPoint to(dots(label.box.left - 45), dots(label.box.top + label.box.height / 2));
            if (from.y() == to.y())
                fill(from.x(), from.y(), to.x() - from.x(), m_hair, color(level.color));
            else if (level.color != colors::ground)
                slanted(from, to, color(level.color), m_hair);
            write(label, level.isNumber() ? colors::grayText : level.color);
        }
    }

    void bars()
    {
        const QColor wick = color(colors::black);
        const QColor rising = color(colors::darkGray);
        const QColor hollow = color(colors::white);
        const QColor falling = color(colors::red);
        const QColor bought = color(colors::green);
        const int base = dots(m_layout.volumeBand.bottom());
        const int width = 2 * m_side + m_hair;
        // A bar may reach beyond the scale for one tick.
        const auto rowOf = [this](double price) { return std::clamp(row(price), m_frame.top(), m_frame.bottom()); };
        const auto [first, end] =
            m_layout.barsBetween(m_part.left - m_layout.pitch(), m_part.right() + m_layout.pitch());
        for (int i = first; i < end; ++i) {
            const Bar& bar = m_chart.bars()[std::size_t(i)];
            const int left = column(i);
            const int high = rowOf(bar.high);
            fill(left, high, m_hair, rowOf(bar.low) - high + m_hair, wick);
            const int top = rowOf(std::max(bar.open, bar.close));
            const QRect body(left - m_side, top, width, rowOf(std::min(bar.open, bar.close)) - top + m_hair);
            if (bar.rises())
                outline(body, rising, hollow);
            else
                m_painter.fillRect(body, falling);

            if (bar.volume > 0) {
                const int height = std::max(base - dots(m_layout.volumeToY(bar.volume)), 1);
                fill(left - m_side, base - height, width, height, bar.rises() ? bought : falling);
            }
        }
    }

    template <class Paint>
    void forEachLine(Paint paint)
    {
        for (const DrawnLine& line : m_chart.lines()) {
            if (line != m_look.takenUp)
                paint(line, m_layout.place(line), false);
        }
        if (m_look.pending)
            paint(*m_look.pending, m_layout.place(*m_look.pending), true);
    }

    void userLines()
    {
        const int thickness = std::max(m_look.lineWidth * m_hair, int(m_look.lineWidth * m_ratio));
        forEachLine([&](const DrawnLine& line, const Layout::PlacedLine& placed, bool) {
            if (!placed.segment)
                return;
            const auto [from, to] = *placed.segment;
            if (line.kind == DrawnLine::Kind::horizontal)
                across(m_chart.anchorPrice(line), color(line.color()), thickness);
            else
                slanted(QPoint(dots(from.x) - m_hair / 2, dots(from.y)), QPoint(dots(to.x) - m_hair / 2, dots(to.y)),
                        color(line.color()), thickness + 0.25);
        });
    }

    QRect handle(const Box& box, Color ink)
    {
        const int side = dots(box.width / 2);
        const QRect rect(dots(box.left + box.width / 2) - m_hair / 2 - side, dots(box.top + box.height / 2) - side,
                         2 * side + m_hair, 2 * side + m_hair);
        outline(rect, color(colors::darkGray), color(ink));
        return rect;
    }
    void handles()
    {
        forEachLine([&](const DrawnLine& line, const Layout::PlacedLine& placed, bool pending) {
            if (placed.otherHandle && !pending)
                handle(*placed.otherHandle, line.kind == DrawnLine::Kind::horizontal ? colors::lime : colors::paleBlue);
            if (!placed.deleteHandle)
                return;
            const QRect cross = handle(*placed.deleteHandle, pending ? colors::yellow : colors::pink)
                                    .adjusted(2 * m_hair, 2 * m_hair, -2 * m_hair, -2 * m_hair);
            for (int i = 0; i <= cross.width() - m_hair; ++i) {
                fill(cross.left() + i, cross.top() + i, m_hair, m_hair, color(colors::darkGray));
                fill(cross.left() + i, cross.bottom() + 1 - m_hair - i, m_hair, m_hair, color(colors::darkGray));
            }
        });
    }

    void gannCaption()
    {
        const Box& box = m_layout.gannCaption;
        if (!box.overlaps(m_part))
            return;
        const QRect rect = dots(box);
        m_painter.fillRect(rect, color(colors::paleYellow));
        m_painter.setPen(color(colors::black));
        const int height = rect.height() / int(Layout::gannLetters.size());
        QRect place(rect.left(), rect.top(), rect.width(), height);
        for (char letter : Layout::gannLetters) {
            m_painter.drawText(place, Qt::AlignCenter | Qt::TextDontClip, QString(QLatin1Char(letter)));
            place.translate(0, height);
        }
    }

    /// Three bars between the two ends of a scale.
    void corner()
    {
        if (!m_layout.corner.overlaps(m_part))
            return;
        const QRect button = dots(m_layout.corner);
        outline(button, color(colors::silver), color(colors::ground));
        constexpr QRect shapes[] = {{-8, -7, 17, 1}, {-8, 7, 17, 1}, {-5, -2, 1, 9}, {-6, 0, 3, 5},
                                    {0, -4, 1, 8},   {-1, -2, 3, 4}, {5, -6, 1, 8},  {4, -4, 3, 4}};
        const int unit = m_hair;
        for (const QRect& shape : shapes)
            fill(button.center().x() + shape.x() * unit, button.center().y() + shape.y() * unit, shape.width() * unit,
                 shape.height() * unit, color(colors::grayText));
    }

    QPainter& m_painter;
    const Chart& m_chart;
    const Layout& m_layout;
    const Look& m_look;
    const Box m_part;
    const double m_ratio;
    const int m_hair; // the thinnest line, in dots
    const QRect m_frame;
    int m_side = 0; // of a body, beside its wick
    int m_capHeight = 0;
};

}

QFont labelFont(double ratio)
{
    QFont font(QStringLiteral("Calibri"));
    font.setPixelSize(int(std::lround(fontPixels * ratio)));
    return font;
}

Surface surfaceOf(int width, int height, double ratio)
{
    const double dot = desktop::twipsPerPixel / ratio;
    return {desktop::twips(width), desktop::twips(height), dot, std::round(linePixels * ratio) * dot,
            [metrics = QFontMetrics(labelFont(ratio)), dot](std::string_view text) {
                return metrics.horizontalAdvance(desktop::qt(text)) * dot;
            }};
}

void paintChart(QPainter& painter, const Chart& chart, const Layout& layout, const Look& look, const Box& part)
{
    painter.save();
    Painter(painter, chart, layout, look, part).paint();
    painter.restore();
}

}
