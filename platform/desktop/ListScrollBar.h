#pragma once

#include <QScrollBar>

namespace desktop {

/// A flat scroll bar in the colours of its list. A refresh of the list paints the bar too, and the style's own one is
/// slow to paint.
class ListScrollBar : public QScrollBar
{
public:
    using QScrollBar::QScrollBar;

protected:
    void paintEvent(QPaintEvent* event) override;
};

}
