#include "platform/expression/Operations.h"

#include <optional>

#include "platform/text/Text.h"

namespace expression {

namespace {

/// "True" and "False" in quotes are meant as Booleans.
Value withoutFlagText(const Value& value)
{
    if (value.isText() && (text::equalNoCase(*value.text(), "True") || text::equalNoCase(*value.text(), "False")))
        return value.toBoolean();
    return value;
}

/// Nothing for a text that is no number.
std::optional<double> comparable(const Value& value)
{
    const Value plain = withoutFlagText(value);
    return plain.isText() ? text::number(*plain.text()) : plain.toNumber();
}

template <double (*operation)(double, double)>
Value logical(const Value& leftValue, const Value& rightValue)
{
    const Value left = withoutFlagText(leftValue);
    const Value right = withoutFlagText(rightValue);
    const double result = operation(left.toNumber(), right.toNumber());
    if (left.type() == Type::boolean && right.type() == Type::boolean)
        return result != 0;
    return result;
}

/// With Null on one side, the other settles the result alone or not at all: "False And Null" is False.
Value unlessKnown(const Value& left, const Value& right, double settling)
{
    const Value& known = isNull(left) ? right : left;
    return !isNull(known) && withoutFlagText(known).toNumber() == settling ? known : Value::null();
}

}

double divideWhole(double left, double right)
{
    return static_cast<double>(text::whole(left) / divisor(text::whole(right)));
}

double modulo(double left, double right)
{
    const std::int64_t by = divisor(text::whole(right));
    return static_cast<double>(by == -1 ? 0 : text::whole(left) % by); // the smallest number has no opposite
}

double raise(double left, double right)
{
    const double result = std::pow(left, right);
    if (std::isnan(result))
        throw Error(errors::invalidArgument, "A negative number has whole powers only");
    return result;
}

double both(double left, double right)
{
    return static_cast<double>(text::whole(left) & text::whole(right));
}

double either(double left, double right)
{
    return static_cast<double>(text::whole(left) | text::whole(right));
}

double different(double left, double right)
{
    return static_cast<double>(text::whole(left) ^ text::whole(right));
}

void zeroDivision()
{
    throw Error(errors::divisionByZero, "Division by zero");
}

void overflow()
{
    throw Error(errors::overflow, "The result is too large");
}

Value plus(const Value& left, const Value& right)
{
    const bool noNumbers =
        (left.isText() || left.type() == Type::empty) && (right.isText() || right.type() == Type::empty);
    return noNumbers && (left.isText() || right.isText()) ? join(left, right) : onNumbers<add>(left, right);
}

Value join(const Value& left, const Value& right)
{
    if (isNull(left) && isNull(right))
        return Value::null();
    return (isNull(left) ? std::string() : left.toText()) + (isNull(right) ? std::string() : right.toText());
}

std::partial_ordering order(const Value& left, const Value& right)
{
    if (left.isText() && right.isText())
        return *left.text() <=> *right.text();
    if ((left.isText() && right.type() == Type::empty) || (left.type() == Type::empty && right.isText()))
        return left.toText() <=> right.toText();
    const std::optional<double> leftNumber = comparable(left);
    const std::optional<double> rightNumber = comparable(right);
    return leftNumber && rightNumber ? *leftNumber <=> *rightNumber : std::partial_ordering::unordered;
}

Value logicalAnd(const Value& left, const Value& right)
{
    return isNull(left) || isNull(right) ? unlessKnown(left, right, 0) : logical<both>(left, right);
}

Value logicalOr(const Value& left, const Value& right)
{
    return isNull(left) || isNull(right) ? unlessKnown(left, right, -1) : logical<either>(left, right);
}

Value logicalXor(const Value& left, const Value& right)
{
    return isNull(left) || isNull(right) ? Value::null() : logical<different>(left, right);
}

}
