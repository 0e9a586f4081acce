#pragma once

#include "platform/desktop/Window.h"
#include "platform/events/Clock.h"
#include "shared/settings/Screen.h"

class QPushButton;
class Suite;

/// The suite's message box, for one question or notice.
class frmAbout : public desktop::Window
{
public:
    frmAbout(Suite& suite, MessageBox box);

    bool OKClicked = false; // the first button, also when the time ran out

protected:
    void onLoad() override;
    void onActivate() override;
    void onKeyDown(desktop::Key& key) override;

private:
    QWidget* makeText();
    void copy();
    void pressFirst();
    Task<void> contactAuthor();
    void answer(bool first);

    Suite& m_suite;
    const MessageBox m_box;
    QPushButton* cmdOK = nullptr;
    QPushButton* cmdCancel = nullptr;
    events::Timer Timer1;
    events::Tasks m_tasks;
};
