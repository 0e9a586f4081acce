#pragma once
// The notifications as the user meets them: their menu in the main window, the picker, and the one window of the notes.

#include "platform/desktop/MenuLine.h"
#include "platform/desktop/Window.h"

class frmNotify;
class Program;

class NotifyDesk
{
public:
    explicit NotifyDesk(Program& program);
    ~NotifyDesk();
    NotifyDesk(const NotifyDesk&) = delete;

private:
    desktop::MenuLines menu();
    Task<void> chooseConditions();
    void openWindow();
    frmNotify& window();

    Program& m_program;
    desktop::WindowRef<frmNotify> m_window;
};
