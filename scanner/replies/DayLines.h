#pragma once
// One stock's line in each reply file, from the minute rows of one day, oldest first.

#include <string>

#include "shared/pricefiles/drows.h"

namespace scanner {

/// "ACC&&close'high'low'volume'total~...~&&high time&&low time". The main program counts the entries as the minutes
/// from `firstMinute` of the day on, so a minute without a trade has one too. There must be a row.
std::string backFillLine(const std::string& name, const drows& rows, int firstMinute);

/// Which prices of the day's first minutes become the buy and the sell level.
struct Opening {
    int minutes = 45;
    bool loadClose = false; // both are the last row's close, in place of the highest high and the lowest low
};
/// "ACC,buy,sell"; without rows of these minutes, levels that no price reaches.
std::string levelsLine(const std::string& name, const drows& rows, Opening opening, int firstMinute);

/// "ACC,open,high,low,close,volume,0,high time,low time,last time". There must be a row.
std::string quoteLine(const std::string& name, const drows& rows);

}
