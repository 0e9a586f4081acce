#pragma once
// The status bar of a window: panels numbered from 1. A panel that isn't there is an error.

#include <QWidget>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/Action.h"
#include "platform/desktop/ListView.h"

namespace desktop {

struct Panel {
    std::string text;
    double width = 1440; // twips, at least
    bool stretches = false;
    Align align = Align::left;
    std::string toolTip;
    bool visible = true;
    Action click; // with the left button
};

class StatusBar : public QWidget
{
public:
    explicit StatusBar(QWidget* parent = nullptr);

    int addPanel(const Panel& panel); // its number
    /// Panels whose clicks return a task need the window's `tasks`.
    void addPanels(events::Tasks& tasks, const std::vector<Panel>& panels);
    int panelCount() const { return int(m_panels.size()); }
    const std::string& text(int panel) const;
    void setText(int panel, std::string_view text);
    void setPanelToolTip(int panel, std::string_view text);
    void setPanelVisible(int panel, bool visible);

    /// Where the panel stands now; empty while it is hidden.
    QRect panelRect(int panel) const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    bool event(QEvent* event) override;

private:
    const Panel& panel(int number) const;
    Panel& changed(int number);
    int textWidth(const Panel& panel) const;
    std::vector<QRect> places() const;
    int panelAt(const QPoint& position) const; // 0: beside them

    std::vector<Panel> m_panels;
    events::Tasks* m_tasks = nullptr;
};

}
