#include "main/handover/Replies.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

#include "main/Program.h"
#include "main/handover/SaveFiles.h"
#include "main/hooks/Hooks.h"
#include "platform/files/FileName.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace {

using Fields = std::vector<std::string_view>;

/// Hands each line's stock and fields to `take`. `number` counts the lines. A name alone is a stock that the scanner
/// could not ask for, which keeps what it has. Gives how many those are.
template <class Take>
int readLines(Program& program, const std::string& path, std::string_view separator, std::size_t least, int& number,
              Take take)
{
    int failed = 0;
    const std::string content = files::read(path);
    for (std::string_view line : files::linesIn(content, files::EmptyLines::keep)) {
        ++number;
        if (text::trim(line).empty())
            continue;
        const Fields fields = text::split(line, separator);
        if (fields.size() == 1 && program.scripts.find(line)) {
            ++failed;
            continue;
        }
        if (fields.size() < least)
            throw Error(errors::outOfRange,
                        "Line " + std::to_string(number) + " of " + files::fileName(path) + " has too few fields");
        take(program.scripts.Item(fields[0]), fields);
    }
    return failed;
}

std::string report(const std::string& done, std::string_view success, int failed)
{
    if (failed == 0)
        return done + std::string(success);
    return done + ", but " + (failed == 1 ? "1 stock" : std::to_string(failed) + " stocks") + " failed";
}

int minute(std::string_view field)
{
    const std::int64_t number = text::whole(text::leadingNumber(field));
    if (!std::in_range<int>(number))
        throw Error(errors::overflow, "Overflow: " + std::string(field) + " is no minute");
    return int(number);
}

std::string keptBackFill(const Program& program)
{
    return program.suite.config.fireDir() + "back2.txt";
}

/// Gives the number of the stocks that keep their minutes.
int readMinutes(Program& program)
{
    const Configuration& config = program.suite.config;
    // The refresh starts a minute early. What the scanner finds until the first bar is the day before.
    if (config.RefreshON && config.ServerTime <= config.Files123OpenTime())
        throw Error(errors::outOfRange, "Today has no minutes yet. Please try again after the first one.");
    const bool kept = files::exists(keptBackFill(program));
    const std::string path = kept ? keptBackFill(program) : config.fireDir() + "back1.txt";
    int line = 0;
    const int failed = readLines(program, path, "&&", 4, line, [](Script& stock, const Fields& fields) {
        stock.BackFill(fields[1]);
        stock.xHighTime = minute(fields[2]);
        stock.xLowTime = minute(fields[3]);
    });
    // Only now: the copy of a damaged file would be read in place of every good one that follows.
    if (!kept && !config.RefreshON)
        files::copy(path, keptBackFill(program));
    return failed;
}

}

void readBackFill(Program& program)
{
    readMinutes(program);
}

Task<void> LoadBackFill(Program& program)
{
    std::string done, failure;
    try {
        done = report("Backfilled", " successfully...", readMinutes(program));
    } catch (const Error& error) {
        failure = "Error Backfilling - " + error.description();
    }
    if (!failure.empty())
        co_return co_await program.suite.tell(failure);
    program.watch().ShowMessage(done);
    co_await program.hooks.replyRead.await(done);
}

void forgetBackFill(Program& program)
{
    const Configuration& config = program.suite.config;
    // The ticks would only widen that day's highs and lows.
    if (files::exists(keptBackFill(program)) && config.ServerTime <= config.Files123OpenTime())
        for (Script& stock : program.scripts)
            stock.BackFill("");
    Common::DeleteFile(keptBackFill(program));
}

Task<void> LoadBPSP(Program& program)
{
    const std::string path = program.suite.config.fireDir() + "bpsp.txt";
    if (!files::exists(path))
        co_return co_await program.suite.tell("Please create file first and then Load");
    int failed = 0;
    {
        auto showRows = qScopeGuard([&] { program.watch().refreshRows(); }); // also those before a bad line
        int line = 0;
        failed = readLines(program, path, ",", 3, line, [](Script& stock, const Fields& fields) {
            QScopedValueRollback force(stock.Force, true);
            stock.BP = text::leadingNumber(fields[1]);
            stock.SP = text::leadingNumber(fields[2]);
            stock.Refresh(stock.Price);
        });
    }
    if (SaveFiles(program))
        Common::DeleteFile(path);
    program.watch().ShowMessage(report("BP & SP Loaded", "....", failed));
    co_await program.hooks.replyRead.await("");
}

Task<void> LoadQuotes(Program& program)
{
    const std::string path = program.suite.config.fireDir() + "quotes.txt";
    if (files::size(path) == 0)
        co_return;
    MarketWatch& watch = program.watch();
    std::string failure;
    int line = 0;
    int failed = 0;
    try {
        failed = readLines(program, path, ",", 9, line, [&](Script& stock, const Fields& fields) {
            stock.xOpenBrokenTime = minute(fields[6]);
            stock.xHighTime = minute(fields[7]);
            stock.xLowTime = minute(fields[8]);
            stock.xHigh = stock.dHigh; // The next breaks are measured from here.
            stock.xlow = stock.dLow;
            watch.setRowToolTip(stock,
                                std::to_string(stock.HighTime(0, 0)) + ", " + std::to_string(stock.LowTime(0, 0)));
        });
    } catch (const Error& error) {
        failure = "Error in Background Refreshing\n" + error.description() + "\nError Line - " + std::to_string(line) +
                  "\nReport this error to Author if you contineous receiving this";
    }
    watch.refreshRows();
    if (!failure.empty())
        co_return co_await program.suite.tell(failure);
    watch.ShowMessage(report("Background Refreshed", ". You Can run Intra Scanner", failed));
    program.suite.common.PlaySound("talert.wav");
}
