#pragma once
// One stock's history as import rows: all of them, or a failure and none. Those of minutes also renew the stock's live
// bars.

#include <cstdint>
#include <string>

#include "platform/events/Task.h"
#include "shared/pricefiles/dfile.h"

namespace chartfeed {

struct Session;

struct Written {
    std::string minuteRows;
    std::string dayRows;
    std::string failure; // empty: written
    std::optional<UpdateError::Cause> cause;
};

/// The 1-minute bars of the last days.
Task<Written> Write1(Session& session, std::string name, int days);
/// Weekly, daily, 15-minute and 1-minute bars, each series ending where the next begins.
Task<Written> Write2(Session& session, std::string name);
/// Day candles under the day ticker, from `fromDay` on and with it; 0 is all, with weekly ones before them.
Task<Written> WriteDays(Session& session, std::string name, std::int64_t fromDay);

}
