#include "shared/stock/language/Rewriting.h"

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

/// Stands for a name in quotes while the words around it are rewritten.
constexpr char nameMark = '\x1f';

/// Takes the names in quotes out of the formula: "IIFL" is no IIF, and the sign in "M&M" no And. A text with a
/// comparison or a call in it is a formula, for ScriptExists.
std::vector<std::string> takeNames(std::string& formula)
{
    std::vector<std::string> names;
    std::vector<std::string> pieces; // every second one stands in quotes
    for (std::string_view piece : text::split(formula, "\"")) {
        const bool isName = pieces.size() % 2 == 1 && piece.find_first_of("<>=(?") == std::string_view::npos;
        if (isName)
            names.push_back(text::replace(piece, "|", "&")); // older formulas write "|" for the sign
        pieces.push_back(isName ? std::string(1, nameMark) : std::string(piece));
    }
    formula = text::join(pieces, "\"");
    return names;
}

std::string putBack(const std::vector<std::string>& names, std::string formula)
{
    std::size_t place = 0;
    for (const std::string& name : names) {
        place = formula.find(nameMark, place);
        formula.replace(place, 1, name);
        place += name.size();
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
    std::string typed = joinLines(formula);
    const std::vector<std::string> quotedNames = takeNames(typed);
    // The blank lets words that begin with one match at the start, too.
    Draft draft(" " + joinAnds(typed));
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
    return putBack(quotedNames, draft.text());
}

}
