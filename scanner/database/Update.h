#pragma once
// One update of the whole price database: files of another data version and damaged ones go, the chosen intervals are
// brought up to date, and where caches are behind then, a scanner of its own builds them meanwhile.
//
// It may end at any point. Each file is replaced whole and tells by itself how far it reaches; the dates in the ini
// file only say which days are worth fetching for all stocks at once.

#include <string>
#include <unordered_map>

#include "scanner/database/DBIni.h"
#include "scanner/database/Tuning.h"
#include "scanner/loop/StockLoop.h"

namespace scanner {

class Update
{
public:
    Update(Suite& suite, Scripts& scripts) : m_suite(suite), m_scripts(scripts), m_ini(suite) {}

    /// An error when the server or the network fails, or an interval for every stock.
    Task<void> run(Show show);

    /// The stocks that were left behind.
    const Failures& failures() const { return m_failures; }
    /// The step that the update has reached, for error texts.
    int step() const { return int(m_step); }

private:
    enum class Step { versionFile = 1, versions, tuning, prices, builds, end };
    using ByStock = std::unordered_map<std::string, std::string, text::NoCaseHash, text::NoCaseEqual>;

    Task<void> fetchVersions();
    Task<void> updateFrame(const BarFrame& frame);
    Task<void> UpdateDailyDWOxa(const BarFrame& frame);
    Task<void> applyDates(const BarFrame& frame, std::int64_t since);
    Task<ByStock> GetRowsByDate(std::int64_t date, const BarFrame& frame);
    Task<void> addRow(dfile& file, const BarFrame& frame, std::string row, std::int64_t priorDate);
    Task<void> updateEveryStock(const BarFrame& frame, std::string label);
    Task<void> topUp(dfile& file, const BarFrame& frame);
    bool isCurrent(const dfile& file, const BarFrame& frame) const;

    Suite& m_suite;
    Scripts& m_scripts;
    DBIni m_ini;
    Show m_show;
    std::optional<StockLoop> m_loop;
    Tuner m_tuner;
    Failures m_failures;
    Step m_step = Step::versionFile;
};

}
