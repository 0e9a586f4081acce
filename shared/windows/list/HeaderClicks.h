#pragma once
// In which order a click on a column's header sorts a list.

#include <optional>

#include "platform/desktop/ListView.h"
#include "platform/events/Clock.h"

/// Under every rule, a further click on the same column turns the order round.
enum class HeaderRule {
    none,              // the rows have an order of their own
    toggle,            // every click turns the order round, whichever column it is on
    descendingFirst,   // all columns begin with the largest, the names with A
    figuresDescending, // figures begin with the largest, texts with A
    tenSeconds,        // like figuresDescending, but after a pause of ten seconds figures begin with the largest again
};

class HeaderClicks
{
public:
    explicit HeaderClicks(HeaderRule rule) : m_rule(rule) {}

    /// Sorts the list, which has rows, and shows its first one. `figures`: whether the column holds figures.
    void click(desktop::ListView& list, int column, bool figures, events::milliseconds now);
    /// The next click counts as the first.
    void forget() { *this = HeaderClicks(m_rule); }

private:
    desktop::SortOrder orderFor(const desktop::ListView& list, int column, bool figures, bool paused) const;

    HeaderRule m_rule;
    int m_figures = 0; // the last column of figures
    std::optional<events::milliseconds> m_last;
};

/// Whether a column seems to hold figures: by a "%" in its caption, or by the current row's cell; where that is empty,
/// by the first cell that isn't. The first column, with the rows' names, never does.
bool looksLikeFigures(const desktop::ListView& list, int column);
