#pragma once
// What the other programs read of the main program's stocks. Each file is replaced in one step, and one that can't be
// written is an error.

#include <string>

#include "platform/events/Task.h"

class Program;

/// Writes all stocks to the daily and the weekly file, or the one of that symbol to its two side files. False when
/// nothing was written: without stocks, in a simulation, and while saving is held.
bool SaveFiles(Program& program, const std::string& symbol = {});

/// While the market is open: refreshes the prices, then saves the files.
Task<void> saveFreshPrices(Program& program);

/// The listed stocks in their order, for the scanner.
void WriteScripts2File(Program& program);

/// While one exists, the records are not those of the data files, and `SaveFiles` writes nothing.
class SavingHeld
{
public:
    explicit SavingHeld(Program& program);
    ~SavingHeld();
    SavingHeld(const SavingHeld&) = delete;

private:
    Program& m_program;
};

/// SAVE and the scanner's replies.
void plugInHandOver(Program& program);
