#pragma once
// Where the prices of all windows come from. Names are asked for as `symbolOf` says, unless fox/yo-mapping.ini has
// another symbol; funds are known by the codes of fox/mf-mapping.ini.

#include "portfolio/quotes/Quotes.h"
#include "shared/exchange/Request2.h"

namespace portfolio {

/// The file that keeps the last good reply. The trackers and the paper trades share one.
enum class QuoteCache { boxes, paper };

class QuoteService
{
public:
    explicit QuoteService(Suite& suite) : m_suite(suite), m_request(suite) {}

    std::string GetYahooName(std::string_view name) const; // as it stands in an address
    std::string GetYahooUrl(const Names& names) const;     // each symbol once

    /// Asks for all names in one request. Empty when no quotes came: then the cache stays as it is.
    Task<Quotes> fetch(Names names, QuoteCache cache);
    Quotes cached(QuoteCache cache) const;
    /// The time of the cached prices, by the market's clock; nothing when it is unknown.
    std::optional<Moment> cachedAt(QuoteCache cache) const;

    /// Maps the names that the service doesn't know at the NSE to the BSE. An error when it doesn't answer.
    Task<void> buildMapping(Names names);
    /// Leaves the address of these quotes on the maker's server; an error when that refuses.
    Task<void> registerUrl(Names names, std::string file);

    /// The values of the mapped funds, by their names. An error when no list came.
    Task<Quotes> fetchFunds();

private:
    /// The quotes of a reply, also by the names that are mapped to their symbols. A quote without a day gets that of
    /// `fetched`.
    Quotes quotesIn(std::string_view reply, const std::optional<Moment>& fetched) const;
    std::string mappingFile() const;
    std::string mappedSymbol(std::string_view name) const;
    Task<std::string> ask(std::string address);

    Suite& m_suite;
    Request2 m_request;
};

}
