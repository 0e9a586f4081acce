#pragma once
// The labelled lines across a chart: pivots, averages, call prices, past extremes, and the user's alerts.

#include <span>
#include <string>
#include <vector>

#include "barchart/chart/Colors.h"

class Script;
class Suite;

namespace barchart {

struct Level {
    enum class Kind {
        named,
        edge, // of the scale; like a grid price, its caption is the bare number
        grid,
        alert, // the price is the alert's own, with all its decimals
    };
    double price = 0;
    std::string caption;
    Color color = colors::grayText;
    std::string tip;
    Kind kind = Kind::named;

    bool isNumber() const { return kind == Kind::edge || kind == Kind::grid; }
};

struct Scale {
    double dMinPrice = 0;
    double dMaxPrice = 0;
    double dMaxVolume = 0; // 0: the chart has no volume band
};

/// The stock's alerts as the main program last saved them; none where its file can't be read.
std::vector<Level> alertLevels(const Suite& suite, const std::string& name);

struct LevelSources {
    const Script& record;
    int interval;
    Scale scale;
    std::span<const double> grid; // the prices of the scale's labels
    bool hidden;                  // the user has hidden the indicator lines
    std::vector<Level> alerts;
};

/// The levels that lie on the scale, the lowest first.
std::vector<Level> levelsOf(LevelSources sources);

}
