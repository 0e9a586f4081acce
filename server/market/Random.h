#pragma once
// Chance that repeats: each number follows from its keys alone, so any day of any stock can be computed by itself.

#include <cstdint>
#include <string_view>

namespace server {

inline std::uint64_t mix(std::uint64_t value)
{
    value += 0x9e3779b97f4a7c15;
    value = (value ^ (value >> 30)) * 0xbf58476d1ce4e5b9;
    value = (value ^ (value >> 27)) * 0x94d049bb133111eb;
    return value ^ (value >> 31);
}

inline std::uint64_t seed(std::string_view name)
{
    std::uint64_t value = 2025;
    for (const char c : name)
        value = mix(value ^ static_cast<unsigned char>(c));
    return value;
}

/// A row of random numbers that begins at a key.
class Chance
{
public:
    explicit Chance(std::uint64_t key) : m_state(mix(key)) {}
    Chance(std::uint64_t key, std::uint64_t second) : m_state(mix(mix(key) ^ second)) {}

    std::uint64_t next() { return m_state = mix(m_state); }
    double uniform() { return static_cast<double>(next() >> 11) * 0x1p-53; } // 0 to 1
    double uniform(double from, double to) { return from + (to - from) * uniform(); }
    bool once(double probability) { return uniform() < probability; }
    /// Near enough to a normal distribution, and never further out than 3.46.
    double normal()
    {
        const std::uint64_t bits = next();
        const std::uint64_t sum = (bits & 0xffff) + (bits >> 16 & 0xffff) + (bits >> 32 & 0xffff) + (bits >> 48);
        return (static_cast<double>(sum) / 65536 - 2) * 1.7320508;
    }

private:
    std::uint64_t m_state;
};

}
