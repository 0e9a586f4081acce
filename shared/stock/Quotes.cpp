// Quotes of one stock from outside services, shared with the suite's other programs for six seconds. Reading a reply
// changes nothing: the record takes a quote when it is whole and believed. A reply without a price is no quote.

#include "platform/text/Error.h"
#include "platform/text/Lakh.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/OutsideQuotes.h"
#include "shared/stock/Script.h"

namespace {

/// What stands behind a key of a reply, up to the next comma or bracket; empty when the key isn't there.
std::string_view replyValue(std::string_view reply, std::string_view key)
{
    for (std::size_t place = reply.find(key); place != std::string_view::npos; place = reply.find(key, place + 1)) {
        std::string_view rest = reply.substr(place + key.size());
        // "High" is not the end of "FiftyTwoWeekHigh".
        bool whole = place == 0 || !std::isalnum(static_cast<unsigned char>(reply[place - 1]));
        if (whole && rest.starts_with(':'))
            return rest.substr(1, rest.find_first_of(",}") - 1);
    }
    return {};
}

/// What stands behind the key as a price with two decimals; 0 when there is none.
double rounded(std::string_view reply, std::string_view key)
{
    return text::round2(text::leadingNumber(replyValue(reply, key)));
}

std::string without(std::string reply, std::initializer_list<std::string_view> parts)
{
    for (std::string_view part : parts)
        reply = text::replace(reply, part, "");
    return reply;
}

/// The services that write their reply as texts in double quotes are read by the pieces between the quotes.
class QuotedReply
{
public:
    explicit QuotedReply(std::string_view reply) : m_pieces(text::split(reply, "\"")) {}

    std::string_view piece(std::size_t index) const
    {
        if (index >= m_pieces.size())
            throw Error(errors::outOfRange, "The quote service's reply is too short");
        return m_pieces[index];
    }
    /// The piece as a price. It may have separators between its thousands.
    double price(std::size_t index) const { return text::strictNumber(text::replace(piece(index), ",", "")); }

private:
    std::vector<std::string_view> m_pieces;
};

}

Task<bool> Script::Update(int tickSource, bool force, bool updateFile, Moment known)
{
    const Suite& suite = m_market->suite;
    const MarketTime& time = suite.marketTime;
    const bool wasInDoubt = time.inDoubt();
    if (!force && (wasInDoubt || time.dataIsOld()))
        co_return false;
    if (tickSource == 0)
        tickSource = suite.config.tickSource;
    std::optional<quotes::Day> quote;
    if (!force)
        quote = quotes::readShared(suite.config.JoinFile(), iName, suite.clock.now(), known);
    const bool isShared = quote.has_value();
    if (!isShared)
        quote = co_await ask(tickSource);
    const bool hasSlept = !wasInDoubt && time.inDoubt(); // The quote may be another day's.
    if (!quote || quote->price <= 0 || hasSlept)
        co_return false;
    take(*quote);
    if (updateFile && !isShared && tickSource != quotes::google && !time.inDoubt())
        quotes::writeShared(
            suite.config.JoinFile(), iName, suite.clock.now(),
            {.open = dOpen, .high = dHigh, .low = dLow, .price = Price, .shares = dVolume * text::lakh});
    co_return true;
}

void Script::take(const quotes::Day& quote)
{
    const MarketTime& time = m_market->suite.marketTime;
    Price = quote.price;
    PriceMinute = time.minute();
    // Before the first trade a service passes the last close, or the last day, off as today's figures.
    const bool isEarly = dOpen <= 0 && time.now() < text::fromMinutes(m_market->suite.config.Files123OpenTime());
    if (!isEarly && (quote.shares > 0 || quote.high != quote.low)) {
        const auto store = [](double& field, double value) { field = value > 0 ? value : field; };
        store(dClose, quote.close);
        store(d52WH, quote.yearHigh);
        store(d52WL, quote.yearLow);
        d52WHPerc = Perc(Price, d52WH);
        d52WLPerc = Perc(Price, d52WL);
        if (quote.isExact) {
            store(dOpen, quote.open);
            store(dHigh, quote.high);
            store(dLow, quote.low);
        }
        OpenPrice(quote.open);
        HighPrice(quote.high);
        LowPrice(quote.low);
        store(ActualVolume, quote.shares);
        store(dVolume, quote.shares / text::lakh);
        wtVolume = dVolume;
    }
    RefreshPrOPerc();
}

template <class T>
Task<T> Script::logFailure(Task<T> reading) const
{
    std::string failure;
    try {
        T quote = co_await reading;
        co_return quote;
    } catch (const Error& error) {
        failure = error.description();
    }
    m_market->suite.common.PostServerLog("Error In os.UpdateFromGoogleFinance " + iName + " - " + failure, 2);
    co_return T();
}

/// Asks the service of that number. Nothing also when it can't be reached, or writes its replies differently now.
Script::Quote Script::ask(int tickSource)
try {
    std::optional<quotes::Day> quote;
    switch (tickSource) {
    case quotes::indexOrRediff:
        quote = co_await (mControlID > 0 ? indexQuote() : rediffQuote());
        if (quote && quote->price > 0)
            break;
        [[fallthrough]];
    case 0:
    case quotes::yahooSummary:
        quote = co_await summaryQuote();
        break;
    case quotes::yahooChart:
        quote = co_await chartQuote();
        break;
    case quotes::google:
        quote = co_await logFailure(financeQuote());
        break;
    case quotes::index:
        quote = co_await indexQuote();
        break;
    }
    co_return quote;
} catch (const Error&) {
    co_return std::nullopt;
}

