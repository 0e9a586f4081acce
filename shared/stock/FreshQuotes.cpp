#include "shared/stock/FreshQuotes.h"

#include "platform/text/Error.h"
#include "shared/stock/Feed.h"
#include "shared/stock/Scripts.h"

Task<void> refreshQuotes(Scripts& scripts, bool PercRefresh)
{
    const std::string feed = co_await scripts.GetDataString();
    if (!FeedReader(feed).valid())
        throw Error(errors::server, "The server sent no prices");
    scripts.applyFeed(feed, PercRefresh);
}
