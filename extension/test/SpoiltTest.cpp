#include "extension/Application.h"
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

}
