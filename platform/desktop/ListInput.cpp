// What the user does with a ListView.

#include <QApplication>
#include <QHelpEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QScrollBar>
#include <QToolTip>

#include "platform/desktop/ListParts.h"
#include "platform/desktop/Strings.h"
#include "platform/events/Faults.h"

namespace desktop {

void ListView::setCheckBoxes(bool on)
{
    m_parts->checkBoxes = on;
    viewport()->update();
}

void ListView::setRowDragging(bool on)
{
    m_parts->rowDragging = on;
}

ListRow* ListView::rowAt(const QPoint& position) const
{
    int index = (position.y() + verticalScrollBar()->value()) / m_parts->rowHeight;
    return position.y() >= 0 && index < count() ? m_rows[std::size_t(index)].get() : nullptr;
}

/// Qt selects whole rows here, so every place in a row counts as its first cell.
QModelIndex ListView::indexAt(const QPoint& position) const
{
    ListRow* row = rowAt(position);
    return row ? m_parts->model.index(row->m_index, 0) : QModelIndex();
}

void ListView::scrollIntoView(const ListRow& row)
{
    if (m_parts->settling)
        settle(); // A new row may not stand in its place yet.
    executeDelayedItemsLayout();
    QScrollBar& bar = *verticalScrollBar();
    int top = row.m_index * m_parts->rowHeight;
    int atBottom = top + m_parts->rowHeight - viewport()->height();
    bar.setValue(std::min(top, std::max(atBottom, bar.value())));
}

/// Qt calls this after many events, sometimes half a second later. The list follows only a user who walks through the
/// rows by keys, and goes on showing the same columns.
void ListView::scrollTo(const QModelIndex& index, ScrollHint)
{
    if (m_parts->byKeys && index.isValid())
        scrollIntoView(row(index.row()));
}

void ListView::selectAll()
{
    layOutNewRows();
    QTreeView::selectAll();
}

void ListView::toggleCheck(ListRow& row)
{
    row.setChecked(!row.checked());
    if (onCheck)
        events::guarded([&] { onCheck(row); });
}

bool ListView::isOnCheckBox(const ListRow& row, const QPoint& position) const
{
    return m_parts->checkBoxes && !isColumnHidden(0) && checkRect(row).adjusted(-4, -3, 2, 3).contains(position);
}

void ListView::mousePressEvent(QMouseEvent* event)
{
    m_parts->pressedAt = event->position().toPoint();
    layOutNewRows();
    QTreeView::mousePressEvent(event);
    if (onMouseDown)
        events::guarded([&] { onMouseDown(rowAt(m_parts->pressedAt)); });
    if (onRightClick && event->button() == Qt::RightButton)
        events::guarded(onRightClick);
}

void ListView::mouseMoveEvent(QMouseEvent* event)
{
    QPoint position = event->position().toPoint();
    bool left = event->buttons() & Qt::LeftButton;
    if (left && m_parts->rowDragging && !m_parts->dragged &&
        (position - m_parts->pressedAt).manhattanLength() >= QApplication::startDragDistance()) {
        m_parts->dragged = rowAt(m_parts->pressedAt);
        m_parts->dragScrolling.start(60);
    }
    if (m_parts->dragged)
        dragTo(position);
    else if (selectionMode() != SingleSelection || !left) // Else the selection would follow the mouse.
        QTreeView::mouseMoveEvent(event);
}

/// Marks the row under the mouse, and scrolls when the mouse has left the list above or below.
void ListView::dragTo(const QPoint& position)
{
    if (!m_parts->dragged) // The row was removed under the mouse.
        return m_parts->dragScrolling.stop();
    if (position.y() < 0 || position.y() >= viewport()->height())
        verticalScrollBar()->triggerAction(position.y() < 0 ? QScrollBar::SliderSingleStepSub
                                                            : QScrollBar::SliderSingleStepAdd);
    ListRow* target = viewport()->rect().contains(position) ? rowAt(position) : nullptr;
    if (std::exchange(m_parts->dropTarget, target) != target)
        viewport()->update();
}

void ListView::mouseReleaseEvent(QMouseEvent* event)
{
    QTreeView::mouseReleaseEvent(event);
    if (ListRow* dragged = std::exchange(m_parts->dragged, nullptr)) {
        m_parts->dragScrolling.stop();
        ListRow* target = std::exchange(m_parts->dropTarget, nullptr);
        viewport()->update();
        if (onDrop)
            events::guarded([&] { onDrop(*dragged, target); });
        return;
    }
    QPoint position = event->position().toPoint();
    ListRow* row = rowAt(position);
    if (std::exchange(m_parts->doubleClicked, false) || event->button() != Qt::LeftButton ||
        row != rowAt(m_parts->pressedAt))
        return;
    if (row && isOnCheckBox(*row, m_parts->pressedAt))
        toggleCheck(*row);
    else if (onClick)
        events::guarded([&] { onClick(row, m_parts->header->logicalIndexAt(position)); });
}

void ListView::mouseDoubleClickEvent(QMouseEvent* event)
{
    mousePressEvent(event);
    ListRow* row = rowAt(m_parts->pressedAt);
    if (event->button() != Qt::LeftButton || !row || isOnCheckBox(*row, m_parts->pressedAt) || !onDoubleClick)
        return; // just a second click
    m_parts->doubleClicked = true;
    events::guarded([&] { onDoubleClick(*row, m_parts->header->logicalIndexAt(m_parts->pressedAt)); });
}

void ListView::keyPressEvent(QKeyEvent* event)
{
    Key key = toKey(*event);
    if (onKeyDown)
        events::guarded([&] { onKeyDown(key); });
    if (key.handled)
        return;
    if (key.is(keys::enter) || key.is(keys::escape))
        event->ignore(); // for the window's default and cancel buttons
    else if (key.is(keys::space) && m_parts->checkBoxes && current())
        toggleCheck(*current());
    else {
        m_parts->byKeys = true;
        layOutNewRows();
        QTreeView::keyPressEvent(event);
        m_parts->byKeys = false;
    }
}

bool ListView::viewportEvent(QEvent* event)
{
    if (event->type() != QEvent::ToolTip)
        return QTreeView::viewportEvent(event);
    auto* help = static_cast<QHelpEvent*>(event);
    showToolTip(help->pos(), help->globalPos());
    return true;
}

void ListView::showToolTip(const QPoint& position, const QPoint& globalPosition)
{
    QString text;
    int column = m_parts->header->logicalIndexAt(position);
    if (ListRow* row = rowAt(position)) {
        text = qt(row->m_toolTip);
        for (const auto& [of, toolTip] : row->m_cellToolTips)
            if (of == column)
                text = qt(toolTip);
        // A text that doesn't fit into its cell can be read here.
        if (QString whole = column >= 0 ? qt(row->text(column)) : QString(); text.isEmpty() && !whole.isEmpty()) {
            int room = m_parts->header->sectionSize(column) - 2 * cellMargin;
            if (QFontMetrics(font()).horizontalAdvance(whole) > room)
                text = whole;
        }
    }
    QToolTip::showText(globalPosition, text, viewport());
}

}
