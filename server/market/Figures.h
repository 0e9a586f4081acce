#pragma once
// The figures that the data files carry ready: how long a close has stood above an average, and the call with its
// prices. One rule for days and for weeks; bars are completed ones, newest first.

#include <string>
#include <vector>

#include "server/market/Market.h"

namespace server {

using BarValue = double Bar::*;

/// The mean of `count` values from bar `first` on; 0 when there aren't so many.
double average(const std::vector<Bar>& bars, BarValue value, std::size_t count, std::size_t first = 0);

/// For how many bars the close has stood above (positive) or below (negative) the average of the `period` bars before
/// it.
int held(const std::vector<Bar>& bars, BarValue value, std::size_t period);

/// The call of the moving averages' convergence: "Buy" while the faster pair leads its own average.
struct CallState {
    std::string call;       // "Buy", "Sell", or empty while there are too few bars
    double price = 0;       // the high of the bar that brought a "Buy", the low of the one that brought a "Sell"
    int bars = 0;           // for how many it has held
    double turnsAt = 0;     // from this next close on the call is "Buy", below it "Sell"; 0: no price turns it
    bool cameIn = false;    // with the newest bar
    bool confirmed = false; // the newest close is the first beyond `price`
};
CallState callState(const std::vector<Bar>& bars);

}
