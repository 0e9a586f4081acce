#pragma once
// The trade books that the broker exports, as rows of the import list.

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/spreadsheet/Cell.h"
#include "platform/text/Dates.h"
#include "platform/text/Error.h"

namespace portfolio {

struct TradeBookFile {
    /// The columns of the import list.
    enum Column {
        name,
        isin,
        date,
        exchange,
        segment,
        series,
        side,
        auction,
        quantity,
        price,
        tradeID,
        orderID,
        time,
        account,
        columns
    };
    struct Row {
        bool isBuy = false; // any other row has no cell but the account
        std::array<std::string, columns> cells;
    };

    std::vector<Row> rows;
    int lines = 0;                // that were read
    std::optional<Error> failure; // why the reading ended after `rows`
};

/// Reads the current layout and the older one; any other text has no rows.
TradeBookFile readTradeBookCsv(std::string_view csv, const std::string& account);

/// A workbook's first sheet, from A1 on and `sheetColumns` wide: the client's id, then the current layout from column
/// B.
TradeBookFile readTradeBookSheet(const spreadsheet::Rows& sheet);
inline constexpr int sheetColumns = 14;

/// The client's id in "tradebook-AB1234-EQ.csv"; `otherwise` for a name without "-".
std::string accountInFileName(std::string_view fileName, const std::string& otherwise);

// Each reads one cell; an error when it holds no such value.
Moment dateIn(std::string_view cell);
std::int64_t tradeIdIn(std::string_view cell);

}
