// The real scanner on the whole sample market, after the close and for an administrator: from its start until the last
// of its builds has ended. Build `stage` first.

#include <benchmark/benchmark.h>
#include <filesystem>

#include "scanner/test/Scanner.h"
#include "testing/StagedInstallation.h"

using namespace std::chrono_literals;

namespace {

struct Database : WithDayValues<StagedInstallation> {
    Database() : WithDayValues({.at = "16:00", .administrator = true}) {}

    /// Removes the marks of the last update, which would bring questions.
    void prepare()
    {
        files::writeIni(suite.config.DBIniFile(), "Settings",
                        {{"DBUPDATESET", "1"}, {"doxa", "0"}, {"lastUpdated", "0"}});
    }

    void update()
    {
        suite.common.StartScrambled(suite.config.ZorvExe(), "UPDATEDB|NULL");
        const std::function<bool()> over = [this] { return setting("lastUpdated") != "0" && running("zorv") == 0; };
        events::runToEnd(events::until(realClock, over, 10ms), 10min);
    }
};

Database& database()
{
    static int argc = 0;
    static QCoreApplication application(argc, nullptr);
    static Database one;
    return one;
}

void emptyFolder(benchmark::State& state)
{
    std::filesystem::remove_all(database().suite.config.DBDir());
    database().prepare();
    for (auto _ : state)
        database().update();
}
BENCHMARK(emptyFolder)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

void nothingNew(benchmark::State& state)
{
    database().prepare();
    database().update();
    for (auto _ : state) {
        state.PauseTiming();
        database().prepare();
        state.ResumeTiming();
        database().update();
    }
}
BENCHMARK(nothingNew)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);

}
