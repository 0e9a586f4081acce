#include "extension/Application.h"

#include <QScopeGuard>

#include "extension/common/Addresses.h"
#include "extension/futures/frmFutures.h"
#include "extension/history/History.h"
#include "extension/history/frmHistory.h"
#include "extension/links/frmLinks.h"
#include "extension/messenger/frmMessenger.h"
#include "extension/status/frmFilesStatus.h"
#include "extension/upgrade/Upgrade.h"
#include "extension/web/frmWeb.h"
#include "platform/programs/Documents.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"
#include "shared/stock/FreshQuotes.h"

using namespace std::chrono_literals;

namespace extension {

namespace {

using start::Command;
using start::Sibling;

Task<bool> AddAlert(Suite& suite)
{
    co_await suite.tell("Use Brackmoor Window to add Alerts");
    co_return false;
}

template <Task<void> (Application::*open)()>
Task<void> run(Sibling& sibling, Command)
{
    return (sibling.keep<Application>(sibling).*open)();
}

template <const std::string_view& caption>
std::vector<std::string> only(const Command&)
{
    return {std::string(caption)};
}

Task<void> browse(Sibling& sibling, Command command)
{
    return sibling.keep<Application>(sibling).BrowseWeb(command.text(1));
}

Task<void> history(Sibling& sibling, Command command)
{
    Application& application = sibling.keep<Application>(sibling);
    return tellingErrors(sibling.suite, "Error: ", application.ShowHistory(command.number(1)));
}

Task<void> messenger(Sibling& sibling, Command)
{
    return sibling.keep<Application>(sibling).Messenger(0, "");
}

Task<void> upgrade(Sibling& sibling, Command)
{
    return Upgrade2(sibling.suite);
}

constexpr start::Word words[] = {
    {.word = "LINKS", .run = run<&Application::GetLinks>, .captions = only<frmLinks::title>},
    {.word = "BROWSEWEB", .run = browse},
    {.word = "UPGRADE2", .run = upgrade},
    {.word = "UPGRADE", .run = upgrade},
    {.word = "HISTORY", .stocks = start::Stocks::all, .run = history},
    {.word = "MESSENGER", .run = messenger},
    {.word = "FILESSTATUS", .run = run<&Application::FilesStatus>, .captions = only<frmFilesStatus::title>},
    {.word = "FUTURES",
     .stocks = start::Stocks::all,
     .run = run<&Application::LoadFutures>,
     .loading = "Brackmoor:  Loading Futures..."},
};

/// Unloads a window whose loading fails or is broken off: it would keep the program running unseen.
template <class Form>
Task<void> loadAndShow(desktop::WindowRef<Form> window)
{
    auto unloading = qScopeGuard([window] {
        if (window)
            window->unload();
    });
    co_await window->LoadMe();
    unloading.dismiss();
    window->show();
}

}

const start::Program ostryn{.name = "ostryn", .form = start::Form::stamped, .words = words, .errorPrefix = "1."};

Application::Application(Sibling& sibling) : suite(sibling.suite), scripts(sibling.scripts), actions(sibling.actions)
{
    actions.setAddAlert([this](auto&&...) { return AddAlert(suite); });
    actions.disable({"BUY", "SELL"});
}

Task<void> Application::BrowseWeb(std::string page)
{
    if (text::contains(page, outsideBrowser)) {
        if (co_await programs::openInBrowser(webAddress(page.substr(0, page.find("&&")))))
            co_return;
        page = text::replace(page, outsideBrowser, ""); // The desktop has no browser.
    }
    const WebPage wanted = WebPage::read(page);
    co_await desktop::makeWindow<frmWeb>(suite, loadBrowser(suite))->OpenWeb(wanted);
}

Task<void> Application::ShowHistory(int days)
{
    if (!suite.common.IsConnected())
        co_return co_await suite.tell("Connect to the internet and try again.");
    const int request = ++m_historyRequests;
    const std::string period = std::to_string(days) + " day's";
    auto loading = suite.common.ShowLoading("Loading History for " + period);
    const History history = co_await fetchHistory(suite, days);
    const bool liveDay = history.lastDay < suite.config.Files123Date;
    const std::string notice = liveDay ? co_await takeQuotes() : "";
    if (request != m_historyRequests)
        co_return; // The user has chosen again.
    if (!m_history)
        m_history = desktop::makeWindow<frmHistory>(*this);
    m_history->UpdateListView(history.text, liveDay, notice);
    m_history->setCaption("History " + period + " - Brackmoor");
    loading.reset(); // Beside it, the window would open behind the main window.
    m_history->show();
}

Task<std::string> Application::takeQuotes()
try {
    // By the computer's clock, which goes on in a sleep, but may also be set back.
    const auto age = suite.clock.now() - LastQuoteRefresh;
    if (age < 0s || age >= 30s) {
        co_await refreshQuotes(scripts, true);
        LastQuoteRefresh = suite.clock.now();
    }
    co_return "";
} catch (const Error& error) {
    co_return " - No new prices: " + error.description();
}

Task<void> Application::Messenger(std::int64_t partner, std::string name)
{
    if (!co_await suite.common.ActivateWindow(frmMessenger::title(partner, name)))
        co_await loadAndShow(desktop::makeWindow<frmMessenger>(*this, partner, name));
}

Task<void> Application::GetLinks()
{
    return loadAndShow(desktop::makeWindow<frmLinks>(suite));
}

Task<void> Application::FilesStatus()
{
    return loadAndShow(desktop::makeWindow<frmFilesStatus>(suite));
}

Task<void> Application::LoadFutures()
{
    return loadAndShow(desktop::makeWindow<frmFutures>(*this));
}

Task<void> Application::Log(int count, std::int64_t user)
{
    return startAdminTool("LOG", count, user);
}

Task<void> Application::EditUser(std::int64_t user)
{
    suite.common.PostServerLog("Messenger - Edit - " + std::to_string(user), 3);
    return startAdminTool("EDITUSER", user, user);
}

Task<void> Application::NewMail(std::int64_t user)
{
    suite.common.PostServerLog("Messenger - Email - " + std::to_string(user), 3);
    return startAdminTool("NEWMAIL", user, user);
}

Task<void> Application::startAdminTool(std::string word, std::int64_t argument, std::int64_t user)
{
    const std::string tool = suite.config.HarnockExe();
    if (!co_await suite.config.AppExists(tool, "Admin Tool"))
        co_return;
    suite.common.StartScrambled(tool, suite.common.stampedCommand(word, std::to_string(argument), std::to_string(user)),
                                programs::WindowStyle::hidden);
}

}
