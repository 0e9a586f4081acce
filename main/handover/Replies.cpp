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

/// The day of a backfill, by the times of its highs; 0 when it has none.
std::int64_t dayOf(const std::string& path)
{
    const std::string content = files::read(path);
    for (std::string_view line : files::linesIn(content, files::EmptyLines::skip))
        if (const Fields fields = text::split(line, "&&"); fields.size() > 2)
            return minute(fields[2]) / 1440;
    return 0;
}

/// Gives the number of the stocks that keep their minutes.
int readMinutes(Program& program, const std::string& path)
{
    const std::int64_t today = program.suite.config.Files123Date, day = dayOf(path);
    if (day != 0 && day != today) // the scanner finds a past day until the first bar
        throw Error(errors::outOfRange, "There are no minutes of " +
                                            text::format(Configuration::GetDate(today), "DD-MMM-YYYY") +
                                            " yet. Please try again after the first one.");
    int line = 0;
    return readLines(program, path, "&&", 4, line, [](Script& stock, const Fields& fields) {
        stock.BackFill(fields[1]);
        stock.xHighTime = minute(fields[2]);
        stock.xLowTime = minute(fields[3]);
    });
}

int readReply(Program& program)
{
    const std::string reply = program.suite.config.fireDir() + "back1.txt";
    const int failed = readMinutes(program, reply);
    // A damaged reply, or one in which stocks failed, takes no good one's place.
    const bool isBetter = failed == 0 || !wholeDayIsBackFilled(program);
    if (isBetter && program.suite.marketTime.session() == MarketTime::Session::after)
        files::copy(reply, keptBackFill(program));
    return failed;
}

}

bool wholeDayIsBackFilled(const Program& program)
{
    return files::exists(keptBackFill(program)) && dayOf(keptBackFill(program)) == program.suite.config.Files123Date;
}

void readWholeDay(Program& program)
{
    readMinutes(program, keptBackFill(program));
}

Task<void> LoadBackFill(Program& program)
{
    std::string done, failure;
    try {
        done = report("Backfilled", " successfully...", readReply(program));
    } catch (const Error& error) {
        failure = "Error Backfilling - " + error.description();
    }
    if (!failure.empty())
        co_return co_await program.suite.tell(failure);
    program.watch().ShowMessage(done);
    co_await program.hooks.replyRead.await(done);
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
