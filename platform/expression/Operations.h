#pragma once
// What the operators do with their two sides: with numbers, and with values whose type only the evaluation knows.

#include <cmath>
#include <compare>

#include "platform/expression/value.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"

namespace expression {

// --- Numbers

inline double add(double left, double right)
{
    return left + right;
}

inline double subtract(double left, double right)
{
    return left - right;
}

inline double multiply(double left, double right)
{
    return left * right;
}

[[noreturn]] void zeroDivision();

template <class Number>
Number divisor(Number number)
{
    if (number == 0)
        zeroDivision();
    return number;
}

inline double divide(double left, double right)
{
    return left / divisor(right);
}

double divideWhole(double left, double right); // both rounded first, halves to even
double modulo(double left, double right);      // the same
double raise(double left, double right);

// Bit by bit, on whole numbers.
double both(double left, double right);
double either(double left, double right);
double different(double left, double right);

[[noreturn]] void overflow();

inline double finite(double result)
{
    if (!std::isfinite(result))
        overflow();
    return result;
}

// --- Any values. With Null on one side the result is Null too, as a rule.

inline bool isNull(const Value& value)
{
    return value.type() == Type::null;
}

template <double (*operation)(double, double)>
Value onNumbers(const Value& left, const Value& right)
{
    if (isNull(left) || isNull(right))
        return Value::null();
    return finite(operation(left.toNumber(), right.toNumber()));
}

Value plus(const Value& left, const Value& right); // adds, but joins two texts
Value join(const Value& left, const Value& right);

/// A text that is no number is neither equal to a number nor above or below it.
std::partial_ordering order(const Value& left, const Value& right);

template <bool (*holds)(std::partial_ordering)>
Value compared(const Value& left, const Value& right)
{
    return isNull(left) || isNull(right) ? Value::null() : Value(holds(order(left, right)));
}

Value logicalAnd(const Value& left, const Value& right);
Value logicalOr(const Value& left, const Value& right);
Value logicalXor(const Value& left, const Value& right);

}
