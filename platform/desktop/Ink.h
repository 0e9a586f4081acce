#pragma once
// Text colours that have a meaning and belong to no theme: the red of an error, the green of a buy.

#include <QLabel>

#include "platform/desktop/Colors.h"

namespace desktop {

/// `ink`, which was chosen for a white ground, as it is where the ground is light. On a dark one, where `ink` could not
/// be read, a paler colour.
Color inkOn(Color ground, Color ink);

/// A label in such a colour, legible also after the theme has changed.
class InkLabel : public QLabel
{
public:
    /// noColor gives the label the colour of all other texts.
    void setInk(Color ink);

protected:
    void changeEvent(QEvent* event) override;

private:
    Color m_ink = noColor;
};

}
