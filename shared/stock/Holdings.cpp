#include "shared/stock/Holdings.h"

#include "platform/text/Csv.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace {

std::size_t columnOf(const text::CsvRow& headings, std::string_view heading, std::size_t usual)
{
    for (std::size_t column = 0; column < headings.size(); ++column) {
        if (text::equalNoCase(headings[column], heading))
            return column;
    }
    return usual;
}

/// The figure in that column, without the commas between its thousands; empty where the row is too short.
std::string figureIn(const text::CsvRow& row, std::size_t column)
{
    return column < row.size() ? text::replace(row[column], ",", "") : std::string();
}

}

std::vector<Holding> holdingsIn(std::string_view csv)
{
    const std::vector<text::CsvRow> rows = text::csvRows(csv);
    if (rows.empty())
        return {};
    const std::size_t symbol = columnOf(rows.front(), "Instrument", 0);
    const std::size_t lastPrice = columnOf(rows.front(), "LTP", 3);
    const std::size_t dayChange = columnOf(rows.front(), "Day chg.", 7);

    std::vector<Holding> holdings;
    for (auto row = rows.begin() + 1; row != rows.end() && !row->empty(); ++row) {
        const std::optional<double> price = text::number(figureIn(*row, lastPrice));
        if (price && symbol < row->size() && !(*row)[symbol].empty())
            holdings.push_back({(*row)[symbol], *price, text::leadingNumber(figureIn(*row, dayChange))});
    }
    return holdings;
}
