#pragma once
// What the scanner computed for the main program, read from its files in the fire folder into the records. A line that
// names no stock of ours or lacks fields ends the reading; the stocks before it keep their new values.

#include "platform/events/Task.h"

class Program;

/// The day minute by minute, from back2.txt or else back1.txt. Outside the market's hours back2.txt is made as a copy,
/// since the day is complete then. What goes wrong is an error.
void readBackFill(Program& program);
/// The same for the user, who is told how it went.
Task<void> LoadBackFill(Program& program);
/// The market opens: what was read before, and its copy, are of another day.
void forgetBackFill(Program& program);

/// The buy and sell prices, from bpsp.txt, which is deleted once they are saved. A bad line is an error.
Task<void> LoadBPSP(Program& program);

/// When each stock made its high and its low and crossed its open, from quotes.txt.
Task<void> LoadQuotes(Program& program);
