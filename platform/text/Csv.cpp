#include "platform/text/Csv.h"

#include <algorithm>

#include "platform/text/Text.h"

namespace text {

namespace {

bool skip(std::string_view& csv, char letter)
{
    const bool found = csv.starts_with(letter);
    if (found)
        csv.remove_prefix(1);
    return found;
}

std::string_view takeUpTo(std::string_view& csv, std::string_view letters)
{
    const std::string_view taken = csv.substr(0, std::min(csv.find_first_of(letters), csv.size()));
    csv.remove_prefix(taken.size());
    return taken;
}

std::string takeField(std::string_view& csv)
{
    while (skip(csv, ' ')) {
    }
    std::string field;
    for (bool first = true; skip(csv, '"'); first = false) {
        if (!first)
            field += '"';
        field += takeUpTo(csv, "\"");
        skip(csv, '"');
    }
    field += takeUpTo(csv, ",\r\n");
    return std::string(trim(field));
}

}

std::vector<CsvRow> csvRows(std::string_view csv)
{
    std::vector<CsvRow> rows;
    while (!csv.empty()) {
        CsvRow& row = rows.emplace_back();
        if (csv.front() != '\r' && csv.front() != '\n') {
            do
                row.push_back(takeField(csv));
            while (skip(csv, ','));
        }
        skip(csv, '\r');
        skip(csv, '\n');
    }
    return rows;
}

}
