// What an update of the whole price database asks for: the dates that it lacks, all stocks' rows of one date, and the
// stocks' data versions.

#include <algorithm>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/market/Calendar.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

bool isTable(std::string_view name)
{
    return name == "doxa" || name == "woxa";
}

}

Reply dateListPage(const Call& call)
{
    if (!isTable(call.value("table")))
        return notFound();
    const bool weekly = call.value("table") == "woxa";
    const std::int64_t newest = weekly ? call.site.lastWeek() : call.site.lastDay();
    std::vector<std::string> dates;
    for (std::int64_t date = std::int64_t{std::max(call.number("date"), 0)} + 1; date <= newest; ++date)
        if (weekly || trades(date))
            dates.push_back(text::fromNumber(date));
    return {text::join(dates, ",")};
}

Reply rowsByDatePage(const Call& call)
{
    if (!isTable(call.value("table")))
        return notFound();
    const bool weekly = call.value("table") == "woxa";
    const Market& market = call.site.market;
    const std::int64_t date = call.number("date");
    if (date > (weekly ? call.site.lastWeek() : call.site.lastDay()))
        return {};
    std::string rows;
    for (const Stock& stock : market.stocks()) {
        const std::vector<Bar> bars = weekly ? market.weeks(stock, date, 1) : market.days(stock, date, 1);
        if (!bars.empty() && bars.front().date == date)
            rows += stock.name + "'" + priceRows(bars);
    }
    return {rows};
}

Reply dataVersions(const Call&)
{
    return {"[Settings]\r\nDefault=1000\r\n"}; // No stock of the sample market is ever split.
}

}
