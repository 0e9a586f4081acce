// The list files that change seldom.

#include <vector>

#include "platform/text/Numbers.h"
#include "server/market/World.h"
#include "server/pages/Pages.h"

namespace server {

Reply joinList(const Call& call)
{
    // An index is known by its own name everywhere; of a stock, the programs make the outside names themselves.
    std::string exchange = "[Settings]\r\n", chart = "\r\n[YAHOO]\r\n";
    for (const Stock& stock : call.site.market.stocks()) {
        if (!stock.index)
            continue;
        exchange += stock.name + "=NSE:" + stock.name.substr(1) + "\r\n";
        chart += stock.name + "=" + stock.name + "\r\n";
    }
    for (const WorldIndex& index : worldIndices()) {
        const std::string_view name = index.symbol.substr(index.symbol.starts_with('^') ? 1 : 0);
        exchange.append(index.symbol).append("=").append(index.exchange).append(":").append(name).append("\r\n");
    }
    return {exchange + chart};
}

Reply worldList(const Call&)
{
    std::string list = "^NIFTY,Nifty\r\n^BANKNIFTY,Bank Nifty\r\n";
    for (const WorldIndex& index : worldIndices())
        list.append(index.beginsGroup ? ",,\r\n" : "")
            .append(index.symbol)
            .append(",")
            .append(index.name)
            .append("\r\n");
    return {list};
}

Reply futuresList(const Call& call)
{
    return {listsFile(call.site.market)};
}

Reply gannList(const Call&)
{
    // The square of nine: an eighth of a turn adds an eighth to the root. It reaches beyond the dearest stock.
    std::string list;
    for (int step = 1; step <= 8 * 640; ++step)
        list += text::fromNumber(text::round2(step / 8.0 * (step / 8.0))) + "\r\n";
    return {list};
}

Reply primesList(const Call&)
{
    constexpr std::size_t end = 400000;
    std::vector<bool> composite(end);
    std::string list;
    for (std::size_t number = 2; number < end; ++number) {
        if (composite[number])
            continue;
        list += text::fromNumber(static_cast<std::int64_t>(number)) + "\r\n";
        for (std::size_t multiple = number * number; multiple < end; multiple += number)
            composite[multiple] = true;
    }
    return {list};
}

Reply technicalParameters(const Call&)
{
    std::string file;
    for (const char* section : {"Settings", "Scanner"})
        file +=
            std::string("[") + section +
            "]\r\ni12EMA=12\r\ni26EMA=26\r\ni9EMA=9\r\ni5EMA=5\r\ni20EMA=20\r\niRSI=14\r\ntxtRSI1=25\r\ntxtRSI2=75\r\n"
            "iK=14\r\niD=3\r\ntxtSK1=20\r\ntxtSK2=80\r\niNotifications=|1|2|3|4|\r\n";
    return {file};
}

}
