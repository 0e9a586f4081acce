#include "extension/common/Fitting.h"

#include <algorithm>

#include "platform/desktop/ListView.h"
#include "platform/desktop/Strings.h"
#include "platform/desktop/Twips.h"

namespace extension {

void widenToFit(desktop::ListView& list)
{
    const QFontMetrics metrics = list.fontMetrics();
    const auto widthOf = [&](const std::string& text) {
        return desktop::twips(metrics.horizontalAdvance(desktop::qt(text)) + 2 * desktop::ListView::cellMargin + 4);
    };
    for (int column = 0; column < list.columnCount(); ++column) {
        if (list.columnWidth(column) == 0)
            continue;
        std::string longest; // Measuring every cell would take longer than filling the list.
        for (const desktop::ListRow& row : list.rows())
            if (std::string text = row.text(column); text.size() > longest.size())
                longest = std::move(text);
        list.setColumnWidth(
            column, std::max({list.columnWidth(column), widthOf(longest), widthOf(list.column(column).caption)}));
    }
}

}
