#include <QLineEdit>
#include <filesystem>

#include <gmock/gmock.h>
#include <unistd.h>

#include "main/test/MainWindowTest.h"
#include "platform/desktop/Menu.h"
#include "server/Installation.h"
#include "shared/exchange/EndOfDay.h"
#include "shared/settings/Passwords.h"
#include "testing/Opened.h"
#include "testing/Recorder.h"

namespace {

using server::Fault;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

struct Maintenance : MainWindowTest {
    Maintenance() : MainWindowTest({.stocks = 20, .administrator = true})
    {
        open();
        select("M&M");
    }

    /// Clicks, answers the input box if there is an answer, and gives the last of so many messages.
    std::string run(std::string_view entry, std::size_t boxes = 1, std::optional<std::string> typed = {})
    {
        screen.boxes.clear();
        clickMenu(entry);
        if (typed) {
            desktop::Window& box = dialog("Brackmoor");
            auto* line = box.findChild<QLineEdit*>();
            masked = line->echoMode() == QLineEdit::Password;
            line->setText(desktop::qt(*typed));
            press(box, Qt::Key_Return);
        }
        waitFor([&] { return screen.boxes.size() >= boxes; });
        return screen.boxes.empty() ? "" : screen.boxes.back().text;
    }

    bool masked = false;
    const std::string fire = suite.config.fireDir();
};

TEST_F(Maintenance, RowsAreExportedOnceAndOnlyIntoASafeFile)
{
    openEndOfDay(suite).execute(
        "INSERT INTO EQ (iname, idate, iopen, iclose, iv, iweek, iexported) VALUES "
        "('M&M', 12, 2, 2.5, 700, 1, 0), ('M&M', 11, 1, 1.5, 600, 1, 0), ('M&M', 10, 9, 9, 9, 1, 1),"
        "('OTHER', 11, 9, 9, 9, 1, 0), ('^NIFTY', 12, 3, 3, 0, 1, 0)");
    const std::string file = fire + "eq123.csv";
    files::makeFolder(file);
    EXPECT_THAT(run("mnuExtraAdmin1"), StartsWith("Can't write"));
    std::filesystem::remove(file);

    EXPECT_EQ(run("mnuExtraAdmin1"), "Export Process has been finished. ");
    EXPECT_EQ(files::read(file), "^NIFTY,12,3,,,3,,0,,1\r\nM&M,11,1,,,1.5,,600,,1\r\nM&M,12,2,,,2.5,,700,,1\r\n");
    run("mnuExtraAdmin1");
    EXPECT_EQ(files::read(file), "");
}

TEST_F(Maintenance, DeletesThatStockAloneAndBelievesEveryReply)
{
    const std::string entry = "mnuAdminDeleteStockFromFiles123";
    EXPECT_THAT(run(entry, 1, "%"), StartsWith("Error: "));
    server.fail("/190/execute.php", Fault::body("Locked"), 1);
    EXPECT_EQ(run(entry, 3, "M&M"), "Failed to delete. Please try again");
    EXPECT_EQ(run(entry, 4, "M&M"), "Please update future.txt");
    run(entry, 4, "^NIFTY");

    events::runToEnd(suite.request.GetTextInFile(suite.config.aspUrl() + "getfile.php", "id=11", fire + "left"));
    const std::string left = "\n" + files::read(fire + "left");
    EXPECT_THAT(left, testing::AllOf(Not(HasSubstr("\nM&M,")), Not(HasSubstr("\n^NIFTY,")), HasSubstr("\n^NIFTYIT,")));
}

TEST_F(Maintenance, TheAuthorsFilesComeBothOrNot)
{
    const std::string before = files::read(suite.config.DailyFile());
    server.fail("/data/wtessap.txt", Fault::errorPage(), 1);
    EXPECT_THAT(run("mnuDownloadAdminEODFiles"), StartsWith("Error 10002 ("));
    EXPECT_EQ(files::read(suite.config.DailyFile()), before);

    clickMenu("mnuDownloadAdminEODFiles");
    waitFor([&] { return status() == "EOD Files downloaded..."; });
    events::runToEnd(suite.request.GetTextInFile(suite.config.aspUrl() + "getfile.php", "id=21", fire + "same"));
    EXPECT_EQ(files::read(suite.config.DailyFile()), files::read(fire + "same"));
}

TEST_F(Maintenance, AToolNeedsItsPasswordAndItsSignature)
{
    const std::string feeder = suite.config.VantryExe(), password = suite.config.setting(defaults::FeederPassword);
    files::replace(feeder, "old");
    run("mnuDownloadFeeder", 0, suite.config.setting(defaults::AdminPassword));
    EXPECT_TRUE(masked);
    server.fail("/in99/vantry.zip.sig", Fault::body(std::string(64, 'x')), 1);
    EXPECT_NE(run("mnuDownloadFeeder", 1, password), "Download completed...");
    EXPECT_EQ(server.count("/in99/vantry.zip"), 1);
    EXPECT_EQ(files::read(feeder), "old");

    EXPECT_EQ(run("mnuDownloadFeeder", 1, password), "Download completed...");
    EXPECT_EQ(run("mnuDownloadAdminExe", 1, suite.config.setting(defaults::AdminPassword)), "Download completed...");
    for (const std::string& tool : {feeder, suite.config.HarnockExe()})
        EXPECT_EQ(access(tool.c_str(), X_OK), 0);
}

TEST_F(Maintenance, TheAdminToolIsAskedForImportFiles)
{
    Recorder recorder(suite, {suite.config.HarnockExe()});
    run("mnuGenerateImportFileforWDC", 2);
    EXPECT_THAT(recorder.next(), HasSubstr("|1|OXAEXPORTFILE|ALL|WOXA|"));
}

TEST_F(Maintenance, CopiesTheListedFiles)
{
    EXPECT_EQ(run("mnuCopyForInstall"), "install.txt missing");
    files::replace(folder / "install/stale", "");
    files::replaceLines(folder / "install.txt", {"\\FOX\\Brackmoor.ini ", "/fire/dtessap", "", "\\fire\\wtessap"});
    EXPECT_EQ(run("mnuCopyForInstall"), "2 files copied in Install folder");
    EXPECT_THAT(files::list(folder / "install"), ElementsAre("Brackmoor.ini", "dtessap"));
    files::replaceLines(folder / "install.txt", {"\\missing"});
    EXPECT_THAT(run("mnuCopyForInstall"), StartsWith("Error - "));
}

TEST_F(Maintenance, ANewInstallationHasTheFilesThatTheCommandsRead)
{
    files::replace(folder / "fox/alert.wav", "");
    server::makeInstallation(root(), server.url(), server.market(), server::sampleDay);
    EXPECT_EQ(run("mnuCopyForInstall"), "2 files copied in Install folder");
    EXPECT_THAT(files::list(folder / "install"), ElementsAre("alert.wav", "run2.txt")) << "and no settings";

    EXPECT_EQ(run("mnuUnitTest", 0), "");
    ASSERT_TRUE(waitFor([&] { return !opened().empty() || !screen.boxes.empty(); }));
    EXPECT_TRUE(screen.boxes.empty()) << screen.boxes[0].text;

    scripts.LoadFiles(); // the prices before the first trade
    clickMenu("mnuStartLogging");
    EXPECT_THAT(files::read(folder / "mc2.txt"), HasSubstr("M&M=MC"));
    EXPECT_THAT(status(), HasSubstr("mc2.txt"));

    files::replace(folder / "install.txt", "mine");
    server::makeInstallation(root(), server.url(), server.market(), server::sampleDay);
    EXPECT_EQ(files::read(folder / "install.txt"), "mine");
}

TEST_F(Maintenance, ComparesTheFeeds)
{
    server.fail("/190/feed1.php?id=", Fault::body("abc"));
    server.fail("/190/feed2.php?id=", Fault::body("abcd"));
    clickMenu("mnuAdmin2GetPrices");
    waitFor([&] { return !opened().empty(); });
    EXPECT_THAT(files::lines(opened().back(), files::EmptyLines::keep),
                ElementsAre("****", "", "abc", "", "abcd", "", "False", "3", "4"));
}

}
