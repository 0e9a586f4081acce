#pragma once
// The bars of the public chart service, and how they join the rows that a stock has already. Rows run oldest first.

#include <string_view>
#include <vector>

#include "shared/pricefiles/drows.h"

class Configuration;

/// The bars of a reply, each once and dated as `BarFrame` has it. The service's reply for a span without trades has
/// none. What is no reply of the service is an error.
std::vector<dRow> readChart(std::string_view reply, int interval, const Configuration& config);

/// Adds newer bars and brings the last row up to date. Bars without volume only widen the row before them, unless it is
/// an index, which has none.
void addBars(drows& rows, const std::vector<dRow>& bars, bool isIndex);

/// Puts bars built from single minutes in place of what the rows hold of the files' day. A bar that isn't over in the
/// minute `now` is left out, and returned.
std::optional<dRow> rebuildDay(drows& rows, const drows& minuteRows, int interval, const Configuration& config,
                               std::int64_t now);
