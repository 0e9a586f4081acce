#include "platform/expression/value.h"

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace expression {

namespace {

constexpr int invalidUseOfNull = 94;

[[noreturn]] void mismatch(Type type, const char* wanted)
{
    if (type == Type::null)
        throw Error(invalidUseOfNull, "Null can't be used here");
    const char* names[] = {"Nothing", "Null", "A Boolean", "A number", "A text", "An array", "An object"};
    throw Error(errors::typeMismatch,
                std::string(names[static_cast<int>(type)]) + " stands where " + wanted + " belongs");
}

}

double Value::toNumber() const
{
    switch (type()) {
    case Type::empty:
        return 0;
    case Type::boolean:
        return std::get<bool>(m_value) ? -1 : 0;
    case Type::number:
        return std::get<double>(m_value);
    case Type::text:
        if (auto number = text::number(std::get<std::string>(m_value)))
            return *number;
        throw Error(errors::typeMismatch, "\"" + std::get<std::string>(m_value) + "\" is no number");
    default:
        mismatch(type(), "a number");
    }
}

bool Value::toBoolean() const
{
    const std::string* text = this->text();
    if (!text)
        return toNumber() != 0;
    if (text::equalNoCase(*text, "True"))
        return true;
    if (text::equalNoCase(*text, "False"))
        return false;
    return toNumber() != 0;
}

std::string Value::toText() const
{
    switch (type()) {
    case Type::empty:
        return {};
    case Type::boolean:
        return std::get<bool>(m_value) ? "True" : "False";
    case Type::number:
        return text::fromNumber(std::get<double>(m_value));
    case Type::text:
        return std::get<std::string>(m_value);
    default:
        mismatch(type(), "a text");
    }
}

const Array& Value::toArray() const
{
    if (auto items = std::get_if<std::shared_ptr<const Array>>(&m_value))
        return **items;
    mismatch(type(), "an array");
}

const ObjectRef& Value::toObject() const
{
    if (auto object = std::get_if<ObjectRef>(&m_value))
        return *object;
    mismatch(type(), "an object");
}

}
