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
    bool update = false; // bring the price files up to date first
    std::vector<TrendHit> hits;
    Failures failures;
    bool metOldFiles = false; // a stock has traded since its file was updated, or none has a file

    /// Scans the stocks of the scan list. A trend needs minutes of the newest day that any stock has; from the open on,
    /// that is today.
    Task<void> run(Scripts& scripts, Show show);

private:
    Task<void> scan(Suite& suite, Script& stock, dfile& file);

    std::int64_t m_newestDay = 0; // of any file
};

}
