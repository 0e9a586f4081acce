#include "platform/spreadsheet/Cell.h"

#include <cmath>

#include "platform/text/Numbers.h"

namespace spreadsheet {

std::string textOf(const Cell& cell)
{
    constexpr double largestExact = 1LL << 53;
    if (const auto* words = std::get_if<std::string>(&cell))
        return *words;
    if (const auto* when = std::get_if<Moment>(&cell))
        return text::format(*when, "YYYY-MM-DD") + "T" + text::format(*when, "hh:mm:ss");
    if (const auto* number = std::get_if<double>(&cell)) {
        const bool isWhole = std::abs(*number) <= largestExact && *number == std::trunc(*number);
        return isWhole ? text::fromNumber(text::whole(*number)) : text::fromNumber(*number);
    }
    return {};
}

std::string columnName(int column)
{
    return column < 1 ? "" : columnName((column - 1) / 26) + static_cast<char>('A' + (column - 1) % 26);
}

}
