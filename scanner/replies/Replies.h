#pragma once
// What the scanner works out from minute and daily bars for the main program: a file in the fire folder, replaced
// whole, and then the word that makes the main program read it. A stock that fails has its name alone there, and keeps
// what the main program has of it. When all do, when the network is dead or when the user closes the progress window,
// no word is sent.

#include <string>

#include "platform/events/Task.h"

class Scripts;
class Suite;

namespace scanner {

/// Starts the main program with a plain command, which it hands to the one that runs.
void sendReply(Suite& suite, const std::string& command);

/// back1.txt: every stock's day, minute by minute.
Task<void> BackFillBrackmoor(Suite& suite, Scripts& scripts);
/// bpsp.txt: buy and sell levels from the day's first minutes. The user says how many, unless `AdminProcess` is 1.
Task<void> BPSP(Suite& suite, Scripts& scripts, int AdminProcess);
/// quotes.txt: every stock's day in one line. It runs in the background, so a failure only empties the file.
Task<void> UpdateDB2(Suite& suite, Scripts& scripts);

}
