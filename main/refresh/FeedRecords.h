#pragma once
// What one refresh does to the stocks.

#include <string>
#include <string_view>

class Scripts;

struct RefreshResult {
    bool found = false;   // the feed has prices of stocks that we know
    bool changed = false; // and some differ from the last ones
    int dailyGreens = 0;  // stocks in the feed that stand at or above the last day's close
    int weeklyGreens = 0; // and the last week's
};

/// An Error when the text is no feed: an error page, or one that our key doesn't open.
RefreshResult refreshRecords(const Scripts& scripts, std::string_view feed);

/// The part of all stocks that `greens` are, as the status bar shows it.
std::string advances(int greens, const Scripts& scripts);
