#pragma once
// The start and the end of the main program.

#include <optional>

#include "platform/events/Task.h"

class MarketWatch;
class Program;
class Suite;

/// The first step of main(), which needs no display: a program that runs already gets this start's command text. Empty
/// when the start goes on; else what the process returns.
std::optional<int> forwardCommand(int argc, char** argv);

/// Decides between starts at the same moment. Empty in a first start of the program. In a later one, what the process
/// returns: 0 when the program that runs has got this start's command text. Without a command text, its window came to
/// the front.
std::optional<int> CheckPrevInstance(Suite& suite);

/// Starts the program: shows the splash, which does the rest.
Task<void> Main(Program& program);

/// "Update Files...": asks the user, then starts the program anew in this process, with fresh data files and a new main
/// window. True when that has begun: then the window that was clicked unloads itself at once, without ending the
/// program.
Task<bool> UpdateFiles(Program& program);

/// "Close All External App": ends the suite's other programs, but for the feed of the charting program.
Task<void> CloseAllChartWindows(Program& program);
/// Ends that one too.
Task<void> CloseAllPrograms(Program& program);

/// Ends the program and every program that it started, after the main window was told to close. The window is hidden
/// meanwhile, and stays loaded: this never returns.
Task<void> CloseProgram(Program& program, MarketWatch& window);
