// Several programs write the same files at once, and die while they do.

#include <chrono>
#include <cstdlib>
#include <functional>
#include <random>
#include <thread>

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/files/Files.h"
#include "platform/files/IniFile.h"
#include "testing/TestFolder.h"

namespace {

/// Runs `work` in a process of its own.
pid_t start(const std::function<void()>& work)
{
    const pid_t child = fork();
    if (child != 0)
        return child;
    try {
        work();
        _exit(0);
    } catch (...) {
        _exit(1);
    }
}

int waitFor(pid_t child)
{
    int status = 0;
    waitpid(child, &status, 0);
    return status;
}

TEST(Processes, TwoWritersOfOneIniFileLoseNothing)
{
    constexpr int keys = 1000;
    const TestFolder folder;
    const std::string path = folder / "Settings.ini";
    const auto write = [&](const std::string& name) {
        for (int i = 0; i < keys; ++i)
            files::writeIni(path, "Settings", name + std::to_string(i), std::to_string(i));
    };
    const pid_t first = start([&] { write("a"); }), second = start([&] { write("b"); });
    EXPECT_EQ(waitFor(first), 0);
    EXPECT_EQ(waitFor(second), 0);

    EXPECT_EQ(files::iniSection(path, "Settings").size(), 2 * keys);
    for (int i = 0; i < keys; ++i) {
        ASSERT_EQ(files::readIni(path, "Settings", "a" + std::to_string(i)), std::to_string(i));
        ASSERT_EQ(files::readIni(path, "Settings", "b" + std::to_string(i)), std::to_string(i));
    }
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1);
}

TEST(Processes, AWriterKilledAtAnyMomentLeavesWholeFiles)
{
    const char* wanted = std::getenv("KILLS"); // more by hand
    const int kills = wanted ? std::atoi(wanted) : 100;
    const TestFolder folder;
    const std::string ini = folder / "Settings.ini", data = folder / "data.csv";
    files::writeIni(ini, "Settings", "kept", "always");
    files::replace(data, std::string(1000, 'a'));

    std::minstd_rand random(1);
    int started[2];
    ASSERT_EQ(pipe(started), 0);
    for (int i = 0; i < kills; ++i) {
        const pid_t writer = start([&] {
            for (unsigned round = static_cast<unsigned>(i);; ++round) {
                files::writeIni(ini, "Settings", "key" + std::to_string(round % 50), std::string(round % 7 * 100, 'v'));
                files::replace(data, std::string(1000 + round % 3 * 20'000, static_cast<char>('a' + round % 26)));
                if (round == static_cast<unsigned>(i) && write(started[1], "", 1) != 1)
                    _exit(1);
            }
        });
        char signal;
        ASSERT_EQ(read(started[0], &signal, 1), 1);
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 2000));
        kill(writer, SIGKILL);
        ASSERT_TRUE(WIFSIGNALED(waitFor(writer)));

        ASSERT_EQ(files::readIni(ini, "Settings", "kept"), "always");
        for (const auto& [key, value] : files::iniSection(ini, "Settings"))
            ASSERT_TRUE(key == "kept" || (value.size() % 100 == 0 && value.find_first_not_of('v') == value.npos));
        const std::string content = files::read(data);
        ASSERT_EQ((content.size() - 1000) % 20'000, 0);
        ASSERT_EQ(content.find_first_not_of(content[0]), content.npos);
    }
    close(started[0]);
    close(started[1]);

    // The killed writers left at most one file beside each, which the next writer takes over.
    files::writeIni(ini, "Settings", "kept", "still");
    files::replace(data, "whole");
    EXPECT_EQ(files::read(data), "whole");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 2);
}

}
