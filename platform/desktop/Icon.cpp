#include "platform/desktop/Icon.h"

#include <QPainter>
#include <QPixmap>

namespace desktop {

namespace {

/// The picture is laid out on the pixels of its smallest size; the others are multiples of it, so no edge is blurred.
constexpr int grid = 16;

struct Bar {
    QRect body;
    QRgb color;
};
constexpr Bar bars[] = {{{2, 9, 3, 3}, 0xffffff}, {{6, 6, 3, 4}, 0xffffff}, {{10, 3, 3, 5}, 0x6ff0cf}};

QPixmap picture(int scale)
{
    QPixmap pixmap(grid * scale, grid * scale);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.scale(scale, scale);

    QLinearGradient ground(0, 0, 0, grid);
    ground.setColorAt(0, 0x2f6fd0);
    ground.setColorAt(1, 0x173f80);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(ground);
    painter.drawRoundedRect(QRect(0, 0, grid, grid), 3, 3);

    painter.translate((scale / 2) / double(scale), 0); // to the middle, as near as whole pixels allow
    for (const auto& [body, color] : bars) {
        painter.fillRect(body, color);
        painter.fillRect(QRect(body.center().x(), body.top() - 1, 1, body.height() + 3), color);
    }
    return pixmap;
}

}

QIcon suiteIcon()
{
    QIcon icon;
    for (int scale : {1, 2, 3, 4, 8})
        icon.addPixmap(picture(scale));
    return icon;
}

}
