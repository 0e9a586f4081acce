#include "barchart/drawing/BarChart.h"

#include <QHelpEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

#include "platform/desktop/Colors.h"
#include "platform/desktop/Strings.h"
#include "platform/desktop/Twips.h"
#include "platform/text/Numbers.h"

namespace barchart {

namespace {

using What = Hit::What;

Point inTwips(QPointF pixels)
{
    return {pixels.x() * desktop::twipsPerPixel, pixels.y() * desktop::twipsPerPixel};
}

bool takesClicks(What what)
{
    return what != What::surface && what != What::priceCell && what != What::volumeCell && what != What::volumeLabel;
}

}

BarChart::BarChart()
{
    setMouseTracking(true);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMinimumSize(320, 180);
}

// --- What it shows

void BarChart::setChart(std::shared_ptr<Chart> chart)
{
    dropLayout();
    m_chart = std::move(chart);
    m_look.hoveredBar = m_clickBar = -1;
}

void BarChart::chartChanged(Chart::Change change)
{
    const int last = int(m_chart->bars().size()) - 1;
    // The clicked bar may have been made of quotes, and the fetched bars have none for its time.
    if (m_clickBar > last)
        m_clickBar = -1;
    if (change == Chart::Change::layout) {
        dropLayout();
    } else if (change == Chart::Change::volumeScale) {
        m_layout.reset();
        update();
    } else if (m_chart->lines().empty() && !isDrawing()) {
        updateBar(last);
    } else {
        update(); // A line may hang on the last bar.
    }
    if (last >= 0 && m_look.hoveredBar == last && underMouse())
        onBarDetails(readout(m_chart->bars().back(), m_chart->interval()));
}

void BarChart::dropLayout()
{
    m_layout.reset();
    dropTrendLine();
}

const Layout& BarChart::geometryOfChart()
{
    if (!m_layout || m_ratio != devicePixelRatioF()) {
        m_ratio = devicePixelRatioF();
        m_layout.emplace(*m_chart, surfaceOf(width(), height(), m_ratio));
    }
    return *m_layout;
}

void BarChart::SetBackColor(Color color)
{
    m_look.ground = color;
    update();
}

void BarChart::LineWidth(int pixels)
{
    m_look.lineWidth = pixels;
    update();
}

void BarChart::updateBar(int bar)
{
    if (bar < 0 || !m_layout)
        return;
    const double pitch = m_layout->pitch();
    update(desktop::pixels(m_layout->x(bar) - pitch), 0, desktop::pixels(2 * pitch) + 1, height());
}

void BarChart::paintEvent(QPaintEvent* event)
{
    QPainter painter(this);
    const QRect part = event->rect();
    painter.fillRect(part, desktop::toQColor(m_look.ground));
    using desktop::twips;
    if (m_chart)
        paintChart(painter, *m_chart, geometryOfChart(), m_look,
                   {twips(part.x()), twips(part.y()), twips(part.width()), twips(part.height())});
}

void BarChart::resizeEvent(QResizeEvent*)
{
    dropLayout();
}

// --- The mouse

int BarChart::hoveredIndex() const
{
    const int count = m_chart ? int(m_chart->bars().size()) : 0;
    return m_look.hoveredBar >= 0 && m_look.hoveredBar < count ? m_look.hoveredBar : count - 1;
}

const Bar* BarChart::hoveredBar() const
{
    const int bar = hoveredIndex();
    return bar < 0 ? nullptr : &m_chart->bars()[std::size_t(bar)];
}

const Bar* BarChart::clickedBar() const
{
    return m_clickBar < 0 ? nullptr : &m_chart->bars().at(std::size_t(m_clickBar));
}

void BarChart::hover(int bar, Color color)
{
    if (bar == m_look.hoveredBar)
        return;
    updateBar(std::exchange(m_look.hoveredBar, bar));
    updateBar(bar);
    m_look.hoverColor = color;
    onBarDetails(readout(*hoveredBar(), m_chart->interval()));
}

void BarChart::mouseMoveEvent(QMouseEvent* event)
{
    if (!m_chart)
        return;
    const Point point = inTwips(event->position());
    const Hit hit = geometryOfChart().hit(point);
    if (isDrawing() && hit.what != What::volumeCell) {
        m_look.pending = m_layout->endedAt(*m_look.pending, point);
        update();
    }
    if (hit.what == What::priceCell || hit.what == What::volumeCell)
        hover(hit.index, hit.what == What::priceCell ? colors::yellow : colors::paleYellow);
    const Qt::CursorShape shape = isDrawing()             ? Qt::CrossCursor
                                  : takesClicks(hit.what) ? Qt::PointingHandCursor
                                                          : Qt::ArrowCursor;
    if (cursor().shape() != shape)
        setCursor(shape);
}

void BarChart::mousePressEvent(QMouseEvent* event)
{
    if (!m_chart)
        return;
    const Point point = inTwips(event->position());
    const Hit hit = geometryOfChart().hit(point);
    if (isDrawing())
        pressWhileDrawing(hit, point, event->button());
    else if (event->button() == Qt::RightButton)
        onPopup();
    else if (event->button() == Qt::LeftButton || hit.what == What::priceCell)
        leftPress(hit, point);
}

void BarChart::pressWhileDrawing(Hit hit, Point point, Qt::MouseButton button)
{
    if (button == Qt::RightButton && hit.what == What::priceCell)
        return onPopup();
    const bool ends = button == Qt::LeftButton || hit.what == What::priceCell ||
                      (hit.what == What::surface && trendLineH == Mode::trendLines);
    if (!ends)
        return;
    const std::optional<Box> ownHandle = m_layout->place(*m_look.pending).deleteHandle;
    if (ownHandle && ownHandle->contains(point)) {
        const std::optional<DrawnLine> saved = m_look.takenUp;
        dropTrendLine();
        if (saved)
            m_chart->removeLine(*saved);
        return;
    }
    m_look.pending = m_layout->endedAt(*m_look.pending, point);
    EndTrendLine();
}

void BarChart::leftPress(Hit hit, Point point)
{
    const auto index = std::size_t(hit.index);
    const Box& frame = m_layout->frame;
    switch (hit.what) {
    case What::priceCell:
        return clickBar(hit.index, point);
    case What::surface:
        if (trendLineH == Mode::trendLines ||
            (trendLineH == Mode::horizontalLines && point.x > frame.left && point.x < frame.right()))
            clickBar(hoveredIndex(), point);
        return;
    case What::levelLabel:
        return onLevelClick(Level(m_chart->levels()[index]));
    case What::scaleLabel:
        return onScaleClick(m_chart->grid()[index]);
    case What::deleteHandle:
        return m_chart->removeLine(m_chart->lines()[index]);
    case What::alertHandle:
        return onAlertHandle(DrawnLine(m_chart->lines()[index]));
    case What::endHandle:
        m_look.pending = m_look.takenUp = m_chart->lines()[index];
        return update();
    case What::corner:
        return m_chart->FitScale();
    case What::volumeCell:
    case What::volumeLabel:
        return;
    }
}

void BarChart::clickBar(int bar, Point point)
{
    if (bar < 0)
        return;
    m_clickBar = bar;
    m_clickY = point.y;
    onBarClick();
}

// --- Lines

void BarChart::printLine(DrawnLine::Kind kind)
{
    if (!clickedBar())
        return;
    const DrawnLine line = geometryOfChart().lineAt(kind, m_clickBar, m_clickY);
    if (kind == DrawnLine::Kind::horizontal)
        return m_chart->addLine(line);
    m_look.pending = line;
    update();
}

void BarChart::dropTrendLine()
{
    m_look.pending = m_look.takenUp = std::nullopt;
    update();
}

void BarChart::EndTrendLine()
{
    const Look drawn = m_look;
    dropTrendLine();
    m_chart->addLine(*drawn.pending, drawn.takenUp);
}

// --- Tool tips

std::string BarChart::toolTipOf(Hit hit) const
{
    const auto index = std::size_t(hit.index);
    const auto anchor = [&] { return text::fromNumber(m_chart->anchorPrice(m_chart->lines()[index])); };
    switch (hit.what) {
    case What::levelLabel:
        return m_chart->levels()[index].tip;
    case What::deleteHandle:
        return anchor() +
               (m_chart->lines()[index].kind == DrawnLine::Kind::trend ? " - Click to delete" : " - Click To Delete");
    case What::alertHandle:
        return anchor() + " - Click To Alert";
    case What::endHandle:
        return "Click to Move...";
    case What::volumeLabel:
        return "Maximum Volume";
    case What::corner:
        return "Click to Reset the Scale";
    default:
        return {};
    }
}

bool BarChart::event(QEvent* event)
{
    if (event->type() != QEvent::ToolTip || !m_chart)
        return QWidget::event(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    const std::string tip = toolTipOf(geometryOfChart().hit(inTwips(help->pos())));
    QToolTip::showText(help->globalPos(), desktop::qt(tip), this);
    return true;
}

}
