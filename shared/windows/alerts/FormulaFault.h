#pragma once
// What is wrong with a formula, in terms of the text that the user typed. The evaluator knows only what
// `Scripts::FormatScript` made of it, the rewritten formula.

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

class Scripts;
namespace expression {
class FormulaError;
}

struct FormulaFault {
    std::string description; // names the word at fault
    std::size_t begin = 0;   // in bytes of the typed text: the word, or the line or text that holds it
    std::size_t length = 0;

    /// For the message box.
    std::string message() const;
};

enum class Wanted { condition, value };

/// Tries a rewritten formula on one stock after the other until one has a result. An error when it doesn't compile, or
/// when all fail. A stock's figures say nothing against a formula: a young stock has a short history, and before the
/// open a division by the day's range fails on every one.
void tryFormula(const Scripts& scripts, std::string_view rewritten, Wanted wanted);

/// The evaluator's error as a fault of the typed text: of the word, when that stands there exactly once, else of the
/// whole text.
FormulaFault placeFault(const expression::FormulaError& error, std::string_view rewritten, std::string_view typed);

/// Tries a condition as typed, its lines ended by CR LF.
std::optional<FormulaFault> findFormulaFault(const Scripts& scripts, std::string_view formula);
