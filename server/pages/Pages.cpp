#include "server/pages/Pages.h"

#include "platform/text/Text.h"
#include "server/pages/ExchangePages.h"

namespace server {

namespace {

constexpr Page pages[] = {
    {"190/start.php", startPage, Access::start},
    {"190/st.php", clockPage},
    {"190/feed1.php", feedPage},
    {"190/feed2.php", feedPage},
    {"190/feed3.php", feedPage},
    {"190/getfile.php", filePage, Access::login, true},
    {"190/getoxa123.php", historyPage, Access::open, true},
    {"190/datelist.php", dateListPage, Access::open, true},
    {"190/oxabydate.php", rowsByDatePage, Access::open, true},
    {"190/log123.php", logPage, Access::login},
    {"190/cm.php", newMessagesPage},
    {"190/gm.php", messagesPage, Access::login},
    {"190/pm.php", sendMessagePage, Access::suite},
    {"190/getlinks.php", linksPage, Access::login},
    {"190/geteq.php", periodPage, Access::login},
    {"190/fs.php", filesStatusPage, Access::login},
    {"downloads/", packagePage, Access::login},
    {"in99/JexExcel2.xls", simpleTemplatePage},
    {"in99/JexExcel.zip", advancedTemplatePage},
    {"in99/", packagePage, Access::login},
    {"190/select.php", selectPage, Access::suite},
    {"190/execute.php", executePage, Access::suite},
    {"190/back.php", backPage, Access::login},

    {"190/in/Join.txt", joinList, Access::login, true},
    {"190/in/futures.txt", futuresList, Access::login, true},
    {"190/in/dWorld.txt", worldList, Access::login, true},
    {"190/in/Gann.txt", gannList, Access::login, true},
    {"190/in/primes.txt", primesList, Access::login, true},
    {"190/in/dbVersion.txt", dataVersions, Access::login, true},
    {"190/in/fox/Columns.ini.txt", columnProfiles, Access::login, true},
    {"190/in/fox/CSettings.ini.txt", technicalParameters, Access::login, true},
    {"theme/post.php", storeThemePage, Access::login},
    {"theme/", themePage, Access::login},
    {"data/dtessap.txt", authorsDailyFile, Access::login},
    {"data/wtessap.txt", authorsWeeklyFile, Access::login},
    {"bhavcopy/", fnoMirror},
    {"data/post.php", storeDataPage, Access::login},
    {"data/", dataPage},
    {"ng/reg.php", registerPage, Access::login},

    {"public/chart/", chartService},
    {"public/summary/", summaryService},
    {"public/yahoo/cookies", cookiePage},
    {"public/yahoo/v1/test/getcrumb", crumbPage},
    {"public/yahoo/v7/finance/quote", quoteService},
    {"public/amfi/spages/NAVAll.txt", fundList},
    {"public/indices", indexService},
    {"public/money1/currentstatus.php", statusService},
    {"public/finance", financeService},
    {"public/prices", priceListService},
    {"public/nse", exchangeHome},
    {"public/nse/api/market-data-pre-open", preOpenTable},
    {"public/nse/live_market/dynaContent/live_analysis/pre_open/pomGetIndicesData.jsp", preOpenIndex},
    {"public/nse/products/content/", cashFile},
    {"public/nse/archives/equities/mto/", deliveryFile},
    {"public/nse/content/indices/", indexFile},
    {"public/nse/content/historical/DERIVATIVES/", fnoFile},
    {"public/bse/download/BhavCopy/Equity/", bseFile},
    {"public/bse/SensexView/SensexViewbackPage.aspx", sensexPage},
    {"public/nse/archives/fo/sec_ban/", banList},
    {"public/api/timezone/Asia/Kolkata.txt", worldTime},

    {"help.htm", helpPage},
    {"help/excel.mht", tableHelpPage},
    {"help/sql.mht", formulaHelpPage},
    {"help/scanscript.htm", scanHelpPage},
    {"help/hollet.html", minuteFeedHelpPage},
    {"help/hollet2.html", snapshotFeedHelpPage},
    {"help/ExcelFeed.mht", sheetHelpPage},
    {"holidays.htm", holidaysPage},
    {"emails/terms.htm", termsPage},
    {"public/maker/", makerPage},
};

}

const Page* findPage(std::string_view path)
{
    for (const Page& page : pages)
        if (page.path.ends_with('/') ? path.size() > page.path.size() && path.starts_with(page.path)
                                     : text::equalNoCase(path, page.path))
            return &page;
    return nullptr;
}

}
