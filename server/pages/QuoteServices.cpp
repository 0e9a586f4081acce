// The public quote services: one stock, each in the form that its site has.

#include <algorithm>
#include <cmath>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/market/Calendar.h"
#include "server/market/Figures.h"
#include "server/market/World.h"
#include "server/pages/Pages.h"
#include "server/pages/Written.h"

namespace server {

namespace {

constexpr const char* json = "application/json";

double percent(double value, double level)
{
    return level > 0 ? text::round2((value / level - 1) * 100) : 0;
}

/// The quote, or the last close where nothing was traded.
Quote shown(const Site& site, const Stock& stock)
{
    Quote quote = site.market.quote(stock, site.pricesAt());
    if (quote.open == 0)
        quote.price = quote.lastClose;
    return quote;
}

struct Range {
    double high = 0;
    double low = 0;
};

Range year(const Site& site, const Stock& stock)
{
    const std::int64_t today = text::days(site.pricesAt());
    Range range;
    for (const Bar& day : site.market.days(stock, today - 1, 260)) {
        if (day.date < today - 364)
            break;
        range.high = std::max(range.high, day.high);
        range.low = range.low == 0 ? day.low : std::min(range.low, day.low);
    }
    return range;
}

/// A flat JSON object of texts.
class Texts
{
public:
    Texts& operator()(std::string_view name, std::string_view value)
    {
        m_text.append(m_text.size() > 1 ? ",\"" : "\"").append(name).append("\":\"").append(value).append("\"");
        return *this;
    }
    std::string text() const { return m_text + "}"; }

private:
    std::string m_text = "{";
};

struct IndexNumber {
    int number;
    std::string_view name;
};

constexpr IndexNumber indexNumbers[] = {
    {9, "^NIFTY"},       {23, "^BANKNIFTY"},   {35, "^NIFTYINFRA"}, {19, "^NIFTYIT"},
    {31, "^NIFTYMID50"}, {41, "^NIFTYPHARMA"}, {42, "^NIFTYPSE"},
};

}

Reply summaryService(const Call& call)
{
    std::string_view symbol = call.name;
    if (symbol.ends_with(".NS"))
        symbol.remove_suffix(3);
    const Stock* stock = call.site.market.find(symbol);
    if (!stock)
        return {R"({"quoteSummary":{"result":null,"error":{"code":"Not Found","description":"Quote not found"}}})", 404,
                json};

    const Quote quote = shown(call.site, *stock);
    const Moment now = call.site.clock.now();
    const std::int64_t minute = text::minutes(now) % 1440;
    const bool before = trades(text::days(now)) && minute < marketOpen;
    const bool open = trades(text::days(now)) && minute >= marketOpen && minute < marketClose;
    const auto raw = [](std::string_view name, double value) {
        return "\"" + std::string(name) + "\":{\"raw\":" + text::fromNumber(value) + ",\"fmt\":\"" + two(value) +
               "\"},";
    };
    // Before the market opens, the last price is all there is: the day begins with it.
    std::string text = R"({"quoteSummary":{"result":[{"price":{"maxAge":1,)";
    text += raw("regularMarketPrice", quote.price);
    text += raw("regularMarketOpen", before ? quote.price : quote.open);
    text += raw("regularMarketDayHigh", quote.high) + raw("regularMarketDayLow", quote.low);
    text += raw("regularMarketPreviousClose", quote.lastClose);
    text += "\"regularMarketVolume\":{\"raw\":" + text::fromNumber(quote.volume) + ",\"fmt\":\"" +
            text::fromNumber(quote.volume) + "\"},";
    text += std::string(R"("marketState":")") +
            (before ? "PREPRE"
             : open ? "REGULAR"
                    : "CLOSED") +
            R"(","symbol":")" + std::string(call.name) + R"(","currency":"INR"}}],"error":null}})";
    return {text, 200, json};
}

Reply indexService(const Call& call)
{
    for (const IndexNumber& one : indexNumbers) {
        const Stock* index = one.number == call.number("ind_id") ? call.site.market.find(one.name) : nullptr;
        if (!index)
            continue;
        const Quote quote = shown(call.site, *index);
        const Range range = year(call.site, *index);
        const double change = quote.price - quote.lastClose;
        // Readers count the texts: the price is the 7th value, the high the 12th, the low the 13th.
        return {Texts()("ind_id", text::fromNumber(one.number))("stkexchg", "NSE")("name", one.name.substr(1))(
                    "market_state", "")("direction", change < 0 ? "-1" : "1")(
                    "updated", text::format(call.site.clock.now(), "dd MMM hh:nn"))("lastprice", two(quote.price))(
                    "change", two(change))("percentchange", two(percent(quote.price, quote.lastClose)))(
                    "prevclose", two(quote.lastClose))("open", two(quote.open))("high", two(quote.high))(
                    "low", two(quote.low))("yearlyhigh", two(range.high))("yearlylow", two(range.low))
                    .text(),
                200, json};
    }
    return {"{}", 200, json};
}

