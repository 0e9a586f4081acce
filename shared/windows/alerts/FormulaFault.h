#pragma once
// What is wrong with a formula, in terms of the text that the user typed. The evaluator knows only the rewritten one.

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

class Script;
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

/// A fault of the whole text, narrowed to its word when that stands in the text exactly once.
FormulaFault placeFault(const expression::FormulaError& error, std::string_view rewritten, std::string_view typed);

/// Tries a formula as typed, its lines ended by CR LF, on one stock. Nothing when it gives True or False.
std::optional<FormulaFault> findFormulaFault(const Scripts& scripts, const Script& stock, std::string_view formula);
