// The live prices of all stocks: fetched by whichever program asks first, shared by all of them for six seconds.

#include "platform/files/Files.h"
#include "platform/text/Error.h"
#include "platform/text/Lakh.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Feed.h"
#include "shared/stock/Scripts.h"

namespace {

constexpr int secondsShared = 6;
constexpr int minutesAfterClose = 4;

}

Task<std::string> Scripts::GetDataString()
{
    Suite& suite = m_market.suite;
    Configuration& config = suite.config;
    // Each day's feed has a key of its own. With another day's it reads as prices that no stock ever had.
    if (!co_await suite.marketTime.confirm())
        throw Error(errors::network, "The server doesn't tell the time");
    if (suite.marketTime.dataIsOld())
        throw Error(errors::network, "The data files are of a past day");
    if (config.isHandedOver())
        config.TakeFeedSettings(); // In the evening the server gives the next day's pages and key.
    auto now = [&suite] { return Configuration::GetSeconds(suite.clock.now()); };

    const std::string cache = config.fireDir() + "uwtuwtr.txt";
    double age =
        static_cast<double>(now()) - text::leadingNumber(suite.common.ReadIniValue("lastRefreshed", "Settings"));
    // A stamp in the future was made before the clock was set back.
    if (age >= 0 && age < secondsShared && files::exists(cache))
        co_return Common::UnscrambleQuotes(files::read(cache), config.encrKey11);

    std::string page = config.Source3;
    if (suite.marketTime.isTrading() && suite.marketTime.session(0, minutesAfterClose) != MarketTime::Session::after) {
        page = m_secondSource ? config.Source2 : config.Source1;
        m_secondSource = !m_secondSource;
    }
    std::string query = "t=" + text::fromNumber(now()) + "&uid=" + config.UID;
    std::string reply = co_await suite.request.GetText(page, query, 10, text::fromNumber(config.Files123Date));
    if (suite.marketTime.inDoubt())
        throw Error(errors::network, "The computer slept while the reply was on its way");
    try {
        // The stamp comes last: who reads it finds the new text.
        files::replace(cache, reply);
        suite.common.WriteIniValue("lastRefreshed", text::fromNumber(now()), "Settings");
    } catch (const Error&) {
        // A full disk stops the sharing, not the prices.
    }
    co_return Common::UnscrambleQuotes(std::move(reply), config.encrKey11);
}

Task<void> Scripts::UpdateFromGoogle(bool PercRefresh)
{
    std::string feed;
    try {
        feed = co_await GetDataString();
    } catch (const Error&) {
        co_return; // The next call tries again.
    }
    applyFeed(feed, PercRefresh);
}

void Scripts::applyFeed(std::string_view feed, bool PercRefresh)
{
    FeedReader reader(feed);
    FeedRecord values;
    const std::int64_t now = m_market.suite.marketTime.minute();
    while (reader.next(values)) {
        ::Script* record = values.price > 0 ? find(values.name) : nullptr;
        if (!record)
            continue;
        record->xPrice = record->Price;
        record->PriceMinute = now;
        record->take(values);
        // The feed's sources take turns, and one may lag behind the other: only a larger volume is a newer one.
        if (values.volume / text::lakh > record->dVolume)
            record->dVolume = record->wtVolume = values.volume / text::lakh;
        if (PercRefresh)
            record->Refresh(record->Price);
    }
}
