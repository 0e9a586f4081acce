#pragma once
// A row of the result window: a stock's name, its live price and change, and what the scan found.

#include "scanner/scans/IndicatorScan.h"
#include "scanner/scans/IntraTrend.h"

namespace scanner {

struct ResultRow {
    enum class Tone {
        plain,
        rising,
        falling,
        quiet, // the close of a row without codes, which shows on request only
    };
    struct Finding {
        std::string text;
        Tone tone = Tone::plain;
        std::string toolTip;
    };
    static constexpr int priceColumn = 1;
    static constexpr int changeColumn = 2;
    static constexpr int firstFinding = 3;

    /// `dates` head the findings' columns. A finding of another date begins with its own.
    ResultRow(const Hit& hit, const std::vector<Moment>& dates, int interval);
    explicit ResultRow(const TrendHit& hit);

    /// Empty beyond the findings.
    Finding cell(int column) const;

    const Script* stock;
    std::optional<Tone> trend;
    std::vector<Finding> findings;
};

}
