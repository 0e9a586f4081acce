#pragma once
// Opens the level windows, at most one for a stock and a kind: from the Chart menu, from the right-click menus, and for
// the other programs.

#include <string>
#include <vector>

#include "main/levels/frmIndicators.h"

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
    using Kind = frmIndicators::Kind;
    struct Opened {
        desktop::WindowRef<frmIndicators> window;
        Kind kind;
        std::string stock;
        std::int64_t day; // of the files that its levels come from
    };

    Task<void> open(Kind kind, std::string name);
    std::vector<PriceLevel> levelsOf(Kind kind, const std::string& name) const;
    void followTheDay();

    Program& m_program;
    std::vector<double> m_gannSeries; // read once
    std::vector<Opened> m_opened;
};
