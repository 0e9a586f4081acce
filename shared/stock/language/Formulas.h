#pragma once
// Formulas over one stock record. Each is compiled at its first use and kept, so that a filter over all stocks costs a
// look-up and the arithmetic. One object serves a program; evaluations may run inside one another.

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

#include "platform/expression/Expression.h"
#include "platform/text/Error.h"

class Script;

namespace language {

class Formulas
{
public:
    /// `record` is what formulas may name on a `Script`.
    explicit Formulas(const expression::Class& record);
    Formulas(const Formulas&) = delete;

    /// `language::FormatScript`, remembered: for callers that rewrite the same formula for every stock.
    std::string FormatScript(std::string_view formula, bool administrator);

    /// For a program with words of its own: `rewriting` takes the place of `language::FormatScript`.
    using Rewriting = std::string (*)(std::string_view formula, bool administrator);
    void rewriteWith(Rewriting rewriting);

    // These take a rewritten formula. What is wrong with it, or with this record, is an `expression::FormulaError`.

    bool ExecuteSQL(const Script& record, std::string_view formula);
    std::string Eval(const Script& record, std::string_view formula);
    /// For a loop over all stocks, which so learns of a broken formula once and not at each of them.
    std::shared_ptr<const expression::Expression> compile(std::string_view formula);

    /// Whether `formula`, with the period's number in place of each "???", holds for one period from `first` to `last`,
    /// or for all of them. Can't be used inside itself: the outer one takes every "???".
    bool ScriptExists(const Script& record, std::string_view formula, int first, int last, bool all);

private:
    struct TextHash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    template <class T>
    using ByText = std::unordered_map<std::string, T, TextHash, std::equal_to<>>;
    /// What compiling a formula gave, be it an error: the next stock needs no second try.
    using Compiled = std::variant<expression::Expression, expression::FormulaError>;

    std::shared_ptr<const Compiled> compiled(std::string_view formula);

    std::vector<expression::Member> m_words; // the record's; those that the rewriting changes are here under both names
    const expression::Class m_record;
    ByText<std::shared_ptr<const Compiled>> m_compiled;
    Rewriting m_rewriting;
    ByText<std::string> m_rewritten[2]; // without and with the administrator's words
};

/// False also where the formula can't be computed: it divides by the volume of a stock that hasn't traded, say.
inline bool isMetBy(const Script& stock, const expression::Expression& formula)
{
    try {
        return formula.holds(stock);
    } catch (const Error&) {
        return false;
    }
}

}
