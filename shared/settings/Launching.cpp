// Messages, other programs, and pages of the web.

#include <QUrl>

#include "platform/desktop/Sound.h"
#include "platform/files/Files.h"
#include "platform/http/Address.h"
#include "platform/programs/Launch.h"
#include "platform/programs/Programs.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/settings/TellingErrors.h"

namespace {

/// Whether the system has a way to the internet: a default route that isn't the machine itself.
bool hasDefaultRoute()
{
    std::string routes = files::readOrEmpty("/proc/net/route");
    for (std::string_view line : files::linesIn(routes, files::EmptyLines::skip))
        if (text::piece(line, '\t', 1) == "00000000")
            return true;
    routes = files::readOrEmpty("/proc/net/ipv6_route");
    for (std::string_view line : files::linesIn(routes, files::EmptyLines::skip))
        if (line.starts_with("00000000000000000000000000000000 00") && !line.ends_with(" lo"))
            return true;
    return false;
}

Task<void> showWebPage(Suite& suite, std::string address, std::string caption, int width, int height)
{
    Configuration& config = suite.config;
    if (!co_await config.InternetCheck() || co_await suite.common.ActivateWindow(caption))
        co_return;
    if (!files::exists(config.OstrynExe()))
        throw Error(errors::fileNotFound, "ostryn.exe file is missing. Please contact Author or download Latest "
                                          "Version of Brackmoor.");
    if (!http::isWebAddress(address.substr(0, address.find("&&"))))
        throw Error(errors::invalidArgument, "Not a web address: " + address);

    const std::string page = text::replace(address, "|", "%7C") + "&&" + std::to_string(width) + "&&" +
                             std::to_string(height) + "&&0&&0&&" + caption;
    suite.common.StartScrambled(config.OstrynExe(), suite.common.stampedCommand("BROWSEWEB", page));
}

}

// --- Messages

Task<bool> Common::ShowMsgBox(std::string text, int style, std::string first, std::string second, std::string title,
                              int seconds)
{
    MessageBox box;
    box.text = text::replace(text, "\\n", "\n");
    bool asksWhetherSure = ContainsText(text, "Are you sure");
    box.firstButton = asksWhetherSure ? "&Yes" : std::move(first);
    if (style != oneButton)
        box.secondButton = asksWhetherSure ? "&No" : std::move(second);
    box.title = std::move(title);
    box.secondIsDefault = style > 256;
    box.seconds = seconds;
    return m_suite.screen->ask(std::move(box));
}

std::unique_ptr<LoadingWindow> Common::ShowLoading(std::string_view message, int left, int top)
{
    return m_suite.screen->loading(message, left, top);
}

Task<bool> Configuration::AppExists(std::string path, std::string name)
{
    if (files::exists(path))
        co_return true;
    co_await m_suite.common.ShowMsgBox(
        name + "\nOops, This App not found on your system.\n\n"
               "Please upgrade Brackmoor using 'Help & Brackmoor - Upgrade' menu and try again");
    co_return false;
}

Task<bool> Configuration::InternetCheck()
{
    if (m_suite.common.IsConnected())
        co_return true;
    co_await m_suite.common.ShowMsgBox("You are not connected to Internet to use this feature");
    co_return false;
}

bool Common::IsConnected() const
{
    std::string host = QUrl(QString::fromStdString(m_suite.config.WebUrl())).host().toStdString();
    bool isThisMachine = host == "localhost" || host == "::1" || host.starts_with("127.");
    return isThisMachine || hasDefaultRoute();
}

void Common::PlaySound(std::string_view name)
{
    desktop::playSound(m_suite.config.foxDir() + std::string(name));
}

// --- Other programs

void Common::StartScrambled(const std::string& program, const std::string& command, programs::WindowStyle style)
{
    StartProgram(program, ScrambleText(command, m_suite.config.commandKey()), style);
}

std::string Common::command(const std::vector<std::string_view>& fields)
{
    std::vector<std::string> pieces;
    for (std::string_view field : fields)
        pieces.push_back(text::replace(field, "|", "/"));
    return text::join(pieces, "|");
}

std::string Common::stampedCommand(std::string_view word, std::string_view argument, std::string_view kind) const
{
    std::string time = text::format(m_suite.clock.now(), "DDMMYYHHNN");
    return command({time, m_suite.config.AdminUser ? "1" : "0", word, argument, kind, "0"});
}

Task<bool> Common::ActivateWindow(std::string caption)
{
    if (!m_suite.siblings)
        co_return false;
    co_return co_await m_suite.siblings->raiseWindow(std::move(caption));
}

Task<void> Common::ShowWebPage(std::string address, std::string caption, int width, int height)
{
    caption = text::replace(caption, "|", "/"); // as the command will hold it
    return tellingErrors(m_suite, {}, showWebPage(m_suite, std::move(address), std::move(caption), width, height));
}

void Common::ShowAlertPopup(const AlertPopup& alert)
{
    std::string seconds = std::to_string(m_suite.config.Simulating ? 5 : alert.seconds);
    programs::start(m_suite.config.CallExe(), command({alert.name, alert.title, alert.text, std::to_string(alert.kind),
                                                       alert.details, "0", seconds, std::to_string(alert.flag)}));
}

// --- Pages in the user's browser

void Common::OpenInBrowser(std::string_view page)
{
    try {
        programs::openPage(std::string(page.substr(0, page.find("&&"))));
    } catch (const Error&) {
        // No browser, or no web address.
    }
}

void Configuration::OpenInTradingView(std::string_view name)
{
    m_suite.common.OpenInBrowser(text::replace(tradigViewUrl, "@@SYMBOL", GetTradingViewName(name)));
}

void Configuration::OpenInYahooFinance(std::string_view name)
{
    m_suite.common.OpenInBrowser(setting(defaults::YahooFinance) + "chart/" + GetYahooName(name));
}

void Configuration::OpenInScreener(std::string_view name)
{
    m_suite.common.OpenInBrowser(setting(defaults::Screener) + "company/" + Common::URLEncode(name));
}

void Configuration::OpenInGoogleFinance(std::string_view name)
{
    m_suite.common.OpenInBrowser(setting(defaults::GoogleFinance) + "finance?q=NSE:" + Common::URLEncode(name));
}

std::string Configuration::GetTradingViewName(std::string_view name)
{
    return text::replace(text::replace(text::replace(name, "^", ""), "-", "_"), "&", "_");
}

std::string Configuration::GetYahooName(std::string_view name) const
{
    return m_suite.common.GetYahooSymbol(name);
}
