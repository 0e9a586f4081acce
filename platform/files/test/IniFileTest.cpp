#include "platform/files/IniFile.h"

#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "testing/TestFolder.h"

namespace {

using testing::ElementsAre;
using testing::Pair;

class IniFile : public testing::Test
{
protected:
    TestFolder folder;
    std::string path = folder / "Settings.ini";
};

TEST_F(IniFile, ChangesOneLineAndKeepsTheRest)
{
    files::replace(path, "; made by hand\r\n[View]\r\nChange% =\t12\r\n;Price=1\r\nnonsense\r\n\r\n[Other]\r\nx=1\r\n");
    EXPECT_EQ(files::readIni(path, " view ", "change% "), "12");
    files::writeIni(path, "view", "CHANGE%", "13");
    files::writeIni(path, "View", "52WH%", "7");
    files::writeIni(path, "New", "a", "b");
    files::removeIniKey(path, "Other", "X");
    EXPECT_EQ(files::read(path), "; made by hand\r\n[View]\r\nChange%=13\r\n;Price=1\r\nnonsense\r\n52WH%=7\r\n\r\n"
                                 "[Other]\r\n[New]\r\na=b\r\n");
    EXPECT_THAT(files::iniSection(path, "VIEW"), ElementsAre(Pair("Change%", "13"), Pair("52WH%", "7")));
    EXPECT_THAT(files::iniSections(path), ElementsAre("View", "Other", "New"));
    files::removeIniSection(path, "view");
    EXPECT_THAT(files::iniSections(path), ElementsAre("Other", "New"));
}

TEST_F(IniFile, ValuesComeBackAsTheyWere)
{
    const std::string values[] = {
        "", " blanks ", "\t", "\"quoted\"", "\"", "\"Buy\" = \"Sell\"", "a=b;c [d]", "₹ 5", std::string(100'000, 'x'),
    };
    for (const std::string& value : values) {
        files::writeIni(path, "Values", "key", value);
        EXPECT_EQ(files::readIni(path, "Values", "key"), value);
    }
    files::writeIni(path, "Values", "key", "a\r\nb\nc\rd");
    EXPECT_EQ(files::readIni(path, "Values", "key"), "a b c d");
    files::writeIni(path, "Values", "key", "caf\xE9"); // must not spoil the file's other values
    files::writeIni(path, "Values", "price", "₹ 5");
    EXPECT_EQ(files::readIni(path, "Values", "key"), "café");
    EXPECT_EQ(files::readIni(path, "Values", "price"), "₹ 5");
}

TEST_F(IniFile, MissingOnesGiveTheDefault)
{
    EXPECT_EQ(files::readIni(path, "Settings", "X", "7"), "7");
    EXPECT_FALSE(files::exists(path));
    files::writeIni(path, "Settings", "Y", "");
    EXPECT_EQ(files::readIni(path, "Settings", "X", "7"), "7");
    EXPECT_EQ(files::readIni(path, "Settings", "Y", "7"), "");
    EXPECT_EQ(files::readIni(path, "Other", "Y"), std::nullopt);
}

TEST_F(IniFile, ReadsWhatAnyProgramJustWrote)
{
    // The file is written in place and keeps its size, as an editor may save it. Only its time tells of the change, and
    // that advances in steps.
    for (int i = 100; i < 400; ++i) {
        std::ofstream(path) << "[a]\nb=" << i;
        ASSERT_EQ(files::readIni(path, "a", "b"), std::to_string(i));
    }
    for (int i = 100; i < 400; ++i) {
        files::replace(path, "[a]\nb=" + std::to_string(i));
        ASSERT_EQ(files::readIni(path, "a", "b"), std::to_string(i));
    }
}

TEST_F(IniFile, RefusesNamesThatWouldReadBackAsSomethingElse)
{
    for (const std::string_view key : {"", " ", "a=b", "a\nb", ";a", "[a]", "caf\xE9"})
        EXPECT_THROW(files::writeIni(path, "Settings", key, "1"), Error) << key;
    EXPECT_THROW(files::writeIni(path, "a]\n[b", "key", "1"), Error);
    EXPECT_FALSE(files::exists(path));
}

}
