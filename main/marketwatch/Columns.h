#pragma once
// The columns of the market watch. Their keys are what profiles, dialogs and sorting call them by; the captions tell
// the user whether the figures are those of days or of weeks.

#include "main/MarketWatch.h"
#include "platform/desktop/ListView.h"
#include "shared/settings/windows/ColorSettings.h"

class Script;

void AddMarketColumns(desktop::ListView& list);

/// Gives the columns the captions of the period.
void SetListViewHeaders(desktop::ListView& list, Period period);

/// What the stock's cell shows now.
void fillCell(const Script& stock, int column, Period period, const GridColors& colors, desktop::Cell& cell);

/// Whether the column holds figures; the others hold texts.
bool holdsFigures(int column);
