#pragma once
// A value of the formula language: nothing yet (Empty), Null, a Boolean, a number, a text, an array, or an object whose
// members can be named. Numbers, Booleans and short texts take no memory of their own.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace expression {

class Value;
struct Class;
using Array = std::vector<Value>;

/// An object as a formula holds it. It is borrowed: it outlives the evaluation.
struct ObjectRef {
    const void* object;
    const Class* type;
    bool operator==(const ObjectRef&) const = default;
};

/// What is known of a value before it is computed. `any` is known only then.
enum class Type : std::uint8_t { empty, null, boolean, number, text, array, object, any };

class Value
{
public:
    Value() = default;
    Value(double number) : m_value(number) {}
    Value(int number) : m_value(static_cast<double>(number)) {}
    Value(std::int64_t number) : m_value(static_cast<double>(number)) {}
    Value(bool flag) : m_value(flag) {}
    Value(std::string text) : m_value(std::move(text)) {}
    Value(std::string_view text) : m_value(std::string(text)) {}
    Value(const char* text) : m_value(std::string(text)) {}
    Value(Array items) : m_value(std::make_shared<const Array>(std::move(items))) {}
    Value(ObjectRef object) : m_value(object) {}
    static Value null()
    {
        Value value;
        value.m_value = Null();
        return value;
    }

    Type type() const
    {
        // In the order of the variant.
        constexpr Type types[] = {Type::empty, Type::null,  Type::boolean, Type::number,
                                  Type::text,  Type::array, Type::object};
        return types[m_value.index()];
    }
    bool isNumber() const { return std::holds_alternative<double>(m_value); }
    bool isText() const { return std::holds_alternative<std::string>(m_value); }

    // Conversions by the language's rules; a value that has none is a type mismatch error.
    double toNumber() const;    // True is -1, Empty is 0, a numeric text its number
    bool toBoolean() const;     // any number but 0; the texts "True" and "False" in any case, and numeric texts
    std::string toText() const; // a number in up to 15 digits, "True" and "False", Empty is ""
    const Array& toArray() const;
    const ObjectRef& toObject() const;
    const std::string* text() const { return std::get_if<std::string>(&m_value); }

private:
    struct Null {
    };
    std::variant<std::monostate, Null, bool, double, std::string, std::shared_ptr<const Array>, ObjectRef> m_value;
};

}
