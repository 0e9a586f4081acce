#include "barchart/chart/Shelf.h"

#include "barchart/chart/Chart.h"

namespace barchart {

namespace {
/// An arrow key that is held down passes stocks faster than any server answers.
constexpr std::size_t mostOpening = 4;
}

void Shelf::adopt(std::shared_ptr<Chart> chart)
{
    const Key key{chart->name(), chart->interval()};
    m_wanted = {key};
    m_charts[key] = std::move(chart);
}

void Shelf::setLive(bool live)
{
    for (const Key& key : m_wanted) {
        if (const auto chart = m_charts.find(key); chart != m_charts.end())
            chart->second->Live(live);
    }
}

void Shelf::choose(std::vector<Key> keys)
{
    setLive(false);
    m_wanted = std::move(keys);
    m_failed.clear();
    std::erase_if(m_charts, [](const auto& entry) { return entry.second->wantsOpening(); });
    m_waiting = true;
    pursue();
}

void Shelf::pursue()
{
    setLive(true);
    for (const Key& key : m_wanted) {
        if (!m_charts.contains(key) && !m_failed.contains(key) && m_opening.size() < mostOpening &&
            m_opening.insert(key).second)
            m_tasks.start(open(key));
    }

    const Key chosen = m_wanted.front();
    const auto chart = m_charts.find(chosen);
    if (!m_waiting || (chart == m_charts.end() && !m_failed.contains(chosen)))
        return;
    m_waiting = false;
    if (chart != m_charts.end())
        onChosen(chart->second);
    else
        onFailure(chosen, m_failed[chosen]);
    m_settled.fire();
}

Task<void> Shelf::open(Key key)
{
    co_await events::nextTurn(); // The key that asked for it has its answer on the screen first.
    const std::shared_ptr<Chart> chart = m_newChart(key);
    chart->Live(false);
    try {
        co_await chart->OpenChart();
        m_charts[key] = chart;
    } catch (const NoBars&) {
        m_charts[key] = chart;
    } catch (const Error& error) {
        m_failed[key] = error.description();
    }
    m_opening.erase(key);
    pursue();
}

std::shared_ptr<Chart> Shelf::chosen() const
{
    const auto chart = m_charts.find(m_wanted.front());
    return chart == m_charts.end() ? nullptr : chart->second;
}

Task<void> Shelf::settled()
{
    while (m_waiting)
        co_await m_settled.next();
}

}
