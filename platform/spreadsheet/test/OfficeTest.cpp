#include "platform/spreadsheet/Office.h"

#include <csignal>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "platform/spreadsheet/test/Workbooks.h"
#include "testing/TestFolder.h"

namespace {

using namespace spreadsheet;
using namespace std::chrono_literals;
using testing::HasSubstr;

template <class T>
T run(Task<T> task)
{
    return events::runToEnd(std::move(task), officePatience);
}

template <class T>
std::string errorOf(Task<T> task)
{
    try {
        run(std::move(task));
    } catch (const Error& error) {
        return error.description();
    }
    return "no error";
}

struct Calc : testing::Test {
    /// The task, with minutes passing while it waits.
    template <class T>
    Task<T> impatiently(Task<T> task)
    {
        events::SystemClock real;
        events::Timer hurry(real, [this] { clock.advance(1min); });
        hurry.start(10ms);
        co_return co_await task;
    }

    TestFolder folder;
    events::TestClock clock;
    Office office{clock, bridgeFolder(), Whose::own};
    const Moment opening = text::moment(2025, 6, 11, 9, 15, 7);
    const std::string path = writeWorkbook(
        folder / "M&M 100% #1 é.xlsx",
        {{"First", {{"₹ text", 1.5, opening}, {}, {"2025-06-11", 1100000012345678.0, Faulty()}}}, {"Second", {}}});
};

TEST_F(Calc, ReadsWritesAndCloses)
{
    EXPECT_FALSE(run(office.isOpen(path)));
    const Book book = run(office.open(path));
    EXPECT_THAT(run(book.sheets()), testing::ElementsAre("First", "Second"));

    const Rows cells = run(book.read("first", {}, Book::toLastRow, 3));
    ASSERT_EQ(cells, (Rows{{"₹ text", 1.5, opening}, {"", "", ""}, {"2025-06-11", 1100000012345678.0, Faulty()}}));
    EXPECT_EQ(textOf(cells[2][1]), "1100000012345678");
    EXPECT_EQ(textOf(cells[0][2]), "2025-06-11T09:15:07");

    const Rows block{{"=1+1", -2.25}, {"", "+A1"}};
    run(book.write("Second", {2, 98}, block));
    EXPECT_EQ(run(book.read("Second", {2, 98}, 2, 2)), block);
    run(book.activate("Second"));
    EXPECT_EQ(run(book.activeSheet()), "Second");
    EXPECT_THAT(errorOf(book.read("Third", {}, 1, 1)), HasSubstr("no sheet \"Third\""));

    EXPECT_THAT(errorOf(office.open(folder / "missing.xlsx")), HasSubstr("can't open"));

    run(office.closeSpreadsheets());
    waitLong([this] { return !office.started(); });
    EXPECT_THAT(errorOf(book.sheets()), HasSubstr("no longer running"));
}

TEST_F(Calc, OneThatHangsIsAnErrorAndCanBeEnded)
{
    const Book book = run(office.open(path));
    kill(-office.started(), SIGSTOP);
    EXPECT_EQ(errorOf(impatiently(book.sheets())), "LibreOffice does not answer.");
    run(impatiently(office.closeSpreadsheets()));
    EXPECT_EQ(office.started(), 0);

    EXPECT_EQ(run(run(office.open(path)).activeSheet()), "First");
    run(office.closeSpreadsheets());
}

TEST_F(Calc, AMissingOneIsTold)
{
    const std::string programs = std::getenv("PATH");
    setenv("PATH", folder.path().c_str(), 1);
    EXPECT_THAT(errorOf(office.open(path)), HasSubstr("not installed"));
    setenv("PATH", programs.c_str(), 1);

    Office withoutBridge(clock, folder.path(), Whose::own);
    EXPECT_THAT(errorOf(withoutBridge.open(path)), HasSubstr("Can't start"));

    std::ofstream(folder / bridgeProgram) << "#!/bin/sh\nexit 127\n"; // as without its libraries
    std::filesystem::permissions(folder / bridgeProgram, std::filesystem::perms::owner_all);
    EXPECT_THAT(errorOf(withoutBridge.open(path)), HasSubstr("not installed"));
}

/// Any user may be the first to bind the name on which LibreOffice is expected.
TEST_F(Calc, AnotherUsersProgramIsToldNothing)
{
    if (getuid() != 0)
        GTEST_SKIP() << "Only root can make a socket that is another user's.";
    const std::string pipe = "brackmoor-test-" + std::to_string(getpid());
    sockaddr_un place{AF_UNIX, {}};
    ("/tmp/OSL_PIPE_0_" + pipe).copy(place.sun_path, sizeof place.sun_path - 1);
    const int stranger = socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0);
    ASSERT_EQ(bind(stranger, reinterpret_cast<sockaddr*>(&place), sizeof place), 0);
    listen(stranger, 1);
    ASSERT_EQ(chown(place.sun_path, 65534, 65534), 0);

    Bridge bridge(clock, bridgeFolder() + "/" + bridgeProgram, {pipe, ""});
    EXPECT_THAT([&] { events::runToEnd(bridge.ask(wire::Call::reach)); },
                testing::ThrowsMessage<Error>(HasSubstr("Another user")));
    EXPECT_EQ(accept(stranger, nullptr, nullptr), -1);
    close(stranger);
    unlink(place.sun_path);
}

}
