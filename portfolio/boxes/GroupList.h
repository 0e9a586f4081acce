#pragma once
// The left list of the portfolio window: "ALL", then a row of totals for each box, period or name.

#include "portfolio/store/box.h"
#include "shared/windows/list/ListTools.h"

namespace portfolio {

class GroupList
{
public:
    /// Adds the columns. The colours are those of `tools`.
    GroupList(desktop::ListView& list, const ListTools& tools);

    ViewBy view() const { return m_view; }
    /// Leaves the list empty.
    void setView(ViewBy view);

    /// A group that `groups` no longer has keeps its row, with zeros.
    void show(const Groups& groups);

    /// Whether the current row is a group's, and not "ALL".
    bool isOnGroup() const;
    std::string currentText() const;
    /// The trades of the current row.
    Condition condition() const;
    /// The current row's number if it is a box, else 0.
    std::int64_t currentBox() const;

private:
    std::string captionOf(const Group& group) const;
    void setFigures(desktop::ListRow& row, const Group& group) const;

    desktop::ListView& m_list;
    const ListTools& m_tools;
    ViewBy m_view = ViewBy::boxes;
};

}
