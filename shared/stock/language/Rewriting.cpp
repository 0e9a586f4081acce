#include "shared/stock/language/Rewriting.h"

#include <algorithm>
#include <span>
#include <vector>

#include "platform/text/Text.h"
#include "shared/stock/language/Families.h"
#include "shared/stock/language/Words.h"

namespace language {

namespace {

constexpr int mostDays = 60;
constexpr int mostMinutes = 375;

void replaceAll(Draft& draft, std::span<const Replacement> rows)
{
    for (const Replacement& row : rows)
        draft.replace(row);
}

/// Each line is a condition, and all of them must hold.
std::string joinLines(std::string_view formula)
{
    if (!text::contains(formula, "\r\n"))
        return std::string(formula);
    std::vector<std::string> conditions;
    for (std::string_view line : text::split(formula, "\r\n")) {
        if (!text::trim(line).empty())
            conditions.push_back("(" + std::string(line) + ")");
    }
    return text::join(conditions, " & ");
}

/// "a && b" and "a & & b" are "a & b": some editors join conditions with two signs.
std::string joinAnds(std::string_view formula)
{
    std::string result;
    for (char c : formula) {
        if (c == '&' && text::trim(result).ends_with('&'))
            result.resize(result.rfind('&'));
        result += c;
    }
    return result;
}

/// The sign in a stock's name is no And: "M&M". Written as "|", it comes out as it was. A text in quotes with a
/// comparison or a call in it is a formula, for ScriptExists.
std::string keepNames(std::string formula)
{
    std::size_t open = formula.find('"');
    while (open != std::string::npos) {
        const std::size_t close = std::min(formula.find('"', open + 1), formula.size());
        const std::string_view quoted = std::string_view(formula).substr(open, close - open);
        if (quoted.find_first_of("<>=(?") == std::string_view::npos)
            std::replace(formula.begin() + open, formula.begin() + close, '&', '|');
        open = formula.find('"', close + 1);
    }
    return formula;
}

/// "5DMA+12" is found before "5DMA+1", since the numbers count down.
void expandSignedDays(Draft& draft, const Replacement& row)
{
    const std::string word = text::lower(row.pattern);
    for (int days = mostDays; days > 0 && (draft.contains(word + "+") || draft.contains(word + "-")); --days) {
        const std::string number = std::to_string(days);
        draft.replace(word + "+" + number, "(" + std::string(row.replacement) + " = " + number + ")");
        draft.replace(word + "-" + number, "(" + std::string(row.replacement) + " = -" + number + ")");
    }
}

/// "Vol5" is the volume of the minute four before the current one.
void expandVolumeLookback(Draft& draft)
{
    for (int minute = mostMinutes; minute > 0; --minute) {
        const std::string number = std::to_string(minute);
        draft.replace("vol" + number, "Vol(-" + number + ")");
    }
}

}

std::string FormatScript(std::string_view formula, bool administrator)
{
    // The blank lets words that begin with one match at the start, too.
    Draft draft(" " + joinAnds(keepNames(joinLines(formula))));
    replaceAll(draft, plainWords);
    for (const Replacement& row : signedCounts)
        expandSignedDays(draft, row);
    expandFamilies(draft);
    replaceAll(draft, signals);
    replaceAll(draft, names);
    if (administrator)
        replaceAll(draft, intradayCalls);
    draft.replace({"  ", " ", "  "});
    draft.replace("|", "&");
    if (administrator)
        replaceAll(draft, intradayIndicators);
    expandVolumeLookback(draft);
    replaceAll(draft, damagedNames);
    draft.replace("%", "Perc");
    return draft.text();
}

}
