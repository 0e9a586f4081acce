#pragma once
// The commands of the price database as the user meets them: questions, dialogs, progress and the last word.

#include <string>

#include "platform/events/Task.h"

class Scripts;
class Suite;

namespace scanner {

Task<void> DBSETTINGS(Suite& suite);
Task<void> UpdateDB(Suite& suite, Scripts& scripts);
/// A name that would lead out of the database is an error.
Task<void> DeleteDBAndTell(Suite& suite, std::string name);

/// Asks for the parameters, then builds the caches of every chosen interval.
Task<void> BuildOxa(Suite& suite, Scripts& scripts);
/// Builds the caches of the interval with that `BarFrame::number`, without a question. An update starts up to five
/// scanners with this command.
Task<void> BuildOxa2(Suite& suite, Scripts& scripts, int number);

}
