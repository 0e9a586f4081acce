#include "platform/expression/Operators.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <variant>

#include "platform/expression/Operations.h"
#include "platform/text/Text.h"

namespace expression {

namespace {

bool mayBeNull(const Node& node)
{
    return node.type == Type::any || node.type == Type::null;
}

// --- Steps. The parser tells them their height.

// A number as an operand: fields and literals are read without a step of their own.

struct Literal {
    double number;
    double operator()(Objects) const { return number; }
};

struct Step {
    NodePtr node;
    double operator()(Objects objects) const { return node->number(objects); }
};

std::variant<Field, Literal, Step> operand(NodePtr node)
{
    if (const Field* field = node->field())
        return *field;
    if (node->constant())
        return Literal{node->number(nullptr)};
    return Step{std::move(node)};
}

template <double (*operation)(double, double), class Left, class Right>
class Arithmetic final : public NumberNode
{
public:
    Arithmetic(Left left, Right right, std::size_t place)
        : NumberNode(place), m_left(std::move(left)), m_right(std::move(right))
    {
    }
    double number(Objects objects) const override
    {
        const double left = m_left(objects);
        const double right = m_right(objects);
        return located(place, [&] { return finite(operation(left, right)); });
    }

private:
    Left m_left;
    Right m_right;
};

/// Two numbers that are compared, or two Booleans that are joined. Both sides are always evaluated: an error on either
/// side is an error.
template <class Holds, class Left, class Right>
class Relation final : public BooleanNode
{
public:
    Relation(Left left, Right right, std::size_t place)
        : BooleanNode(place), m_left(std::move(left)), m_right(std::move(right))
    {
    }
    bool truth(Objects objects) const override
    {
        const auto left = m_left(objects);
        return Holds()(left, m_right(objects));
    }

private:
    Left m_left;
    Right m_right;
};

/// A stored number beside another one or a literal: most conditions are made of these.
struct Plain {
    Field left;
    Field right;
    std::optional<double> literal; // in place of `right`
    unsigned holds;                // see `orders`

    bool operator()(Objects objects) const
    {
        const double l = left(objects);
        const double r = literal ? *literal : right(objects);
        return holds >> ((l < r) + 2 * (l == r) + 4 * (l > r)) & 1;
    }
};

/// The orders of two numbers in which a comparison holds, a bit each: 1 none, 2 less, 4 equal, 16 greater.
template <class Holds>
constexpr unsigned orders = Holds()(NAN, NAN) + 2 * Holds()(0, 1) + 4 * Holds()(0, 0) + 16 * Holds()(1, 0);

class PlainComparison final : public BooleanNode
{
public:
    PlainComparison(Plain plain, std::size_t place) : BooleanNode(place), plain(plain) {}
    bool truth(Objects objects) const override { return plain(objects); }

    const Plain plain;
};

// A condition as an operand: plain comparisons need no step of their own.

struct Condition {
    NodePtr node;
    bool operator()(Objects objects) const { return node->truth(objects); }
};

std::variant<Plain, Condition> condition(NodePtr node)
{
    if (const auto* comparison = dynamic_cast<const PlainComparison*>(node.get()))
        return comparison->plain;
    return Condition{std::move(node)};
}

/// Any operation whose types are known only when it is evaluated, and those on texts.
template <Value (*operation)(const Value&, const Value&)>
class Operation final : public Node
{
public:
    Operation(Type type, NodePtr left, NodePtr right, std::size_t place)
        : Node(type, place), m_left(std::move(left)), m_right(std::move(right))
    {
    }
    Value value(Objects objects) const override
    {
        Value leftRoom;
        Value rightRoom;
        const Value& left = read(*m_left, objects, leftRoom);
        const Value& right = read(*m_right, objects, rightRoom);
        return located(place, [&] { return operation(left, right); });
    }

private:
    /// A literal is used where it stands; anything else is computed into `room`.
    static const Value& read(const Node& node, Objects objects, Value& room)
    {
        if (const Value* constant = node.constant())
            return *constant;
        return room = node.value(objects);
    }

