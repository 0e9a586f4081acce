// Pages for the user's browser.

#include "server/market/Calendar.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

constexpr std::string_view style =
    "<!doctype html><meta charset=utf-8><style>body{font:16px/1.5 Calibri,Carlito,sans-serif;max-width:46em;"
    "margin:2em auto;padding:0 1em;color:#20262d}h1{font-size:1.6em}h2{font-size:1.2em;margin-top:1.6em}"
    "td{padding:.2em 1.2em .2em 0;vertical-align:top}td:first-child{white-space:nowrap;font-weight:bold}</style>";

constexpr const char* html = "text/html; charset=utf-8";

struct Term {
    std::string_view name;
    std::string_view meaning;
};

constexpr Term columns[] = {
    {"Price, Open, High, Low", "now, and of the day so far"},
    {"Change, Change%", "the price against the last close; in the weekly list, against last week's"},
    {"LDC, LDH, LDL, LDV", "the last day's close, high, low and volume (LWC and so on: last week's)"},
    {"OP%, HP%, LP%", "the price against today's open, high and low"},
    {"OC%, HL%", "the open against the last close, the day's high against its low"},
    {"OH%, OL%", "the day's high and its low against its open"},
    {"Pi, R1, R2, S1, S2", "today's pivot, the resistances above it and the supports below it"},
    {"5DMA, 5DHMA, 5DLMA, 20DMA", "averages of the last 5 days' closes, highs and lows, and of 20 days' closes"},
    {"…days", "for how many days the close has stood above the average (below it: a negative number)"},
    {"Call, Cdays", "what the MACD says, and for how many days; \"inBuy\" and \"inSell\": it is about to turn"},
    {"CP", "the call's price: beyond it the call is confirmed"},
    {"CCP", "the change price: a close beyond it turns the call"},
    {"BP, SP", "the high and the low of the day's first minutes, once they are loaded"},
    {"52WH, 52WL", "the highest and the lowest price of the last 52 weeks"},
    {"LMH, LML", "last month's high and low"},
    {"…%", "behind a level: how far the price stands from it"},
    {"Volume", "in 100,000 shares; LDV% and 5DVMA% set it against the last day and the last five"},
    {"RSI", "relative strength of 14 completed days, with today as a fifteenth: 0 to 100"},
};

constexpr Term views[] = {
    {"1", "What is happening today?"},
    {"2", "Between which levels does the price stand?"},
    {"3", "Where does it stand against its averages, and for how long?"},
    {"4", "How does this week compare with the last one? (Ctrl+W shows the weekly figures.)"},
    {"5", "Is there strength behind the move?"},
    {"6", "What does the call say, and where does it turn?"},
};

constexpr Term tableColumns[] = {
    {"Open, High, Low, Close, Volume", "the bar's prices, and the shares that changed hands"},
    {"Close%", "the close against that of the bar before"},
    {"Notifications", "what has happened in this bar, such as a crossing or a new call"},
    {"5EMA, 20EMA", "exponential averages of 5 and 20 closes"},
    {"MACD, Signal, Call, CP", "the MACD with its signal line, what they say, and the call's price"},
    {"Divergence", "the MACD less its signal line"},
    {"MACD%, Signal%, Divergence%", "by how much these have changed since the bar before: no percentage"},
    {"FK, SK, SD", "the stochastic lines, from the fastest to the slowest"},
    {"5LMA, 5MA, 5HMA, 20MA", "averages of the last 5 lows, closes and highs, and of 20 closes"},
    {"Pi, R1, R2, S1, S2", "the pivot, the resistances above it and the supports below it"},
    {"5LMA%, 5MA%, 5HMA%, 20MA%, CP%, Pi%, R1%, R2%, S1%, S2%", "how far the close stands from that level"},
    {"520EMA%, FKSK%, SKSD%", "how far the first of the two lines stands from the second"},
    {"RSI, MFI", "relative strength, and money flow, which weighs it by volume: 0 to 100"},
};

constexpr Term tableCommands[] = {
    {"Setting - Parameters", "the periods of the indicators"},
    {"Alert - Add New", "an alert for this stock; also Ctrl+A, or a double click"},
    {"Notification Alerts - ON", "an alert whenever the newest bar's notifications change"},
    {"Copy", "time, prices and volume of all rows, for a spreadsheet; also Ctrl+C"},
    {"Columns, View", "which columns are shown, in five views of your own"},
    {"Bar, Excel", "the same stock as a bar chart, or as a table of another interval"},
};

template <std::size_t count>
std::string table(const Term (&terms)[count])
{
    std::string rows = "<table>";
    for (const Term& term : terms)
        rows.append("<tr><td>").append(term.name).append("<td>").append(term.meaning);
    return rows + "</table>";
}

}

Reply browserPage(std::string_view body)
{
    return {std::string(style).append(body), 200, html};
}

Reply helpPage(const Call&)
{
    return {std::string(style) +
                "<title>Brackmoor - Help</title><h1>The market watch</h1>"
                "<p>One row a stock, refreshed while the market is open. Keys 1 to 6 change the view:</p>" +
                table(views) + "<h2>What the columns mean</h2>" + table(columns),
            200, html};
}

Reply tableHelpPage(const Call&)
{
    return browserPage("<title>Brackmoor Help</title><h1>The chart table</h1>"
                       "<p>One row a bar of one stock, the newest first. It follows the live price. Esc closes it."
                       "<h2>What the columns mean</h2>" +
                       table(tableColumns) + "<h2>The menus</h2>" + table(tableCommands));
}

Reply termsPage(const Call&)
{
    return {
        std::string(style) +
            "<title>Brackmoor - Terms &amp; Conditions</title><h1>Terms and conditions</h1>"
            "<p>Brackmoor is for study only. Nothing that it shows is advice to buy or sell."
            "<p>This server's prices are those of a sample market: they are made up, and no exchange has quoted them.",
        200, html};
}

/// Stands in for the maker's pages on other people's sites.
Reply makerPage(const Call& call)
{
    if (call.name != "home" && call.name != "youtube" && call.name != "facebook")
        return notFound();
    return {std::string(style) +
                "<title>Brackmoor</title><h1>Brackmoor</h1><p>This installation runs on the sample "
                "market, where this page stands in for the maker's " +
                std::string(call.name) + " page. <a href=/help.htm>The help</a> says what the market watch shows.",
            200, html};
}

Reply holidaysPage(const Call& call)
{
    std::string rows;
    std::int64_t day = text::days(call.site.clock.now());
    for (int count = 0; count < 10; ++count, ++day) {
        day = nextHoliday(day);
        rows += "<tr><td>" + text::format(text::fromDays(day), "dddd dd-MMM-YYYY") + "<td>" + holiday(day);
    }
    return {std::string(style) + "<title>Brackmoor - Holidays</title><h1>The exchange is closed on</h1><table>" + rows +
                "</table>",
            200, html};
}

}
