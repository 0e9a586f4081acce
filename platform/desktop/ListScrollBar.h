#pragma once

#include <QScrollBar>

namespace desktop {

/// A flat scroll bar in the colours of its list. A refresh paints it too, which the style's own one makes slow.
class ListScrollBar : public QScrollBar
{
public:
    using QScrollBar::QScrollBar;

protected:
    void paintEvent(QPaintEvent* event) override;
};

}
