#pragma once
// What the cells of a sheet hold.

#include <string>
#include <variant>
#include <vector>

#include "platform/text/Dates.h"

namespace spreadsheet {

/// A formula of the sheet that has no value: "#DIV/0!".
struct Faulty {
    bool operator==(const Faulty&) const = default;
};

/// An empty cell is the empty text. A `Moment` is a number that the sheet shows as a date or a time.
using Cell = std::variant<std::string, double, Moment, Faulty>;
using Row = std::vector<Cell>;
using Rows = std::vector<Row>;

/// Whole numbers keep all their digits; a moment is "2026-12-24T09:15:00"; a faulty cell is empty.
std::string textOf(const Cell& cell);

/// "A" for 1, "CU" for 99.
std::string columnName(int column);

}
