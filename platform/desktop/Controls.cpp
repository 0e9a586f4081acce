#include "platform/desktop/Controls.h"

#include <QApplication>
#include <QFocusEvent>
#include <QFrame>
#include <QLineEdit>
#include <QPushButton>
#include <QTimer>

#include "platform/desktop/Window.h"

namespace desktop {

namespace {

/// Selects all when the box gets the keyboard, but not after a look at another program or into the box's own menu: then
/// the user's selection stays.
class SelectAll final : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject* object, QEvent* event) override
    {
        if (event->type() != QEvent::FocusIn && event->type() != QEvent::FocusOut)
            return false;
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (event->type() == QEvent::FocusOut) {
            m_stays = reason == Qt::PopupFocusReason ||
                      (reason == Qt::ActiveWindowFocusReason && !QApplication::activeWindow());
        } else if (!std::exchange(m_stays, false)) {
            auto* box = static_cast<QLineEdit*>(object);
            box->selectAll();
            if (reason == Qt::MouseFocusReason)
                QTimer::singleShot(0, box, &QLineEdit::selectAll); // The click is handled later, and would undo it.
        }
        return false;
    }

private:
    bool m_stays = false;
};

}

void selectAllOnFocus(QLineEdit* box)
{
    box->installEventFilter(new SelectAll(box));
}

void closeOnEscape(Window& window)
{
    auto* unseen = new QPushButton(window.body());
    unseen->hide();
    window.setCancelButton(unseen);
    on(unseen, &QPushButton::clicked, [&window] { window.unload(); });
}

QFrame* newCard(QPalette::ColorRole edge)
{
    auto* card = new QFrame;
    card->setFrameStyle(QFrame::Box | QFrame::Plain);
    card->setBackgroundRole(QPalette::Base);
    card->setForegroundRole(edge);
    card->setAutoFillBackground(true);
    return card;
}

}
