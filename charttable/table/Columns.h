#pragma once
// The 45 columns of a chart table: their captions, and what each cell shows in which colour.

#include "charttable/table/ChartTable.h"
#include "shared/windows/list/ListTools.h"

namespace charttable {

/// The numbers of the first columns.
namespace column {
enum { time, open, high, low, close, volume };
}

void BuildColumns(ListTools& tools, int interval);
/// The three EMA columns are named after their periods; their keys stay, and with them the stored views.
void nameAverages(desktop::ListView& list, const TechParams& params);

/// Widens the visible columns of prices, and of what grows with them, to what they show.
void widenPrices(desktop::ListView& list);

void fillCell(const ChartTable& table, const Line& line, int column, const GridColors& colors, desktop::Cell& cell);

}
