// The author's commands for the outside programs and the setup.

#include <filesystem>

#include "main/Program.h"
#include "main/maintenance/Maintenance.h"
#include "platform/files/Files.h"
#include "platform/files/Replacement.h"
#include "platform/text/Text.h"
#include "shared/launch/Package.h"
#include "shared/settings/Passwords.h"
#include "shared/settings/Suite.h"
#include "shared/settings/windows/ConfirmationCode.h"

namespace maintenance {

namespace {

constexpr const char* pinPrompt = "Enter 4 digit Pin";

Task<void> install(Program& program, std::string tool, std::string logLine)
{
    Suite& suite = program.suite;
    const std::string folder = suite.config.foxDir();
    program.watch().ShowMessage("downloading " + tool + ".exe");
    const std::string now = text::format(suite.clock.now(), "DD-MM-YYYY hh:nn:ss");
    Package package = co_await Package::fetch(suite, {suite.config.WebUrl() + "in99/" + tool + ".zip", "x=" + now});
    co_await package.install({.program = tool, .folder = folder, .ending = {tool}, .deleting = {folder + tool}});
    program.watch().ShowMessage("Ready...");
    co_await suite.tell("Download completed...");
    suite.common.PostServerLog(std::move(logLine), 1);
}

}

Task<void> downloadAdminTool(Program& program)
{
    if (co_await askPassword(program.suite, program.watch().asWindow(), pinPrompt, defaults::AdminPassword) &&
        co_await AskConfirmationCode(program.suite, 3, program.watch().asWindow()))
        co_await install(program, "harnock", "Admin - Download Admin Exe");
}

Task<void> downloadFeeder(Program& program)
{
    if (co_await askPassword(program.suite, program.watch().asWindow(), pinPrompt, defaults::FeederPassword))
        co_await install(program, "vantry", "Feeder - Download Feeder - False");
}

Task<void> generateImportFiles(Program& program, std::string kind)
{
    Suite& suite = program.suite;
    if (!co_await suite.confirm("Are you sure you want to continue for Excel Chart Files?"))
        co_return;
    std::string target = program.watch().selectedName();
    if (target.empty() ||
        co_await suite.common.ShowMsgBox("How want you to create a File? Is it for All or Only for " + target + "?",
                                         Common::twoButtons, "ALL", text::replace(target, "&", "&&")))
        target = "ALL";
    if (co_await suite.config.AppExists(suite.config.HarnockExe(), "Admin Tool"))
        suite.common.StartScrambled(suite.config.HarnockExe(),
                                    suite.common.stampedCommand("OXAEXPORTFILE", target, kind));
}

Task<void> copyForInstall(Program& program)
{
    Suite& suite = program.suite;
    if (!suite.config.AdminUser)
        co_return;
    const std::string list = suite.root + "install.txt", folder = files::find(suite.root + "install") + "/";
    files::makeFolder(folder);
    files::removeMatching(folder, "*");
    if (!files::exists(list))
        co_return co_await suite.tell("install.txt missing");

    const std::vector<std::string> lines = files::lines(list, files::EmptyLines::stop);
    for (const std::string& line : lines) {
        namespace fs = std::filesystem;
        const fs::path file = files::find(suite.root + text::replace(text::trim(line), "\\", "/"));
        std::error_code error; // Not files::copy: programs must stay executable.
        if (!fs::copy_file(file, folder / file.filename(), fs::copy_options::overwrite_existing, error))
            files::fail("copy", file, error.value());
    }
    co_await suite.tell(std::to_string(lines.size()) + " files copied in Install folder");
}

}
