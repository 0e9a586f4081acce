#pragma once
// The coloured notes above a chart: the day's and the week's change, and the signals that hold at the stock's price.

#include <string>
#include <vector>

#include "barchart/chart/Colors.h"

class Script;

namespace barchart {

struct Note {
    std::string caption;
    Color color = colors::black;
    std::string tip;
    bool operator==(const Note&) const = default;
};

/// The daily change, and the weekly one unless it is the same.
std::vector<Note> changesOf(const Script& record);

std::vector<Note> signalsOf(const Script& record);

}
