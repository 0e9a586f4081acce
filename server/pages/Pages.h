#pragma once
// The table of pages.

#include <cstdint>
#include <optional>
#include <string_view>

#include "server/pages/Page.h"

namespace server {

enum class Access : std::uint8_t {
    open,
    login, // the suite's user name and password
    suite, // the login and the "Server" header by which the page knows the suite
    start, // the header of the start page
};

struct Page {
    std::string_view path; // without the "/" at its beginning; one that ends in "/" stands for all paths below it
    Reply (*answer)(const Call&);
    Access access = Access::open;
    bool daily = false; // changes once a day at most: browsers may ask whether it changed
};

/// nullptr when there is none.
const Page* findPage(std::string_view path);

Reply startPage(const Call&);
Reply clockPage(const Call&);
Reply feedPage(const Call&);
Reply filePage(const Call&);
Reply historyPage(const Call&);
Reply dateListPage(const Call&);
Reply rowsByDatePage(const Call&);
Reply logPage(const Call&);
Reply newMessagesPage(const Call&);
Reply messagesPage(const Call&);
Reply sendMessagePage(const Call&);
Reply linksPage(const Call&);
/// Nothing when the statements are about neither.
std::optional<Reply> executeOnLinksOrMessages(const Call&);
Reply periodPage(const Call&);
Reply filesStatusPage(const Call&);
Reply packagePage(const Call&);
Reply selectPage(const Call&);
Reply executePage(const Call&);
Reply backPage(const Call&);

Reply joinList(const Call&);
Reply worldList(const Call&);
Reply futuresList(const Call&);
Reply gannList(const Call&);
Reply primesList(const Call&);
Reply dataVersions(const Call&);
Reply columnProfiles(const Call&);
Reply technicalParameters(const Call&);
Reply themePage(const Call&);
Reply storeThemePage(const Call&);
Reply dataPage(const Call&);
Reply storeDataPage(const Call&);
Reply registerPage(const Call&);

Reply chartService(const Call&);
Reply summaryService(const Call&);
Reply indexService(const Call&);
Reply statusService(const Call&);
Reply financeService(const Call&);
Reply priceListService(const Call&);
Reply cookiePage(const Call&);
Reply crumbPage(const Call&);
inline constexpr std::string_view quoteCrumb = "Xq7.m2/LpA9";
Reply quoteService(const Call&);
Reply fundList(const Call&);
Reply banList(const Call&);
Reply worldTime(const Call&);

/// A text for the browser, in the look of these pages.
Reply browserPage(std::string_view body);
Reply helpPage(const Call&);
Reply tableHelpPage(const Call&);
Reply formulaHelpPage(const Call&);
Reply scanHelpPage(const Call&);
Reply pageWithFormulas(std::string_view marked); // `in backticks`, and `!so` when it is one that is refused
Reply minuteFeedHelpPage(const Call&);
Reply snapshotFeedHelpPage(const Call&);
Reply sheetHelpPage(const Call&);
Reply simpleTemplatePage(const Call&);
Reply advancedTemplatePage(const Call&);
Reply holidaysPage(const Call&);
Reply termsPage(const Call&);
Reply makerPage(const Call&);

}
