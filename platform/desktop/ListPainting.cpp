// How a ListView shows its rows. Qt's own way asks the model for a dozen values a cell; here a cell costs one call that
// writes its text, and one glyph a letter.

#include <QEvent>
#include <QPaintEvent>
#include <QPainter>
#include <QScrollBar>
#include <algorithm>
#include <functional>

#include "platform/desktop/ListParts.h"
#include "platform/desktop/Strings.h"

namespace desktop {

namespace {

constexpr int checkSize = 11;

std::size_t hashOf(const Cell& cell)
{
    std::size_t hash = std::hash<std::string_view>()(cell.text());
    return (hash ^ std::size_t(cell.color)) * 0x9E3779B97F4A7C15u + cell.bold +
           1; // never that of a cell not yet painted
}

/// Finds the parts of a region that reach into a row. The rows have to be asked from the top down.
class PartsOfRow
{
public:
    explicit PartsOfRow(const QRegion& region) : m_first(region.begin()), m_behind(m_first), m_end(region.end()) {}

    /// Goes on to this row; false when no part reaches into it.
    bool moveTo(const QRect& row)
    {
        while (m_first != m_end && m_first->bottom() < row.top())
            ++m_first;
        m_behind = m_first;
        while (m_behind != m_end && m_behind->top() <= row.bottom())
            ++m_behind;
        return m_first != m_behind;
    }
    bool reach(const QRect& cell) const
    {
        return std::any_of(m_first, m_behind, [&](const QRect& part) { return part.intersects(cell); });
    }
    bool cover(const QRect& cell) const
    {
        return std::any_of(m_first, m_behind, [&](const QRect& part) { return part.contains(cell); });
    }

private:
    const QRect* m_first;
    const QRect* m_behind;
    const QRect* m_end;
};

}

void paintText(QPainter& painter, const QRect& inside, std::string_view text, Align align)
{
    const Qt::Alignment side = align == Align::right    ? Qt::AlignRight
                               : align == Align::center ? Qt::AlignHCenter
                                                        : Qt::AlignLeft;
    painter.drawText(inside, int(side | Qt::AlignVCenter) | Qt::TextSingleLine,
                     painter.fontMetrics().elidedText(qt(text), Qt::ElideRight, inside.width()));
}

/// What the cell shows: computed from the record, or else as it was set, with the row's colours beneath its own.
void ListView::fill(const ListRow& row, int column, Cell& cell) const
{
    if (m_compute && row.hasRecord())
        m_compute(row.m_record.address, column, cell);
    if (const auto* stored = row.findCell(column)) {
        cell.m_stored = stored->text;
        cell.bold |= stored->bold;
        if (cell.color == noColor)
            cell.color = stored->color;
    }
    cell.bold |= row.m_bold;
    if (cell.color == noColor)
        cell.color = row.m_color;
}

void ListView::setLook(const ListLook& look)
{
    m_look = look;
    QFont font(qt(look.fontName));
    font.setPointSizeF(std::clamp(look.fontSize, 4.0, 72.0));
    font.setBold(look.bold);
    font.setItalic(look.italic);
    setFont(font);
    QPalette colors = palette();
    colors.setColor(QPalette::Base, toQColor(look.backColor));
    colors.setColor(QPalette::Text, toQColor(look.textColor));
    setPalette(colors);
    measure();
}

void ListView::replaceColors(const std::function<Color(Color)>& successor)
{
    for (ListRow& row : rows()) {
        row.m_color = successor(row.m_color);
        for (ListRow::StoredCell& cell : row.m_cells)
            cell.color = successor(cell.color);
    }
    viewport()->update();
}

void ListView::measure()
{
    QFontMetrics metrics(font());
    m_parts->ascent = metrics.ascent();
    m_parts->rowHeight = metrics.height() + 4;
    verticalScrollBar()->setSingleStep(m_parts->rowHeight);
    m_parts->glyphs = {};
    m_parts->header->setFixedHeight(m_parts->header->sizeHint().height());
    scheduleDelayedItemsLayout();
    viewport()->update();
}

int ListView::rowHeight() const
{
    return m_parts->rowHeight;
}

void ListView::changeEvent(QEvent* event)
{
    QTreeView::changeEvent(event);
    if (event->type() == QEvent::FontChange)
        measure();
    if (event->type() == QEvent::ActivationChange)
        viewport()->update(); // The selection is paler in a window that isn't in use.
}

std::vector<ListView::VisibleColumn> ListView::visibleColumns(int left, int right) const
{
    std::vector<VisibleColumn> visible;
    const QHeaderView& header = *m_parts->header;
    for (int position = 0; position < header.count(); ++position) {
        int column = header.logicalIndex(position);
        int width = header.sectionSize(column);
        int x = header.sectionViewportPosition(column);
        if (width > 0 && x <= right && x + width > left)
            visible.push_back({column, x, width});
    }
    return visible;
}

std::pair<int, int> ListView::visibleRows(int top, int bottom) const
{
    int offset = verticalScrollBar()->value();
    int from = std::max(0, (top + offset) / m_parts->rowHeight);
    int to = std::min(count(), (bottom + offset) / m_parts->rowHeight + 1);
    return {from, std::max(from, to)};
}

QRect ListView::rowsRect(int first, int rows) const
{
    return {0, first * m_parts->rowHeight - verticalScrollBar()->value(), viewport()->width(),
            rows * m_parts->rowHeight};
}

QRect ListView::rowRect(const ListRow& row) const
{
    return rowsRect(row.m_index, 1);
}

QRect ListView::checkRect(const ListRow& row) const
{
    QRect rect = rowRect(row);
    return {m_parts->header->sectionViewportPosition(0) + cellMargin, rect.top() + (rect.height() - checkSize) / 2,
            checkSize, checkSize};
}

/// A selected row reaches to the border of the list.
QRegion ListView::visualRegionForSelection(const QItemSelection& selection) const
{
    QRegion region;
    for (const QItemSelectionRange& range : selection)
        region += rowsRect(range.top(), range.height());
    return region;
}

QRect ListView::visualRect(const QModelIndex& index) const
{
    return index.isValid() ? rowsRect(index.row(), 1) : QRect();
}

/// Finds the visible cells that show something else than when they were painted.
void ListView::repaintChanges()
{
    if (!isVisible())
        return;
    auto columns = visibleColumns(0, viewport()->width() - 1);
    auto [from, to] = visibleRows(0, viewport()->height() - 1);
    std::vector<QRect> changed; // in the order that a region keeps its rectangles
    for (int i = from; i < to; ++i) {
        const ListRow& row = *m_rows[std::size_t(i)];
        int top = rowRect(row).top();
        bool joins = false;
        for (const VisibleColumn& column : columns) {
            Cell cell;
            fill(row, column.column, cell);
            bool differs = std::size_t(column.column) >= row.m_painted.size() ||
                           row.m_painted[std::size_t(column.column)] != hashOf(cell);
            if (differs && joins)
                changed.back().setRight(column.left + column.width - 1);
            else if (differs)
                changed.emplace_back(column.left, top, column.width, m_parts->rowHeight);
            joins = differs;
        }
    }
    QRegion region;
    region.setRects(changed.data(), int(changed.size()));
    viewport()->update(region);
}

void ListView::paintRow(QPainter& painter, const ListRow& row, const QRect& rect) const
{
    QColor back = palette().color(QPalette::Base);
    QColor text = palette().color(QPalette::Text);
    QColor accent = palette().color(QPalette::Highlight);
    if (row.selected())
        painter.fillRect(rect, mixed(back, accent, isActiveWindow() ? 0.24 : 0.16));
    else if (!m_look.gridLines && row.m_index % 2)
        painter.fillRect(rect, mixed(back, text, 0.035));
    if (m_look.gridLines)
        painter.fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), mixed(back, text, 0.13));
    if (&row == m_parts->dropTarget) {
        painter.fillRect(rect, mixed(back, accent, 0.35));
        bool down = m_parts->dragged && m_parts->dragged->m_index < row.m_index;
        painter.fillRect(QRect(rect.left(), down ? rect.bottom() - 1 : rect.top(), rect.width(), 2), accent);
    }
    if (m_parts->checkBoxes && !isColumnHidden(0)) {
        QRect box = checkRect(row);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(mixed(back, row.m_checked ? accent : text, row.m_checked ? 1 : 0.5));
        painter.setBrush(row.m_checked ? accent : back);
        painter.drawRoundedRect(QRectF(box).adjusted(0.5, 0.5, -0.5, -0.5), 2, 2);
        if (row.m_checked) {
            painter.setPen(QPen(Qt::white, 1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
            painter.drawPolyline(QPolygonF({{2.8, 5.8}, {4.7, 7.7}, {8.3, 3.6}}).translated(box.topLeft()));
        }
        painter.setRenderHint(QPainter::Antialiasing, false);
    }
}

/// Returns the hash of what the cell shows now.
std::size_t ListView::paintCell(QPainter& painter, GlyphBatch& texts, const ListRow& row, int column,
                                const QRect& rect) const
{
    const QColor textColor = palette().color(QPalette::Text);
    if (m_look.gridLines)
        painter.fillRect(rect.right(), rect.top(), 1, rect.height(),
                         mixed(palette().color(QPalette::Base), textColor, 0.13));

    Cell cell;
    fill(row, column, cell);
    QRect inside = rect.adjusted(cellMargin, 0, -cellMargin, 0);
    if (column == 0 && m_parts->checkBoxes)
        inside.setLeft(inside.left() + checkSize + 5);
    const Align align = m_parts->columns[std::size_t(column)].align;
    const QColor color = cell.color == noColor ? textColor : toQColor(cell.color);
    auto shownFont = [&] {
        QFont shown = font();
        shown.setBold(shown.bold() || cell.bold);
        return shown;
    };
    std::optional<Glyphs>& glyphs = m_parts->glyphs[cell.bold];
    if (!glyphs)
        glyphs.emplace(shownFont());

    const double width = glyphs->width(cell.text());
    if (width >= 0) {
        const double free = std::max(0.0, inside.width() - width);
        const double x = inside.left() + (align == Align::right ? free : align == Align::center ? free / 2 : 0);
        texts.add(*glyphs, cell.text(), {x, double(rect.top() + 2 + m_parts->ascent)}, inside.width(), color.rgb());
    } else { // Beyond ASCII, Qt finds the fonts.
        painter.setFont(shownFont());
        painter.setPen(color);
        paintText(painter, inside, cell.text(), align);
    }
    return hashOf(cell);
}

void ListView::paintEvent(QPaintEvent* event)
{
    executeDelayedItemsLayout();
    const QRect area = event->rect();
    const auto columns = visibleColumns(area.left(), area.right());
    const auto [from, to] = visibleRows(area.top(), area.bottom());

    QPainter painter(viewport());
    GlyphBatch texts;
    std::vector<QRect> halfPainted;
    PartsOfRow parts(event->region());
    for (int i = from; i < to; ++i) {
        ListRow& row = *m_rows[std::size_t(i)];
        const QRect line = rowRect(row);
        if (!parts.moveTo(line))
            continue;
        paintRow(painter, row, line);

        row.m_painted.resize(std::size_t(columnCount()));
        for (const VisibleColumn& column : columns) {
            const QRect rect(column.left, line.top(), column.width, line.height());
            if (!parts.reach(rect))
                continue;
            const std::size_t hash = paintCell(painter, texts, row, column.column, rect);
            // Scrolling asks for a part of a cell; the rest of it would go on showing what it was before.
            if (std::exchange(row.m_painted[std::size_t(column.column)], hash) != hash &&
                !parts.cover(rect & viewport()->rect()))
                halfPainted.push_back(rect);
        }
    }
    texts.paint(painter);
    for (const QRect& rect : halfPainted)
        viewport()->update(rect);
}

int ListView::sizeHintForColumn(int column) const
{
    if (column < 0 || column >= columnCount())
        return -1;
    const QFontMetrics metrics(font());
    int widest = QFontMetrics(m_parts->header->font()).horizontalAdvance(qt(this->column(column).caption));
    for (const auto& row : m_rows)
        widest = std::max(widest, metrics.horizontalAdvance(qt(row->text(column))));
    return widest + 2 * cellMargin + 2 + (column == 0 && m_parts->checkBoxes ? checkSize + 5 : 0);
}

}
