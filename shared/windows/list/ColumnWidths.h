#pragma once

#include <string_view>
#include <vector>

namespace desktop {
class ListView;
}

/// Built-in widths suit a small font. Widens each column for its key and for its widest cell, where one is given, in
/// the list's font. Returns the twips that a window needs to show them all.
double widenColumns(desktop::ListView& list, const std::vector<std::string_view>& widestCells);

// For a list that is filled: a figure that is cut is worth nothing. These widen columns to their captions and texts; a
// wider or hidden one stays as it is.

/// At most `widest` twips, since one row with many notifications must not push the figures out of sight.
void widenColumn(desktop::ListView& list, int column, double widest = 3000);
void widenColumns(desktop::ListView& list);
