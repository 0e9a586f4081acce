#include "main/launcher/BrackmoorB.h"

#include "main/Program.h"
#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace BrackmoorB {

namespace {

struct Receiver {
    std::string (Configuration::*path)() const;
    std::string_view name;
    bool stamped;
};

/// In the order of `To`.
constexpr Receiver receivers[] = {
    {&Configuration::ZorvExe, "Scanner", false},    {&Configuration::OxaExe, "Excel Chart", false},
    {&Configuration::OstrynExe, "Extension", true}, {&Configuration::fennickExe, "Feed", false},
    {&Configuration::TupkaExe, "Portfolio", false}, {&Configuration::HarnockExe, "Admin Tool", true},
    {&Configuration::VantryExe, "Feeder", true},
};

std::string commandText(const Common& common, const Launch& launch, std::string_view argument)
{
    std::vector<std::string_view> fields;
    for (std::string_view field : text::split(launch.command, "|"))
        fields.push_back(field == "@" ? argument : field);
    if (receivers[int(launch.program)].stamped)
        return common.stampedCommand(fields.at(0), fields.at(1), fields.at(2));
    return Common::command(fields);
}

}

Task<void> Launch::operator()(Program& main, std::string argument) const
{
    Suite& suite = main.suite;
    const Receiver& receiver = receivers[int(program)];
    const std::string path = (suite.config.*receiver.path)();

    // The feeder doesn't come with an upgrade, and its download needs the connection too.
    if (program != vantry && !co_await suite.config.AppExists(path, std::string(name.empty() ? receiver.name : name)))
        co_return;
    if (online == told && !co_await suite.config.InternetCheck())
        co_return;
    if (program == vantry && !files::exists(path))
        co_return co_await suite.tell("Feeder not installed. Please download the feeder.");
    if (goesOn && !co_await goesOn(main, argument))
        co_return;

    if (!replyFile.empty())
        Common::DeleteFile(suite.config.fireDir() + std::string(replyFile));
    if (!log.empty())
        suite.common.PostServerLog(text::replace(log, "@", argument), level);
    if (online == silent && !suite.common.IsConnected())
        co_return;

    const std::string text = commandText(suite.common, *this, argument);
    if (command.starts_with('#'))
        suite.common.StartProgram(path, text, programs::WindowStyle::hidden);
    else
        suite.common.StartScrambled(path, text, programs::WindowStyle::hidden);
}

Task<bool> userWantsDeleting(Program& program, std::string name)
{
    return program.suite.confirm("You Should Delete DB File only if there is Split in Stock Price before Updating DB\n"
                                 "Are you sure you want to delete all DB File of " +
                                 name + "?");
}

std::string futuresCaption(const Program& program)
{
    const std::int64_t day = program.suite.config.DOxa123Date1;
    return day ? "Futures - EOD - " + text::upper(text::format(Configuration::GetDate(day), "DD-MMM-YYYY"))
               : "Futures - EOD";
}

Task<bool> futuresAreNotOpen(Program& program, std::string)
{
    co_return !co_await program.suite.common.ActivateWindow(futuresCaption(program) + " - Brackmoor™");
}

Task<void> ShowMessage(Program& program)
{
    return program.suite.tell("Hello World");
}

}
