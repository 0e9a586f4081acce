#pragma once
// What the user does to the charting program's database by hand. Each asks what it has to, and tells what fails.

#include <string>
#include <vector>

#include "platform/events/Task.h"

namespace chartfeed {

class Backfill;
struct Session;

/// Fills what the stock lacks, and brings its chart to the front.
Task<void> OpenStock(Session& session, Backfill& backfill, std::string name);
Task<void> DeleteStock(Session& session, std::string name);
/// An empty name is all stocks that the suite knows.
Task<void> DeleteLastCandles(Session& session, std::string name, bool feedRuns);

/// Those of the charting program's stocks whose bars of the day end before its close.
Task<std::vector<std::string>> stocksCutShort(Session& session);

enum class Asking { first, never };
/// After the close: the day's highest bar gets the official high, its lowest the low, its last the close. A stock that
/// is cut short and still to be filled is left alone.
Task<void> UpdateClosePrices(Session& session, Asking asking);

}
