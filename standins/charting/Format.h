#pragma once
// A format file: its line $FORMAT says which fields the rows of an import file have. What its other lines say is the
// same in all that the feed writes: the first line is skipped, commas separate the fields, and new tickers are added.

#include <optional>

#include "standins/charting/Quotations.h"

namespace charting {

class Format
{
public:
    /// Takes the file's text. An error when it names an unknown field, or lacks the ticker, the date or the close.
    explicit Format(std::string_view definition);

    struct Row {
        std::string_view ticker; // a part of the line
        Quotation quotation;
    };
    /// Prices that the format doesn't have are the close.
    std::optional<Row> read(std::string_view line) const;

private:
    enum Field { ticker, date, time, open, high, low, close, volume, fieldCount };

    std::optional<std::size_t> m_places[fieldCount];
    std::size_t m_width = 0;
};

}
