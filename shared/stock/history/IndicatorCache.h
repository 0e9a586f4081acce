#pragma once
// Figures of one stock that were computed before. It holds only what cannot change until the histories are read again,
// so nothing ever has to leave it one by one.

#include <cstddef>
#include <cstdint>
#include <vector>

class IndicatorCache
{
public:
    using Key = std::uint64_t; // never 0

    /// nullptr when the figure is not there. Valid until the next `put`.
    const double* find(Key key) const
    {
        if (m_entries.empty())
            return nullptr;
        for (std::size_t slot = place(key);; slot = next(slot)) {
            if (m_entries[slot].key == key)
                return &m_entries[slot].value;
            if (m_entries[slot].key == 0)
                return nullptr;
        }
    }

    void put(Key key, double value);
    void clear();

private:
    struct Entry {
        Key key = 0;
        double value = 0;
    };

    std::size_t place(Key key) const { return (key * 0x9E3779B97F4A7C15u) >> 32 & (m_entries.size() - 1); }
    std::size_t next(std::size_t slot) const { return (slot + 1) & (m_entries.size() - 1); }
    void resize(std::size_t size);

    std::vector<Entry> m_entries; // a power of two of them, or none; some are always free
    std::size_t m_used = 0;
};
