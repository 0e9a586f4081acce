#include "shared/windows/list/HeaderClicks.h"

using desktop::ListView;
using enum desktop::SortOrder;

desktop::SortOrder HeaderClicks::orderFor(const ListView& list, int column, bool figures, bool paused) const
{
    const auto turned = list.sortOrder() == ascending ? descending : ascending;
    const bool again = column == list.sortColumn();
    switch (m_rule) {
    case HeaderRule::descendingFirst:
        return again ? turned : column > 0 ? descending : ascending;
    case HeaderRule::figuresDescending:
        return again ? turned : figures ? descending : ascending;
    case HeaderRule::tenSeconds:
        if (figures)
            return paused || column != m_figures ? descending : turned;
        return again || (column == m_figures && list.sortColumn() >= 0) ? turned : ascending;
    default:
        return turned;
    }
}

void HeaderClicks::click(ListView& list, int column, bool figures, events::milliseconds now)
{
    if (m_rule == HeaderRule::none)
        return;
    const bool paused = !m_last || now - *m_last > std::chrono::seconds(10);
    list.sort(column, orderFor(list, column, figures, paused));
    list.scrollIntoView(list.row(0));
    m_last = now;
    if (figures)
        m_figures = column;
}

bool looksLikeFigures(const ListView& list, int column)
{
    if (column == 0)
        return false;
    if (text::contains(list.column(column).caption, "%"))
        return true;
    std::string sample = list.current() ? list.current()->text(column) : std::string();
    for (int i = 0; sample.empty() && i < list.count(); ++i)
        sample = list.row(i).text(column);
    return desktop::figureIn(sample).has_value();
}
