#pragma once
// Paints a laid-out chart. All that is level or upright is made of whole dots of the screen, so it is sharp at any
// scale; only slanted lines are smoothed.

#include <QFont>
#include <optional>

#include "barchart/drawing/Layout.h"

class QPainter;

namespace barchart {

/// What the chart itself doesn't know of its picture.
struct Look {
    Color ground = colors::white;
    int lineWidth = 1; // of the user's lines, in pixels
    int hoveredBar = -1;
    Color hoverColor = colors::yellow;
    std::optional<DrawnLine> pending; // the trend line whose end follows the mouse
    std::optional<DrawnLine> takenUp; // the saved line that `pending` replaces
};

/// The labels' font for a screen with so many dots to a pixel; its size counts dots.
QFont labelFont(double ratio);

/// A surface of so many pixels on such a screen.
Surface surfaceOf(int width, int height, double ratio);

/// Only what reaches into `part` needs to be painted.
void paintChart(QPainter& painter, const Chart& chart, const Layout& layout, const Look& look, const Box& part);

}
