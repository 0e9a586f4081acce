// The real program, with the real browser and beside the real main program.

#include <filesystem>
#include <gmock/gmock.h>

#include "testing/StagedInstallation.h"
#include "testing/Waiting.h"

using namespace testing;

namespace {

struct ProcessTest : Test, StagedInstallation {
    void command(std::string_view word, std::string_view argument = "ABCD")
    {
        suite.common.StartScrambled(suite.config.OstrynExe(), suite.common.stampedCommand(word, argument));
    }
    Suite suite{root(), realClock};
};

}

TEST_F(ProcessTest, TheWebWindowLoadsItsPage)
{
    command("BROWSEWEB", server.url() + "help.htm&&8000&&16000&&0&&0&&Brackmoor Help");
    EXPECT_TRUE(waitFor([&] { return server.count("/help.htm") == 1 && raise("Brackmoor Help"); }));
    events::runToEnd(siblings.end({"ostryn"}));
}

TEST_F(ProcessTest, WithoutABrowserTheWebWindowShowsALink)
{
    files::replace(folder / "xdg-open", "#!/bin/sh\nexit 3\n");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", QByteArray::fromStdString(folder.path()) + ":" + path);
    command("BROWSEWEB", server.url() + "help.htm&&ie=1&&8000&&16000&&0&&0&&A link");
    qputenv("PATH", path);
    EXPECT_TRUE(waitFor([&] { return server.count("/help.htm") == 1 && raise("A link"); }));
    events::runToEnd(siblings.end({"ostryn"}));
}

TEST_F(ProcessTest, ASecondStartLeavesItToTheOpenWindow)
{
    std::size_t windows = 0;
    for (const auto [word, caption, page] : {std::tuple{"LINKS", "Knowledge Links - Brackmoor", "/190/getlinks.php"},
                                             {"MESSENGER", "Messenger - Brackmoor", "/190/gm.php"},
                                             {"FILESSTATUS", "Brackmoor - Files Update Status", "/190/fs.php"}}) {
        command(word);
        waitFor([&] { return server.count(page) == 1 && raise(caption); });
        command(word);
        ++windows;
        EXPECT_TRUE(waitFor([&] { return running("ostryn") == windows; })) << word;
        EXPECT_EQ(server.count(page), 1);
    }
}

TEST_F(ProcessTest, TheUpgradeOutlivesTheMainProgram)
{
    programs::start(suite.config.BrackmoorExe(), "");
    ASSERT_TRUE(waitFor([&] { return server.count("/190/feed1.php") > 0; }));
    command("UPGRADE");
    const std::string noted = suite.config.fireDir() + "Sabrel.exe.started";
    ASSERT_TRUE(waitFor([&] { return files::exists(noted); }));
    EXPECT_EQ(files::read(noted),
              "/DIR=" + suite.root.substr(0, suite.root.size() - 1) + "\n/SILENT\n/CLOSEAPPLICATIONS\n");
    EXPECT_EQ(running("Brackmoor"), 0u);
    EXPECT_FALSE(files::exists(suite.config.WeeklyFile()));
    EXPECT_TRUE(waitFor([&] { return running("ostryn") == 0; }));
    EXPECT_THAT(server.logLines(), Contains(EndsWith("Brackmoor - OFF")));
}
