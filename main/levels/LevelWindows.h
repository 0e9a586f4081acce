#pragma once
// Opens the level windows, at most one for a stock and a kind: from the Chart menu, from the right-click menus, and for
// the other programs.

#include <string>
#include <vector>

#include "platform/events/Task.h"

class Program;

class LevelWindows
{
public:
    explicit LevelWindows(Program& program);
    LevelWindows(const LevelWindows&) = delete;

    // The user is told why a window can't be opened.
    Task<void> ShowIndicators(std::string name);
    Task<void> ShowGannSquareOf9(std::string name);

private:
    Program& m_program;
    std::vector<double> m_gannSeries; // read once
};
