#pragma once
// Whether a stock's newest day of single minutes runs one way: more and longer bars in that direction, and a last
// close in the seventh of the day's range at that end.

#include <optional>

#include "scanner/loop/StockLoop.h"

namespace scanner {

struct Trend {
    bool up;
    std::string result; // the figures that it rests on
};

std::optional<Trend> GetIntraTrend(const drows& day);

struct TrendHit {
    const Script* stock;
    Trend trend;
    std::int64_t day;
};

struct TrendScan {
    bool update = false; // the files first
    std::vector<TrendHit> hits;
    Failures failures;
    bool metOldFiles = false; // of stocks that have traded since, or no file at all

    /// Over the stocks of the scan list. One without a file has no trend, nor one without minutes of the newest day
    /// that any has. From the open on that is today.
    Task<void> run(Scripts& scripts, Show show);

private:
    Task<void> scan(Suite& suite, Script& stock, dfile& file);

    std::int64_t m_newestDay = 0; // of any file
};

}
