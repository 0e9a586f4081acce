#pragma once
// Carries out what the suite's other programs, and later starts of this one, ask of the main window. A command is a
// word and its fields, separated by "|"; its sender was told "accepted" when it arrived.

#include <string>
#include <string_view>

#include "main/Program.h"
#include "platform/events/Task.h"

class MarketWatch;

class CommandServer
{
public:
    /// The window owns it, and outlives it.
    CommandServer(Program& program, MarketWatch& window) : m_program(program), m_window(window) {}
    CommandServer(const CommandServer&) = delete;

    /// Once the window is ready. Commands that came before are carried out first.
    void start() { m_tasks.start(serve()); }

private:
    Task<void> serve();
    void LinkExecute(std::string_view text);
    Task<void> tell(std::string failure);

    Program& m_program;
    MarketWatch& m_window;
    events::Tasks m_tasks;
};
