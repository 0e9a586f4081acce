#pragma once
// Text colours that have a meaning and belong to no theme: the red of an error, the green of a buy.

#include <QLabel>

#include "platform/desktop/Colors.h"

namespace desktop {

/// `ink`, which was chosen for white, as it is on a light ground; paler on a dark one, where it could not be read.
Color inkOn(Color ground, Color ink);

/// A label in such a colour, legible also after the theme has changed.
class InkLabel : public QLabel
{
public:
    /// noColor: that of all other texts.
    void setInk(Color ink);

protected:
    void changeEvent(QEvent* event) override;

private:
    Color m_ink = noColor;
};

}
