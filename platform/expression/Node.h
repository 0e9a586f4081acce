#pragma once
// One step of a compiled formula. Steps whose type is known answer in that type without making a Value.

#include <cstring>
#include <memory>

#include "platform/expression/Expression.h"

namespace expression {

/// The objects of an evaluation, in the order of the scope; the language's own functions are the last.
using Objects = const void* const*;

/// A piece of a formula, as error messages name it.
inline std::string quoted(std::string_view piece)
{
    return "\"" + std::string(piece) + "\"";
}

/// Kept out of `located`, which would be slower with it inside.
[[noreturn]] void failAt(std::size_t place, const Error& error);

/// Runs `compute`, and gives its errors their place in the formula.
template <class Compute>
decltype(auto) located(std::size_t place, Compute compute)
{
    try {
        return compute();
    } catch (const Error& error) {
        failAt(place, error);
    }
}

/// Where a number stands in an object of the scope.
struct Field {
    std::size_t index;
    std::ptrdiff_t offset;

    double operator()(Objects objects) const
    {
        double value;
        std::memcpy(&value, static_cast<const char*>(objects[index]) + offset, sizeof value);
        return value;
    }
};

struct Node {
    Node(Type type, std::size_t place) : type(type), place(place) {}
    virtual ~Node() = default;

    virtual Value value(Objects objects) const = 0;
    virtual double number(Objects objects) const
    {
        const Value result = value(objects);
        return located(place, [&] { return result.toNumber(); });
    }
    virtual bool truth(Objects objects) const
    {
        const Value result = value(objects);
        return located(place, [&] { return result.toBoolean(); });
    }
    bool isNumeric() const { return type == Type::number || type == Type::boolean; }
    /// The number that stands in an object of the scope.
    virtual const Field* field() const { return nullptr; }
    /// The value, where it is the same in every evaluation.
    virtual const Value* constant() const { return nullptr; }

    Type type;
    std::size_t place;
    int height = 1;                     // of the tree below: evaluating takes stack for each level
    const Class* objectClass = nullptr; // of an object, where it is known
};

using NodePtr = std::unique_ptr<Node>;

struct NumberNode : Node {
    explicit NumberNode(std::size_t place) : Node(Type::number, place) {}
    Value value(Objects objects) const final { return number(objects); }
    bool truth(Objects objects) const final { return number(objects) != 0; }
};

struct BooleanNode : Node {
    explicit BooleanNode(std::size_t place) : Node(Type::boolean, place) {}
    Value value(Objects objects) const final { return truth(objects); }
    double number(Objects objects) const final { return truth(objects) ? -1 : 0; }
};

class Constant final : public Node
{
public:
    Constant(Value value, std::size_t place) : Node(value.type(), place), m_value(std::move(value))
    {
        if (isNumeric())
            m_number = m_value.toNumber();
    }
    Value value(Objects) const override { return m_value; }
    double number(Objects objects) const override { return isNumeric() ? m_number : Node::number(objects); }
    const Value* constant() const override { return &m_value; }

private:
    Value m_value;
    double m_number = 0;
};

}
