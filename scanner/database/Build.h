#pragma once
// The chart-table caches beside the price files, built with the standard parameters of the database's ini file.

#include "scanner/loop/StockLoop.h"
#include "shared/pricefiles/tables/TechParams.h"
#include "shared/stock/BarFrame.h"

namespace scanner {

/// Whether a build can leave out a price file: its cache has its newest date, or both files are missing.
bool isCacheCurrent(const std::string& priceFile);

class Build
{
public:
    Build(Suite& suite, Scripts& scripts) : parameters(suite), m_suite(suite), m_scripts(scripts) {}

    TechParams parameters;
    bool force = false; // current caches are computed anew too

    /// Whether the user has chosen the interval; those of minutes are for administrators.
    bool wants(const BarFrame& frame) const;

    /// Builds every wanted interval. If `parameters` differ from the database's standard ones, they replace them, and
    /// all old caches are deleted first.
    Task<void> all(Show show);
    /// Builds one interval with the standard parameters; nothing for null.
    Task<void> one(const BarFrame* frame, Show show);
    // Both go on after a stock that fails, and end with an error then.

    /// Whether a cache was deleted because its price file was missing.
    bool deletedCache() const { return m_deletedCache; }
    /// The step that the build has reached, for error texts.
    int step() const { return int(m_step); }

private:
    enum class Step { parameters = 1, caches, end };

    void dropAllCaches() const;
    Task<void> build(std::span<const BarFrame> frames, Show show);
    void refreshCache(const std::string& priceFile);

    Suite& m_suite;
    Scripts& m_scripts;
    bool m_deletedCache = false;
    Step m_step = Step::parameters;
};

}
