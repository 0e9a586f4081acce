#include "main/handover/SaveFiles.h"

#include "main/Program.h"
#include "main/handover/Replies.h"
#include "main/hooks/Hooks.h"
#include "main/refresh/LiveRefresh.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

bool SaveFiles(Program& program, const std::string& symbol)
{
    const Configuration& config = program.suite.config;
    if (config.Simulating || program.savingHeld > 0 || program.scripts.Count() == 0)
        return false;

    if (!symbol.empty()) {
        const Script& stock = program.scripts.Item(files::safeName(symbol));
        files::replaceLines(config.DailyFile() + symbol + ".d.in", {stock.dailyFilesRow()});
        files::replaceLines(config.WeeklyFile() + symbol + ".w.in", {stock.weeklyFilesRow()});
        return true;
    }
    std::vector<std::string> daily, weekly;
    std::int64_t newest = 0;
    for (const Script& stock : program.scripts) {
        daily.push_back(stock.dailyFilesRow());
        weekly.push_back(stock.weeklyFilesRow());
        newest = std::max(newest, stock.PriceMinute);
    }
    files::replaceLines(config.DailyFile(), daily);
    files::replaceLines(config.WeeklyFile(), weekly);
    program.suite.common.WriteIniValue("SavedPricesTime", text::fromNumber(newest), "Settings");
    return true;
}

Task<void> saveFreshPrices(Program& program)
{
    if (!program.suite.config.RefreshON)
        co_return;
    co_await program.refresh.refreshAndWait();
    SaveFiles(program);
}

void WriteScripts2File(Program& program)
{
    std::string names;
    for (const Script* stock : program.watch().rows())
        names += stock->iName + ",";
    files::replace(program.suite.config.fireDir() + "Scripts2.txt", names);
}

SavingHeld::SavingHeld(Program& program) : m_program(program)
{
    ++m_program.savingHeld;
}

SavingHeld::~SavingHeld()
{
    --m_program.savingHeld;
}

void plugInHandOver(Program& program)
{
    Hooks& hooks = program.hooks;
    hooks.words["SAVE"] = [&] { SaveFiles(program); };
    hooks.words["BACKFILL"] = [&] { return LoadBackFill(program); };
    hooks.words["LOADBPSP"] = [&] { return LoadBPSP(program); };
    hooks.words["UpdateDB2"] = [&] { return LoadQuotes(program); };

    // Between two main windows new files arrive, while other windows can still start charts of the old records.
    auto held = std::make_shared<std::optional<SavingHeld>>();
    hooks.closing.add([&, held](Ending ending) {
        if (ending == Ending::updateFiles)
            held->emplace(program);
    });
    hooks.opened.add([held] { held->reset(); });
}
