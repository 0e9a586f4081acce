#include "shared/stock/history/IndicatorCache.h"

#include <utility>

namespace {
constexpr std::size_t smallest = 16;
constexpr std::size_t largest = 4096;
}

void IndicatorCache::put(Key key, double value)
{
    if (m_used * 4 >= m_entries.size() * 3) {
        // A formula that walks through thousands of windows must not fill the memory of every stock with them.
        if (m_entries.size() >= largest)
            clear();
        resize(m_entries.empty() ? smallest : m_entries.size() * 2);
    }
    std::size_t slot = place(key);
    while (m_entries[slot].key != 0 && m_entries[slot].key != key)
        slot = next(slot);
    m_used += m_entries[slot].key == 0;
    m_entries[slot] = {key, value};
}

void IndicatorCache::clear()
{
    m_entries.clear();
    m_entries.shrink_to_fit();
    m_used = 0;
}

void IndicatorCache::resize(std::size_t size)
{
    const std::vector<Entry> before = std::exchange(m_entries, std::vector<Entry>(size));
    m_used = 0;
    for (const Entry& entry : before) {
        if (entry.key != 0)
            put(entry.key, entry.value);
    }
}
