#pragma once
// The columns' built-in widths are for a small font and prices of three or four digits, and a figure that is cut is
// worth nothing. These widen columns to their captions and texts; a wider or hidden one stays as it is.

namespace desktop {
class ListView;
}

namespace charttable {

void widenColumn(desktop::ListView& list, int column);
void widenColumns(desktop::ListView& list);

}
