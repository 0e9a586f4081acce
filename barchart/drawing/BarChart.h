#pragma once
// The widget that shows a chart and answers the mouse on it. It lays out only when it is about to paint, or asked what
// lies under the mouse, so a chart that is hidden costs nothing.

#include <QWidget>
#include <functional>
#include <memory>

#include "barchart/drawing/Painting.h"

namespace barchart {

class BarChart : public QWidget
{
public:
    BarChart();

    /// Null shows the bare ground.
    void setChart(std::shared_ptr<Chart> chart);
    /// To be called with each `onChange` of the chart.
    void chartChanged(Chart::Change change);
    const Layout& geometryOfChart();

    void SetBackColor(Color color);
    int LineWidth() const { return m_look.lineWidth; }
    void LineWidth(int pixels);

    /// Where beside the bars a click opens the menu of lines: anywhere, in the frame's width, nowhere.
    enum class Mode { trendLines = 0, horizontalLines = 1, neither = 2 };
    Mode trendLineH = Mode::neither;

    /// The bar that the mouse was last over; until then the newest. Null without bars.
    const Bar* hoveredBar() const;
    const Bar* clickedBar() const;
    /// Draws a line from the clicked bar's high or low, whichever was nearer to the click. The other end of a trend
    /// line then follows the mouse.
    void printLine(DrawnLine::Kind kind);
    bool isDrawing() const { return m_look.pending.has_value(); }

    std::function<void(const std::string& readout)> onBarDetails;
    std::function<void()> onPopup;    // the right button
    std::function<void()> onBarClick; // wants the menu of lines
    std::function<void(const Level& level)> onLevelClick;
    std::function<void(double price)> onScaleClick;
    std::function<void(const DrawnLine& line)> onAlertHandle;

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent*) override {} // The first click has done its work already.

private:
    void dropLayout();
    void updateBar(int bar);
    void hover(int bar, Color color);
    void pressWhileDrawing(Hit hit, Point point, Qt::MouseButton button);
    void leftPress(Hit hit, Point point);
    void clickBar(int bar, Point point);
    void dropTrendLine();
    void EndTrendLine();
    std::string toolTipOf(Hit hit) const;
    int hoveredIndex() const;

    std::shared_ptr<Chart> m_chart;
    std::optional<Layout> m_layout;
    double m_ratio = 0; // of the screen that it was laid out for
    Look m_look;
    int m_clickBar = -1;
    double m_clickY = 0;
};

}
