#include "testing/Recorder.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

#include "platform/files/Files.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "testing/Waiting.h"

Recorder::Recorder(const Suite& suite, const std::vector<std::string>& programs) : m_suite(suite)
{
    for (const std::string& program : programs)
        standIn(program);
}

void Recorder::standIn(const std::string& program)
{
    // A start is one write: the program's name, the number of its arguments and the first one, ended by a zero byte.
    files::replace(program, "#!/bin/sh\nprintf '%s %s %s\\0' \"${0##*/}\" $# \"$1\" >> '" + m_folder / "starts'\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    m_programs.push_back(program);
}

void Recorder::standInForAll()
{
    const Configuration& config = m_suite.config;
    for (const std::string& program :
         {config.BrackmoorExe(), config.ZorvExe(), config.OxaExe(), config.WendleExe(), config.TupkaExe(),
          config.fennickExe(), config.OstrynExe(), config.foxDir() + "quenby", config.CallExe(), config.PelmarExe(),
          config.HarnockExe(), config.VantryExe()})
        standIn(program);
}

std::string Recorder::next(std::source_location caller)
{
    return waitFor([this] { return noted().size() > m_taken; }, caller) ? noted()[m_taken++] : "";
}

std::vector<std::string> Recorder::rest()
{
    waitFor([this] { return !anyRuns(); });
    std::vector<std::string> starts = noted();
    starts.erase(starts.begin(), starts.begin() + std::ptrdiff_t(m_taken));
    m_taken += starts.size();
    return starts;
}

std::vector<std::string> Recorder::noted() const
{
    std::vector<std::string> starts;
    std::ifstream file(m_folder / "starts");
    for (std::string record; std::getline(file, record, '\0') && !file.eof();) {
        const std::string name(text::piece(record, ' ', 0));
        const std::string_view count = text::piece(record, ' ', 1);
        std::string command = record.substr(name.size() + count.size() + 2);
        EXPECT_EQ(count, command.empty() ? "0" : "1") << "arguments of " << name;
        try {
            command = command.empty() ? "" : " ~" + Common::UnscrambleText(command, m_suite.config.commandKey());
        } catch (const Error&) {
            command = " " + command;
        }
        starts.push_back(name + command);
    }
    return starts;
}

bool Recorder::anyRuns() const
{
    for (const auto& process : std::filesystem::directory_iterator("/proc")) {
        std::ifstream arguments(process.path() / "cmdline");
        std::string shell, script;
        if (std::getline(arguments, shell, '\0') && std::getline(arguments, script, '\0') &&
            std::ranges::count(m_programs, script) > 0)
            return true;
    }
    return false;
}
