// The live prices of all stocks.

#include <utility>

#include "platform/text/Numbers.h"
#include "server/market/Random.h"
#include "server/pages/FeedKey.h"
#include "server/pages/Pages.h"

namespace server {

std::string feedKey(const Site& site)
{
    // Small letters, since no name holds one. Two days that follow each other share none: a program that still has the
    // last day's key reads no number at all instead of a wrong one.
    const std::int64_t day = site.market.numberOfDay(site.filesDay());
    std::string letters = day % 2 == 0 ? "abcdefghijklm" : "nopqrstuvwxyz";
    Chance chance(seed("feed"), static_cast<std::uint64_t>(day));
    for (std::size_t i = letters.size(); i > 1; --i)
        std::swap(letters[i - 1], letters[chance.next() % i]);
    return letters.substr(0, 11);
}

Reply feedPage(const Call& call)
{
    const Moment when = call.site.pricesAt();
    std::string feed = "OK";
    for (const Stock& stock : call.site.market.stocks()) {
        const Quote quote = call.site.market.quote(stock, when);
        feed.append("~").append(stock.name);
        for (const double price : {quote.open, quote.high, quote.low, quote.price})
            feed.append("'").append(text::fromNumber(price));
        feed.append("'").append(text::fromNumber(quote.volume));
    }

    const std::string key = feedKey(call.site);
    std::string scrambled;
    scrambled.reserve(feed.size() + 1000);
    for (const char c : feed) {
        if (c >= '0' && c <= '9')
            scrambled += key[static_cast<std::size_t>(c - '0')];
        else if (c == '.')
            scrambled += key[10];
        else if (c == '^')
            scrambled += "'''";
        else if (c == '&')
            scrambled += "''";
        else
            scrambled += c;
    }
    return {scrambled};
}

}
