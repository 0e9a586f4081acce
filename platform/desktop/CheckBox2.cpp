#include "platform/desktop/CheckBox2.h"

#include <QKeyEvent>
#include <QStyleOptionButton>
#include <QStylePainter>

#include "platform/desktop/Events.h"
#include "platform/desktop/Strings.h"
#include "platform/text/Text.h"

namespace desktop {

CheckBox2::CheckBox2(std::string_view text, Effect effect, QWidget* parent) : QCheckBox(parent), m_effect(effect)
{
    Text(text);
    setMouseTracking(true);
    on(this, &QCheckBox::clicked, [this] {
        Selected(isChecked());
        if (onClick)
            onClick();
    });
}

void CheckBox2::Selected(bool selected)
{
    setChecked(selected);
    if (MouseMoveEffect())
        MouseExit();
}

std::string CheckBox2::Text() const
{
    return text::replace(utf8(text()), "&&", "&");
}

void CheckBox2::Text(std::string_view text)
{
    setText(qt(text::replace(text, "&", "&&")));
}

void CheckBox2::BackColor(Color color)
{
    m_backColor = color;
    update();
}

void CheckBox2::MouseEnter()
{
    if (!MouseMoveEffect() || isDown())
        return;
    if (onMouseMove)
        events::guarded(onMouseMove);
    m_hovered = true;
    BackColor(MouseEntryBackground);
}

void CheckBox2::MouseExit()
{
    m_hovered = false;
    BackColor(Selected() ? SelectedBackGround : MouseExitBackGround);
}

bool CheckBox2::event(QEvent* event)
{
    const bool used = QCheckBox::event(event);
    switch (event->type()) {
    case QEvent::MouseMove:
    case QEvent::FocusIn:
        if (isEnabled())
            MouseEnter();
        break;
    case QEvent::KeyRelease:
        if (static_cast<QKeyEvent*>(event)->key() == Qt::Key_Space && hasFocus())
            MouseEnter();
        break;
    case QEvent::Polish: // The backgrounds may have been set since it was made.
    case QEvent::Leave:
        if (MouseMoveEffect())
            MouseExit();
        break;
    case QEvent::FocusOut:
        MouseExit();
        break;
    default:
        break;
    }
    return used;
}

void CheckBox2::keyPressEvent(QKeyEvent* event)
{
    Key key = toKey(*event);
    if (onKeyDown)
        events::guarded([&] { onKeyDown(key); });
    if (!key.handled)
        QCheckBox::keyPressEvent(event);
}

void CheckBox2::paintEvent(QPaintEvent*)
{
    QStylePainter painter(this);
    QStyleOptionButton option;
    initStyleOption(&option);
    option.state.setFlag(QStyle::State_MouseOver, m_hovered);
    if (m_backColor != noColor)
        painter.fillRect(rect(), toQColor(m_backColor));

    QStyleOptionButton box = option;
    box.rect = style()->subElementRect(QStyle::SE_CheckBoxIndicator, &option, this);
    painter.drawPrimitive(QStyle::PE_IndicatorCheckBox, box);

    const QColor back = m_backColor != noColor ? toQColor(m_backColor) : palette().color(QPalette::Window);
    const bool dark = back.lightness() < 110;
    QColor ink = dark ? Qt::white : Qt::black;
    if (Selected())
        ink = dark ? QColor(130, 180, 255) : QColor(Qt::blue);
    painter.setPen(isEnabled() ? ink : mixed(back, ink, 0.45));
    painter.drawText(style()->subElementRect(QStyle::SE_CheckBoxContents, &option, this),
                     int(Qt::AlignLeft | Qt::AlignVCenter) | Qt::TextShowMnemonic, text());
}

}
