#pragma once

#include "platform/text/Numbers.h"

namespace text {

/// How far `value` stands from `level` in per cent, with two decimals; 0 unless both are above 0.
inline double Perc(double value, double level)
{
    return value > 0 && level > 0 ? round2((value / level - 1) * 100) : 0;
}

}
