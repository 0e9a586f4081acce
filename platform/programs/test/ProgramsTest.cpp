#include "platform/programs/Programs.h"

#include <csignal>
#include <fstream>

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QTimer>
#include <gmock/gmock.h>

#include "platform/files/Files.h"
#include "platform/programs/Launch.h"
#include "platform/programs/Sockets.h"
#include "testing/TestFolder.h"

using namespace programs;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

/// An installation of its own, with a place for its sockets, and this test as one of its programs.
struct ProgramsTest : testing::Test {
    TestFolder runtime;
    TestFolder root;
    events::SystemClock clock;
    std::unique_ptr<Programs> self;

    ProgramsTest()
    {
        qputenv("XDG_RUNTIME_DIR", runtime.path().c_str());
        self = std::make_unique<Programs>(clock, root.path(), "Test");
    }
    ~ProgramsTest() override
    {
        for (auto& name : {"child", "other"})
            for (auto& path : listeners(meetingFolder(root.path()), name))
                kill(pidOf(path), SIGKILL);
    }
    static int pidOf(const std::string& listener) { return std::stoi(listener.substr(listener.rfind('.') + 1)); }
    int pid(const std::string& name) { return pidOf(listeners(meetingFolder(root.path()), name).at(0)); }

    void startChild(const std::string& name, const std::string& text)
    {
        programs::start(CHILD, root.path() + "|" + name + "|" + text);
    }
    std::vector<std::string> log(const std::string& name)
    {
        return files::exists(root / (name + ".log")) ? files::lines(root / (name + ".log"), files::EmptyLines::keep)
                                                     : std::vector<std::string>{};
    }
    bool waitFor(std::function<bool()> condition) { return runToEnd(events::until(clock, condition, 5ms, 20s)); }
    void waitForLines(const std::string& name, std::size_t count)
    {
        EXPECT_TRUE(waitFor([&] { return log(name).size() >= count; }));
    }
    void execute(const std::string& topic, const std::string& command, milliseconds limit = 20s)
    {
        runToEnd(self->execute(topic, command, limit));
    }
    int errorOf(const std::string& topic, const std::string& command, milliseconds limit)
    {
        try {
            execute(topic, command, limit);
        } catch (const Error& error) {
            return error.number();
        }
        return 0;
    }
};

TEST_F(ProgramsTest, CommandsAndWindowsOfAnotherProgramAreReachedAlsoWhileADialogIsOpenThere)
{
    startChild("child", "'a'  \"b\" | c");
    waitForLines("child", 1);
    execute("CHILD|ddelink", "caption");
    execute("child|DDELink", "dialog");
    EXPECT_FALSE(runToEnd(self->raiseWindow("Child"))) << "That is no longer its caption";
    EXPECT_TRUE(runToEnd(self->raiseWindow("Child - LIVE")));

    std::vector<std::string> expected{"started with 'a'  \"b\" | c", "caption", "dialog"};
    events::Tasks tasks;
    for (int i = 0; i < 20; ++i) {
        expected.push_back("ADDALERT|M&M|" + std::to_string(i));
        tasks.start(self->execute("child|DDELink", expected.back())); // without waiting for the one before
    }
    waitForLines("child", expected.size());
    EXPECT_TRUE(waitFor([&] { return tasks.idle(); }));
    EXPECT_EQ(log("child"), expected);
}

TEST_F(ProgramsTest, OneOfManyStartsIsTheFirstAndGetsTheCommandsOfTheOthers)
{
    for (int i = 0; i < 8; ++i)
        startChild("child", std::to_string(i));
    waitForLines("child", 8);
    auto lines = log("child");
    std::ranges::sort(lines);
    ASSERT_EQ(lines.size(), 8u);
    std::string first = lines.back().substr(lines.back().size() - 1);
    EXPECT_EQ(lines.back(), "started with " + first);
    EXPECT_TRUE(waitFor([&] { return listeners(meetingFolder(root.path()), "child").size() == 1; }));
}

