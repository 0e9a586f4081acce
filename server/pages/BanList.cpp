// The exchange's list of the stocks that are banned from new futures and options positions.

#include "platform/text/Text.h"
#include "server/pages/Pages.h"

namespace server {

/// Only the files day has one. Lines end with LF alone, as the exchange's do.
Reply banList(const Call& call)
{
    const std::int64_t day = call.site.filesDay();
    if (call.name != "fo_secban_" + text::format(text::fromDays(day), "DDMMYYYY") + ".csv")
        return notFound();
    std::string rows;
    int banned = 0;
    for (const Stock& stock : call.site.market.stocks())
        if (stock.ban)
            rows += std::to_string(++banned) + "," + stock.name + "\n";
    return {"Securities in Ban For Trade Date " + text::upper(text::format(text::fromDays(day), "DD-MMM-YYYY")) +
            (rows.empty() ? ": NIL\n" : ":\n" + rows)};
}

}
