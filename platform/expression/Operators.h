#pragma once
// The operators between two values, and the two before one.

#include <string_view>

#include "platform/expression/Node.h"

namespace expression {

/// How strongly operators bind, from weak to strong. Those of one level are taken from left to right.
enum Precedence : std::uint8_t {
    weakest,
    exclusion = weakest,
    disjunction,
    conjunction,
    negation,
    comparison,
    joining,
    sum,
    remainder,
    wholeDivision,
    product,
    sign,
    power,
    strongest,
};

struct Operator {
    std::string_view symbol;
    Precedence precedence;
    NodePtr (*make)(NodePtr left, NodePtr right, std::size_t place);
};

/// Ignores case; nullptr for what is no operator between two values.
const Operator* findOperator(std::string_view symbol);

/// For a comparison right behind another: "100 < Price < 200" would hold for every stock, and is an error. "Price > 5 =
/// 1" only asks whether the first one holds.
void refuseChain(const Operator& second, const Node& right, std::size_t place);

NodePtr makeNot(NodePtr operand, std::size_t place);
NodePtr makeMinus(NodePtr operand, std::size_t place);

}