TEST_F(ProgramsTest, ADeadProgramLeavesNothingThatStopsTheNext)
{
    startChild("child", "one");
    waitForLines("child", 1);
    kill(pid("child"), SIGKILL);
    EXPECT_TRUE(waitFor([&] { return errorOf("child|DDELink", "lost", 1s) == nobodyAnswered; }));
    startChild("child", "two");
    waitForLines("child", 2);
    execute("child|DDELink", "three");
    waitForLines("child", 3);
    EXPECT_THAT(log("child"), ElementsAre("started with one", "started with two", "three"));
}

TEST_F(ProgramsTest, ACommandThatWasGivenUpIsNotCarriedOutLater)
{
    startChild("child", "");
    startChild("other", "");
    waitForLines("child", 1);
    waitForLines("other", 1);
    execute("other|DDELink", "caption");
    kill(pid("child"), SIGSTOP);
    EXPECT_EQ(errorOf("child|DDELink", "late", 50ms), answeredTooLate);
    EXPECT_TRUE(runToEnd(self->raiseWindow("Child - LIVE"))) << "A program that hangs is in the way of another";
    kill(pid("child"), SIGCONT);
    execute("child|DDELink", "in time");
    waitForLines("child", 2);
    EXPECT_THAT(log("child"), ElementsAre("started with ", "in time"));
}

TEST_F(ProgramsTest, CommandsWaitUntilAWindowTakesThem)
{
    Programs main(clock, root.path(), "Main");
    ASSERT_TRUE(main.first());
    Programs second(clock, root.path(), "main");
    EXPECT_FALSE(second.first());
    events::Tasks tasks;
    tasks.start(second.execute("Main|DDELink", "early")); // before the topic is served
    runToEnd(events::pause(clock, 20ms));
    Topic& commands = main.serve("DDELink");
    execute("Main|DDELink", "later");
    EXPECT_EQ(errorOf("Main|Other", "nowhere", 5s), nobodyAnswered);
    EXPECT_TRUE(waitFor([&] { return tasks.idle(); }));
    std::vector<std::string> taken{runToEnd(commands.next()), runToEnd(main.serve("ddelink").next())};
    EXPECT_THAT(taken, testing::UnorderedElementsAre("early", "later"));

    main.leave();
    EXPECT_TRUE(second.first());
}

TEST_F(ProgramsTest, OnlyProgramsOfThisInstallationAreEnded)
{
    TestFolder elsewhere;
    files::makeFolder(root / "fox");
    auto run = [](const std::string& path) {
        files::copy("/bin/sleep", path);
        chmod(path.c_str(), 0755);
        programs::start(path, "100");
    };
    run(root / "fox/wendle");
    run(root / "Pelmar");
    run(root / "fox/oxa");
    run(elsewhere / "wendle");
    Programs other(clock, elsewhere.path(), "Test");
    auto names = [](const Programs& programs) {
        std::vector<std::string> result;
        for (auto& program : programs.running())
            result.push_back(program.name);
        std::ranges::sort(result);
        return result;
    };
    EXPECT_TRUE(waitFor([&] { return names(*self).size() == 3 && names(other).size() == 1; }));
    files::remove(root / "fox/wendle"); // replaced by a new version while it runs

    EXPECT_EQ(runToEnd(self->end({"WENDLE", "pelmar", "quenby"})), 2);
    EXPECT_THAT(names(*self), ElementsAre("oxa"));
    EXPECT_THAT(names(other), ElementsAre("wendle"));
    runToEnd(self->end({"oxa"}));
    runToEnd(other.end({"wendle"}));
}

