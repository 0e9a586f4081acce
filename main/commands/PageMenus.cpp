// The Links and Help menus. Their pages open in the extension program's web window.

#include "main/commands/BanList.h"
#include "main/commands/Lines.h"
#include "main/commands/Menus.h"
#include "shared/settings/MakerPages.h"

using desktop::MenuLines;

namespace {

constexpr const char* ieMark = "&&ie=1"; // for the web window, behind pages of other people's sites

Task<void> showPage(Suite& suite, std::string address, std::string caption, std::string log = {})
{
    if (!log.empty())
        suite.common.PostServerLog(log, 3);
    return suite.common.ShowWebPage(address, caption, 8000, 16000);
}

Task<void> showMakersPage(Suite& suite, Setting page, std::string caption, std::string log)
{
    if (co_await suite.config.InternetCheck())
        co_await showPage(suite, suite.config.setting(page) + ieMark, caption, log);
}

Task<void> about(Suite& suite)
{
    const Configuration& config = suite.config;
    const std::string email = config.Email.empty() ? config.setting(defaults::ContactEmail) : config.Email;
    return suite.tell("Author - " + config.Author + "\nEmail - " + email +
                          "\nWrite to us with any question about the program.\n\nUID - " + config.UID +
                          "\n\nVersion# - " + std::string(Configuration::VersionNumber),
                      30);
}

}

MenuLines linksMenu(Program& program)
{
    Suite& suite = program.suite;
    const Configuration& config = suite.config;
    return {
        {0, "mnuBrowser", "&Links"},
        {1, "mnuKnowledgeLinks", "Knowledge - Links", starts(program, BrackmoorB::Links)},
        {1, "mnuMarketHolidays", "Market - Holidays...",
         [&] {
             return tellingErrors(
                 suite, "Error: ", suite.common.ShowWebPage(config.HoliDayUrl, "Market Holidays", 6500, 11600));
         }},
        {1, "mnuFnOBanSecurities", "F&&O Ban Securities...",
         [&] { return tellingErrors(suite, "Error: ", showBanList(program)); }},
        separator(),
        {1, "mnuLiveCNBCTV18", "Live - CNBC TV18",
         [&] { return showPage(suite, config.CNBCTV18Url + ieMark, "CNBCTV18 - Brackmoor"); }},
        {1, "mnuLiveCNBCAWAAZ", "Live - CNBC AWAAZ",
         [&] { return showPage(suite, config.CNBCAwaajUrl + ieMark, "CNBC AWAAZ - Brackmoor"); }},
    };
}

MenuLines helpMenu(Program& program)
{
    Suite& suite = program.suite;
    const Configuration& config = suite.config;
    auto makers = [&](Setting page, const char* caption, const char* log) {
        return [&suite, page, caption, log] { return showMakersPage(suite, page, caption, log); };
    };
    return {
        {0, "mnuHelp", "&Help"},
        {1, "mnuBrackmoorHelp", "Brackmoor  »  Help",
         [&] { return showPage(suite, config.HelpUrl + "?", "Brackmoor Help", "Help - Brackmoor Help"); }},
        {1, "mnuMessages", "Brackmoor  »  Messenger", starts(program, BrackmoorB::Messenger)},
        separator(),
        {1, "mnuBrackmoorWeb", "Brackmoor  »  Home...",
         makers(defaults::MakerHome, "Brackmoor Home", "Help - Brackmoor Home ")},
        {1, "mnuOpenYouTube", "Brackmoor »  YouTube",
         makers(defaults::MakerYouTube, "Brackmoor YouTube", "Help - Brackmoor YouTube ")},
        {1, "mnuHelpFaceBookLike", "Brackmoor  »  Facebook",
         makers(defaults::MakerFacebook, "Brackmoor - On Facebook", "Browser - Facebook Page")},
        separator(),
        placeFor("mnuUpgradeVersion"),
        {1, "mnuHelpTermAndConditions", "Brackmoor  »  Terms && Conditions",
         [&] {
             return showPage(suite, joined(config.WebUrl(), "emails/terms.htm"), "Brackmoor - Terms & Conditions",
                             "Browser - Terms & Conditions");
         }},
        {1, "mnuBrowserBMFilesStatus", "Brackmoor  »  Daily Files Update Status",
         starts(program, BrackmoorB::FilesStatus)},
        {1, "mnuOpenContainedFolder", "Brackmoor  »  Open Folder", [&] { programs::openFolder(suite.root); }},
        separator(),
        {1, "mnuAbout", "Brackmoor  »  About", [&] { return about(suite); }},
    };
}
