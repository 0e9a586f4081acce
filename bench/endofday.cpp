// A day of 3,000 stocks into the end-of-day database, beside the `sqlite3` program's own import of the same file (which
// converts nothing, and includes the start of that program). Both wait for the disk.

#include <cstdlib>

#include <benchmark/benchmark.h>

#include "charttable/exchange/DayFiles.h"
#include "charttable/exchange/GetBhavCopies.h"
#include "testing/Installation.h"

namespace {

constexpr std::int64_t today = 20250;

/// Gives the file's path.
std::string writeDay(const std::string& folder, std::int64_t day)
{
    std::string file =
        "SYMBOL, SERIES, DATE1, PREV, OPEN, HIGH, LOW, LAST, CLOSE, AVG, QNTY, LACS, TRADES, DELIV, PER\n";
    for (int i = 0; i < 3000; ++i)
        file += "STOCK" + std::to_string(i) + ", EQ, " + text::format(text::fromDays(day), "DD-MMM-YYYY") +
                ", 203.96, 208.00, 208.00, 202.73, 204.60, 204.19, 204.88, 129884, 266.10, 3497, 62928, 48.45\n";
    const std::string path = folder + charttable::cashFile.name(day);
    files::replace(path, file);
    return path;
}

/// The argument: how many days the database holds already.
void importDay(benchmark::State& state)
{
    Installation installation;
    Suite suite(installation.root(), installation.clock);
    charttable::GetBhavCopies copies(suite);
    const std::string folder = suite.config.fireDir();
    for (std::int64_t day = today - state.range(0); day <= today; ++day) {
        writeDay(folder, day);
        copies.ImportCashCopy(day, folder);
    }
    for (auto _ : state)
        copies.ImportCashCopy(today, folder);
}
BENCHMARK(importDay)->Arg(0)->Arg(250)->Iterations(20)->Unit(benchmark::kMillisecond);

void sqliteImport(benchmark::State& state)
{
    const TestFolder folder;
    const std::string command = "sqlite3 '" + folder / "own.db" + "' 'DROP TABLE IF EXISTS EQ' '.import --csv \"" +
                                writeDay(folder / "", today) + "\" EQ'";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0)
            state.SkipWithError("sqlite3 failed");
}
BENCHMARK(sqliteImport)->Iterations(20)->Unit(benchmark::kMillisecond);

}
