#include "extension/web/frmWeb.h"

#include <QLibrary>
#include <QScreen>
#include <QVBoxLayout>

#include "extension/common/Addresses.h"
#include "extension/common/Server.h"
#include "platform/desktop/Strings.h"
#include "platform/http/Address.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

using namespace std::chrono_literals;

namespace extension {

WebPage WebPage::read(std::string_view command)
{
    // The browser fills its window, whatever the two offsets behind the sizes say.
    const std::vector<std::string_view> fields = text::split(command, "&&");
    if (fields.size() < 6)
        throw Error(errors::outOfRange, "The command is incomplete.");
    return {webAddress(fields[0]), text::strictNumber(fields[1]), text::strictNumber(fields[2]),
            std::string(fields[5])};
}

Browser* loadBrowser(const Suite& suite)
{
    QLibrary module(desktop::qt(suite.config.foxDir() + "ostryn-web.so")); // stays loaded
    const auto make = reinterpret_cast<decltype(&makeBrowser)>(module.resolve("makeBrowser"));
    if (!make)
        throw Error(errors::fileNotFound, desktop::utf8(module.errorString()));
    return make();
}

frmWeb::frmWeb(Suite& suite, Browser* browser) : m_suite(suite), Web(browser)
{
    Web->setParent(body());
}

void frmWeb::onLoad()
{
    auto* layout = new QVBoxLayout(body());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(Web);
    Web->setFocus();
    Web->onLoaded = [this] {
        setTopMost(false);
        PageLoaded = true;
    };
}

void frmWeb::onKeyDown(desktop::Key& key)
{
    if (key.is(desktop::keys::escape) && !isChat()) {
        key.handled = true;
        unload();
    }
}

Task<void> frmWeb::OpenWeb(WebPage page)
{
    load();
    setCaption(page.caption);
    Height(page.height);
    Width(page.width);
    centerOnScreen();
    Web->navigate(http::encodeAddress(page.address));
    if (!text::contains(page.address, "Start.mht")) {
        setTopMost(true);
        show();
        co_return;
    }
    // The start page comes unasked, so only when there is something to see.
    Top(desktop::twips(screen()->geometry().bottom() + 1) - Height() - 1000);
    std::function<bool()> arrived = [this] { return PageLoaded; };
    co_await events::until(m_suite.clock, arrived, 50ms, 60s);
    setTopMost(true);
    co_await m_suite.common.WaitSeconds(1);
    show();
}

bool frmWeb::isChat() const
{
    return text::contains(caption(), "Chat");
}

desktop::Closing frmWeb::onClose(desktop::ClosedBy)
{
    if (m_hasLeft)
        return desktop::Closing::unload;
    m_tasks.startIfIdle(leavePage());
    return desktop::Closing::refuse;
}

/// A chat page tells its server that the user has left, which takes a moment.
Task<void> frmWeb::leavePage()
{
    if (isChat() && !co_await m_suite.confirm("Are you sure you want to close Chat Window?", Suite::Enter::no))
        co_return;
    co_await events::nextTurn();
    hide();
    setCaption(""); // Who asks for the page again meanwhile gets a new window, not this one.
    keepCopy(m_suite, "abc.htm", "<html></html>");
    Web->leaveFor(m_suite.config.fireDir() + "abc.htm");
    co_await m_suite.common.WaitSeconds(2);
    m_hasLeft = true;
    unload();
}

}