Script::Quote Script::indexQuote() const
{
    Suite& suite = m_market->suite;
    const std::string answer = co_await suite.request.GetText(suite.config.setting(defaults::MoneycontrolIndices),
                                                              "ind_id=" + text::fromNumber(mControlID), 20);
    if (answer.size() <= 50)
        co_return std::nullopt;
    const QuotedReply reply(answer);
    co_return quotes::Day{.high = reply.price(47), .low = reply.price(51), .price = reply.price(27)};
}

Task<bool> Script::UpdateFromGoogleFinanceWI()
{
    return logFailure(readWorldQuote());
}

// What the finance service writes from a key on; empty when its reply doesn't hold the wanted name.
Task<std::string> Script::financeReply(std::string exchange, std::string wanted, std::string key) const
{
    Suite& suite = m_market->suite;
    std::string reply = co_await suite.request.GetText(suite.config.setting(defaults::GoogleQuotes),
                                                       "q=" + exchange + ":" + GoogleName + "&output=json", 20);
    std::size_t start = reply.find('"' + key + '"');
    if (start == std::string::npos || !text::contains(reply, wanted))
        co_return std::string();
    co_return reply.substr(start, 300);
}

Script::Quote Script::financeQuote() const
{
    const std::string answer = co_await financeReply(GoogleExchange, GoogleExchange, "l");
    if (answer.empty())
        co_return std::nullopt;
    const QuotedReply reply(answer);
    const bool millions = text::contains(reply.piece(27), "M");
    const double shares = millions ? text::leadingNumber(reply.piece(27)) * 1000000 : reply.price(27);
    co_return quotes::Day{.high = reply.price(19), .low = reply.price(23), .price = reply.price(3), .shares = shares};
}

Task<bool> Script::readWorldQuote()
{
    std::string exchange = GoogleExchange.empty() ? "CURRENCY" : GoogleExchange;
    std::string answer = co_await financeReply(exchange, GoogleName, "c");
    if (answer.empty())
        co_return false;
    QuotedReply reply(answer);
    double change = reply.price(3);
    double price = reply.price(7);
    double changePerc = reply.price(11);
    double open = reply.price(19);
    double high = reply.price(23);
    double low = reply.price(27);
    if (price <= 0)
        co_return false;
    Price = price;
    dChange = change;
    dChangePerc = changePerc;
    dOpen = open;
    dHigh = high;
    dLow = low;
    dClose = price - change;
    co_return true;
}

Script::Quote Script::rediffQuote() const
{
    Suite& suite = m_market->suite;
    std::string reply =
        co_await suite.request.GetText(suite.config.setting(defaults::RediffMoney) + "/money1/currentstatus.php",
                                       "companycode=" + text::replace(iName, "&", "-"), 20);
    // Commas separate the fields and the thousands inside the numbers; only the former stand between quotes.
    reply = text::replace(text::replace(reply, "\"", "'"), "','", ";");
    reply = without(text::replace(without(reply, {","}), ";", ","), {"'"});
    if (reply.size() <= 50)
        co_return std::nullopt;
    const auto number = [&reply](std::string_view key) { return text::strictNumber(replyValue(reply, key)); };
    co_return quotes::Day{.high = number("High"),
                          .low = number("Low"),
                          .price = number("LastTradedPrice"),
                          .close = number("PrevClose"),
                          .shares = number("Volume"),
                          .yearHigh = number("FiftyTwoWeekHigh"),
                          .yearLow = number("FiftyTwoWeekLow")};
}

Script::Quote Script::summaryQuote()
{
    Suite& suite = m_market->suite;
    YahooName = suite.common.GetYahooSymbol(iName);
    std::string reply =
        co_await suite.request.GetText(suite.config.setting(defaults::YahooSummary) + YahooName, "modules=price", 10);
    reply = without(text::replace(without(reply, {"\""}), "null", "0"), {"{raw:"});
    quotes::Day day{.symbol = std::string(replyValue(reply, "symbol")),
                    .open = rounded(reply, "regularMarketOpen"),
                    .high = rounded(reply, "regularMarketDayHigh"),
                    .low = rounded(reply, "regularMarketDayLow"),
                    .price = rounded(reply, "regularMarketPrice"),
                    .close = rounded(reply, "regularMarketPreviousClose"),
                    .shares = text::leadingNumber(replyValue(reply, "regularMarketVolume"))};
    if (replyValue(reply, "marketState") == "PREPRE") {
        // Before the new day begins, the service still shows the last day's trade.
        day.close = day.price;
        day.high = day.low = day.price = day.open;
        day.shares = 0;
    }
    if (day.open == 0 && day.high == 0 && day.low == 0)
        co_return std::nullopt; // The service only knows the last day's price.
    co_return ofThisStock(std::move(day));
}

Script::Quote Script::chartQuote()
{
    Suite& suite = m_market->suite;
    YahooName = suite.common.GetYahooSymbol(iName);
    co_return ofThisStock(
        quotes::readDay(co_await suite.request.GetText(suite.config.YahooChartUrl + YahooName, quotes::dayQuery, 10)));
}

std::optional<quotes::Day> Script::ofThisStock(quotes::Day quote) const
{
    // YahooName is written for an address; the reply has a plain "&".
    if (quote.symbol != iName + ".NS" && text::replace(quote.symbol, "&", "%26") != YahooName)
        return std::nullopt;
    quote.isExact = true;
    return quote;
}
