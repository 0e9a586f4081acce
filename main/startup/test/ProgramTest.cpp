// The program itself, as its users and the suite's other programs start it.

#include <csignal>
#include <filesystem>

#include <QProcess>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/programs/Launch.h"
#include "platform/programs/Programs.h"
#include "server/SampleServer.h"
#include "shared/settings/test/Installation.h"

using namespace std::chrono_literals;
using events::runToEnd;
using testing::Contains;
using testing::HasSubstr;

namespace {

struct ProgramTest : testing::Test {
    ProgramTest()
    {
        qputenv("XDG_RUNTIME_DIR", runtime.path().c_str());
        std::filesystem::copy_file(BRACKMOOR, program);
        files::replace(installation.folder / "fox/run2.txt", "");
        server.writeSettings(installation.iniFile());
        siblings = std::make_unique<programs::Programs>(clock, installation.root(), "Test");
    }
    ~ProgramTest() override
    {
        for (const programs::Running& running : siblings->running())
            kill(running.pid, SIGKILL);
    }

    bool waitFor(std::function<bool()> condition) { return runToEnd(events::until(clock, condition, 10ms, 30s)); }
    bool hasWindow() { return runToEnd(siblings->raiseWindow("Brackmoor - daily-View 1")); }
    std::size_t running(std::string_view name) const
    {
        const auto all = siblings->running();
        return std::size_t(std::ranges::count(all, name, &programs::Running::name));
    }

    TestFolder runtime;
    Installation installation;
    const std::string program = installation.folder / "Brackmoor";
    server::SampleServer server{{.stocks = 20}};
    events::SystemClock clock;
    std::unique_ptr<programs::Programs> siblings;
};

}

TEST_F(ProgramTest, NothingStartsWithoutTheMarkerOfAnInstallation)
{
    files::remove(installation.folder / "fox/run2.txt");
    EXPECT_EQ(QProcess::execute(QString::fromStdString(program)), 0);
    EXPECT_EQ(server.count("*"), 0);
}

TEST_F(ProgramTest, LaterStartsHandOverTheirCommandsAndTheEndTakesEverythingAlong)
{
    programs::start(program, "");
    ASSERT_TRUE(waitFor([&] { return hasWindow(); }));
    for (int i = 1; i <= 20; ++i)
        programs::start(program, "ADDALERT|M&M|" + std::to_string(1000 + i) + "|with \"quotes\" & blanks|0");
    const std::string alerts = installation.folder / "fox/alerts.db";
    const auto saved = [&] {
        return files::exists(alerts) ? files::lines(alerts, files::EmptyLines::skip) : std::vector<std::string>();
    };
    EXPECT_TRUE(waitFor([&] { return saved().size() == 20; }));
    EXPECT_THAT(saved(), Contains(HasSubstr("with \"quotes\" & blanks")));
    EXPECT_TRUE(waitFor([&] { return running("Brackmoor") == 1; })) << "Later starts end";

    // Something that the program started, files of all ages, and the close box.
    std::filesystem::copy_file("/bin/sleep", installation.folder / "fox/wendle");
    programs::start(installation.folder / "fox/wendle", "100");
    const auto aged = [&](const std::string& name, int days) {
        files::replace(installation.folder / ("fire/" + name), "x");
        std::filesystem::last_write_time(installation.folder / ("fire/" + name),
                                         std::filesystem::file_time_type::clock::now() - days * 24h);
    };
    aged("old.txt", 8);
    aged("young.txt", 5);
    aged("yearFile.txt", 80);
    aged("mine.SQL", 80);
    aged("Gann.txt", 80);
    ASSERT_TRUE(waitFor([&] { return running("wendle") == 1; }));
    for (const programs::Running& main : siblings->running())
        if (main.name == "Brackmoor")
            kill(main.pid, SIGTERM); // as the session does at its end
    EXPECT_TRUE(waitFor([&] { return running("Brackmoor") + running("wendle") == 0; }));
    EXPECT_THAT(server.logLines(), Contains(HasSubstr("OFF")));
    for (const auto& [name, stays] : {std::pair("old.txt", false),
                                      {"young.txt", true},
                                      {"yearFile.txt", true},
                                      {"mine.SQL", true},
                                      {"Gann.txt", true},
                                      {"dtessap", true}})
        EXPECT_EQ(files::exists(installation.folder / ("fire/" + std::string(name))), stays) << name;
}
