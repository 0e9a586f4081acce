#pragma once
// Brings the exchange's pre-open market into the stock records: `Price`, `dChange`, `dChangePerc`, and `dVolume`, which
// counts shares here.

#include <set>
#include <string>
#include <string_view>

#include "charttable/exchange/NseRequest.h"
#include "shared/exchange/Request2.h"

class Script;
class Scripts;

namespace charttable {

class PreOpen
{
public:
    PreOpen(Suite& suite, Scripts& scripts) : m_suite(suite), m_scripts(scripts), m_request(suite), m_nse(suite) {}

    /// The two indices, then the stocks. Gives what the user is to be told of a failure; empty when it worked.
    Task<std::string> RefreshPro();

    /// The exchange's table. Stocks that it lacks, or has no price for yet, keep their figures.
    void takeTable(std::string_view csv);

    /// Whether the record's figures are the pre-open market's. The others are still the last trading day's.
    bool hasPrice(const Script& stock) const { return m_priced.contains(&stock); }

private:
    /// Says nothing of a failure.
    Task<void> IndexPreOpen(std::string query, std::string name);

    Suite& m_suite;
    Scripts& m_scripts;
    Request2 m_request;
    NseRequest m_nse;
    std::set<const Script*> m_priced;
};

}
