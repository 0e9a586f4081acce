#include "standins/charting/Format.h"

#include <algorithm>

#include "platform/files/Files.h"
#include "platform/text/Dates.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace charting {

Format::Format(std::string_view definition)
{
    constexpr std::string_view known[fieldCount] = {"ticker", "date_ymd", "time",  "open",
                                                    "high",   "low",      "close", "volume"};
    constexpr std::string_view word = "$FORMAT ";
    for (const std::string_view line : files::linesIn(definition, files::EmptyLines::skip)) {
        if (!line.starts_with(word))
            continue;
        for (const std::string_view name : text::split(line.substr(word.size()), ",")) {
            const auto* field = std::ranges::find(known, text::lower(text::trim(name)));
            if (field == std::end(known))
                throw Error(errors::syntax, "The format has an unknown field: " + std::string(name));
            m_places[field - known] = m_width++;
        }
    }
    if (!m_places[ticker] || !m_places[date] || !m_places[close])
        throw Error(errors::syntax, "The format needs a ticker, a date and a close");
}

std::optional<Format::Row> Format::read(std::string_view line) const
{
    const std::vector<std::string_view> pieces = text::split(line, ",");
    if (pieces.size() != m_width)
        return {};
    const auto field = [&](Field which, std::string_view missing = {}) {
        return m_places[which] ? text::trim(pieces[*m_places[which]]) : missing;
    };
    const auto when = text::date(std::string(field(date)) + " " += field(time, "00:00"), "YYYY/MM/DD HH:NN");
    if (!when || field(ticker).empty())
        return {};

    Row row{field(ticker), {text::minutes(*when)}};
    Quotation& bar = row.quotation;
    const std::pair<Field, double*> figures[] = {
        {open, &bar.open}, {high, &bar.high}, {low, &bar.low}, {close, &bar.close}, {volume, &bar.volume}};
    for (const auto& [which, figure] : figures) {
        const std::optional<double> number = text::number(field(which, which == volume ? "0" : field(close)));
        if (!number)
            return {};
        *figure = *number;
    }
    return row;
}

}
