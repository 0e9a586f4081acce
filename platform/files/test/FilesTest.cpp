#include "platform/files/Files.h"

#include <filesystem>
#include <fstream>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/text/Error.h"
#include "testing/TestFolder.h"

namespace {

using testing::ElementsAre;
namespace fs = std::filesystem;

class Files : public testing::Test
{
protected:
    TestFolder folder;
};

TEST_F(Files, NamesAreFoundWithoutRegardToCase)
{
    files::makeFolder(folder / "Fox/Data");
    files::replace(folder / "fox/data/ACC.csv", "1");
    EXPECT_TRUE(fs::exists(folder / "Fox/Data/ACC.csv"));
    EXPECT_EQ(files::read(folder / "FOX/DATA/acc.CSV"), "1");
    EXPECT_TRUE(files::exists(folder / "fox/Data/acc.csv"));

    files::replace(folder / "fox/data/acc.CSV", "2");
    EXPECT_THAT(files::list(folder / "fox/data"), ElementsAre("ACC.csv"));
    files::move(folder / "Fox/Data/ACC.csv", folder / "Fox/Data/acc.csv");
    EXPECT_THAT(files::list(folder / "fox/data"), ElementsAre("acc.csv"));
    EXPECT_EQ(files::find(folder / "FOX/new/x"), folder / "Fox/new/x");
}

TEST_F(Files, LinesEndAtTheFirstEmptyOneOrSkipItOrKeepIt)
{
    using enum files::EmptyLines;
    const std::string_view text = "a\r\nb\n\r\n c \n";
    EXPECT_THAT(files::linesIn(text, stop), ElementsAre("a", "b"));
    EXPECT_THAT(files::linesIn(text, skip), ElementsAre("a", "b", " c "));
    EXPECT_THAT(files::linesIn(text, keep), ElementsAre("a", "b", "", " c "));
    EXPECT_THAT(files::linesIn("", keep), ElementsAre());

    files::replaceLines(folder / "lines", {"a", "", "b"});
    EXPECT_EQ(files::read(folder / "lines"), "a\r\n\r\nb\r\n");
}

TEST_F(Files, AMissingFileIsAnErrorOrAnEmptyText)
{
    try {
        files::read(folder / "none");
        FAIL();
    } catch (const Error& error) {
        EXPECT_EQ(error.number(), errors::fileNotFound);
    }
    EXPECT_EQ(files::readOrEmpty(folder / "none"), "");
    EXPECT_EQ(files::readOrEmpty(folder / ""), "");
    EXPECT_EQ(files::size(folder / "none"), 0);
    EXPECT_FALSE(files::remove(folder / "none"));
    EXPECT_THROW(files::replace(folder / "none/file", "x"), Error);
}

TEST_F(Files, ALinkStaysALinkWhenItsFileIsReplaced)
{
    fs::create_directory(folder / "real");
    fs::create_symlink("real/file", folder / "link"); // its file isn't there yet
    for (const std::string text : {"1", "2"}) {
        files::replace(folder / "link", text);
        EXPECT_EQ(files::read(folder / "real/file"), text);
        EXPECT_TRUE(fs::is_symlink(folder / "link"));
    }
    fs::create_symlink("circle", folder / "circle");
    EXPECT_THROW(files::replace(folder / "circle", ""), Error);
}

TEST_F(Files, AFileThatCannotBeReplacedStaysAsItWas)
{
    files::replace(folder / "secret", "old");
    fs::permissions(folder / "secret", fs::perms(0600));
    files::replace(folder / "secret", "new");
    EXPECT_EQ(fs::status(folder / "secret").permissions(), fs::perms(0600));

    EXPECT_THROW(files::replace(folder.path(), ""), Error);
    ASSERT_EQ(mkfifo((folder / "pipe").c_str(), 0600), 0);
    EXPECT_THROW(files::replace(folder / "pipe", ""), Error);
    EXPECT_THROW(files::read(folder / "pipe"), Error);
}

TEST_F(Files, AReplacementGivesWayToWhatSomebodyElseWroteMeanwhile)
{
    const std::string path = folder / "prices";
    const struct {
        const char *before, *now;
        bool isDone;
    } cases[] = {{"", "", true}, {"a", "a", true}, {"a", "new", true}, {"a", "b", false}, {"a", "", false}};
    for (const auto& [before, now, isDone] : cases) {
        SCOPED_TRACE(std::string(before) + now);
        files::remove(path);
        if (*now)
            files::replace(path, now);
        EXPECT_EQ(files::replaceUnchanged(path, before, "new"), isDone);
        EXPECT_EQ(files::readOrEmpty(path), isDone ? "new" : now);
    }
}

/// What happens without a right; the answer is the number of the step that went wrong.
int writeWithoutRights(const TestFolder& folder)
{
    const auto isRefused = [&](const std::string& name) {
        try {
            files::replace(folder / name, "new");
            return false;
        } catch (const Error&) {
            return files::read(folder / name) == "old";
        }
    };
    files::replace(folder / "protected", "old");
    files::replace(folder / "file", "old");
    fs::permissions(folder / "protected", fs::perms(0400));
    if (!isRefused("protected"))
        return 1;
    fs::permissions(folder.path(), fs::perms(0500));
    const bool refused = isRefused("file");
    fs::permissions(folder.path(), fs::perms(0700));
    return refused ? 0 : 2;
}

TEST_F(Files, WithoutTheRightAFileStaysAsItWas)
{
    constexpr uid_t nobody = 65534;
    if (geteuid() == 0) {
        ASSERT_EQ(chown(folder.path().c_str(), nobody, nobody), 0);
    }
    const pid_t child = fork();
    if (child == 0) {
        // The system refuses root nothing.
        if (geteuid() == 0 && setuid(nobody) != 0)
            _exit(3);
        _exit(writeWithoutRights(folder));
    }
    int status = 0;
    ASSERT_EQ(waitpid(child, &status, 0), child);
    EXPECT_EQ(status, 0);
}

TEST_F(Files, ListsAndDeletesByPattern)
{
    for (const char* name : {"b.CSV", "A.csv", "a.csv.txt", "é.csv", ".A.csv.new"})
        std::ofstream(folder / name) << "x";
    fs::create_directory(folder / "folder.csv");
    fs::create_symlink("A.csv", folder / "link.csv");
    EXPECT_THAT(files::list(folder.path(), "*.csv"), ElementsAre("A.csv", "b.CSV", "link.csv", "é.csv"));
    EXPECT_THAT(files::list(folder.path(), "?.csv"), ElementsAre("A.csv", "b.CSV", "é.csv"));
    EXPECT_THAT(files::list(folder.path(), "*a*.c*v*"), ElementsAre("A.csv", "a.csv.txt"));
    EXPECT_THAT(files::list(folder / "none"), ElementsAre());

    EXPECT_EQ(files::removeMatching(folder.path(), "*.csv"), 3);
    EXPECT_THAT(files::list(folder.path()), ElementsAre("a.csv.txt"));
    EXPECT_TRUE(fs::is_symlink(folder / "link.csv"));
    EXPECT_TRUE(fs::exists(folder / "folder.csv"));
}

TEST_F(Files, AppendsCopiesAndMoves)
{
    files::append(folder / "log", "a");
    files::append(folder / "log", "b");
    files::copy(folder / "log", folder / "copy");
    files::move(folder / "copy", folder / "moved");
    EXPECT_EQ(files::read(folder / "moved"), "ab");
    EXPECT_FALSE(files::exists(folder / "copy"));
    EXPECT_THROW(files::move(folder / "copy", folder / "moved"), Error);
    EXPECT_EQ(files::read(folder / "moved"), "ab");
}

TEST_F(Files, TimesAreThoseOfTheLocalClock)
{
    files::replace(folder / "file", "");
    const timespec times[2] = {{1'700'000'000, 250'000'000}, {1'700'000'000, 250'000'000}};
    ASSERT_EQ(utimensat(AT_FDCWD, (folder / "file").c_str(), times, 0), 0);
    setenv("TZ", "Asia/Kolkata", 1);
    tzset();
    const auto changed = files::changed(folder / "file");
    unsetenv("TZ");
    tzset();
    EXPECT_EQ(changed, text::moment(2023, 11, 15, 3, 43, 20) + std::chrono::milliseconds(250));
    EXPECT_EQ(files::changed(folder / "none"), std::nullopt);
}

TEST(SafeName, RefusesWhatLeavesItsFolder)
{
    for (const std::string name : {"M&M.NS", "^NIFTY", "a..b", "..a", "é"})
        EXPECT_EQ(files::safeName(name), name);
    for (const std::string& name :
         {std::string(), std::string("."), std::string(".."), std::string("../x"), std::string("a/b"),
          std::string("a\\b"), std::string("a\nb"), std::string("a\0b", 3)})
        EXPECT_THROW(files::safeName(name), Error) << name;
}

}
