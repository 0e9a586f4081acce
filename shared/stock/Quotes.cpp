// Quotes of one stock from outside services, shared with the suite's other programs for six seconds. Their replies are
// read whole before the record changes, and a reply without a price is no quote.

#include "platform/text/Error.h"
#include "platform/text/Lakh.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/OutsideQuotes.h"
#include "shared/stock/Script.h"
#include "shared/stock/TradedFigures.h"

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

/// The same as a price, with two decimals; 0 when there is none.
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

/// A whole text as a number, which may have separators between its thousands.
double strictPrice(std::string_view text)
{
    return text::strictNumber(text::replace(text, ",", ""));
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
    double price(std::size_t index) const { return strictPrice(piece(index)); }

private:
    std::vector<std::string_view> m_pieces;
};

}

Task<bool> Script::Update(int tickSource, bool force, bool updateFile)
{
    const MarketTime& time = m_market->suite.marketTime;
    const bool wasInDoubt = time.inDoubt();
    if (!force && (wasInDoubt || time.dataIsOld()))
        co_return false;
    if (tickSource == 0)
        tickSource = m_market->suite.config.tickSource;
    const TradedFigures before(*this);
    const auto [price, close] = std::pair(Price, dClose);
    const bool isShared = !force && readQuoteCache();
    if (!isShared && !co_await ask(tickSource))
        co_return false;
    if (!wasInDoubt && time.inDoubt()) { // Asleep meanwhile: the quote may be another day's.
        before.putBack(*this);
        Price = price;
        dClose = close;
        RefreshPrOPerc();
        co_return false;
    }
    PriceMinute = time.minute();

    // Before the first trade a service passes the last close, or the last day, off as today's figures.
    const Moment opening = text::fromMinutes(m_market->suite.config.Files123OpenTime());
    const bool isEarly = !before.haveOpen() && time.now() < opening;
    if (isEarly || TradedFigures::showNoTrade(*this)) {
        before.putBack(*this);
    } else {
        // Not every service's quote reaches the week's figures by itself.
        OpenPrice(dOpen);
        HighPrice(dHigh);
        LowPrice(dLow);
        wtVolume = dVolume;
    }
    if (updateFile && !isShared && tickSource != quotes::google && !time.inDoubt())
        writeQuoteCache();
    co_return true;
}

/// False also when the service can't be reached, or writes its replies differently now.
Task<bool> Script::ask(int tickSource)
try {
    switch (tickSource) {
    case 0:
    case quotes::yahooSummary:
        co_return co_await UpdateUsingYahooV11();
    case quotes::indexOrRediff:
        if (co_await (mControlID > 0 ? UpdateIndexMC() : UpdateFromRediffMoney()))
            co_return true;
        co_return co_await UpdateUsingYahooV11();
    case quotes::yahooChart:
        co_return co_await UpdateUsingYahooChartData();
    case quotes::google:
        co_return co_await UpdateFromGoogleFinance();
    case quotes::index:
        co_return co_await UpdateIndexMC();
    default:
        co_return false;
    }
} catch (const Error&) {
    co_return false;
}

bool Script::readQuoteCache()
{
    const Suite& suite = m_market->suite;
    const std::optional<quotes::Shared> quote = quotes::readShared(suite.config.JoinFile(), iName, suite.clock.now());
    if (!quote)
        return false;
    OpenPrice(quote->open);
    HighPrice(quote->high);
    LowPrice(quote->low);
    Price = quote->price;
    dVolume = quote->volume;
    RefreshPrOPerc();
    return true;
}

void Script::writeQuoteCache() const
{
    const Suite& suite = m_market->suite;
    quotes::writeShared(suite.config.JoinFile(), iName, suite.clock.now(), {dOpen, dHigh, dLow, Price, dVolume});
}

/// False when there is no price.
bool Script::takeQuote(double price, double high, double low)
{
    if (price <= 0)
        return false;
    Price = price;
    HighPrice(high);
    LowPrice(low);
    return true;
}

Task<bool> Script::UpdateIndexMC()
{
    Suite& suite = m_market->suite;
    std::string answer = co_await suite.request.GetText(suite.config.setting(defaults::MoneycontrolIndices),
                                                        "ind_id=" + text::fromNumber(mControlID), 20);
    if (answer.size() <= 50)
        co_return false;
    QuotedReply reply(answer);
    if (!takeQuote(reply.price(27), reply.price(47), reply.price(51)))
        co_return false;
    RefreshPrOPerc();
    co_return true;
}

