#pragma once
// Small touches to Qt's own controls that windows of several programs give them.

#include <QFont>
#include <QPalette>

class QFrame;
class QLineEdit;

namespace desktop {

class Window;

/// Makes the control's font bold, and returns the control.
template <class Control>
Control* inBold(Control* control)
{
    QFont font = control->font();
    font.setBold(true);
    control->setFont(font);
    return control;
}

/// However the box gets the keyboard, by a click too, what is typed next replaces its text.
void selectAllOnFocus(QLineEdit* box);

/// Lets Esc close a window that has no Cancel button.
void closeOnEscape(Window& window);

/// What fills a window without a title bar: the background that lists have, inside a line of the colour `edge`.
QFrame* newCard(QPalette::ColorRole edge);

}
