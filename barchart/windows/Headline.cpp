#include "barchart/windows/Headline.h"

#include <QHelpEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

#include "barchart/drawing/Painting.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/Colors.h"
#include "platform/desktop/Strings.h"

namespace barchart {

namespace {

// Pixels.
constexpr int margin = 10;
constexpr int firstBaseline = 22;
constexpr int secondBaseline = 41;
constexpr int fullHeight = 46;

QFont sized(int pixels, QFont::Weight weight = QFont::Normal)
{
    QFont font = labelFont(1);
    font.setPixelSize(pixels);
    font.setWeight(weight);
    return font;
}

}

Headline::Headline()
{
    setFixedHeight(fullHeight);
    setMouseTracking(true);
    setAttribute(Qt::WA_OpaquePaintEvent);
}

void Headline::setContent(Content content)
{
    if (content == m_content)
        return;
    m_content = std::move(content);
    update();
}

void Headline::SetBackColor(Color color)
{
    m_ground = color;
    update();
}

std::vector<Headline::Item> Headline::items() const
{
    std::vector<Item> items;
    int left = margin;
    const auto add = [&](const Note& note, const QFont& font, int baseline, int gap) {
        const QFontMetrics metrics(font);
        const int width = metrics.horizontalAdvance(desktop::qt(note.caption));
        items.push_back({note, font, {left, baseline - metrics.ascent(), width, metrics.height()}});
        left += width + gap;
    };
    add({m_content.price}, sized(18, QFont::Bold), firstBaseline, 12);
    for (const Note& change : m_content.changes)
        add(change, sized(15), firstBaseline, 14);
    if (m_content.inBan)
        add({"inBan", colors::red}, sized(15, QFont::Bold), firstBaseline, 0);
    left = margin;
    for (const Note& signal : m_content.signals)
        add(signal, sized(13), secondBaseline, 6);
    return items;
}

QRect Headline::menuPlace() const
{
    return {width() - 58, 6, 52, 21};
}

void Headline::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QColor ground = desktop::toQColor(m_ground);
    painter.fillRect(rect(), ground);
    for (const Item& item : items()) {
        painter.setFont(item.font);
        painter.setPen(desktop::toQColor(item.note.color));
        painter.drawText(item.place.left(), item.place.top() + painter.fontMetrics().ascent(),
                         desktop::qt(item.note.caption));
    }
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(desktop::mixed(ground, Qt::black, 0.08));
    painter.drawRoundedRect(menuPlace(), 3, 3);
    painter.setFont(sized(13));
    painter.setPen(Qt::black);
    painter.drawText(menuPlace(), Qt::AlignCenter, QStringLiteral("Menu"));
}

void Headline::mouseMoveEvent(QMouseEvent* event)
{
    setCursor(menuPlace().contains(event->pos()) ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void Headline::mousePressEvent(QMouseEvent* event)
{
    if (event->button() == Qt::RightButton || menuPlace().contains(event->pos()))
        onMenu();
}

void Headline::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (items().front().place.contains(event->pos()))
        desktop::copyText(m_content.price + (m_content.changes.empty() ? "" : " - " + m_content.changes[0].caption));
}

bool Headline::event(QEvent* event)
{
    if (event->type() != QEvent::ToolTip)
        return QWidget::event(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    std::string tip;
    for (const Item& item : items()) {
        if (item.place.contains(help->pos()))
            tip = item.note.tip;
    }
    QToolTip::showText(help->globalPos(), desktop::qt(tip), this);
    return true;
}

}
