#include "main/marketwatch/HeaderClicks.h"

using desktop::SortOrder;

desktop::SortOrder HeaderClicks::click(int column, bool figures, events::milliseconds now)
{
    bool turnRound = column == m_figures || column == m_texts;
    m_order = turnRound && m_order == SortOrder::ascending ? SortOrder::descending : SortOrder::ascending;

    bool paused = !m_last || now - *m_last > std::chrono::seconds(10);
    if (figures && (paused || column != m_figures))
        m_order = SortOrder::descending;

    m_last = now;
    m_texts = figures ? none : column;
    if (figures)
        m_figures = column;
    return m_order;
}
