#include "main/launcher/Charts.h"

#include "main/Program.h"
#include "main/handover/SaveFiles.h"
#include "main/hooks/Hooks.h"
#include "main/launcher/BrackmoorB.h"
#include "platform/files/Files.h"
#include "shared/launch/Calls.h"
#include "shared/launch/StockActions.h"
#include "shared/settings/Suite.h"
#include "shared/stock/BarFrame.h"

namespace {

Calls calls(Program& program)
{
    return {program.suite, program.scripts};
}

}

Task<void> LaunchBarChart(Program& program, std::string name, int interval)
{
    Suite& suite = program.suite;
    if (name.empty() || !co_await suite.config.AppExists(suite.config.WendleExe(), "Bar Chart"))
        co_return;
    std::string failure;
    try {
        if (interval != Calls::webChart)
            SaveFiles(program);
        calls(program).Wendle(name, interval);
        co_return;
    } catch (const Error& error) {
        failure = error.description();
    }
    co_await suite.tell("Error - " + failure);
}

Task<void> LaunchExcelChart(Program& program, std::string name, int interval, std::string section)
{
    Configuration& config = program.suite.config;
    if (name.empty() || !co_await config.AppExists(config.OxaExe(), "Excel Chart"))
        co_return;
    SaveFiles(program);
    calls(program).Oxa(name, interval, section);
}

Task<void> LaunchDMATracker(Program& program, std::string name)
{
    Configuration& config = program.suite.config;
    if (name.empty() || !co_await config.AppExists(config.OxaExe(), "DMA Tracker"))
        co_return;
    SaveFiles(program);
    calls(program).DMAOXA(name);
}

Task<void> LaunchTechnicalChart(Program& program, std::string name)
{
    Suite& suite = program.suite;
    if (name.empty() || !co_await suite.config.InternetCheck())
        co_return;
    std::string failure;
    try {
        if (!files::exists(suite.config.OstrynExe()))
            throw Error(errors::fileNotFound, "BrackmoorOstryn.Exe file is missing. Please contact Author or download "
                                              "Latest Version of Brackmoor.");
        suite.common.StartScrambled(suite.config.PelmarExe(), Common::command({"PELMAR", name, "NULL"}));
        suite.common.PostServerLog("Chart - Technical - " + name, 6);
        co_return;
    } catch (const Error& error) {
        failure = error.description();
    }
    co_await suite.tell(failure);
}

Task<void> OpenSticky(Program& program, std::string name)
{
    if (name.empty())
        co_return;
    calls(program).OpenSticky(name);
    program.suite.common.PostServerLog("Sticky - " + name, 5);
}

Task<void> LaunchPreOpen(Program& program)
{
    Suite& suite = program.suite;
    if (!co_await suite.config.AppExists(suite.config.OxaExe(), "PreOpen"))
        co_return;
    SaveFiles(program);
    suite.common.StartScrambled(suite.config.OxaExe(), "PREOPEN|0|0|0", programs::WindowStyle::hidden);
}

Task<void> LaunchHistory(Program& program, int days, std::string source)
{
    Suite& suite = program.suite;
    if (!co_await suite.config.AppExists(suite.config.OstrynExe(), "History"))
        co_return;
    const std::string number = std::to_string(days);
    suite.common.StartScrambled(suite.config.OstrynExe(), suite.common.stampedCommand("HISTORY", number, source));
    suite.common.PostServerLog("History - " + number + " day's", 2);
}

void plugInCharts(Program& program)
{
    StockActions& actions = program.actions;
    for (const BarFrame& frame : chartFrames) {
        actions.set(StockActions::barTag(frame.interval),
                    [&](std::string name) { return LaunchBarChart(program, name, frame.interval); });
        actions.set(StockActions::tableTag(frame.interval),
                    [&](std::string name) { return LaunchExcelChart(program, name, frame.interval); });
    }
    actions.set("DMAOXA", std::bind_front(LaunchDMATracker, std::ref(program)));
    actions.set("PELMAR", std::bind_front(LaunchTechnicalChart, std::ref(program)));
    actions.set("STKY", std::bind_front(OpenSticky, std::ref(program)));

    const std::pair<std::string_view, const BrackmoorB::Launch*> launches[] = {
        {"DDB", &BrackmoorB::DeleteDB},       {"EQDAY", &BrackmoorB::EQTable},    {"EQWEEK", &BrackmoorB::EQ2Weekly},
        {"EQMONTH", &BrackmoorB::EQ2Monthly}, {"EQYEAR", &BrackmoorB::EQ2Yearly},
    };
    for (auto [tag, launch] : launches)
        actions.set(tag, [&, launch](std::string name) { return (*launch)(program, name); });

    auto& words = program.hooks.words;
    words["OPENOXA"] = [&](const CommandFields& fields) {
        return LaunchExcelChart(program, fields.text(1), interval::weekly);
    };
    words["OPENWENDLE"] = [&](const CommandFields& fields) { return LaunchBarChart(program, fields.text(1), 2); };
}
