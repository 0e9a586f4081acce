#include "platform/desktop/ListHeader.h"

#include <QCursor>
#include <QEvent>
#include <QPainter>

#include "platform/desktop/ListView.h"
#include "platform/desktop/Strings.h"

namespace desktop {

ListHeader::ListHeader(ListView& list) : QHeaderView(Qt::Horizontal), m_list(list)
{
    setSectionsMovable(true);
    setFirstSectionMovable(true);
    setHighlightSections(false);
    setStretchLastSection(false);
    setMinimumSectionSize(8);
    setAttribute(Qt::WA_Hover);
}

QSize ListHeader::sizeHint() const
{
    return {QHeaderView::sizeHint().width(), fontMetrics().height() + 8};
}

void ListHeader::paintSection(QPainter* painter, const QRect& rect, int column) const
{
    const QPalette& colors = m_list.palette();
    QColor back = colors.color(QPalette::Base);
    QColor text = colors.color(QPalette::Text);
    bool hovered = underMouse() && rect.contains(mapFromGlobal(QCursor::pos()));
    painter->fillRect(rect, mixed(back, text, hovered ? 0.13 : 0.07));
    painter->fillRect(QRect(rect.right(), rect.top() + 4, 1, rect.height() - 8), mixed(back, text, 0.2));
    painter->fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), mixed(back, text, 0.25));

    bool sorted = m_list.sortColumn() == column && m_list.isInOrder();
    if (sorted) { // The mark stands at the upper edge, where it takes no room from the caption.
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(mixed(back, text, 0.6));
        double middle = rect.center().x() + 0.5;
        double top = rect.top() + 1;
        bool up = m_list.sortOrder() == SortOrder::ascending;
        painter->drawPolygon(QPolygonF(
            {{middle - 4, up ? top + 3.5 : top}, {middle + 4, up ? top + 3.5 : top}, {middle, up ? top : top + 3.5}}));
        painter->restore();
    }

    const ListColumn& shown = m_list.column(column);
    painter->setFont(font());
    painter->setPen(mixed(back, text, sorted ? 1.0 : 0.75));
    paintText(*painter, rect.adjusted(ListView::cellMargin, 1, -ListView::cellMargin, 0), shown.caption, shown.align);
}

void ListHeader::paintEvent(QPaintEvent* event)
{
    QHeaderView::paintEvent(event);
    QRect rest = viewport()->rect().adjusted(length() - offset(), 0, 0, 0);
    if (rest.isEmpty())
        return;
    QColor back = m_list.palette().color(QPalette::Base);
    QColor text = m_list.palette().color(QPalette::Text);
    QPainter painter(viewport());
    painter.fillRect(rest, mixed(back, text, 0.07));
    painter.fillRect(rest.left(), rest.bottom(), rest.width(), 1, mixed(back, text, 0.25));
}

bool ListHeader::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::Leave) // Qt forgets the section under the mouse when the user moves it.
        viewport()->update();
    return QHeaderView::viewportEvent(event);
}

}
