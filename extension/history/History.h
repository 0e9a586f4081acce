#pragma once
// Every stock over a number of days. The server's text is a heading, then a line a stock:
// name, open, high, low, close, gain, volume in shares, average close.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/events/Task.h"

class Configuration;
class Script;
class Suite;

namespace extension {

struct History {
    std::string text;
    std::int64_t lastDay = 0; // the newest in `text`; live figures of the same day would count it twice
};
/// Reads the day's copy in the data folder, or asks the server when there is none or the server has a day more. An
/// error when no history comes.
Task<History> fetchHistory(Suite& suite, int days);
void deleteHistoryFiles(const Configuration& config);

/// One stock's row. What is no number in the line, or can't be computed without it, has no value.
struct PeriodFigures {
    using Figure = std::optional<double>;

    /// On a live day a stock that has a quote is taken up to now.
    PeriodFigures(std::string_view line, const Script& stock, bool liveDay);

    Figure open, high, low, close, gain, gainPerc;
    Figure volume; // lakhs
    Figure hlPerc, hpPerc, lpPerc, ma, maPerc, dChange, dChangePerc;
};

}
