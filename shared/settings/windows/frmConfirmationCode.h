#pragma once

#include <string>

#include "platform/desktop/Window.h"

class QLineEdit;
class Suite;

/// Shows a code and waits until the user has typed it, or gives up.
class frmConfirmationCode : public desktop::Window
{
public:
    frmConfirmationCode(Suite& suite, std::string code);

    bool OKClicked = false;

protected:
    void onLoad() override;
    void onActivate() override;

private:
    Task<void> check();
    Task<void> giveUp();

    Suite& m_suite;
    const std::string m_code;
    QLineEdit* txtCode = nullptr;
    events::Tasks m_tasks;
};
