#pragma once

#include <QLabel>

#include "platform/desktop/Window.h"
#include "platform/events/Clock.h"
#include "standins/notifier/Notice.h"

class Suite;

/// One notice, above all windows and without the keyboard. It unloads itself after its time, or at a click.
class frmCard : public desktop::Window
{
public:
    frmCard(Suite& suite, Notice notice);

    /// How many notices wait for a place; 0 says nothing.
    void showWaiting(std::size_t count);

protected:
    void onLoad() override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    QColor textColor() const;

    Suite& m_suite;
    Notice m_notice;
    QLabel* lblWaiting = nullptr;
    events::Timer m_time;
};
