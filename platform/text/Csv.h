#pragma once
// Comma-separated files as brokers and exchanges write them.

#include <string>
#include <string_view>
#include <vector>

namespace text {

using CsvRow = std::vector<std::string>;

/// The rows with their fields, which lose the blanks around them. A field in quotes may hold commas, line breaks and
/// doubled quotes. An empty line is a row without fields.
std::vector<CsvRow> csvRows(std::string_view csv);

}