Task<bool> Script::UpdateFromGoogleFinance()
{
    return logFailure(readFinanceQuote());
}

Task<bool> Script::UpdateFromGoogleFinanceWI()
{
    return logFailure(readWorldQuote());
}

Task<bool> Script::logFailure(Task<bool> reading)
{
    std::string failure;
    try {
        bool quoted = co_await reading;
        co_return quoted;
    } catch (const Error& error) {
        failure = error.description();
    }
    m_market->suite.common.PostServerLog("Error In os.UpdateFromGoogleFinance " + iName + " - " + failure, 2);
    co_return false;
}

// What the finance service writes from a key on; empty when its reply doesn't hold the wanted name.
Task<std::string> Script::financeReply(std::string exchange, std::string wanted, std::string key)
{
    Suite& suite = m_market->suite;
    std::string reply = co_await suite.request.GetText(suite.config.setting(defaults::GoogleQuotes),
                                                       "q=" + exchange + ":" + GoogleName + "&output=json", 20);
    std::size_t start = reply.find('"' + key + '"');
    if (start == std::string::npos || !text::contains(reply, wanted))
        co_return std::string();
    co_return reply.substr(start, 300);
}

Task<bool> Script::readFinanceQuote()
{
    std::string answer = co_await financeReply(GoogleExchange, GoogleExchange, "l");
    if (answer.empty())
        co_return false;
    QuotedReply reply(answer);
    bool millions = text::contains(reply.piece(27), "M");
    double volume = millions ? text::leadingNumber(reply.piece(27)) * 1000000 : reply.price(27);
    if (!takeQuote(reply.price(3), reply.price(19), reply.price(23)))
        co_return false;
    ActualVolume = volume;
    dVolume = wtVolume = volume / text::lakh;
    RefreshPrOPerc();
    co_return true;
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

Task<bool> Script::UpdateFromRediffMoney()
{
    Suite& suite = m_market->suite;
    std::string reply =
        co_await suite.request.GetText(suite.config.setting(defaults::RediffMoney) + "/money1/currentstatus.php",
                                       "companycode=" + text::replace(iName, "&", "-"), 20);
    // Commas separate the fields and the thousands inside the numbers; only the former stand between quotes.
    reply = text::replace(text::replace(reply, "\"", "'"), "','", ";");
    reply = without(text::replace(without(reply, {","}), ";", ","), {"'"});
    if (reply.size() <= 50)
        co_return false;
    auto number = [&reply](std::string_view key) { return text::strictNumber(replyValue(reply, key)); };
    double volume = number("Volume");
    double close = number("PrevClose");
    double change = number("Change");
    double yearHigh = number("FiftyTwoWeekHigh");
    double yearLow = number("FiftyTwoWeekLow");
    if (!takeQuote(number("LastTradedPrice"), number("High"), number("Low")))
        co_return false;
    ActualVolume = volume;
    dVolume = wtVolume = volume / text::lakh;
    dClose = close;
    dChange = change;
    dChangePerc = Perc(Price, dClose);
    d52WH = yearHigh;
    d52WHPerc = Perc(Price, d52WH);
    d52WL = yearLow;
    d52WLPerc = Perc(Price, d52WL);
    co_return true;
}

Task<bool> Script::UpdateUsingYahooV11()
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
        co_return false; // It knows the last day's price only.
    co_return takeYahooQuote(day);
}

Task<bool> Script::UpdateUsingYahooChartData()
{
    Suite& suite = m_market->suite;
    YahooName = suite.common.GetYahooSymbol(iName);
    co_return takeYahooQuote(
        quotes::readDay(co_await suite.request.GetText(suite.config.YahooChartUrl + YahooName, quotes::dayQuery, 10)));
}

bool Script::takeYahooQuote(const quotes::Day& quote)
{
    // YahooName is written for an address; the reply has a plain "&".
    if (quote.price <= 0 || (quote.symbol != iName + ".NS" && text::replace(quote.symbol, "&", "%26") != YahooName))
        return false;
    // A reply without a bar has a price and little else: what it doesn't tell stays.
    const auto take = [](double& field, double value) { field = value > 0 ? value : field; };
    take(dOpen, quote.open);
    take(dHigh, quote.high);
    take(dLow, quote.low);
    take(dClose, quote.close);
    Price = quote.price;
    if (quote.open > 0 || quote.shares > 0)
        dVolume = quote.shares / text::lakh;
    RefreshPrOPerc();
    return true;
}
