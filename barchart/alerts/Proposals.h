#pragma once
// The alerts that a click on a chart proposes.

#include <cstdint>
#include <string>

namespace barchart {

class Chart;
struct Bar;
struct DrawnLine;
struct Level;

struct Proposal {
    double price = 0;
    std::string text;
    int expiryIndex = 5; // days from today
    bool operator==(const Proposal&) const = default;
};

Proposal belowHigh(const Bar& bar); // by 3 %
Proposal aboveLow(const Bar& bar);
Proposal atGannPrice(const Chart& chart, double price);
Proposal atLevel(const Chart& chart, const Level& level, std::int64_t filesDay);
Proposal atLine(const Chart& chart, const DrawnLine& line);

}
