#pragma once

#include <optional>

#include "platform/desktop/ListView.h"
#include "platform/events/Clock.h"

/// How a click on a column's header sorts the list. Figures begin with the largest, texts with the first; further
/// clicks turn the order round. After a pause figures begin with the largest again.
class HeaderClicks
{
public:
    desktop::SortOrder click(int column, bool figures, events::milliseconds now);

private:
    static constexpr int none = -1;
    desktop::SortOrder m_order = desktop::SortOrder::descending; // The first click on the names begins with A.
    int m_figures = 0;                                           // the last column of figures
    int m_texts = none;                                          // the column of texts that the list is sorted by
    std::optional<events::milliseconds> m_last;
};
