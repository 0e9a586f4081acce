#include "extension/Application.h"
#include "extension/messenger/Conversation.h"
#include "extension/web/frmWeb.h"
#include "testing/SpoiltProgram.h"

namespace {

using namespace extension;

struct SpoiltExtension : SpoiltProgram {
    SpoiltExtension() : SpoiltProgram(ostryn, {.stocks = 6}) {}

    /// Without the copy of the last reply, which would spare it the question.
    spoilt::Use anew(const std::string& word)
    {
        return [=, this] {
            files::removeMatching(fire, "HISTORY.*");
            files::remove(fire + "futures.in");
            run(suite.common.stampedCommand(word, "30"));
        };
    }
};

TEST_F(SpoiltExtension, TheServersPages)
{
    server.sendMessage(2888, "www.example.org >> A link");
    const std::pair<const char*, const char*> readers[] = {{"/190/geteq.php", "HISTORY"},
                                                           {"/190/getfile.php", "FUTURES"},
                                                           {"/190/fs.php", "FILESSTATUS"},
                                                           {"/190/getlinks.php", "LINKS"},
                                                           {"/190/gm.php", "MESSENGER"}};
    for (const auto& [page, word] : readers)
        spoilt::page(suite, server, page, spoilt::few, anew(word));
}

TEST_F(SpoiltExtension, Commands)
{
    spoilCommand(suite.common.stampedCommand("HISTORY", "30"), spoilt::few);

    struct NoBrowser final : Browser {
        void navigate(const std::string&) override {}
        void leaveFor(const std::string&) override {}
    };
    spoilt::text("http://a.example/&&6000&&9000&&-280&&-590&&Help", spoilt::few, [&](const std::string& command) {
        const WebPage page = WebPage::read(command);
        frmWeb window(suite, new NoBrowser);
        events::runToEnd(window.OpenWeb(page));
        spoilt::lookAtWindows();
    });
}

TEST_F(SpoiltExtension, TheCountOfMessages)
{
    std::string status;
    Conversation talk(suite, 0);
    talk.onStatus = [&](std::string_view text) { status = text; };
    talk.onMessages = [](auto&) {};
    talk.onNews = [] {};
    events::runToEnd(talk.LoadMessages());
    talk.startPolling();
    spoilt::page(suite, server, "/190/cm.php", spoilt::few, [&] {
        status.clear();
        clock.advance(talk.pollInterval());
        waitFor([&] { return status.starts_with("No New Messages"); });
    });
}

struct SpoiltAdministrator : SpoiltProgram {
    SpoiltAdministrator() : SpoiltProgram(ostryn, {.stocks = 6, .administrator = true}) {}
};

TEST_F(SpoiltAdministrator, TheListOfSubscribers)
{
    server.sendMessage(2888, "Hello");
    files::replaceLines(fox + "subusers.txt", {"~1~2888~"});
    spoilt::file(fox + "subusers.txt", 4, [&] { run(suite.common.stampedCommand("MESSENGER", "30")); });
    EXPECT_GT(server.count("/190/gm.php?uid=1&"), 0) << "Only an administrator's window reads the list";
}

}
