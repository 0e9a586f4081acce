#include "platform/files/Zip.h"

#include <filesystem>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "testing/TestFolder.h"

namespace {

TEST(Zip, UnpacksOverWhatIsThere)
{
    TestFolder folder;
    files::replace(folder / "DAY.CSV", "old");
    files::unpack(files::readZip(files::zip({{"day.csv", "new"}, {"./bin/run", "#!/bin/sh\n", true}, {"empty", ""}})),
                  folder.path());
    EXPECT_THAT(files::list(folder.path()), testing::ElementsAre("DAY.CSV", "empty"));
    EXPECT_EQ(files::read(folder / "day.csv"), "new");
    EXPECT_EQ(access((folder / "bin/run").c_str(), X_OK), 0);
    EXPECT_NE(access((folder / "DAY.CSV").c_str(), X_OK), 0);
}

TEST(Zip, RefusesWhatIsNotWhole)
{
    std::string numbers;
    for (int i = 0; i < 3000; ++i)
        numbers += std::to_string(i * i);
    const std::string whole = files::zip({{"a", "first"}, {"b", numbers}});
    std::string flipped = whole;
    flipped[whole.size() / 2] ^= 1;
    for (const std::string& bytes : {std::string(), std::string("<html>Not found</html>"), flipped,
                                     whole.substr(0, whole.size() / 2), whole.substr(0, whole.size() - 30)})
        EXPECT_THROW(files::readZip(bytes), Error) << bytes.size();
}

TEST(Zip, NothingLeavesTheFolder)
{
    for (const char* name : {"../x", "a/../../x", "/tmp/x", "..\\x", "a\nb"})
        EXPECT_THROW(files::readZip(files::zip({{"good", "1"}, {name, "2"}})), Error) << name;

    TestFolder folder, outside;
    files::replace(outside / "file", "mine");
    std::filesystem::create_directory_symlink(outside.path(), folder / "way");
    std::filesystem::create_symlink(outside / "file", folder / "link");
    for (const char* name : {"way/file", "LINK", "../file"})
        EXPECT_THROW(files::unpack({{"new/good", "1"}, {name, "2"}}, folder.path()), Error) << name;
    EXPECT_EQ(files::read(outside / "file"), "mine");
    EXPECT_FALSE(files::folderExists(folder / "new"));
}

}
