#pragma once
// What all stock records of a program share, so that each of them carries one pointer: the suite's clock and flags, the
// primes list and the compiled formulas.

#include <memory>

#include "shared/stock/Primes.h"

class Suite;
namespace language {
class Formulas;
}

class Market
{
public:
    explicit Market(Suite& suite);
    Market(const Market&) = delete;
    ~Market();

    Suite& suite;
    Primes primes;
    const std::unique_ptr<language::Formulas> formulas;
};
