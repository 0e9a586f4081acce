#include "platform/expression/Expression.h"

#include <algorithm>
#include <vector>

#include "platform/expression/Characters.h"
#include "platform/expression/Functions.h"
#include "platform/expression/Parser.h"
#include "platform/text/Text.h"

namespace expression {

namespace {

/// The formula around a place. Users have often written something else, which was rewritten into this: they see what
/// became of their words.
std::string excerpt(std::string_view formula, std::size_t place)
{
    constexpr std::size_t before = 30;
    constexpr std::size_t after = 50;
    std::size_t begin = place > before ? place - before : 0;
    std::size_t end = std::min(place + after, formula.size());
    while (begin > 0 && continuesCharacter(formula[begin]))
        --begin;
    while (end < formula.size() && continuesCharacter(formula[end]))
        ++end;
    return (begin > 0 ? "…" : "") + std::string(text::trim(formula.substr(begin, end - begin))) +
           (end < formula.size() ? "…" : "");
}

[[noreturn, gnu::noinline]] void explain(std::string_view formula, const FormulaError& error)
{
    throw FormulaError(error.number(), error.description() + ": " + excerpt(formula, error.place()), error.place());
}

template <class Use>
auto explained(const std::string& formula, Use use)
{
    try {
        return use();
    } catch (const FormulaError& error) {
        explain(formula, error);
    }
}

}

void failAt(std::size_t place, const Error& error)
{
    throw FormulaError(error.number(), error.description(), place);
}

Expression::Expression(std::string_view text, std::span<const Named> scope) : m_text(text)
{
    std::vector<Named> all(scope.begin(), scope.end());
    all.push_back({"", &Functions::type()});
    m_root = explained(m_text, [&] { return Parser(m_text, all).formula(); });
}

Expression::Expression(Expression&&) noexcept = default;
Expression& Expression::operator=(Expression&&) noexcept = default;
Expression::~Expression() = default;

bool Expression::holdsFor(const void* const* objects) const
{
    return explained(m_text, [&] { return m_root->truth(objects); });
}

Value Expression::valueFor(const void* const* objects) const
{
    return explained(m_text, [&] { return m_root->value(objects); });
}

}
