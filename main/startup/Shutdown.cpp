// How the main program ends, and the programs that it started.

#include <algorithm>
#include <filesystem>

#include <unistd.h>

#include "main/MarketWatch.h"
#include "main/Program.h"
#include "main/startup/DataFiles.h"
#include "main/startup/Startup.h"
#include "platform/desktop/Application.h"
#include "platform/files/Files.h"
#include "platform/programs/Programs.h"
#include "platform/text/Text.h"
#include "shared/launch/SuitePrograms.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Holdings.h"

namespace {

constexpr int keptDays = 6;

/// Pieces of the names of the exchanges' day files, which the user downloads, and of what is converted from them.
constexpr std::string_view exchangeFiles[] = {"bhav", "/del_", "/eq", "_meta_"};

/// What stays in the data folder whatever its age: files that come once, the data files of the last trading day, which
/// an offline start needs, and what is the user's: formula filters, holdings, and the exchanges' files.
bool stays(const Configuration& config, std::string_view name)
{
    const std::string path = "/" + text::lower(name);
    return name == "monthFile.txt" || name == "yearFile.txt" || name == holdingsFileName || isDataFile(config, name) ||
           path.ends_with(".sql") ||
           std::ranges::any_of(exchangeFiles, [&](std::string_view piece) { return text::contains(path, piece); });
}

void deleteOldFiles(const Suite& suite)
{
    std::string folder = suite.config.fireDir();
    std::int64_t oldest = Configuration::GetDays(suite.clock.now()) - keptDays;
    for (const std::string& name : files::list(folder)) {
        std::string path = folder + name;
        auto changed = files::changed(path);
        bool old = changed && Configuration::GetDays(*changed) < oldest;
        std::error_code gone;
        if (old && !std::filesystem::is_symlink(path, gone) && !stays(suite.config, name))
            unlink(path.c_str()); // What can't be deleted stays.
    }
}

}

Task<void> CloseAllChartWindows(Program& program)
{
    co_await program.siblings.end(programsEndedBy(EndedBy::closing));
    program.suite.common.WriteIniValue("cm", "1", "Settings"); // The main program looks for messages again.
}

Task<void> CloseAllPrograms(Program& program)
{
    co_await CloseAllChartWindows(program);
    co_await program.siblings.end({"fennick"});
}

Task<void> CloseProgram(Program& program, MarketWatch& window)
{
    window.ShowMessage("unloading...");
    try {
        co_await CloseAllPrograms(program);
    } catch (const std::exception&) {
        // This program ends all the same.
    }
    // Not before: a program that just ends may still send its reply, which would start this one again.
    program.siblings.leave();
    deleteOldFiles(program.suite);
    program.suite.common.PostServerLog("OFF", 1);
    co_await program.suite.common.WaitSeconds(1);
    desktop::Application::end();
}
