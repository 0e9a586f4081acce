// The program itself, as its users and the suite's other programs start it.

#include <csignal>
#include <filesystem>

#include <QProcess>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/programs/Launch.h"
#include "platform/programs/Programs.h"
#include "server/SampleServer.h"
#include "testing/StagedInstallation.h"
#include "testing/Waiting.h"

using namespace std::chrono_literals;
using testing::Contains;
using testing::HasSubstr;

namespace {

struct ProgramTest : testing::Test, StagedInstallation {
    bool hasWindow() { return raise("Brackmoor - daily-View 1"); }

    const std::string program = folder / "Brackmoor";
};

}

TEST_F(ProgramTest, NothingStartsWithoutTheMarkerOfAnInstallation)
{
    files::remove(folder / "fox/run2.txt");
    EXPECT_EQ(QProcess::execute(QString::fromStdString(program)), 0);
    EXPECT_EQ(server.count("*"), 0);
}

TEST_F(ProgramTest, ACommandNeedsNoDisplay)
{
    const auto send = [&](const char* display) {
        const QString command = QStringLiteral("ADDALERT|M&M|1001|from afar|0");
        QStringList line = QString::fromLatin1(display).split(u' ');
        return QProcess::execute(QStringLiteral("env"), line << QString::fromStdString(program) << command);
    };
    const char* none = "-u DISPLAY -u WAYLAND_DISPLAY -u QT_QPA_PLATFORM";
    EXPECT_EQ(send(none), 1) << "Nobody takes it, and the sender is told";

    programs::start(program, "");
    ASSERT_TRUE(waitFor([&] { return hasWindow(); }));
    EXPECT_EQ(send(none), 0);
    EXPECT_TRUE(
        waitFor([&] { return files::readOrEmpty(folder / "fox/alerts.db").find("from afar") != std::string::npos; }));
    EXPECT_EQ(send("QT_QPA_PLATFORM=xcb DISPLAY=:9999"), 0);
}

TEST_F(ProgramTest, LaterStartsHandOverTheirCommandsAndTheEndTakesEverythingAlong)
{
    programs::start(program, "");
    ASSERT_TRUE(waitFor([&] { return hasWindow(); }));
    for (int i = 1; i <= 20; ++i)
        programs::start(program, "ADDALERT|M&M|" + std::to_string(1000 + i) + "|with \"quotes\" & blanks|0");
    const std::string alerts = folder / "fox/alerts.db";
    const auto saved = [&] {
        return files::exists(alerts) ? files::lines(alerts, files::EmptyLines::skip) : std::vector<std::string>();
    };
    EXPECT_TRUE(waitFor([&] { return saved().size() == 20; }));
    EXPECT_THAT(saved(), Contains(HasSubstr("with \"quotes\" & blanks")));
    EXPECT_TRUE(waitFor([&] { return running("Brackmoor") == 1; })) << "Later starts end";

    // Something that the program started, files of all ages, and the close box.
    files::remove(folder / "fox/wendle");
    std::filesystem::copy_file("/bin/sleep", folder / "fox/wendle");
    programs::start(folder / "fox/wendle", "100");
    const auto aged = [&](const std::string& name, int days) {
        files::replace(folder / ("fire/" + name), "x");
        std::filesystem::last_write_time(folder / ("fire/" + name),
                                         std::filesystem::file_time_type::clock::now() - days * 24h);
    };
    aged("old.txt", 8);
    aged("young.txt", 5);
    aged("yearFile.txt", 80);
    aged("mine.SQL", 80);
    aged("Gann.txt", 80);
    const std::string_view ofTheUser[] = {"holdings.csv", "sec_bhavdata_full_11062025.csv", "DEL_11062025.DAT",
                                          "EQ_ISINCODE_110625.CSV", "nse_meta_11JUN2025.csv"};
    for (const std::string_view name : ofTheUser)
        aged(std::string(name), 80);
    ASSERT_TRUE(waitFor([&] { return running("wendle") == 1; }));
    for (const programs::Running& main : siblings.running())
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
        EXPECT_EQ(files::exists(folder / ("fire/" + std::string(name))), stays) << name;
    for (const std::string_view name : ofTheUser)
        EXPECT_TRUE(files::exists(folder / ("fire/" + std::string(name)))) << name;
}
