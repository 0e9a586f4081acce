#pragma once
// Which bars snapshots began, as spans of minutes in a file. A fill takes back the trades that these count twice, also
// those of an earlier run, and the charting program doesn't know them from the user's own bars.

#include <cstdint>
#include <set>
#include <string>
#include <vector>

class Configuration;

namespace chartfeed {

struct SnapSpan {
    std::string stock;
    std::int64_t first, last;
};

std::vector<SnapSpan> snapSpans(const Configuration& config);
void noteSnapBars(const Configuration& config, std::set<std::string> stocks, std::int64_t minute);

}
