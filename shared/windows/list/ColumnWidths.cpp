#include "shared/windows/list/ColumnWidths.h"

#include <QHeaderView>
#include <algorithm>
#include <cctype>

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

void widenColumn(desktop::ListView& list, int column, double widest)
{
    if (list.columnWidth(column) == 0)
        return;
    // Only the longest texts are measured: digits are equally wide, and measuring every cell would take longer than the
    // rest of a window's opening. Letters differ in width: the widest name may be a letter shorter than the longest.
    std::string longest;
    int cells = 0;
    for (const desktop::ListRow& row : list.rows()) {
        std::string text = row.text(column);
        const bool mayBeWider =
            !text.empty() && std::isupper(static_cast<unsigned char>(text.back())) && text.size() + 2 > longest.size();
        if (text.size() > longest.size() || mayBeWider)
            cells = std::max(cells, list.fontMetrics().horizontalAdvance(desktop::qt(text)));
        if (text.size() > longest.size())
            longest = std::move(text);
    }
    constexpr int spare = 4; // pixels: a digit in the place of a minus sign
    const int caption = list.header()->fontMetrics().horizontalAdvance(desktop::qt(list.column(column).caption));
    const double needed = desktop::twips(std::max(cells, caption) + 2 * desktop::ListView::cellMargin + spare);
    list.setColumnWidth(column, std::max(list.columnWidth(column), std::min(needed, widest)));
}

void widenColumns(desktop::ListView& list)
{
    for (int column = 0; column < list.columnCount(); ++column)
        widenColumn(list, column);
}
