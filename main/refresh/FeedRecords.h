#pragma once
// What one refresh does to the stocks.

#include <string>
#include <string_view>

#include "main/hooks/RefreshSteps.h"

class Scripts;

/// Takes the feed's prices, and runs those of the steps for a changed stock that are set. An Error when the text is no
/// feed: an error page, or one that our key doesn't open.
RefreshResult refreshRecords(const Scripts& scripts, std::string_view feed, const RefreshSteps& steps = {});

/// The steps after the pass.
void finishRefresh(const RefreshResult& result, const RefreshSteps& steps);

/// The part of all stocks that `greens` are, as the status bar shows it.
std::string advances(int greens, const Scripts& scripts);
