#include "platform/desktop/PlainText.h"

#include <QEvent>
#include <QLabel>

namespace desktop {

/// Every label is polished before it lays out its text for the first time. A tool tip is a label too.
bool PlainText::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() != QEvent::Polish)
        return false;
    auto* label = qobject_cast<QLabel*>(object);
    if (label && label->textFormat() == Qt::AutoText)
        label->setTextFormat(Qt::PlainText);
    return false;
}

}
