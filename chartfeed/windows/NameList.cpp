#include "chartfeed/windows/NameList.h"

#include "platform/desktop/Twips.h"

using desktop::ListRow;

namespace chartfeed {

namespace {

constexpr int besideColumn = 350; // twips, for the scroll bar

}

NameList::NameList()
{
    addColumn({.key = "Name"});
    setMinimumWidth(180);
}

std::vector<std::string> NameList::names(const std::function<bool(const ListRow&)>& which) const
{
    std::vector<std::string> result;
    for (const ListRow& row : rows())
        if (!which || which(row))
            result.push_back(row.key());
    return result;
}

void NameList::markOnClick(desktop::Color marked, desktop::Color unmarked)
{
    onClick = [=](ListRow* row, int) {
        if (!row)
            return;
        const bool marks = !isMarked(*row);
        row->tag = marks ? "1" : "0";
        row->setRowColor(marks ? marked : unmarked);
        row->setRowBold(marks);
    };
}

void NameList::resizeEvent(QResizeEvent* event)
{
    ListView::resizeEvent(event);
    setColumnWidth(0, desktop::twips(width()) - besideColumn);
}

}
