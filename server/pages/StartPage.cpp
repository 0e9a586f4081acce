// The values of the day, and the clock.

#include <algorithm>

#include "platform/text/Numbers.h"
#include "server/market/Calendar.h"
#include "server/pages/FeedKey.h"
#include "server/pages/Pages.h"
#include "shared/settings/Defaults.h"

namespace server {

Reply startPage(const Call& call)
{
    const Site& site = call.site;
    const std::string& url = call.user.url;
    std::string text = "start==1";
    const auto add = [&text](std::string_view key, std::string_view value) {
        text.append("~~~").append(key).append("==").append(value);
    };
    const auto number = [&add](std::string_view key, std::int64_t value) { add(key, text::fromNumber(value)); };
    const auto secret = [&add](std::string_view key, std::string_view value) {
        add(key, scrambled(value, defaults::CommandKey.value));
    };

    add("Author", "The Brackmoor team");
    add("Email", defaults::ContactEmail.value);
    add("Phone", "");
    add("LiveVersion", "23.7");
    add("LiveVersionMessage", "");
    add("ShowStartPage", "0");
    add("PannelText", "Sample market on this computer");
    add("AdminUser", call.user.administrator ? "True" : "False");
    number("serverTime", text::seconds(site.clock.now()));
    number("LogLevel", 8);
    number("MaxAlerts", 100);
    add("HelpUrl", url + "help.htm");
    add("StartUrl", url + "help.htm|7000|16000");
    add("SetupUrl", url + "downloads/Lorrik.zip?");

    // The data files, and the newest rows of the tables and those before them.
    const std::int64_t lastDay = site.lastDay(), lastWeek = site.lastWeek();
    number("NewFilesDate", site.filesDay());
    number("NewFilesVersion", site.filesVersion());
    number("EODFilesDate", lastDay);
    number("EODFilesVersion", site.filesVersion());
    number("DOxa123Date1", lastDay);
    number("DOxa123Date2", tradingDayUpTo(lastDay - 1));
    number("WOxa123Date1", lastWeek);
    number("WOxa123Date2", lastWeek - 1);
    number("UPDATING", 0);

    number("MARKET_OPEN_MINUTE", marketOpen);
    number("MARKET_CLOSE_MINUTE", marketClose);
    number("TIMEZONE_OFFSET", indiaSeconds / 60);
    const std::int64_t holiday = nextHoliday(text::days(site.clock.now()));
    add("NextHoliday", text::format(text::fromDays(holiday), "DD-MMM-YYYY"));
    add("HolidayDesc", server::holiday(holiday));
    add("HoliDayUrl", url + "holidays.htm");

    number("id", call.user.id);
    add("userEmail", "");
    add("userPhone", "");
    add("userName", "");
    add("userCity", "");
    add("trackIDs", "");
    add("trackIdsLogLevel", "");

    add("CNBCTV18Url", defaults::MoneycontrolTv.value);
    add("CNBCAwaajUrl", defaults::MoneycontrolHindiTv.value);
    add("ChatUrl", url + "help.htm&&7830&&13460&&-280&&-590&&Chat - Brackmoor");
    add("MiTupkaHelpUrl", url + "help/sql.mht#views");
    add("tradingviewUrl", defaults::TradingView.value);
    add("GlobalPricesUrl", "");
    add("nseUrl", url + "public/nse");
    add("GlobalWindowHeight", "6800");
    add("RequestHeader", defaults::RequestHeader.value);
    number("BackFillingInterval", 10);
    number("tickSource", 1);
    number("useYahoo", 1);
    number("useWorldTime", 0);
    number("useBackUrl", 1);
    add("BackUrl", url + "190/back.php");

    secret("encrKey11", feedKey(site));
    secret("notifyEmail", defaults::ContactEmail.value);
    secret("Source1", url + "190/feed1.php");
    secret("Source2", url + "190/feed2.php");
    secret("Source3", url + "190/feed3.php");
    secret("YahooChartUrl", url + "public/chart/");
    secret("YahooCrumb", "");
    text += "~~~end==1";

    std::reverse(text.begin(), text.end());
    return {text};
}

Reply clockPage(const Call& call)
{
    return {text::fromNumber(text::seconds(call.site.clock.now()))};
}

}
