// What the exchanges' sites show during the day: the pre-open market, and the SENSEX.

#include <algorithm>
#include <cmath>

#include "platform/text/Text.h"
#include "server/market/Calendar.h"
#include "server/market/Random.h"
#include "server/pages/ExchangePages.h"
#include "server/pages/Written.h"

namespace server {

namespace {

constexpr int ordersBegin = 9 * 60, ordersEnd = ordersBegin + 8;
constexpr std::string_view siteCookie = "nsit=Zk3q8";

struct Auction {
    double lastClose = 0;
    double price = 0; // 0: no orders meet
    std::int64_t shares = 0;
    bool ended = true;

    double change() const { return price - lastClose; }
    double percent() const { return change() / lastClose * 100; }
};

/// The stock's pre-open auction: today's from 09:00 on, before that the last one. Its price wanders towards the day's
/// open.
Auction auction(const Site& site, const Stock& stock)
{
    const Moment now = site.clock.now();
    const std::int64_t day = tradingDayUpTo(text::days(now - std::chrono::minutes(ordersBegin)));
    const std::vector<Bar> days = site.market.days(stock, day, 2);
    if (days.size() < 2 || days[0].date != day)
        return {.lastClose = days.empty() ? 0 : days[0].close};
    const std::int64_t secondsLeft = std::max<std::int64_t>(0, (day * 1440 + ordersEnd) * 60 - text::seconds(now));
    Chance chance(seed(stock.name), static_cast<std::uint64_t>(secondsLeft / 10));
    const double off = 0.00001 * static_cast<double>(secondsLeft) * chance.normal();
    return {days[1].close, std::round(days[0].open * (1 + off) * 20) / 20, days[0].volume / 200 + 1, secondsLeft == 0};
}

}

Reply exchangeHome(const Call&)
{
    return {"<html><body>The exchange</body></html>", 200, "text/html", {std::string(siteCookie) + "; Path=/"}};
}

Reply preOpenTable(const Call& call)
{
    if (!text::contains(call.cookies, siteCookie))
        return {"Resource not found", 401};
    std::string table = "\xEF\xBB\xBF\"SYMBOL \n\",\"PREV. CLOSE \n\",\"IEP \n\",\"CHNG \n\",\"%CHNG \n\",\"FINAL \n\","
                        "\"FINAL QUANTITY \n\",\"VALUE \n (₹ Crores)\",\"FFM CAP \n (₹ Crores)\",\"NM 52W H \n\","
                        "\"NM 52W L \n\"";
    const auto figure = [](double number, int decimals = 2) {
        return std::abs(number) < 0.005 ? "-" : grouped(number, decimals);
    };
    for (const Stock& stock : call.site.market.stocks()) {
        if (stock.index || (call.value("key") == "FO" && !stock.futures))
            continue;
        const Auction one = auction(call.site, stock);
        const bool met = one.price > 0;
        const double shares = one.ended ? static_cast<double>(one.shares) : 0;
        table += "\n\"" +
                 text::join({stock.name, figure(one.lastClose), figure(one.price), figure(met ? one.change() : 0),
                             figure(met ? one.percent() : 0), figure(one.ended ? one.price : 0), figure(shares, 0),
                             figure(shares * one.price / 1e7), "-", "-", "-"},
                            "\",\"") +
                 "\"";
    }
    return {table, 200, "text/csv"};
}

Reply preOpenIndex(const Call& call)
{
    const std::string asked = call.value("index");
    const Stock* index = call.site.market.find(asked == "NIFTY 50"     ? "^NIFTY"
                                               : asked == "NIFTY BANK" ? "^BANKNIFTY"
                                                                       : "");
    const Auction one = index ? auction(call.site, *index) : Auction();
    if (one.price == 0)
        return notFound();
    return {"\n\n " + two(one.price) + " | " + two(one.change()) + " | " + two(one.percent()) + "\n"};
}

Reply sensexPage(const Call& call)
{
    const Stock* sensex = call.site.market.find("^SENSEX");
    if (!sensex || call.number("indexcode") != 16)
        return notFound();
    const Moment now = call.site.clock.now();
    const std::int64_t day = tradingDayUpTo(text::days(now - std::chrono::minutes(marketOpen)));
    const Moment when = std::min(now, text::fromDays(day) + std::chrono::hours(16));
    const Quote quote = call.site.market.quote(*sensex, when);
    const double change = quote.price - quote.lastClose;
    return {text::join({"bseindia$#$16", "SENSEX", two(quote.open), two(quote.high), two(quote.low), two(quote.price),
                        two(quote.lastClose), two(change), two(change / quote.lastClose * 100),
                        text::format(when, "DD MMM YYYY") + " | " + text::format(when, "hh:nn")},
                       "@")};
}

}