TEST_F(ProgramsTest, AskedToEndFirstAndKilledOnlyThen)
{
    std::string program = root / "fox/child";
    files::makeFolder(root / "fox");
    files::copy(CHILD, program);
    chmod(program.c_str(), 0755);
    for (bool deaf : {false, true}) {
        std::size_t lines = log("child").size();
        programs::start(program, ".|child|");
        waitForLines("child", lines + 1);
        if (deaf)
            execute("child|DDELink", "deaf");

        events::TestClock quick;
        QTimer time;
        QObject::connect(&time, &QTimer::timeout, [&] { quick.advance(deaf ? 100ms : 1ms); });
        time.start(5ms);
        Programs impatient(quick, root.path(), "Test");
        EXPECT_EQ(runToEnd(impatient.end({"child"})), 1);
        EXPECT_TRUE(self->running().empty());
        EXPECT_EQ(log("child").back(), "asked to end");
    }
}

TEST_F(ProgramsTest, TheTerminalsSignalsAskItToEndUnlessItWasStartedToIgnoreThem)
{
    for (const int signal : {SIGINT, SIGHUP}) {
        files::remove(root / "child.log");
        startChild("child", "");
        waitForLines("child", 1);
        kill(pid("child"), signal);
        waitForLines("child", 2);
        EXPECT_EQ(log("child").back(), "asked to end");
        EXPECT_TRUE(waitFor([&] { return listeners(meetingFolder(root.path()), "child").empty(); }));
    }

    std::signal(SIGHUP, SIG_IGN);
    startChild("other", "");
    std::signal(SIGHUP, SIG_DFL);
    waitForLines("other", 1);
    kill(pid("other"), SIGHUP);
    execute("other|DDELink", "still here");
    waitForLines("other", 2);
    EXPECT_EQ(log("other").back(), "still here");
}

TEST_F(ProgramsTest, AFolderThatSomeoneElseMadeFirstIsPassedOver)
{
    self.reset();
    const std::string usual = ownFolderIn(runtime.path());
    std::filesystem::remove_all(usual);
    TestFolder theirs;
    std::filesystem::create_directory_symlink(theirs.path(), usual);
    files::makeFolder(usual + ".1");
    if (chown((usual + ".1").c_str(), geteuid() + 1, -1) != 0)
        rmdir((usual + ".1").c_str()); // Only the superuser can give a folder away.

    startChild("child", "one");
    waitForLines("child", 1);
    std::filesystem::remove(usual);
    self = std::make_unique<Programs>(clock, root.path(), "Test");
    execute("child|DDELink", "two");
    waitForLines("child", 2);
    EXPECT_TRUE(std::filesystem::is_empty(theirs.path()));
    EXPECT_FALSE(std::filesystem::exists(usual));
}

TEST_F(ProgramsTest, OtherUsersAreRefused)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "Only root can act as another user";
    Topic& commands = self->serve("DDELink");
    std::string path = listeners(meetingFolder(root.path()), "test").at(0);
    for (auto folder = path; folder != runtime.path(); folder = folder.substr(0, folder.rfind('/')))
        chmod(folder.c_str(), 0777);
    chmod(runtime.path().c_str(), 0777);

    int stranger = fork();
    if (stranger == 0) {
        sockaddr_un address{.sun_family = AF_UNIX, .sun_path = ""};
        path.copy(address.sun_path, sizeof address.sun_path - 1);
        int socket = ::socket(AF_UNIX, SOCK_SEQPACKET, 0);
        bool reached =
            setuid(65534) == 0 && connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
        send(socket, "execute\0DDELink\0evil", 20, MSG_NOSIGNAL);
        char answer = 0;
        _exit(!reached ? 2 : recv(socket, &answer, 1, 0) > 0 ? 1 : 0);
    }
    int status = -1;
    EXPECT_TRUE(waitFor([&] { return waitpid(stranger, &status, WNOHANG) == stranger; }));
    EXPECT_EQ(WEXITSTATUS(status), 0) << "1: it was answered, 2: it could not even ask";
    execute("Test|DDELink", "good");
    EXPECT_EQ(runToEnd(commands.next()), "good");
}

}
