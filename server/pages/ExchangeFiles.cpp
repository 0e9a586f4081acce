// The exchanges' end-of-day files, with the oddities of the real ones. A day's files are there from 16:00 on.

#include <cmath>

#include "platform/files/Zip.h"
#include "platform/text/Text.h"
#include "server/market/Calendar.h"
#include "server/market/Random.h"
#include "server/pages/ExchangePages.h"
#include "server/pages/Written.h"

namespace server {

namespace {

constexpr int publishedAt = 16 * 60;
constexpr int daysOnMirror = 60;

std::string dated(std::int64_t day, std::string_view pattern)
{
    return text::format(text::fromDays(day), pattern);
}

/// The day in a name like "fo" "13JUN2022" "bhav.csv.zip", if its files are out.
std::optional<std::int64_t> dayIn(const Call& call, std::string_view prefix, std::string_view pattern,
                                  std::string_view suffix)
{
    const std::string_view name = call.name.substr(call.name.rfind('/') + 1);
    if (name.size() != prefix.size() + pattern.size() + suffix.size() || !name.starts_with(prefix) ||
        !name.ends_with(suffix))
        return {};
    const std::optional<Moment> date = text::date(name.substr(prefix.size(), pattern.size()), pattern);
    if (!date || text::minutes(*date) + publishedAt > text::minutes(call.site.clock.now()))
        return {};
    return text::days(*date);
}

/// A stock's day.
struct Traded : Bar {
    const Stock& stock;
    double lastClose;
    Chance chance;

