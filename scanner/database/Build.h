#pragma once
// The chart-table caches beside the price files, built with the standard parameters of the database's ini file.

#include "scanner/loop/StockLoop.h"
#include "shared/pricefiles/tables/TechParams.h"
#include "shared/stock/BarFrame.h"

namespace scanner {

/// Whether a build has nothing to do for that price file: its cache has its newest date, or neither is there.
bool isCacheCurrent(const std::string& priceFile);

class Build
{
public:
    Build(Suite& suite, Scripts& scripts) : parameters(suite), m_suite(suite), m_scripts(scripts) {}

    TechParams parameters;
    bool force = false; // current caches are computed anew too

    /// Those that the user has chosen; minutes are for administrators.
    bool wants(const BarFrame& frame) const;

    /// Every wanted interval. Parameters that aren't the standard ones become them, and all old caches go.
    Task<void> all(Show show);
    /// One interval with the standard parameters; null is none.
    Task<void> one(const BarFrame* frame, Show show);
    // Both go on after a stock that fails, and end with an error then.

    /// Whether a cache went because its price file was missing.
    bool deletedCache() const { return m_deletedCache; }
    /// How far it came, for error texts.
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
