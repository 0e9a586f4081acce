#include "platform/desktop/StatusBar.h"

#include <QHelpEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QToolTip>

#include "platform/desktop/Strings.h"
#include "platform/desktop/Twips.h"
#include "platform/events/Faults.h"
#include "platform/text/Error.h"

namespace desktop {

namespace {
constexpr int margin = 4; // left and right of a panel's text
}

StatusBar::StatusBar(QWidget* parent) : QWidget(parent)
{
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

int StatusBar::addPanel(const Panel& panel)
{
    if (panel.click.waits() && !m_tasks)
        throw Error(errors::invalidArgument, "the panel's click needs its window's tasks");
    m_panels.push_back(panel);
    update();
    return panelCount();
}

void StatusBar::addPanels(events::Tasks& tasks, const std::vector<Panel>& panels)
{
    m_tasks = &tasks;
    for (const Panel& panel : panels)
        addPanel(panel);
}

const Panel& StatusBar::panel(int number) const
{
    if (number < 1 || number > panelCount())
        throw Error(errors::outOfRange, "the status bar has no panel " + std::to_string(number));
    return m_panels[std::size_t(number - 1)];
}

Panel& StatusBar::changed(int number)
{
    auto& changing = const_cast<Panel&>(panel(number));
    update();
    return changing;
}

const std::string& StatusBar::text(int panel) const
{
    return this->panel(panel).text;
}

void StatusBar::setText(int panel, std::string_view text)
{
    if (this->panel(panel).text == text)
        return;
    changed(panel).text = text;

    std::string all; // The panels are only painted: a screen reader has nothing but this.
    for (const Panel& each : m_panels)
        all += each.text + '\n';
    setAccessibleDescription(qt(all));
}

void StatusBar::setPanelToolTip(int panel, std::string_view text)
{
    changed(panel).toolTip = text;
}

void StatusBar::setPanelVisible(int panel, bool visible)
{
    changed(panel).visible = visible;
}

QSize StatusBar::sizeHint() const
{
    return {100, fontMetrics().height() + 8};
}

QSize StatusBar::minimumSizeHint() const
{
    return {0, sizeHint().height()};
}

int StatusBar::textWidth(const Panel& panel) const
{
    return fontMetrics().horizontalAdvance(qt(panel.text)) + 2 * margin + 1; // The width is rounded.
}

/// A panel grows with its text. Those that stretch share what is left; when a text of theirs doesn't fit into that, the
/// others give up the room that their own texts don't need.
std::vector<QRect> StatusBar::places() const
{
    auto usualWidth = [this](const Panel& panel) {
        return std::max(pixels(panel.width), panel.stretches ? 0 : textWidth(panel));
    };
    int needed = 0;
    for (const Panel& panel : m_panels)
        if (panel.visible)
            needed += panel.stretches ? textWidth(panel) : usualWidth(panel);
    const bool crowded = needed > width();
    auto leastWidth = [&](const Panel& panel) { return crowded ? textWidth(panel) : usualWidth(panel); };

    int stretching = 0;
    int left = width();
    for (const Panel& panel : m_panels) {
        if (!panel.visible)
            continue;
        left -= leastWidth(panel);
        stretching += panel.stretches;
    }
    std::vector<QRect> rects;
    int x = 0;
    for (const Panel& panel : m_panels) {
        int width = panel.visible ? leastWidth(panel) : 0;
        if (panel.visible && panel.stretches) {
            int share = left / stretching--;
            left -= share;
            width = std::max(0, width + share); // In a narrow window the share is below 0.
        }
        rects.emplace_back(x, 0, width, height());
        x += width;
    }
    return rects;
}

QRect StatusBar::panelRect(int number) const
{
    return panel(number).visible ? places()[std::size_t(number - 1)] : QRect();
}

int StatusBar::panelAt(const QPoint& position) const
{
    auto rects = places();
    for (std::size_t i = 0; i < rects.size(); ++i)
        if (rects[i].contains(position))
            return int(i) + 1;
    return 0;
}

void StatusBar::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    QColor line = palette().color(QPalette::Mid);
    painter.setPen(line);
    painter.drawLine(0, 0, width(), 0);
    auto rects = places();
    for (std::size_t i = 0; i < rects.size(); ++i) {
        const Panel& panel = m_panels[i];
        if (rects[i].isEmpty())
            continue;
        if (rects[i].left() > 0) {
            painter.setPen(line);
            painter.drawLine(rects[i].left(), 4, rects[i].left(), height() - 4);
        }
        painter.setPen(palette().color(QPalette::WindowText));
        paintText(painter, rects[i].adjusted(margin, 1, -margin, 0), panel.text, panel.align);
    }
}

void StatusBar::mouseReleaseEvent(QMouseEvent* event)
{
    int number = panelAt(event->position().toPoint());
    if (event->button() != Qt::LeftButton || !number)
        return;
    const Action click = panel(number).click; // The click may add panels.
    events::guarded([&] { click.run(m_tasks); });
}

bool StatusBar::event(QEvent* event)
{
    if (event->type() == QEvent::ToolTip) {
        auto* help = static_cast<QHelpEvent*>(event);
        std::string tip;
        if (int number = panelAt(help->pos())) {
            const Panel& panel = this->panel(number);
            tip = panelRect(number).width() < textWidth(panel) ? panel.text : panel.toolTip; // A cut text in full.
        }
        QToolTip::showText(help->globalPos(), qt(tip), this);
        return true;
    }
    return QWidget::event(event);
}

}
