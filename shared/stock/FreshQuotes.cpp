#include "shared/stock/FreshQuotes.h"

#include "platform/text/Error.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Feed.h"
#include "shared/stock/Scripts.h"

Task<void> refreshQuotes(Scripts& scripts, bool PercRefresh)
{
    const std::string feed = co_await scripts.GetDataString();
    // Until a minute after the open the feed may have no prices. Later a feed without prices was read with another
    // day's key.
    const bool tradesYet = scripts.market().suite.marketTime.session(-1) != MarketTime::Session::before;
    if (!(tradesYet ? hasPrices(feed) : FeedReader(feed).valid()))
        throw Error(errors::server, "The server sent no prices");
    scripts.applyFeed(feed, PercRefresh);
}
