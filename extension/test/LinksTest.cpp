#include <QLineEdit>

#include "extension/common/Server.h"
#include "extension/links/LinkList.h"
#include "extension/links/frmSaveSettings.h"
#include "extension/test/Desk.h"
#include "platform/desktop/Clipboard.h"
#include "testing/Recorder.h"

using namespace extension;
using namespace testing;
using events::runToEnd;
using server::Fault;

namespace {

struct LinksTest : ExtensionTest {
    std::vector<std::string> onServer()
    {
        std::vector<std::string> texts;
        for (const Link& link : runToEnd(fetchLinks(user.suite)).links)
            texts.push_back(link.text);
        return texts;
    }
    static void finished(const Seen& seen)
    {
        waitFor([&] { return seen.menu("mnuNew").enabled(); });
    }
    static void run(const Seen& seen, std::string_view menu)
    {
        seen.menu(menu).click();
        finished(seen);
    }
};

}

TEST_F(LinksTest, TheEditorStaysUntilTheServerTookTheLink)
{
    const Seen seen = administrator.open("LINKS");
    seen.menu("mnuNew").click();
    auto& editor = dynamic_cast<frmSaveSettings&>(dialog("New Link"));
    editor.txtKey->setText(desktop::qt(" O'Neil; 5%41 \\' ₹ a~~~~b "));
    editor.txtValue->setText(desktop::qt("www.example.com/a%20b?c=d&e\\"));
    server.fail("/190/execute.php", Fault::body("The table is locked"), 1);
    click(editor, "&Save");
    administrator.waitUntilTold("Error: The table is locked");
    ASSERT_TRUE(editor.isVisible());
    click(editor, "&Save");
    finished(seen);
    EXPECT_EQ(seen.column("Text").back(), "O'Neil; 5%41 \\' ₹ a~~b");
    EXPECT_EQ(seen.column("Link").back(), "www.example.com/a%20b?c=d&e\\");

    runToEnd(execute(administrator.suite, saveStatement(asStored({1, "www.example.com/~~", "Home"}))));
    EXPECT_EQ(onServer().front(), "Home");

    const std::vector<std::string> links = seen.column("Link");
    run(seen, "mnuUpdateAll");
    EXPECT_EQ(seen.column("Link"), links) << "encoded once";

    seen.list.setCurrent(seen.list.row(1));
    seen.menu("mnuEdit").click();
    auto& second = dynamic_cast<frmSaveSettings&>(dialog("Edit Link"));
    second.txtKey->setText(desktop::qt("Renamed"));
    click(second, "&Encrypt");
    click(second, "&Decrypt");
    click(second, "&Save");
    finished(seen);
    EXPECT_EQ(onServer().at(1), "Renamed");
    EXPECT_EQ(seen.column("Text"), onServer());
    EXPECT_EQ(seen.column("Link"), links);
}

TEST_F(LinksTest, ANewOrderIsStoredWholeOrNotAtAll)
{
    const Seen seen = administrator.open("LINKS");
    const std::vector<std::string> was = onServer();
    seen.list.onDrop(seen.list.row(1), &seen.list.row(4));
    const std::vector<std::string> arranged{was[0], was[2], was[3], was[4], was[1], was[5]};
    ASSERT_EQ(seen.column("Text"), arranged);

    server.fail("/190/execute.php", Fault::status(500), 1);
    run(seen, "mnuUpdateAll");
    EXPECT_THAT(administrator.told(), HasSubstr("Error: "));
    EXPECT_EQ(seen.column("Text"), arranged);
    const std::string cut = replaceAllStatements({{0, "a", "b"}, {0, "c", "d"}});
    EXPECT_NE(runToEnd(administrator.suite.request.ExecuteSQL(cut.substr(0, cut.size() - 4), 1, 1)), "OK");
    EXPECT_EQ(onServer(), was);

    server.clearLog();
    run(seen, "mnuUpdateAll");
    EXPECT_EQ(server.count("/190/execute.php"), 1);
    EXPECT_EQ(onServer(), arranged);

    server.fail("/190/execute.php", Fault::errorPage(), 1);
    run(seen, "mnuDelete");
    EXPECT_EQ(seen.column("Text"), arranged);
    run(seen, "mnuDelete");
    EXPECT_THAT(onServer(), AllOf(SizeIs(5), Eq(seen.column("Text"))));
}

TEST_F(LinksTest, TheLastLinksShowWithoutTheServerButNeverReplaceItsOwn)
{
    const std::vector<std::string> links = administrator.open("LINKS").column("Text");
    server.fail("/190/getlinks.php", Fault::errorPage());
    const Seen seen = administrator.open("LINKS");
    EXPECT_THAT(seen.column("Text"), AllOf(Not(IsEmpty()), Eq(links)));
    run(seen, "mnuUpdateAll");
    server.heal();
    server.fail("/190/getlinks.php", Fault::empty());
    run(administrator.open("LINKS"), "mnuUpdateAll");
    EXPECT_EQ(server.count("/190/execute.php"), 0);
}

TEST_F(LinksTest, AUserFindsCopiesAndOpens)
{
    server.fail("/190/getlinks.php", Fault::body("1~~~file:///etc/passwd~~~Pivots\r\n2~~~two fields\r\n"
                                                 "3~~~www.a.example~~~More PIVOTS\r\n4~~~b~~~Other\r\n"));
    const Seen seen = user.open("LINKS");
    EXPECT_FALSE(seen.menu("mnuAdmin").visible());
    Recorder recorder(user.suite, {user.suite.config.OstrynExe()});
    seen.menu("mnuOpen").click();
    user.waitUntilTold("Not a web address");

    for (const int found : {0, 1, 1}) {
        seen.menu("mnuFind").click();
        desktop::Window& question = dialog("Find");
        question.findChild<QLineEdit*>()->setText(desktop::qt("pivot"));
        press(question, Qt::Key_Return);
        dialog("Knowledge Links - Brackmoor");
        EXPECT_EQ(seen.list.current()->index(), found);
    }
    press(seen.window, Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(desktop::copiedText(), "www.a.example >> More PIVOTS");
    press(seen.window, Qt::Key_Return);
    EXPECT_THAT(recorder.next(),
                HasSubstr("|BROWSEWEB|https://www.a.example&&ie=1&&8000&&16000&&0&&0&&https://www.a.example|"));
}