    double mean() const { return (open + high + low + close) / 4; }
    double value() const { return mean() * static_cast<double>(volume); }
    std::int64_t trades() const { return volume / 40 + 1; }
    std::int64_t delivered() const
    {
        return volume * static_cast<std::int64_t>(20 + mix(seed(stock.name) + date) % 60) / 100;
    }
};

/// Empty for a day without trading.
std::vector<Traded> tradedOn(const Market& market, std::int64_t day)
{
    std::vector<Traded> all;
    for (const Stock& stock : market.stocks())
        if (const std::vector<Bar> days = market.days(stock, day, 2); !days.empty() && days[0].date == day)
            all.push_back({days[0], stock, days.size() > 1 ? days[1].close : days[0].open,
                           Chance(seed(stock.name), static_cast<std::uint64_t>(day))});
    return all;
}

std::string line(const std::vector<std::string>& fields, std::string_view separator, std::string_view end)
{
    return text::join(fields, separator) + std::string(end);
}

Reply zipped(const std::string& name, std::string text)
{
    return {files::zip({{name, std::move(text)}}), 200, "application/zip"};
}

std::string contracts(Traded one, std::int64_t day, bool options)
{
    using text::fromNumber;
    const std::string symbol = one.stock.name.substr(one.stock.index ? 1 : 0), kind = one.stock.index ? "IDX" : "STK";
    const auto tick = [](double price) { return fromNumber(std::max(0.05, std::round(price * 20) / 20)); };
    std::string lines;
    const auto add = [&](std::int64_t ends, double strike, std::string_view type, const auto& price) {
        // A contract without trades has a close, but 0 as open, high and low.
        const bool traded = !one.chance.once(options ? 0.3 : 0.05);
        const std::int64_t lots = traded ? static_cast<std::int64_t>(one.chance.uniform(1, 9000)) : 0;
        const std::int64_t interest = static_cast<std::int64_t>(one.chance.uniform(40, 40000)) * 25;
        const double high = std::max(price(one.high), price(one.low)), low = std::min(price(one.high), price(one.low));
        lines +=
            line({(options ? "OPT" : "FUT") + kind, symbol, dated(ends, "DD-MMM-YYYY"), fromNumber(strike),
                  std::string(type), traded ? tick(price(one.open)) : "0", traded ? tick(high) : "0",
                  traded ? tick(low) : "0", tick(price(one.close)), tick(price(one.close)), fromNumber(lots),
                  fromNumber(text::round2(static_cast<double>(lots) * 7.5)), fromNumber(interest),
                  fromNumber(traded ? std::round(static_cast<double>(interest) * 0.002 * one.chance.normal()) * 25 : 0),
                  text::upper(dated(day, "DD-MMM-YYYY"))},
                 ",", ",\n");
    };

    const std::int64_t thisMonth = text::months(text::fromDays(day));
    const std::int64_t near = thisMonth + (expiry(thisMonth) < day);
    std::vector<std::int64_t> expiries{expiry(near), expiry(near + 1), expiry(near + 2)};
    if (options && one.stock.index)
        expiries.insert(expiries.begin() + 1, tradingDayUpTo(expiry(near) + 7)); // a weekly one
    const double step = std::pow(10, std::floor(std::log10(one.close)) - 2) * 5;
    for (const std::int64_t ends : expiries) {
        const auto daysLeft = static_cast<double>(ends - day);
        if (!options)
            add(ends, 0, "XX", [&](double spot) { return spot * (1 + 0.00018 * daysLeft); });
        for (int i = -2; options && i <= 2; ++i) {
            const double strike = (std::round(one.close / step) + i) * step,
                         time = one.close * 0.003 * std::sqrt(daysLeft);
            add(ends, strike, "CE", [&](double spot) { return std::max(0.0, spot - strike) + time; });
            add(ends, strike, "PE", [&](double spot) { return std::max(0.0, strike - spot) + time; });
        }
    }
    return lines;
}

Reply fnoArchive(const Call& call, std::int64_t firstDay)
{
    const std::optional<std::int64_t> day = dayIn(call, "fo", "DDMMMYYYY", "bhav.csv.zip");
    const std::vector<Traded> all = day >= firstDay ? tradedOn(call.site.market, *day) : std::vector<Traded>();
    if (all.empty())
        return notFound();
    std::string file = "INSTRUMENT,SYMBOL,EXPIRY_DT,STRIKE_PR,OPTION_TYP,OPEN,HIGH,LOW,CLOSE,SETTLE_PR,CONTRACTS,"
                       "VAL_INLAKH,OPEN_INT,CHG_IN_OI,TIMESTAMP,\n";
    for (const bool options : {false, true})
        for (const bool indices : {true, false})
            for (const Traded& one : all)
                if (one.stock.futures && one.stock.index == indices)
                    file += contracts(one, *day, options);
    return zipped("fo" + text::upper(dated(*day, "DDMMMYYYY")) + "bhav.csv", file);
}

}

Reply cashFile(const Call& call)
{
    std::optional<std::int64_t> day = dayIn(call, "sec_bhavdata_full_", "DDMMYYYY", ".csv");
    if (day && !holiday(*day).empty())
        day = tradingDayUpTo(*day); // A holiday's file holds the day before, with that day's date.
    const std::vector<Traded> all = day ? tradedOn(call.site.market, *day) : std::vector<Traded>();
    if (all.empty())
        return notFound();
    const std::string date = dated(*day, "DD-MMM-YYYY");
    std::string file = "SYMBOL, SERIES, DATE1, PREV_CLOSE, OPEN_PRICE, HIGH_PRICE, LOW_PRICE, LAST_PRICE, CLOSE_PRICE, "
                       "AVG_PRICE, TTL_TRD_QNTY, TURNOVER_LACS, NO_OF_TRADES, DELIV_QTY, DELIV_PER\n718GS2033, GS, " +
                       date + ", 104.74, 104.74, 105.00, 104.40, 105.00, 105.00, 104.75, 350, 0.37, 3, 350, 100.00\n";
    for (const Traded& one : all) {
        if (one.stock.index)
            continue;
        const bool forTrade = !one.stock.futures && seed(one.stock.name) % 12 == 0; // no delivery figures
        const double share =
            100.0 * static_cast<double>(one.delivered()) / static_cast<double>(std::max<std::int64_t>(one.volume, 1));
        file += line({one.stock.name, forTrade ? "BE" : "EQ", date, two(one.lastClose), two(one.open), two(one.high),
                      two(one.low), two(one.close), two(one.close), two(one.mean()), text::fromNumber(one.volume),
                      two(one.value() / 100000), text::fromNumber(one.trades()),
                      forTrade ? "-" : text::fromNumber(one.delivered()), forTrade ? "-" : two(share)},
                     ", ", "\n");
    }
    return {file, 200, "text/csv"};
}

Reply deliveryFile(const Call& call)
{
    const std::optional<std::int64_t> day = dayIn(call, "MTO_", "DDMMYYYY", ".DAT");
    std::string rows;
    std::int64_t count = 0, total = 0;
    for (const Traded& one : day ? tradedOn(call.site.market, *day) : std::vector<Traded>()) {
        if (one.stock.index || one.volume == 0)
            continue;
        total += one.delivered();
        rows += line({"20", text::fromNumber(++count), one.stock.name, "EQ", text::fromNumber(one.volume),
                      text::fromNumber(one.delivered()),
                      two(100.0 * static_cast<double>(one.delivered()) / static_cast<double>(one.volume))},
                     ",", "\n");
    }
    if (rows.empty())
        return notFound();
    return {"Security Wise Delivery Position - Compulsory Rolling Settlement\n10,MTO," + dated(*day, "DDMMYYYY") + "," +
            text::fromNumber(total) + "," + text::format(static_cast<double>(count), "0000000") + "\nTrade Date <" +
            text::upper(dated(*day, "DD-MMM-YYYY")) +
            ">,Settlement Type <N>\nRecord Type,Sr No,Name of Security,Quantity Traded,Deliverable Quantity(gross "
            "across client level),% of Deliverable Quantity to Traded Quantity\n" +
            rows};
}

Reply indexFile(const Call& call)
{
    constexpr std::pair<std::string_view, std::string_view> titles[] = {{"^NIFTY", "Nifty 50"},
                                                                        {"^BANKNIFTY", "Nifty Bank"},
                                                                        {"^NIFTYIT", "Nifty IT"},
                                                                        {"^NIFTYPHARMA", "Nifty Pharma"}};
    const auto bare = [](double number) { // ".34" and "-.34"
        const std::string text = text::fromNumber(text::round2(number));
        return std::abs(number) < 0.995 ? text::replace(text, "0.", ".") : text;
    };
    const std::optional<std::int64_t> day = dayIn(call, "ind_close_all_", "DDMMYYYY", ".csv");
    std::string rows;
    for (const Traded& one : day ? tradedOn(call.site.market, *day) : std::vector<Traded>())
        for (const auto& [name, title] : titles)
            if (name == one.stock.name)
                rows +=
                    line({std::string(title), dated(*day, "DD-MM-YYYY"), bare(one.open), bare(one.high), bare(one.low),
                          bare(one.close), bare(one.close - one.lastClose), bare((one.close / one.lastClose - 1) * 100),
                          one.volume ? text::fromNumber(one.volume) : "-", "-", "22.16", "3.18", ".98"},
                         ",", "\n");
    if (rows.empty())
        return notFound();
    return {"Index Name,Index Date,Open Index Value,High Index Value,Low Index Value,Closing Index Value,Points Change,"
            "Change(%),Volume,Turnover (Rs. Cr.),P/E,P/B,Div Yield\n" +
                rows,
            200, "text/csv"};
}

Reply fnoFile(const Call& call)
{
    return fnoArchive(call, 0);
}

Reply fnoMirror(const Call& call)
{
    return fnoArchive(call, call.site.filesDay() - daysOnMirror);
}

Reply bseFile(const Call& call)
{
    const std::optional<std::int64_t> day = dayIn(call, "EQ_ISINCODE_", "DDMMYY", ".ZIP");
    std::string rows;
    for (const Traded& one : day ? tradedOn(call.site.market, *day) : std::vector<Traded>()) {
        if (one.stock.index)
            continue;
        const std::string code = std::to_string(500001 + (&one.stock - call.site.market.stocks().data()));
        std::string name = one.stock.name;
        name.resize(12, ' ');
        const std::int64_t shares = one.volume / 12;
        rows += line({code, name, one.stock.futures ? "A " : "B ", "Q", two(one.open), two(one.high), two(one.low),
                      two(one.close), two(one.close), two(one.lastClose), text::fromNumber(shares / 40 + 1),
                      text::fromNumber(shares), two(std::round(one.value() / 12)), "", "INE" + code + "010",
                      dated(*day, "DD-MMM-YY")},
                     ",", ",,\r\n");
    }
    if (rows.empty())
        return notFound();
    return zipped("EQ_ISINCODE_" + dated(*day, "DDMMYY") + ".CSV",
                  "SC_CODE,SC_NAME,SC_GROUP,SC_TYPE,OPEN,HIGH,LOW,CLOSE,LAST,PREVCLOSE,NO_TRADES,NO_OF_SHRS,NET_TURNOV,"
                  "TDCLOINDI,ISIN_CODE,TRADING_DATE,FILLER2,FILLER3\r\n" +
                      rows);
}

}
