#include "platform/programs/Launch.h"

#include <fstream>

#include <sys/stat.h>
#include <unistd.h>

#include <QByteArray>
#include <gtest/gtest.h>

#include "platform/events/Task.h"
#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "testing/TestFolder.h"

using namespace programs;
using namespace std::chrono_literals;

namespace {

/// Programs that write how they were started to a file beside them.
struct LaunchTest : testing::Test {
    TestFolder folder;

    std::string program(const std::string& name)
    {
        std::string path = folder / name;
        std::ofstream(path) << "#!/bin/sh\n"
                               "[ -e /proc/$$/fd/99 ] && held=held\n"
                               "printf '%s;%s;%s%s;%s' $# \"$1\" \"$BRACKMOOR_WINDOW\" \"$held\" $PPID > \"$0.tmp\"\n"
                               "mv \"$0.tmp\" \"$0.log\"\n";
        chmod(path.c_str(), 0755);
        return path;
    }
    std::string started(const std::string& name)
    {
        std::string log = folder / (name + ".log");
        events::SystemClock clock;
        EXPECT_TRUE(events::runToEnd(events::until(
            clock, [&] { return files::exists(log); }, 5ms, 20s)));
        std::string text = files::readOrEmpty(log);
        files::remove(log);
        return text;
    }
};

TEST_F(LaunchTest, ACommandIsOneArgumentWhateverItHolds)
{
    std::string path = program("wendle");
    std::string self = ";" + std::to_string(getpid());
    dup2(1, 99); // a file that we hold open, such as a lock, and that the program must not get
    for (std::string command : {"BAR|M&M|2", "^NSEI 'x' \"y\" $(touch z) ; `ls` \\ %26 *", "-h", "ä\n|"}) {
        start(path, command);
        std::string text = started("wendle");
        EXPECT_EQ(text.substr(0, text.rfind(';')), "1;" + command + ";");
        EXPECT_FALSE(text.ends_with(self)) << "It would die with us, or stay as a zombie";
    }
    close(99);
    start(path, "", WindowStyle::minimised);
    EXPECT_TRUE(started("wendle").starts_with("0;;minimised;"));
    EXPECT_THROW(start(folder / "missing", ""), Error);
}

TEST_F(LaunchTest, TheDesktopOpensPagesFoldersAndTexts)
{
    program("xdg-open");
    QByteArray path = qgetenv("PATH");
    qputenv("PATH", QByteArray::fromStdString(folder.path()) + ":" + path);
    openPage("https://host/chart?q=M%26M 5%");
    EXPECT_TRUE(started("xdg-open").starts_with("1;https://host/chart?q=M%26M%205%25;"));
    openFolder(folder.path());
    EXPECT_TRUE(started("xdg-open").starts_with("1;" + folder.path() + ";"));
    EXPECT_THROW(openPage("file:///etc/passwd"), Error);
    EXPECT_THROW(openPage("--help"), Error);
    EXPECT_THROW(openTextFile(folder / "missing.txt"), Error);
    qputenv("PATH", path);
}

}