    NodePtr m_left;
    NodePtr m_right;
};

class Not final : public BooleanNode
{
public:
    Not(NodePtr operand, std::size_t place) : BooleanNode(place), m_operand(std::move(operand)) {}
    bool truth(Objects objects) const override { return !m_operand->truth(objects); }

private:
    NodePtr m_operand;
};

// --- From operands to steps

template <double (*operation)(double, double), Value (*general)(const Value&, const Value&) = onNumbers<operation>>
NodePtr calculate(NodePtr left, NodePtr right, std::size_t place)
{
    if (!left->isNumeric() || !right->isNumeric())
        return std::make_unique<Operation<general>>(Type::any, std::move(left), std::move(right), place);
    return std::visit(
        [&]<class Left, class Right>(Left&& l, Right&& r) -> NodePtr {
            return std::make_unique<Arithmetic<operation, Left, Right>>(std::move(l), std::move(r), place);
        },
        operand(std::move(left)), operand(std::move(right)));
}

bool isLiteral(const Node& node, double number)
{
    return node.type == Type::number && node.constant() && node.number(nullptr) == number;
}

/// True is -1, but users write "EMACross(5, 20, 1) = 1" to ask whether a condition holds.
void readOneAsTrue(NodePtr& side, const Node& other)
{
    if (other.type == Type::boolean && !other.constant() && isLiteral(*side, 1))
        side = std::make_unique<Constant>(true, side->place);
}

template <class Holds, bool (*general)(std::partial_ordering)>
NodePtr compare(NodePtr left, NodePtr right, std::size_t place)
{
    if (!left->isNumeric() || !right->isNumeric()) {
        const Type type = mayBeNull(*left) || mayBeNull(*right) ? Type::any : Type::boolean;
        return std::make_unique<Operation<compared<general>>>(type, std::move(left), std::move(right), place);
    }
    if constexpr (std::is_same_v<Holds, std::equal_to<>> || std::is_same_v<Holds, std::not_equal_to<>>) {
        readOneAsTrue(left, *right);
        readOneAsTrue(right, *left);
    }
    return std::visit(
        [&]<class Left, class Right>(Left&& l, Right&& r) -> NodePtr {
            if constexpr (std::is_same_v<Left, Field> && std::is_same_v<Right, Field>)
                return std::make_unique<PlainComparison>(Plain{l, r, {}, orders<Holds>}, place);
            else if constexpr (std::is_same_v<Left, Field> && std::is_same_v<Right, Literal>)
                return std::make_unique<PlainComparison>(Plain{l, l, r.number, orders<Holds>}, place);
            else
                return std::make_unique<Relation<Holds, Left, Right>>(std::move(l), std::move(r), place);
        },
        operand(std::move(left)), operand(std::move(right)));
}

/// "Price = 100 Or 200" would hold for every stock.
void refuseNumber(const Node& node)
{
    if (node.type == Type::number && node.constant() && std::abs(node.number(nullptr)) > 1)
        throw FormulaError(errors::typeMismatch, "A number stands where a condition belongs", node.place);
}

template <class Holds, Value (*general)(const Value&, const Value&)>
NodePtr combine(NodePtr left, NodePtr right, std::size_t place)
{
    if (left->type == Type::boolean && right->type == Type::boolean)
        return std::visit(
            [&]<class Left, class Right>(Left&& l, Right&& r) -> NodePtr {
                return std::make_unique<Relation<Holds, Left, Right>>(std::move(l), std::move(r), place);
            },
            condition(std::move(left)), condition(std::move(right)));
    if (std::is_same_v<Holds, std::logical_or<>> && (left->type == Type::boolean || right->type == Type::boolean)) {
        refuseNumber(*left);
        refuseNumber(*right);
    }
    return std::make_unique<Operation<general>>(Type::any, std::move(left), std::move(right), place);
}

NodePtr joinTexts(NodePtr left, NodePtr right, std::size_t place)
{
    return std::make_unique<Operation<join>>(Type::any, std::move(left), std::move(right), place);
}

constexpr Operator operators[] = {
    {"^", power, calculate<raise>},
    {"*", product, calculate<multiply>},
    {"/", product, calculate<divide>},
    {"\\", wholeDivision, calculate<divideWhole>},
    {"Mod", remainder, calculate<modulo>},
    {"+", sum, calculate<add, plus>},
    {"-", sum, calculate<subtract>},
    {"&", joining, joinTexts},
    {"=", comparison, compare<std::equal_to<>, std::is_eq>},
    {"<>", comparison, compare<std::not_equal_to<>, std::is_neq>},
    {"<", comparison, compare<std::less<>, std::is_lt>},
    {">", comparison, compare<std::greater<>, std::is_gt>},
    {"<=", comparison, compare<std::less_equal<>, std::is_lteq>},
    {"=<", comparison, compare<std::less_equal<>, std::is_lteq>},
    {">=", comparison, compare<std::greater_equal<>, std::is_gteq>},
    {"=>", comparison, compare<std::greater_equal<>, std::is_gteq>},
    {"And", conjunction, combine<std::logical_and<>, logicalAnd>},
    {"Or", disjunction, combine<std::logical_or<>, logicalOr>},
    {"Xor", exclusion, combine<std::not_equal_to<>, logicalXor>},
};

}

const Operator* findOperator(std::string_view symbol)
{
    const auto found = std::find_if(std::begin(operators), std::end(operators), [&](const Operator& candidate) {
        return text::equalNoCase(candidate.symbol, symbol);
    });
    return found == std::end(operators) ? nullptr : found;
}

void refuseChain(const Operator& second, const Node& right, std::size_t place)
{
    const bool isFlag =
        right.type != Type::number || isLiteral(right, 0) || isLiteral(right, 1) || isLiteral(right, -1);
    if (!isFlag || (second.symbol != "=" && second.symbol != "<>"))
        throw FormulaError(errors::typeMismatch, "A condition is compared again: join two comparisons with And", place);
}

NodePtr makeNot(NodePtr operand, std::size_t place)
{
    if (operand->type == Type::boolean)
        return std::make_unique<Not>(std::move(operand), place);
    // -1 has every bit set, so Xor with it turns each bit of the number.
    return std::make_unique<Operation<logicalXor>>(Type::any, std::move(operand),
                                                   std::make_unique<Constant>(true, place), place);
}

NodePtr makeMinus(NodePtr operand, std::size_t place)
{
    return calculate<subtract>(std::make_unique<Constant>(0, place), std::move(operand), place);
}

}
