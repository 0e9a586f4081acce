#pragma once
// The prime numbers of the primes file, for the formula word Prime and for tables of levels.

#include <cstdint>
#include <string_view>
#include <unordered_set>

class Primes
{
public:
    /// A line of the primes file. What is no whole number is left out.
    void add(std::string_view line);

    /// Whether the whole part of `value` is in the list.
    bool contains(double value) const;

    bool empty() const { return m_numbers.empty(); }
    std::size_t size() const { return m_numbers.size(); }

private:
    std::unordered_set<std::int64_t> m_numbers;
};
