#include "charttable/exchange/PreOpen.h"

#include "charttable/exchange/DayFiles.h"
#include "platform/files/Files.h"
#include "platform/text/Numbers.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Scripts.h"

namespace charttable {

namespace {

enum Column { symbol, lastClose, indicative, change, changePerc, finalPrice, finalQuantity };

/// Fields in quotes, with commas between their thousands, become plain ones between apostrophes.
std::string CleanCsvLine(std::string_view csv)
{
    std::string text(csv);
    for (const std::string_view separator : {"\",\"", ",\"", "\","})
        text = text::replace(text, separator, "'");
    return text::replace(text::replace(text, "\"", ""), ",", "");
}

}

Task<std::string> PreOpen::RefreshPro()
{
    co_await IndexPreOpen("index=NIFTY%2050", "^NIFTY");
    co_await IndexPreOpen("index=NIFTY%20BANK", "^BANKNIFTY");
    int step = 1;
    try {
        const std::string csv =
            co_await m_nse.GetText(m_suite.config.setting(defaults::Nse) + "/api/market-data-pre-open?key=FO&csv=true");
        ++step;
        takeTable(csv);
        co_return "";
    } catch (const Error& error) {
        co_return "Error " + std::to_string(error.number()) + " (" + error.description() + ") " + std::to_string(step);
    }
}

void PreOpen::takeTable(std::string_view csv)
{
    constexpr std::size_t shortestLine = 30;
    const std::string table = CleanCsvLine(csv);
    if (!text::equalNoCase(table.substr(0, 6), "SYMBOL"))
        throw Error(errors::typeMismatch, "The exchange sent no prices");
    for (const std::string_view line : files::linesIn(table, files::EmptyLines::skip)) {
        const Fields fields(line, "'");
        if (line.size() < shortestLine || !m_scripts.Exists(fields[symbol]))
            continue;
        // The final price is "-" until the pre-open market has ended.
        double price = text::number(fields[finalPrice]).value_or(0);
        if (price <= 0)
            price = text::number(fields[indicative]).value_or(0);
        if (price <= 0)
            continue;
        Script& stock = m_scripts.Item(fields[symbol]);
        stock.dVolume = text::leadingNumber(fields[finalQuantity]);
        stock.Price = price;
        stock.dChange = text::leadingNumber(fields[change]);
        stock.dChangePerc = text::leadingNumber(fields[changePerc]);
        m_priced.insert(&stock);
    }
}

Task<void> PreOpen::IndexPreOpen(std::string query, std::string name)
{
    std::string reply;
    try {
        reply = co_await m_request.GetText(
            m_suite.config.nseUrl + "/live_market/dynaContent/live_analysis/pre_open/pomGetIndicesData.jsp", query, 60);
    } catch (const Error&) {
    }
    std::erase_if(reply, [](char c) { return c == '\n' || c == '\r' || c == ' ' || c == ','; });
    Script* index = m_scripts.find(name);
    const auto field = [&](int place) { return text::piece(reply, '|', place); };
    const double price = text::number(field(0)).value_or(0);
    if (!index || price <= 0)
        co_return;
    index->Price = price;
    index->dChange = text::leadingNumber(field(1));
    index->dChangePerc = text::leadingNumber(field(2));
    m_priced.insert(index);
}

}
