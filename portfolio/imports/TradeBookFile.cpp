#include "portfolio/imports/TradeBookFile.h"

#include <charconv>

#include "platform/files/Files.h"
#include "platform/text/Csv.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "portfolio/store/Names.h"

namespace portfolio {

namespace {

using Row = TradeBookFile::Row;
using enum TradeBookFile::Column;

constexpr std::size_t longestScrap = 20; // a line up to this length holds no trade
constexpr std::size_t accountLength = 6;

void needFields(const text::CsvRow& fields, std::size_t count)
{
    if (fields.size() < count)
        throw Error(errors::outOfRange, "The line is incomplete.");
}

void setAmounts(Row& row, std::string_view units, std::string_view rupees, bool fund)
{
    const double count = text::strictNumber(units);
    row.cells[quantity] = fund ? text::fixed(count, 4) : text::fromNumber(text::whole(count));
    row.cells[price] = text::fixed(text::strictNumber(rupees), fund ? 4 : 2);
}

// symbol, isin, trade_date, exchange, segment, series, trade_type, auction, quantity, price, trade_id, order_id,
// order_execution_time
Row currentLayout(const text::CsvRow& fields)
{
    needFields(fields, 13);
    Row row{.isBuy = text::equalNoCase(fields[side], "buy")};
    if (!row.isBuy)
        return row;
    for (auto column : {isin, exchange, segment, series, side, tradeID, orderID})
        row.cells[column] = fields[column];
    row.cells[name] = CleanSymbol(fields[name]);
    row.cells[date] = text::format(dateIn(fields[date]), "YYYY-MM-DD");
    row.cells[TradeBookFile::time] = text::piece(fields[TradeBookFile::time], 'T', 1);
    setAmounts(row, fields[quantity], fields[price], hasFourDecimals(row.cells[name]));
    return row;
}

// trade id, date and time, type, symbol, -, quantity, price
Row olderLayout(const text::CsvRow& fields)
{
    needFields(fields, 7);
    Row row{.isBuy = text::equalNoCase(fields[2], "buy")};
    if (!row.isBuy)
        return row;
    const Moment when = dateIn(fields[1]);
    row.cells[name] = CleanSymbol(fields[3]);
    row.cells[date] = text::format(when, "YYYY-MM-DD");
    row.cells[TradeBookFile::time] = text::format(when, "hh:mm:ss");
    row.cells[exchange] = "NSE";
    row.cells[segment] = "EQ";
    row.cells[side] = "buy";
    row.cells[tradeID] = row.cells[orderID] = fields[0];
    setAmounts(row, fields[5], fields[6], false);
    return row;
}

}

TradeBookFile readTradeBookCsv(std::string_view csv, const std::string& client)
{
    const auto layout = csv.starts_with("symbol")                         ? currentLayout
                        : text::equalNoCase(csv.substr(0, 8), "trade id") ? olderLayout
                                                                          : nullptr;
    TradeBookFile file;
    if (!layout)
        return file;
    const std::vector<std::string_view> lines = files::linesIn(csv, files::EmptyLines::stop);
    try {
        for (auto line = lines.begin() + 1; line != lines.end(); ++line) {
            ++file.lines;
            if (line->size() <= longestScrap)
                continue;
            file.rows.push_back(layout(text::csvRows(*line).front()));
            file.rows.back().cells[account] = client;
        }
    } catch (const Error& error) {
        file.failure = Error(error.number(), "line " + std::to_string(file.lines + 1) + ": " + error.description());
    }
    return file;
}

TradeBookFile readTradeBookSheet(const spreadsheet::Rows& sheet)
{
    constexpr int headingRows = 15;
    TradeBookFile file;
    std::string client;
    for (int number = 1; const spreadsheet::Row& cells : sheet) {
        text::CsvRow fields;
        for (std::size_t column = 1; column < sheetColumns; ++column)
            fields.push_back(textOf(cells.at(column)));
        if (const auto* day = std::get_if<Moment>(&cells[date + 1]))
            fields[date] = text::format(*day, "YYYY-MM-DD");

        if (fields[0] == "Client ID") {
            client = fields[1];
        } else if (text::date(fields[date])) {
            ++file.lines;
            fields[side] = text::lower(fields[side]);
            try {
                file.rows.push_back(currentLayout(fields));
            } catch (const Error& error) {
                file.failure = Error(error.number(), "row " + std::to_string(number) + ": " + error.description());
                break;
            }
            file.rows.back().cells[account] = client;
        } else if (number > headingRows && fields[0].empty()) {
            break;
        }
        ++number;
    }
    return file;
}

std::string accountInFileName(std::string_view fileName, const std::string& otherwise)
{
    if (!text::contains(fileName, "-"))
        return otherwise;
    return text::replaceNoCase(text::piece(fileName, '-', 1), ".csv", "").substr(0, accountLength);
}

Moment dateIn(std::string_view cell)
{
    if (const std::optional<Moment> when = text::date(cell))
        return *when;
    throw Error(errors::typeMismatch, "\"" + std::string(cell) + "\" is no date.");
}

std::int64_t tradeIdIn(std::string_view cell)
{
    std::int64_t id = 0;
    const auto [end, fault] = std::from_chars(cell.data(), cell.data() + cell.size(), id);
    if (fault != std::errc() || end != cell.data() + cell.size())
        throw Error(errors::typeMismatch, "\"" + std::string(cell) + "\" is no trade id.");
    return id;
}

}
