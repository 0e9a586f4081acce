#pragma once

#include "platform/events/Task.h"

class Script;
class Suite;

namespace charttable {

/// Brings the stock's record up to date. False without a quote of this program's day: then the record stays.
Task<bool> bringQuote(const Suite& suite, Script& stock);

}
