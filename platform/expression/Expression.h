#pragma once
// A formula, compiled once and evaluated on many objects. What it may name comes from outside:
//
//     constexpr expression::Class record = {"Script", members};
//     const expression::Named scope[] = {{"S", &record}};
//     expression::Expression condition("Price > S.dClose And DMA(20) < 100", scope);
//     for (const Script& script : scripts)
//         if (condition.holds(script)) …
//
// The language is one expression: numbers, texts in double quotes, True, False, Empty, Null, vbTab; operators from high
// to low ^, unary - and +, * and /, \, Mod, + and -, &, the comparisons, Not, And, Or, Xor; members of the named
// objects; and the pure functions of Functions.cpp. True counts as -1, though "condition = 1" asks whether it holds.
// Two slips that would hold for every object are refused: "100 < Price < 200" and "Price = 100 Or 200". A formula can't
// create, run, read or show anything: formulas come from others.

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "platform/expression/member.h"
#include "platform/expression/value.h"
#include "platform/text/Error.h"

namespace expression {

/// What is wrong with a formula, when it is compiled or evaluated; the description ends with the formula around the
/// place. Errors of member functions keep their number.
class FormulaError : public Error
{
public:
    FormulaError(int number, const std::string& description, std::size_t place)
        : Error(number, description), m_place(place)
    {
    }
    std::size_t place() const { return m_place; } // the byte of the formula's text, from 0

private:
    std::size_t m_place;
};

/// An object that a formula can name. Its members can also be named without it; where two objects have the same member,
/// the first object's counts.
struct Named {
    std::string_view name;
    const Class* type;
};

struct Node;
struct Functions;
extern const Functions functions; // those that every formula knows; they belong to no object

class Expression
{
public:
    /// Binds every name: an unknown one is an error here, and not only on the first object. The classes must outlive
    /// the expression.
    Expression(std::string_view text, std::span<const Named> scope);
    Expression(Expression&&) noexcept;
    Expression& operator=(Expression&&) noexcept;
    ~Expression();

    // Each takes one object for every name of the scope, in its order. Evaluations may run inside one another.

    /// The value as a Boolean: any number but 0 is true.
    template <class... Object>
    bool holds(const Object&... objects) const
    {
        const void* const pointers[] = {static_cast<const void*>(&objects)..., &functions};
        return holdsFor(pointers);
    }
    template <class... Object>
    Value value(const Object&... objects) const
    {
        const void* const pointers[] = {static_cast<const void*>(&objects)..., &functions};
        return valueFor(pointers);
    }

private:
    bool holdsFor(const void* const* objects) const;
    Value valueFor(const void* const* objects) const;

    std::string m_text;
    std::unique_ptr<const Node> m_root;
};

}
