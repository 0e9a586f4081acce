#pragma once
// What the scanner computed for the main program, read from its files in the fire folder into the records. A line that
// names no stock of ours or lacks fields ends the reading; the stocks before it keep their new values.

#include "platform/events/Task.h"

class Program;

/// The day minute by minute, from back1.txt. The user is told how it went. Minutes of another day than the files' are
/// an error. A backfill that was made after the close has the whole day, and is kept as back2.txt.
Task<void> LoadBackFill(Program& program);
/// Whether back2.txt has the whole of the files' day, which a replay needs.
bool wholeDayIsBackFilled(const Program& program);
/// Reads back2.txt into the records. What goes wrong is an error.
void readWholeDay(Program& program);

/// The buy and sell prices, from bpsp.txt, which is deleted once they are saved. A bad line is an error.
Task<void> LoadBPSP(Program& program);

/// When each stock made its high and its low and crossed its open, from quotes.txt.
Task<void> LoadQuotes(Program& program);
