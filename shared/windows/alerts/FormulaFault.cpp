#include "shared/windows/alerts/FormulaFault.h"

#include <algorithm>
#include <cctype>

#include "platform/expression/Expression.h"
#include "shared/stock/Scripts.h"
#include "shared/stock/language/Formulas.h"

namespace {

bool isWordPart(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}

/// The word that begins at `place`; empty when none does.
std::string_view wordAt(std::string_view text, std::size_t place)
{
    if (place >= text.size() || (place > 0 && isWordPart(text[place - 1])))
        return {};
    text.remove_prefix(place);
    return {text.begin(), std::ranges::find_if_not(text, isWordPart)};
}

/// Compiles a formula. A column's heading may be a word that needs a number of days: RSI is RSI14 in a formula. The
/// error then gives that example.
std::shared_ptr<const expression::Expression> compiled(const Scripts& scripts, std::string_view rewritten)
{
    language::Formulas& formulas = *scripts.market().formulas;
    try {
        return formulas.compile(rewritten);
    } catch (const expression::FormulaError& error) {
        if (error.number() == errors::syntax)
            throw; // No word is at fault, and "14" alone would pass for the example.
        const std::string example = std::string(wordAt(rewritten, error.place())) + "14";
        try {
            formulas.compile(scripts.FormatScript(example));
        } catch (const Error&) {
            throw error;
        }
        throw expression::FormulaError(error.number(), error.description() + "\nThis works: " + example, error.place());
    }
}

std::optional<FormulaFault> faultOf(const Scripts& scripts, std::string_view typed)
{
    const std::string rewritten = scripts.FormatScript(typed);
    try {
        tryFormula(scripts, rewritten, Wanted::condition);
        return {};
    } catch (const expression::FormulaError& error) {
        return placeFault(error, rewritten, typed);
    }
}

}

void tryFormula(const Scripts& scripts, std::string_view rewritten, Wanted wanted)
{
    const auto formula = compiled(scripts, rewritten);
    std::optional<expression::FormulaError> firstFailure;
    for (const Script& stock : scripts) {
        try {
            if (wanted == Wanted::condition)
                formula->holds(stock);
            else
                formula->value(stock);
            return;
        } catch (const expression::FormulaError& error) {
            if (error.number() == errors::divisionByZero)
                return;
            if (!firstFailure)
                firstFailure = error;
        }
    }
    if (firstFailure)
        throw *firstFailure;
}

FormulaFault placeFault(const expression::FormulaError& error, std::string_view rewritten, std::string_view typed)
{
    const std::string_view word = wordAt(rewritten, error.place());
    std::vector<std::size_t> places;
    for (std::size_t place = 0; place < typed.size() && !word.empty(); ++place) {
        if (text::equalNoCase(wordAt(typed, place), word))
            places.push_back(place);
    }
    if (places.size() == 1)
        return FormulaFault{error.description(), places.front(), word.size()};
    return FormulaFault{error.description(), 0, typed.size()};
}

std::string FormulaFault::message() const
{
    return description + "\nError In Script.\nPlease check the syntex of the script and try again";
}

std::optional<FormulaFault> findFormulaFault(const Scripts& scripts, std::string_view formula)
{
    std::optional<FormulaFault> whole = faultOf(scripts, formula);
    if (!whole)
        return {};
    for (std::string_view line : text::split(formula, "\r\n")) {
        if (std::optional<FormulaFault> fault = faultOf(scripts, line)) {
            fault->begin += std::size_t(line.data() - formula.data());
            return fault;
        }
    }
    return whole;
}
