#pragma once

#include <QLabel>

#include "platform/desktop/Window.h"
#include "shared/settings/Screen.h"

/// What a long task is doing, while it lasts.
class frmLoading : public desktop::Window, public LoadingWindow
{
public:
    /// Positions are in twips; 0 is centred, or the usual height.
    /// With `onStop` it has a button by which the user ends the task.
    frmLoading(std::string_view message, int left, int top, std::function<void()> onStop = {});

    void text(std::string_view message) override;

protected:
    void onLoad() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;

private:
    QLabel* lblMessage = nullptr;
    std::function<void()> m_onStop;
};
