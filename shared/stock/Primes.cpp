#include "shared/stock/Primes.h"

#include <cmath>

#include "platform/text/Numbers.h"

void Primes::add(std::string_view line)
{
    std::optional<double> number = text::number(line);
    if (number && *number == std::floor(*number) && std::fabs(*number) < 1e15)
        m_numbers.insert(static_cast<std::int64_t>(*number));
}

bool Primes::contains(double value) const
{
    return std::fabs(value) < 1e15 && m_numbers.contains(static_cast<std::int64_t>(value));
}
