#include "scanner/database/Build.h"

#include <filesystem>

#include "platform/files/Files.h"
#include "scanner/database/DBIni.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace scanner {

bool isCacheCurrent(const std::string& priceFile)
{
    return dfile::LastUpdated(priceFile + ".C") == dfile::LastUpdated(priceFile);
}

bool Build::wants(const BarFrame& frame) const
{
    return DBIni(m_suite).builds(frame) && (m_suite.config.AdminUser || !isIntraday(frame.interval));
}

Task<void> Build::all(Show show)
{
    // The caches go first, so that a build that ends early leaves none with other parameters than the ini file names.
    if (!parameters.AreBuildParams()) {
        dropAllCaches();
        parameters.UpdateDBIni("Standard");
    }
    co_await build(databaseFrames, show);
}

Task<void> Build::one(const BarFrame* frame, Show show)
{
    parameters.SetBuildParameters();
    co_await build({frame, frame ? 1u : 0u}, show);
}

/// Deletes the caches of all intervals and stocks, also of those that are no longer built or listed.
void Build::dropAllCaches() const
{
    for (const auto& folder : std::filesystem::directory_iterator(m_suite.config.DBDir())) {
        if (!folder.is_directory())
            continue;
        for (const BarFrame& frame : databaseFrames)
            files::removeMatching(folder.path().string(), "*." + std::string(frame.ending) + ".C");
    }
}

Task<void> Build::build(std::span<const BarFrame> frames, Show show)
{
    m_step = Step::caches;
    StockLoop loop(m_suite, m_scripts, show);
    Failures failures;
    for (const BarFrame& frame : frames) {
        if (!wants(frame))
            continue;
        parameters.iMinutes = frame.interval;
        failures.add(co_await loop.run("Building Chart " + std::string(frame.label) + ": ",
                                       [&](Script&, dfile& file) { refreshCache(file.FilePath(frame.interval)); }));
    }
    if (failures.count() > 0)
        throw Error(errors::typeMismatch, failures.summary());
    m_step = Step::end;
    DBIni(m_suite).storeNow(DBIni::lastBuilt);
}

void Build::refreshCache(const std::string& priceFile)
{
    const std::string cache = priceFile + ".C";
    if (force)
        files::remove(cache);
    if (!files::exists(priceFile)) {
        if (files::remove(cache)) {
            m_suite.common.PostServerLog("zorv - BuildOxa -  ChartFile Deleted - " + cache, 3);
            m_deletedCache = true;
        }
        return;
    }
    if (files::exists(cache) && isCacheCurrent(priceFile))
        return;
    // Load extends a cache that fits and is a few rows behind, and computes anew in every other case.
    const int rows = m_suite.config.NumberOfRows;
    CRows table(m_scripts.market());
    table.tp = parameters;
    table.Load(priceFile, rows, rows);
    table.WriteFileC(cache, rows);
}

}
