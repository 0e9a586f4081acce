// The author's commands for the server's feeds and data files.

#include "main/Program.h"
#include "main/maintenance/Maintenance.h"
#include "platform/desktop/Dialogs.h"
#include "platform/files/Files.h"
#include "platform/programs/Documents.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/DataFiles.h"

namespace maintenance {

namespace {

/// The author's copies end their lines with CR alone.
Task<std::string> fetchAuthorsFile(Suite& suite, std::string name)
{
    const std::string text = text::decode(co_await suite.request.GetFile(
        suite.config.WebUrl() + "data/" + name, "id=" + std::to_string(suite.config.Files123Date)));
    co_return text::replace(text::replace(text, "\r\n", "\r"), "\r", "\r\n");
}

}

Task<void> compareFeeds(Program& program)
{
    Suite& suite = program.suite;
    const std::string day = std::to_string(suite.config.Files123Date);
    const std::string first = co_await suite.request.GetText(suite.config.Source1, "id=" + day, 60, day);
    std::string second;
    if (!suite.config.Source2.empty())
        second = co_await suite.request.GetText(suite.config.Source2, "id=" + day, 60, day);

    const std::string report = suite.config.fireDir() + "pri.txt";
    // The first line stands for the request header, which is a secret.
    files::replaceLines(report, {"****", "", first, "", second, "", first == second ? "True" : "False",
                                 std::to_string(first.size()), std::to_string(second.size())});
    if (!co_await programs::openDocument(report))
        throw Error(errors::fileNotFound, "No program opens " + report);
}

Task<void> deleteStockFromFiles(Program& program)
{
    Suite& suite = program.suite;
    const std::string selected = program.watch().selectedName();
    if (selected.empty())
        throw Error(errors::invalidArgument, "No stock is selected");
    const auto answer = co_await desktop::inputBox(program.watch().asWindow(), {"Stock Name:", "Brackmoor", selected});
    const std::string name(text::trim(answer.value_or("")));
    if (name.empty())
        co_return;
    // The server takes no bound values, and these would reach other stocks' rows, or out of the pattern.
    if (name.find_first_of("%_'\\") != name.npos)
        throw Error(errors::invalidArgument, name + " is not the name of a stock");
    for (const std::string files : {"New & EOD Files: ", "Files: "})
        if (!co_await suite.confirm("Are you sure you want to Delete Stock From " + files + name))
            co_return;

    bool deleted = true;
    const std::string pattern = Common::SQLQuote(Common::URLEncode(name + ",%"));
    for (const std::string table : {"newfiles", "eodfiles", "bakfiles"}) {
        const std::string reply =
            co_await suite.request.ExecuteSQL("delete from " + table + " where row like " + pattern, 1, 1);
        if (reply != "OK") {
            deleted = false;
            suite.common.WriteLog(reply);
        }
    }
    if (!deleted)
        co_return co_await suite.tell("Failed to delete. Please try again");
    co_await suite.tell("Files Data deleted for " + name);
    co_await suite.tell("Please update future.txt");
}

Task<void> downloadAuthorsFiles(Program& program)
{
    Suite& suite = program.suite;
    program.watch().ShowMessage("Downloading Admin EOD Files...");
    const std::string daily = co_await fetchAuthorsFile(suite, "dtessap.txt");
    const std::string weekly = co_await fetchAuthorsFile(suite, "wtessap.txt");
    if (!datafiles::areWhole(daily, weekly))
        throw Error(errors::server, "The server sent damaged data files.");
    files::replace(suite.config.DailyFile(), daily);
    files::replace(suite.config.WeeklyFile(), weekly);
    program.watch().ShowMessage("EOD Files downloaded...");
}

}
