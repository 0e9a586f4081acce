// What the portfolio program asks for: quotes of many stocks at once, the funds' values, and the place for its address.

#include <algorithm>
#include <cmath>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "server/market/Calendar.h"
#include "server/pages/Pages.h"

namespace server {

namespace {

constexpr int daysOfYear = 250;
constexpr std::chrono::minutes closeOfDay(marketClose);

const Stock* stockOf(const Market& market, std::string_view symbol)
{
    if (symbol == "^NSEI" || symbol == "^NSEBANK")
        return market.find(symbol == "^NSEI" ? "^NIFTY" : "^BANKNIFTY");
    if (!symbol.ends_with(".NS") && !symbol.ends_with(".BO"))
        return nullptr;
    const Stock* stock = market.find(symbol.substr(0, symbol.size() - 3));
    return stock && !stock->index ? stock : nullptr;
}

/// Empty for a stock that never had a price. Averages that it is too young for are left out.
std::string quoteRecord(const Market& market, const Stock& stock, std::string_view symbol, Moment when)
{
    const Quote quote = market.quote(stock, when);
    const double price = quote.open > 0 ? quote.price : quote.lastClose;
    if (price <= 0)
        return {};
    std::string record = R"({"currency":"INR","corporateActions":[{"header":"Dividend","message":"On hold, for now"},)"
                         R"({"header":"Meeting"}])";
    const auto add = [&](std::string_view field, double figure) {
        record.append(",\"").append(field).append("\":").append(text::fixed(figure, 7));
    };
    add("regularMarketPrice", price);
    if (quote.lastClose > 0) {
        add("regularMarketChange", price - quote.lastClose);
        add("regularMarketChangePercent", (price / quote.lastClose - 1) * 100);
    }
    const std::vector<Bar> days = market.days(stock, text::days(when) - 1, daysOfYear);
    const Moment lastTrade = quote.open > 0 || days.empty() ? when : text::fromDays(days.front().date) + closeOfDay;
    record += R"(,"gmtOffSetMilliseconds":)" + std::to_string(indiaSeconds * 1000) + R"(,"regularMarketTime":)" +
              std::to_string(text::seconds(lastTrade) - indiaSeconds);
    double sum = 0, high = std::max(price, quote.high);
    int count = 0;
    for (const Bar& bar : days) {
        sum += bar.close;
        high = std::max(high, bar.high);
        if (++count == 50 || count == 200)
            add(count == 50 ? "fiftyDayAverageChangePercent" : "twoHundredDayAverageChangePercent",
                price * count / sum - 1);
    }
    add("fiftyTwoWeekHighChangePercent", price / high - 1);
    return record + R"(,"symbol":")" + std::string(symbol) + "\"}";
}

constexpr struct {
    int code;
    std::string_view name;
    double value; // at the beginning of 2025; 0: wound up
} funds[] = {
    {100101, "Sahyadri Flexi Cap Fund", 84.2},   {100102, "Sahyadri Nifty Index Fund", 215.7},
    {100103, "Sahyadri Liquid Fund", 3120.5},    {100104, "Sahyadri Small Cap Fund", 45.1},
    {100105, "Sahyadri Fixed Term Series 4", 0},
};

}

Reply quoteService(const Call& call)
{
    if (crumbPage(call).status != 200 || call.value("crumb") != quoteCrumb)
        return {R"({"finance":{"result":null,"error":{"code":"Unauthorized","description":"Invalid Crumb"}}})", 401};
    const std::string symbols = call.value("symbols");
    const Moment when = call.site.pricesAt();
    std::vector<std::string> records;
    for (std::string_view symbol : text::split(symbols, ","))
        if (const Stock* stock = stockOf(call.site.market, symbol))
            records.push_back(quoteRecord(call.site.market, *stock, symbol, when));
    std::erase(records, "");
    return {R"({"quoteResponse":{"result":[)" + text::join(records, ",") + R"(],"error":null}})", 200,
            "application/json"};
}

Reply fundList(const Call& call)
{
    const std::int64_t day = call.site.lastDay();
    const auto since = static_cast<double>(day - text::days(text::moment(2025, 1, 1)));
    std::string list =
        "Scheme Code;ISIN Div Payout/ ISIN Growth;ISIN Div Reinvestment;Scheme Name;Plan;Option;"
        "Net Asset Value;Date\r\n \r\nOpen Ended Schemes(Equity Scheme)\r\n \r\nSahyadri Mutual Fund\r\n \r\n";
    for (const auto& [code, name, value] : funds) {
        const double now = value * std::exp(since / 3650 + 0.01 * std::sin(since + code));
        list += text::join({text::fromNumber(code), "-", "-", std::string(name), "Direct Plan", "Growth",
                            value > 0 ? text::fixed(now, 4) : "N.A.", text::format(text::fromDays(day), "DD-MMM-YYYY")},
                           ";") +
                "\r\n";
    }
    return {list};
}

Reply registerPage(const Call& call)
{
    const std::string file = call.value("file");
    if (file != "box.txt" && file != "paper.txt")
        return {"Not a name\r\n", 400};
    call.site.store("ng/" + file, decoded(call.data()));
    return {"OK"};
}

}
