#include "main/formulas/CodeTracker.h"

#include "shared/stock/Scripts.h"
#include "shared/stock/language/Formulas.h"

namespace {

void takeFigures(TrackedStock& entry)
{
    for (std::size_t i = 0; i < entry.figures.size(); ++i)
        entry.figures[i] = entry.stock->*trackedFigures[i].field;
}

}

double TrackedStock::sinceEntry() const
{
    static_assert(trackedFigures[0].field == &ScriptFields::Price);
    return stock->Perc(figures[0], price);
}

void CodeTracker::track(std::string_view formula)
{
    m_listed.clear();
    m_passes = 0;
    m_formula.reset();
    if (!text::trim(formula).empty())
        m_formula = m_scripts.market().formulas->compile(m_scripts.FormatScript(formula));
}

bool CodeTracker::matches(const Script& stock) const
{
    try {
        return m_formula->holds(stock);
    } catch (const Error&) {
        return false;
    }
}

void CodeTracker::pass(std::int64_t minute, Unmatched unmatched)
{
    if (!m_formula)
        return;
    ++m_passes;
    for (const Script& stock : m_scripts) {
        if (!matches(stock))
            continue;
        auto [place, isNew] =
            m_listed.try_emplace(stock.iName, &stock, minute, stock.Price, stock.dLDVPerc, m_passes == 1);
        TrackedStock& entry = place->second;
        entry.stock = &stock;
        entry.seenInPass = m_passes;
        takeFigures(entry);
        if (isNew && onAdded)
            onAdded(entry);
    }
    for (auto place = m_listed.begin(); place != m_listed.end();) {
        TrackedStock& entry = place->second;
        if (entry.seenInPass != m_passes && unmatched == Unmatched::drop) {
            if (onDropped)
                onDropped(entry);
            place = m_listed.erase(place);
            continue;
        }
        if (entry.seenInPass != m_passes)
            takeFigures(entry);
        ++place;
    }
}
