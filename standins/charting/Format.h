#pragma once
// A format file: which fields the rows of an import file have. Of its lines, $FORMAT, $SKIPLINES, $SEPARATOR and
// $AUTOADD count.

#include <optional>

#include "standins/charting/Quotations.h"

namespace charting {

class Format
{
public:
    /// Takes the file's text. An error when it names an unknown field, or lacks the ticker, the date or the close.
    explicit Format(std::string_view definition);

    struct Row {
        std::string_view ticker; // in the line
        Quotation quotation;
    };
    /// Prices that the format doesn't have are the close.
    std::optional<Row> read(std::string_view line) const;

    std::size_t skipLines = 0;
    bool autoAdd = false; // else the rows of unknown tickers are passed over

private:
    enum Field { ticker, date, time, open, high, low, close, volume, fieldCount };
    void takeFields(std::string_view names);

    std::optional<std::size_t> m_places[fieldCount];
    std::size_t m_width = 0;
    std::string m_separator = ",";
};

}
