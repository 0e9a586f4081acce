#include "shared/windows/list/ColumnWidths.h"

#include <algorithm>

#include "platform/desktop/ListView.h"
#include "platform/desktop/Strings.h"
#include "platform/desktop/Twips.h"

double widenColumns(desktop::ListView& list, const std::vector<std::string_view>& widestCells)
{
    constexpr int padding = 4 * desktop::ListView::cellMargin;
    auto widthOf = [&](std::string_view cell) {
        return desktop::twips(list.fontMetrics().horizontalAdvance(desktop::qt(cell)) + padding);
    };
    double all = 400; // for the scroll bar
    for (int column = 0; column < list.columnCount(); ++column) {
        const std::string_view widest = std::size_t(column) < widestCells.size() ? widestCells[column] : "";
        list.setColumnWidth(column,
                            std::max({list.columnWidth(column), widthOf(widest), widthOf(list.column(column).key)}));
        all += list.columnWidth(column);
    }
    return all;
}
