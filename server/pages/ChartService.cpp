// The public chart service: bars of any length as JSON, and, for one day of days, a single quote.

#include <algorithm>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/market/Calendar.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

/// "ACC.NS" is ACC; an index has its own name.
const Stock* stockOf(const Market& market, std::string_view symbol)
{
    if (symbol.ends_with(".NS"))
        symbol.remove_suffix(3);
    return market.find(symbol);
}

/// Bars of `length` minutes, counted from the open; `date` becomes the minute at which a bar begins. One without a
/// trade stays empty.
std::vector<Bar> longer(const std::vector<Bar>& minutes, int length, bool index)
{
    std::vector<Bar> bars;
    for (std::size_t i = 0; i < minutes.size(); ++i) {
        if (i % static_cast<std::size_t>(length) == 0)
            bars.push_back({minutes[i].date - 1});
        if (minutes[i].volume == 0 && !index)
            continue;
        const std::int64_t date = bars.back().date;
        bars.back() = joined(bars.back(), minutes[i]);
        bars.back().date = date;
    }
    return bars;
}

/// The newest trading days, oldest first. The last one is under way, and empty until the stock trades.
std::vector<Bar> dayBars(const Market& market, const Stock& stock, Moment when, int count)
{
    const std::int64_t today = text::days(when);
    std::vector<Bar> bars = market.days(stock, today - 1, count - 1);
    std::reverse(bars.begin(), bars.end());
    const Quote quote = market.quote(stock, when);
    bars.push_back({today, quote.open, quote.high, quote.low, quote.price, quote.volume});
    for (Bar& bar : bars)
        bar.date = bar.date * 1440 + marketOpen;
    return bars;
}

bool hasPrice(const Bar& bar)
{
    return bar.open > 0;
}

std::vector<Bar> minuteBars(const Market& market, const Stock& stock, Moment when, int days, int length)
{
    std::vector<Bar> bars = longer(market.minutesUntil(stock, when), length, stock.index);
    std::int64_t day = text::days(when);
    for (int left = bars.empty() ? days : days - 1; left > 0; --left) {
        day = tradingDayUpTo(day - 1);
        const std::vector<Bar> earlier = longer(market.minutes(stock, day), length, stock.index);
        bars.insert(bars.begin(), earlier.begin(), earlier.end());
    }
    // The newest day, once it is over, ends with an entry that is no bar: its official close.
    const auto traded = std::find_if(bars.rbegin(), bars.rend(), hasPrice);
    if (traded != bars.rend()) {
        const std::int64_t close = bars.back().date / 1440 * 1440 + marketClose;
        const double price = traded->close;
        if (text::minutes(when) >= close)
            bars.push_back({close, price, price, price, price});
    }
    return bars;
}

std::string array(const char* name, const std::vector<Bar>& bars, const std::function<std::string(const Bar&)>& value)
{
    std::string text = std::string("\"") + name + "\":[";
    for (const Bar& bar : bars)
        text.append(&bar == &bars.front() ? "" : ",").append(value(bar));
    return text + "]";
}

std::string prices(const char* name, const std::vector<Bar>& bars, double Bar::*price)
{
    return array(name, bars, [price](const Bar& bar) {
        return hasPrice(bar) ? text::fromNumber(bar.*price) : std::string("null");
    });
}

}

Reply chartService(const Call& call)
{
    const Market& market = call.site.market;
    const Stock* stock = stockOf(market, call.name);
    const std::string interval = call.value("interval");
    constexpr int allDays = 5000;
    const int days = std::min(call.number("range"), allDays), length = call.number("interval");
    if (!stock)
        return {R"({"chart":{"result":null,"error":{"code":"Not Found","description":"No data found"}}})", 404};
    if (days < 1 || length < 1 || length > 60 || !(interval.ends_with('m') || interval == "1d"))
        return {R"({"chart":{"result":null,"error":{"code":"Bad Request","description":"Invalid range"}}})", 400};

    const Moment when = call.site.pricesAt();
    const Quote quote = market.quote(*stock, when);
    const std::vector<Bar> bars =
        interval == "1d" ? dayBars(market, *stock, when, days) : minuteBars(market, *stock, when, days, length);
    const std::vector<Bar> before =
        bars.empty() ? std::vector<Bar>() : market.days(*stock, bars.front().date / 1440 - 1, 1);
    const double lastClose = before.empty() ? quote.lastClose : before.front().close;

    // The official close is the day's last price, and comes a minute late.
    const std::int64_t lastPriceAt =
        std::min<std::int64_t>(text::seconds(when), (text::days(when) * 1440 + marketClose + 1) * 60);

    std::string text = R"({"chart":{"result":[{"meta":{"currency":"INR","symbol":")" + std::string(call.name) +
                       R"(","exchangeName":"NSI","gmtoffset":)" + text::fromNumber(indiaSeconds) +
                       R"(,"regularMarketTime":)" + text::fromNumber(lastPriceAt - indiaSeconds) +
                       R"(,"regularMarketPrice":)" + text::fromNumber(quote.open > 0 ? quote.price : quote.lastClose) +
                       R"(,"chartPreviousClose":)" + text::fromNumber(lastClose) + R"(,"dataGranularity":")" +
                       interval + R"(","range":")" + call.value("range") + R"("},)";
    if (std::none_of(bars.begin(), bars.end(), hasPrice))
        return {text + R"("indicators":{"quote":[{}]}}],"error":null}})", 200, "application/json"};
    text += array("timestamp", bars, [](const Bar& bar) { return text::fromNumber(bar.date * 60 - indiaSeconds); });
    text += R"(,"indicators":{"quote":[{)";
    text += prices("open", bars, &Bar::open) + "," + prices("high", bars, &Bar::high) + ",";
    text += prices("low", bars, &Bar::low) + "," + prices("close", bars, &Bar::close) + ",";
    text += array("volume", bars, [](const Bar& bar) { return text::fromNumber(bar.volume); });
    return {text + R"(}]}}],"error":null}})", 200, "application/json"};
}

}
