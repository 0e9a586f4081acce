#pragma once
// What is wrong with a formula, in terms of the text that the user typed. The evaluator knows only the rewritten one.

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

class Scripts;
namespace expression {
class FormulaError;
}

struct FormulaFault {
    std::string description; // names the word
    std::size_t begin = 0;   // the bytes of the typed text: the word, or its line where the rewriting changed the word
    std::size_t length = 0;

    /// For the message box.
    std::string message() const;
};

enum class Wanted { condition, value };

/// Tries a formula, as it was rewritten, on one stock after the other until one has a result. An error when it doesn't
/// compile, or when all fail. A stock's figures say nothing against a formula: a young stock has a short history, and
/// before the open a division by the day's range fails on every one.
void tryFormula(const Scripts& scripts, std::string_view rewritten, Wanted wanted);

/// A fault of the whole text, narrowed to its word when that stands in the text exactly once.
FormulaFault placeFault(const expression::FormulaError& error, std::string_view rewritten, std::string_view typed);

/// Tries a condition as typed, its lines ended by CR LF.
std::optional<FormulaFault> findFormulaFault(const Scripts& scripts, std::string_view formula);
