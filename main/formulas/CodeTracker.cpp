#include "main/formulas/CodeTracker.h"

#include <ranges>
#include <unordered_map>

#include "platform/text/Text.h"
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
    beginAnew();
    m_formula.reset();
    if (!text::trim(formula).empty())
        m_formula = m_scripts.market().formulas->compile(m_scripts.FormatScript(formula));
}

void CodeTracker::beginAnew()
{
    m_stocks.clear();
    m_listed.clear();
    m_passes = 0;
}

void CodeTracker::close()
{
    for (std::unique_ptr<TrackedStock>& entry : m_listed) {
        if (entry)
            takeFigures(*entry);
    }
}

/// Moves the entries to the places of their stocks, which new files may have changed.
void CodeTracker::followCollection()
{
    std::vector<const Script*> stocks;
    stocks.reserve(m_stocks.size());
    for (const Script& stock : m_scripts)
        stocks.push_back(&stock);
    if (stocks == m_stocks)
        return;
    m_stocks = std::move(stocks);

    std::unordered_map<std::string_view, std::size_t, text::NoCaseHash, text::NoCaseEqual> places;
    for (std::size_t i = 0; i < m_stocks.size(); ++i)
        places.emplace(m_stocks[i]->iName, i);
    std::vector<std::unique_ptr<TrackedStock>> listed(m_stocks.size());
    for (std::unique_ptr<TrackedStock>& entry : m_listed) {
        if (!entry)
            continue;
        if (const auto place = places.find(entry->stock->iName); place != places.end()) {
            entry->stock = m_stocks[place->second];
            listed[place->second] = std::move(entry);
        } else {
            listed.push_back(std::move(entry));
        }
    }
    m_listed = std::move(listed);
}

void CodeTracker::pass(std::int64_t minute, Unmatched unmatched)
{
    if (!m_formula)
        return;
    ++m_passes;
    followCollection();
    for (std::size_t i = 0; i < m_stocks.size(); ++i) {
        const Script& stock = *m_stocks[i];
        if (!language::isMetBy(stock, *m_formula))
            continue;
        std::unique_ptr<TrackedStock>& entry = m_listed[i];
        const bool isNew = !entry;
        if (isNew)
            entry = std::make_unique<TrackedStock>(&stock, minute, stock.Price, stock.dLDVPerc, m_passes == 1);
        entry->seenInPass = m_passes;
        takeFigures(*entry);
        if (isNew)
            onAdded(*entry);
    }
    // From the end: a list moves up all rows below one that goes.
    for (std::unique_ptr<TrackedStock>& entry : m_listed | std::views::reverse) {
        if (!entry || entry->seenInPass == m_passes)
            continue;
        if (unmatched == Unmatched::keep) {
            takeFigures(*entry);
            continue;
        }
        onDropped(*entry);
        entry.reset();
    }
}