Reply statusService(const Call& call)
{
    // "-" stands for "&" here, but some names have a "-" of their own.
    const std::string code = call.value("companycode");
    const Stock* stock = call.site.market.find(code);
    if (!stock)
        stock = call.site.market.find(text::replace(code, "-", "&"));
    if (!stock)
        return {"{}", 200, json};
    const Quote quote = shown(call.site, *stock);
    const Range range = year(call.site, *stock);
    return {Texts()("LastTradedPrice", grouped(quote.price, 2))("FiftyTwoWeekHigh", grouped(range.high, 2))(
                "FiftyTwoWeekLow", grouped(range.low, 2))("High", grouped(quote.high, 2))("Low", grouped(quote.low, 2))(
                "Volume", grouped(static_cast<double>(quote.volume), 0))("PrevClose", grouped(quote.lastClose, 2))(
                "Change", two(quote.price - quote.lastClose))
                .text(),
            200, json};
}

Reply financeService(const Call& call)
{
    const std::string asked = call.value("q"); // "NSE:M&M", or with "%26" still in it
    const std::size_t colon = asked.find(':');
    const std::string name = colon == std::string::npos ? asked : asked.substr(colon + 1);
    const Stock* stock = call.site.market.find(decoded(name));
    if (!stock)
        stock = call.site.market.find("^" + decoded(name));
    const auto abroad = std::ranges::find_if(
        worldIndices(), [&](const WorldIndex& index) { return index.symbol == name || index.symbol == "^" + name; });
    if (!stock && abroad == worldIndices().end())
        return {"httpserver.cc: Response Code 400", 400};

    const Quote quote = stock ? shown(call.site, *stock) : worldQuote(*abroad, call.site.clock.now());
    const double change = quote.price - quote.lastClose;
    const std::string volume = quote.volume < 1000000 ? text::fromNumber(quote.volume)
                                                      : two(static_cast<double>(quote.volume) / 1000000) + "M";
    // Readers look for the name as they sent it, then count from "c" and from "l": change, price, change in percent,
    // its colour, open, high, low, volume.
    return {
        "// [ " +
            Texts()("id", call.raw("q"))("t", name)("e", colon == std::string::npos ? "NSE" : asked.substr(0, colon))(
                "c", two(change))("l", two(quote.price))("cp", two(percent(quote.price, quote.lastClose)))(
                "ccol", change < 0 ? "chr" : "chg")("op", two(quote.open))("hi", two(quote.high))("lo", two(quote.low))(
                "vo", volume)
                .text() +
            " ]",
        200, json};
}

Reply priceListService(const Call& call)
{
    constexpr int allDays = 60;
    const int seconds = call.number("i"), days = std::min(call.number("p"), allDays);
    const std::string name = decoded(call.value("q"));
    const Stock* stock = call.site.market.find(name);
    if (!stock)
        stock = call.site.market.find("^" + name);
    std::string list = "EXCHANGE%3D" + call.value("x") +
                       "\nMARKET_OPEN_MINUTE=555\nMARKET_CLOSE_MINUTE=930\nINTERVAL=" + text::fromNumber(seconds) +
                       "\nCOLUMNS=DATE,CLOSE,HIGH,LOW,OPEN,VOLUME\nDATA=\nTIMEZONE_OFFSET=330\n";
    const int length = seconds / 60;
    if (!stock || length < 1 || length > 60 || days < 1)
        return {list};

    // The first bar of a day has its whole time, the others count bars from there.
    const Moment when = call.site.pricesAt();
    std::int64_t day = text::days(when);
    std::string rows;
    for (int left = days; left > 0; --left, day = tradingDayUpTo(day - 1)) {
        const std::vector<Bar> minutes = day == text::days(when) ? call.site.market.minutesUntil(*stock, when)
                                                                 : call.site.market.minutes(*stock, day);
        std::string ofDay;
        Bar bar;
        for (std::size_t i = 0; i < minutes.size(); ++i) {
            bar = joined(bar, minutes[i]);
            if ((i + 1) % static_cast<std::size_t>(length) > 0)
                continue;
            ofDay += ofDay.empty() ? "a" + text::fromNumber(minutes[i].date * 60 - indiaSeconds)
                                   : text::fromNumber(static_cast<std::int64_t>(i) / length);
            for (const double number : {bar.close, bar.high, bar.low, bar.open})
                ofDay += "," + two(number);
            ofDay += "," + text::fromNumber(bar.volume) + "\n";
            bar = {};
        }
        rows.insert(0, ofDay);
    }
    return {list + rows};
}

Reply worldTime(const Call& call)
{
    const Moment now = call.site.clock.now();
    return {"abbreviation: IST\ndatetime: " + text::format(now, "YYYY-MM-DD") + "T" + text::format(now, "hh:nn:ss") +
            "+05:30\ntimezone: Asia/Kolkata\nunixtime: " + text::fromNumber(text::seconds(now) - indiaSeconds) +
            "\nutc_offset: +05:30\n"};
}

}
