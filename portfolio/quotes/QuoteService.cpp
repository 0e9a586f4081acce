#include "portfolio/quotes/QuoteService.h"

#include <set>

#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/ExchangePages.h"
#include "shared/settings/Suite.h"

namespace portfolio {

namespace {

constexpr std::string_view section = "Settings";

/// Begins the name of the cache's file, and the key of the setting with the time of its prices.
std::string cacheName(QuoteCache cache)
{
    return cache == QuoteCache::boxes ? "boxData" : "paperData";
}

}

std::string QuoteService::mappingFile() const
{
    return m_suite.config.foxDir() + "yo-mapping.ini";
}

std::string QuoteService::mappedSymbol(std::string_view name) const
{
    const std::string mapped = m_suite.common.ReadIniValue(name, section, mappingFile());
    // Older versions have also mapped indices to the BSE, which has none of these.
    const bool isLost = mapped.starts_with('^') && mapped.ends_with(".BO");
    return mapped.empty() || isLost ? symbolOf(name) : text::replace(mapped, "%26", "&");
}

std::string QuoteService::GetYahooName(std::string_view name) const
{
    return Common::URLEncode(mappedSymbol(name));
}

std::string QuoteService::GetYahooUrl(const Names& names) const
{
    std::string url = m_suite.config.setting(defaults::YahooApi) + "/v7/finance/quote?symbols=";
    std::set<std::string> asked;
    for (const std::string& name : names)
        if (const std::string symbol = GetYahooName(name); asked.insert(text::upper(symbol)).second)
            url += symbol + ",";
    return url;
}

Task<std::string> QuoteService::ask(std::string address)
{
    std::string reply;
    try {
        reply = co_await m_request.GetYahooData(address);
    } catch (const Error& error) {
        m_suite.common.WriteLog("Quotes: " + error.description());
    }
    if (reply.empty())
        m_suite.config.YahooCrumb.clear(); // The access code may have run out.
    co_return reply;
}

Task<Quotes> QuoteService::fetch(Names names, QuoteCache cache)
{
    if (names.empty())
        co_return Quotes();
    co_await m_suite.marketTime.confirm();
    const std::string reply = co_await ask(GetYahooUrl(names));
    const std::optional<Moment> time = m_suite.marketTime.timeOfQuotes();
    Quotes quotes = quotesIn(reply, time);
    if (!quotes.empty()) {
        files::replace(m_suite.config.foxDir() + cacheName(cache) + ".txt", reply);
        m_suite.common.WriteIniValue(cacheName(cache) + "Time", time ? text::fromNumber(text::seconds(*time)) : "",
                                     section);
    }
    co_return quotes;
}

Quotes QuoteService::quotesIn(std::string_view reply, const std::optional<Moment>& fetched) const
{
    Quotes bySymbol = readQuotes(reply);
    for (auto& [name, quote] : bySymbol)
        if (quote.day == 0)
            quote.day = dayOf(fetched);
    Quotes quotes = bySymbol;
    for (const auto& [name, symbol] : files::iniSection(mappingFile(), section)) {
        const auto quote = bySymbol.find(nameOf(text::upper(mappedSymbol(name))));
        // Without a quote for the symbol that the name is mapped to, a quote under the name is another stock's.
        if (quote == bySymbol.end())
            quotes.erase(name);
        else
            quotes.insert_or_assign(name, quote->second);
    }
    return quotes;
}

Quotes QuoteService::cached(QuoteCache cache) const
{
    return quotesIn(files::readOrEmpty(m_suite.config.foxDir() + cacheName(cache) + ".txt"), cachedAt(cache));
}

std::optional<Moment> QuoteService::cachedAt(QuoteCache cache) const
{
    const std::optional<double> seconds = text::number(m_suite.common.ReadIniValue(cacheName(cache) + "Time", section));
    return seconds ? std::optional(text::fromSeconds(text::whole(*seconds))) : std::nullopt;
}

Task<void> QuoteService::buildMapping(Names names)
{
    // The index tells a service that knows none of these stocks from one that gives nothing at all.
    const Quotes answered = readQuotes(co_await ask(GetYahooUrl(names) + Common::URLEncode("^NSEI") + ","));
    if (answered.empty())
        throw Error(errors::network, "No quotes came. The mapping stays as it is.");

    files::IniEntries entries;
    for (const std::string& name : names)
        if (!answered.contains(name) && text::equalNoCase(mappedSymbol(name), name + ".NS"))
            entries.emplace_back(name, name + ".BO");
    for (std::string name : {"SANWARIA", "MANAKSTELTD"})
        entries.emplace_back(name, name + ".BO");
    files::writeIni(mappingFile(), section, entries);
}

Task<void> QuoteService::registerUrl(Names names, std::string file)
{
    const std::string reply = co_await m_suite.request.PostForText(
        m_suite.config.WebUrl() + "ng/reg.php", "file=" + file, "data=" + Common::URLEncode(GetYahooUrl(names)));
    // Error pages come with status 200 too.
    if (text::trim(reply) != "OK")
        throw Error(errors::server, "The server has not stored the address.");
}

Task<Quotes> QuoteService::fetchFunds()
{
    const Quotes values = readFundValues(
        co_await m_suite.request.GetText(m_suite.config.setting(defaults::Amfi) + "/spages/NAVAll.txt", {}, 60));
    if (values.empty())
        throw Error(errors::network, "No fund values came.");
    Quotes funds;
    for (const auto& [code, name] : files::iniSection(m_suite.config.foxDir() + "mf-mapping.ini", section))
        if (const auto value = values.find(code); value != values.end() && !name.empty())
            funds.insert_or_assign(name, value->second);
    co_return funds;
}

}
