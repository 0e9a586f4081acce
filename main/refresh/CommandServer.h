#pragma once
// Carries out what the suite's other programs, and later starts of this one, ask of the main window. A command is a
// word and its fields, separated by "|"; its sender was told "accepted" when it arrived. Commands begin in their order;
// one that waits holds up none of those behind it. The words are those of `Hooks::words`.

#include <string>
#include <vector>

#include "main/Program.h"
#include "platform/events/Task.h"

class CommandServer
{
public:
    /// The main window owns it.
    explicit CommandServer(Program& program) : m_program(program) {}
    CommandServer(const CommandServer&) = delete;

    /// To be called once the window is ready. Commands that came before are carried out first.
    void start() { m_tasks.start(serve()); }

private:
    Task<void> serve();
    Task<void> LinkExecute(std::string text);
    Task<void> tellFailures();

    Program& m_program;
    std::vector<std::string> m_failures; // not told yet
    bool m_telling = false;
    events::Tasks m_tasks;
};
