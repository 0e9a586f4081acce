#pragma once
// What a stock's weekly table says about the price at which a trend goes on.

#include <string>
#include <vector>

#include "shared/alerts/Alert.h"
#include "shared/pricefiles/tables/CRows.h"

namespace scanner {

struct WeeklySignal {
    double price;
    Alert::Direction cross;
    std::string text;
};

/// At most one signal of the 5-week average, then at most one of the MACD. `lastWeek` is the row of the newest week
/// that is over: 2 below a live one, else 1.
std::vector<WeeklySignal> weeklySignals(const CRows& weeks, int lastWeek, const Script& stock);

}
