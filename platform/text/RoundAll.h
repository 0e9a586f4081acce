#pragma once

#include <span>

namespace text {

/// `round2` of each value, several times quicker than one by one. `rounded` is as long as `values`, and doesn't overlap
/// it.
void roundAll2(std::span<const double> values, std::span<double> rounded);

}
