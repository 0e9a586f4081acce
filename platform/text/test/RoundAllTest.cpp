#include "platform/text/RoundAll.h"

#include <bit>
#include <cmath>
#include <gtest/gtest.h>
#include <vector>

#include "platform/text/Numbers.h"

TEST(RoundAll, GivesTheSameBitsAsOneByOne)
{
    std::vector<double> values{-0.0, -0.001, 1.005, -2.675, 123456789012.345, 1e300, -INFINITY};
    for (int i = -20000; i <= 20000; ++i) {
        values.push_back(i / 1000.0);
        values.push_back(((1000 + i * 0.05) / 2000 - 1) * 100);
    }
    std::vector<double> rounded(values.size());
    text::roundAll2(values, rounded);
    for (std::size_t i = 0; i < values.size(); ++i) {
        const double expected = text::round2(values[i]);
        ASSERT_EQ(std::bit_cast<std::uint64_t>(rounded[i]), std::bit_cast<std::uint64_t>(expected)) << values[i];
    }
}
