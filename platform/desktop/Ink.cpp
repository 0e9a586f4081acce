#include "platform/desktop/Ink.h"

#include <QEvent>

namespace desktop {

Color inkOn(Color ground, Color ink)
{
    return toQColor(ground).lightness() < 128 ? toColor(mixed(toQColor(ink), Qt::white, 0.55)) : ink;
}

void InkLabel::setInk(Color ink)
{
    m_ink = ink;
    QPalette own; // Only the roles that are set here stop following the program's palette.
    if (ink != noColor)
        for (auto role : {QPalette::WindowText, QPalette::Text})
            own.setColor(role, toQColor(inkOn(toColor(own.color(QPalette::Base)), ink)));
    setPalette(own);
}

void InkLabel::changeEvent(QEvent* event)
{
    QLabel::changeEvent(event);
    if (event->type() == QEvent::PaletteChange && m_ink != noColor)
        setInk(m_ink); // Setting the same palette again brings no further event.
}

}
