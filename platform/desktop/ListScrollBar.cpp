#include "platform/desktop/ListScrollBar.h"

#include <QPainter>
#include <QStyleOptionSlider>

#include "platform/desktop/Colors.h"

namespace desktop {

void ListScrollBar::paintEvent(QPaintEvent*)
{
    QStyleOptionSlider option;
    initStyleOption(&option);
    auto place = [&](QStyle::SubControl part) {
        return style()->subControlRect(QStyle::CC_ScrollBar, &option, part, this);
    };
    QColor back = palette().color(QPalette::Base);
    QColor text = palette().color(QPalette::Text);
    QPainter painter(this);
    painter.fillRect(rect(), mixed(back, text, 0.05));
    if (maximum() <= minimum())
        return;
    double strength = isSliderDown() ? 0.45 : underMouse() ? 0.35 : 0.25;
    painter.fillRect(place(QStyle::SC_ScrollBarSlider).adjusted(3, 3, -3, -3), mixed(back, text, strength));

    // The arrows: triangles out of shrinking lines.
    painter.setPen(mixed(back, text, 0.5));
    bool upright = orientation() == Qt::Vertical;
    for (auto part : {QStyle::SC_ScrollBarSubLine, QStyle::SC_ScrollBarAddLine}) {
        QPoint middle = place(part).center();
        int away = part == QStyle::SC_ScrollBarSubLine ? -1 : 1;
        for (int i = 0; i < 4; ++i) {
            int along = away * (2 - i);
            painter.drawLine(upright ? middle + QPoint(-i, along) : middle + QPoint(along, -i),
                             upright ? middle + QPoint(i, along) : middle + QPoint(along, i));
        }
    }
}

}
