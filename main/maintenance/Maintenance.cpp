#include "main/maintenance/Maintenance.h"

#include "main/Program.h"
#include "main/hooks/Hooks.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

using namespace maintenance;

namespace {

using Command = Task<void> (*)(Program&);

/// `message` is what a failure says, with "#" for the error's number and "@" for its description.
Task<void> run(Program& program, Command command, std::string message)
{
    try {
        co_return co_await command(program);
    } catch (const Error& error) {
        message = text::replace(text::replace(message, "#", std::to_string(error.number())), "@", error.description());
    }
    program.watch().ShowMessage("Ready...");
    co_await program.suite.tell(message);
}

Task<void> generateAndLog(Program& program, std::string kind, std::string logged)
{
    co_await generateImportFiles(program, std::move(kind));
    program.suite.common.PostServerLog("Admin - Files - Ganarate - " + logged, 3);
}

}

void plugInMaintenance(Program& program)
{
    const auto telling = [&program](Command command, const char* message = "@") {
        return [&program, command, message] { return run(program, command, message); };
    };
    MenuBar& menus = program.hooks.menus;
    menus.add({{1, "mnuDownloadFeeder", "Download Feeder", telling(downloadFeeder)}});
    menus.add({{1, "mnuDownloadAdminExe", "5.  Download - Admin Exe", telling(downloadAdminTool)}});
    menus.add({
        {1, "mnuAdminDeleteStockFromFiles123", "Delete - Stock From New && EOD Files",
         telling(deleteStockFromFiles, "Error: @")},
        {1, "mnuCopyForInstall", "Copy - For Install", telling(copyForInstall, "Error - @")},
        {1, "mnuGenerateImportFileforDDC", "Generate  - Import Files for DOXA",
         [&] { return generateAndLog(program, "DOXA", "DOXA"); }},
        {1, "mnuGenerateImportFileforWDC", "Generate  - Import Files for WOXA",
         [&] { return generateAndLog(program, "WOXA", "WDC"); }},
        {1, "mnuExtraAdmin1", "Generate  - Import Files for EQ", telling(exportEndOfDay)},
        {1, "mnuDownloadAdminEODFiles", "Download - Admin EOD Files", telling(downloadAuthorsFiles, "Error # (@)")},
    });
    menus.add({{1, "mnuAdmin2GetPrices", "GetPrices", telling(compareFeeds)}});
}
