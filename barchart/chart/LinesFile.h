#pragma once
// The lines that the user has drawn on a chart, and their file: one record a line, the horizontal ones first.
//
//     H'key'end                  end: 1 the bar's high, 0 its low
//     T'key'end'length'price     how far right of its bar a trend line ends, in twips, and at what price

#include <cstdint>
#include <string>
#include <vector>

#include "barchart/chart/Colors.h"

namespace barchart {

struct DrawnLine {
    enum class Kind { horizontal, trend };
    Kind kind = Kind::horizontal;
    std::int64_t key = 0; // of its bar
    bool atHigh = false;
    double length = 0; // with the bars 75 twips apart, however far apart they are shown
    double price = 0;

    Color color() const { return atHigh ? colors::green : colors::red; }
    bool operator==(const DrawnLine&) const = default;
};

struct LinesFile {
    std::vector<DrawnLine> lines;
    std::vector<std::string> unread; // records that say nothing to us stay as they are

    /// A missing file has no lines; one that can't be read is an error.
    static LinesFile read(const std::string& path, int interval);
    void write(const std::string& path) const;
};

}
