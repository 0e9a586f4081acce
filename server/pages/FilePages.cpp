// The data files of the day, and the rows that price files grow by.

#include "platform/text/Numbers.h"
#include "server/pages/Pages.h"

namespace server {

Reply filePage(const Call& call)
{
    Site& site = call.site;
    Archive& files = *site.archive;
    switch (call.number("id")) {
    case 11:
        return {site.withoutDeleted("newfiles", files.daily(site.filesDay(), Edition::morning))};
    case 12:
        return {site.withoutDeleted("newfiles", files.weekly(site.filesDay(), Edition::morning))};
    case 21:
        return {site.withoutDeleted("eodfiles", files.daily(site.lastDay(), Edition::evening))};
    case 22:
        return {site.withoutDeleted("eodfiles", files.weekly(site.lastDay(), Edition::evening))};
    case 23:
        return {files.contracts(site.lastDay())};
    case 31:
        return {site.withoutDeleted("bakfiles", files.daily(site.lastDay(), Edition::morning))};
    case 32:
        return {site.withoutDeleted("bakfiles", files.weekly(site.lastDay(), Edition::morning))};
    default:
        return notFound();
    }
}

Reply historyPage(const Call& call)
{
    const Site& site = call.site;
    const std::string table = call.value("table");
    const bool weekly = table == "woxa123";
    const Stock* stock = site.market.find(call.value("name"));
    if (!stock || (!weekly && table != "doxa123"))
        return notFound();

    // The weeks reach further back than the days.
    constexpr int weeksKept = 100000, daysKept = 1400;
    std::vector<Bar> bars = weekly ? site.market.weeks(*stock, site.lastWeek(), weeksKept)
                                   : site.market.days(*stock, site.lastDay(), daysKept);
    const auto date = static_cast<std::int64_t>(text::leadingNumber(call.value("date")));
    while (!bars.empty() && bars.back().date <= date)
        bars.pop_back();
    return {priceRows(bars)};
}

}
