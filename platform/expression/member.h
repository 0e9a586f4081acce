#pragma once
// What a formula may name on an object: a table with one row a field, property or function. The rows are constant data;
// templates make the small functions that they point to, so that a table of hundreds compiles in seconds.
//
//     constexpr expression::Member members[] = {
//         expression::field<&Script::Price>("Price"),
//         expression::function<&Script::DMA>("DMA", 1),  // needs one argument; others count as 0 where left out
//         expression::function<&Script::RSI, 1>("RSI"),  // a left-out argument counts as 1
//         expression::function<&Script::Higher>("Higher"), // takes expression::Arguments: any number of them
//     };
//
// Functions are const members with parameters of the types double, int, bool, std::string, std::string_view, const
// Value& or Arguments, and a result that a Value can be made of. Errors that they throw reach whoever evaluates.

#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>

#include "platform/expression/value.h"
#include "platform/text/Numbers.h"

namespace expression {

using Arguments = std::span<const Value>;

struct Member {
    std::string_view name;
    Type type = Type::any;     // of the result
    std::uint8_t required = 0; // arguments that can't be left out
    std::uint8_t accepted = 0; // arguments at the most; `anyNumber` has no end
    bool isFunction = false;   // a field takes no arguments at all, not even ()
    /// Set where a number, or a Boolean as 0 and 1, comes without arguments.
    double (*number)(const void* object) = nullptr;
    Value (*call)(const void* object, Arguments arguments) = nullptr;
    std::ptrdiff_t (*offset)() = nullptr; // of a stored double, which is read without any call

    static constexpr std::uint8_t anyNumber = 255;
};

/// An object's members, and the one that it stands for when it is called itself: `rows(2)` is `rows.Item(2)`.
struct Class {
    std::string_view name;
    std::span<const Member> members;
    std::string_view defaultItem = {};
    const Class* itemClass = nullptr; // of what `defaultItem` gives: binds its members when a formula is compiled

    /// Ignores case; nullptr when there is none.
    const Member* find(std::string_view member) const;
};

namespace detail {

template <class T>
constexpr Type typeOf()
{
    using U = std::remove_cvref_t<T>;
    if constexpr (std::is_same_v<U, bool>)
        return Type::boolean;
    else if constexpr (std::is_arithmetic_v<U>)
        return Type::number;
    else if constexpr (std::is_same_v<U, Value>)
        return Type::any;
    else if constexpr (std::is_same_v<U, ObjectRef>)
        return Type::object;
    else if constexpr (std::is_same_v<U, Array>)
        return Type::array;
    else
        return Type::text;
}

template <class T>
Value toValue(T&& result)
{
    using U = std::remove_cvref_t<T>;
    if constexpr (std::is_arithmetic_v<U> && !std::is_same_v<U, bool>)
        return Value(static_cast<double>(result));
    else
        return Value(std::forward<T>(result));
}

/// Argument `index`, converted to what the parameter takes.
template <class T, int leftOut>
auto argument(Arguments arguments, std::size_t index)
{
    using U = std::remove_cvref_t<T>;
    bool given = index < arguments.size();
    if constexpr (std::is_same_v<U, Arguments>)
        return given ? arguments.subspan(index) : Arguments();
    else if constexpr (std::is_same_v<U, Value>)
        return given ? arguments[index] : Value(leftOut);
    else if constexpr (std::is_same_v<U, bool>)
        return given ? arguments[index].toBoolean() : leftOut != 0;
    else if constexpr (std::is_integral_v<U>)
        return given ? static_cast<U>(text::wholeInt(arguments[index].toNumber())) : static_cast<U>(leftOut);
    else if constexpr (std::is_floating_point_v<U>)
        return given ? arguments[index].toNumber() : static_cast<U>(leftOut);
    else
        return given ? arguments[index].toText() : std::string();
}

template <auto pointer>
struct MemberOf;

template <class Object, class T, T Object::*pointer>
requires(!std::is_function_v<T>) struct MemberOf<pointer> {
    static double number(const void* object)
    {
        return static_cast<double>(static_cast<const Object*>(object)->*pointer);
    }
    static Value call(const void* object, Arguments) { return toValue(static_cast<const Object*>(object)->*pointer); }
    static std::ptrdiff_t offset()
    {
        // What a pointer to a data member is in the ABI of all our compilers.
        T Object::*const member = pointer;
        return std::bit_cast<std::ptrdiff_t>(member);
    }
    using Result = T;
};

template <class Object, class Result_, class... Parameters, Result_ (Object::*pointer)(Parameters...) const>
struct MemberOf<pointer> {
    using Result = Result_;
    static constexpr std::size_t count = sizeof...(Parameters);
    static constexpr bool variadic = (std::is_same_v<std::remove_cvref_t<Parameters>, Arguments> || ...);

    static double number(const void* object) requires(count == 0)
    {
        return static_cast<double>((static_cast<const Object*>(object)->*pointer)());
    }
    template <int leftOut>
    static Value call(const void* object, Arguments arguments)
    {
        return invoke<leftOut>(static_cast<const Object*>(object), arguments, std::make_index_sequence<count>());
    }

private:
    template <int leftOut, std::size_t... index>
    static Value invoke(const Object* object, [[maybe_unused]] Arguments arguments, std::index_sequence<index...>)
    {
        return toValue((object->*pointer)(argument<Parameters, leftOut>(arguments, index)...));
    }
};

}

template <auto pointer>
constexpr Member field(std::string_view name)
{
    using Of = detail::MemberOf<pointer>;
    Member member{name, detail::typeOf<typename Of::Result>()};
    if constexpr (std::is_arithmetic_v<typename Of::Result>)
        member.number = &Of::number;
    if constexpr (std::is_same_v<typename Of::Result, double>)
        member.offset = &Of::offset;
    member.call = &Of::call;
    return member;
}

/// `leftOut` is what an argument counts as that the formula leaves out.
template <auto pointer, int leftOut = 0>
constexpr Member function(std::string_view name, std::uint8_t required = 0)
{
    using Of = detail::MemberOf<pointer>;
    Member member{name, detail::typeOf<typename Of::Result>(), required};
    member.accepted = Of::variadic ? Member::anyNumber : static_cast<std::uint8_t>(Of::count);
    member.isFunction = true;
    if constexpr (Of::count == 0 && std::is_arithmetic_v<typename Of::Result>)
        member.number = &Of::number;
    member.call = &Of::template call<leftOut>;
    return member;
}

}
