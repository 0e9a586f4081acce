#pragma once

#include <QLabel>
#include <string>
#include <string_view>

#include "platform/desktop/Window.h"

class Program;

enum class Start {
    first,
    again, // in the running process, with the data files fetched anew
};

/// The first thing that a user sees. It carries out the start while it tells how far that is, opens the main window,
/// and goes.
class frmSplash : public desktop::Window
{
public:
    static void open(Program& program, Start start);

    frmSplash(Program& program, Start start);

protected:
    void onLoad() override;
    desktop::Closing onClose(desktop::ClosedBy by) override;

private:
    Task<void> run();
    Task<bool> prepare(); // false: an upgrade is due, and the program ends
    Task<void> openMainWindow();
    void giveUp(); // the user closes the splash
    void showStatus(std::string_view status);

    Program& m_program;
    const Start m_start;
    int m_step = 0;        // for the text of a fault
    std::string m_problem; // with the data files
    bool m_isServers = true;
    QLabel* lblStatus = nullptr;
    events::Tasks m_tasks;
};
