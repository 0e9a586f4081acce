#include "platform/expression/Functions.h"

#include <cmath>
#include <limits>

#include "platform/expression/Characters.h"
#include "platform/expression/Expression.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"

namespace expression {

namespace {

constexpr int toTheEnd = std::numeric_limits<int>::max();
constexpr int lastCharacter = 255;

constexpr Member members[] = {
    function<&Functions::Abs>("Abs", 1),       function<&Functions::Array>("Array"),
    function<&Functions::Atn>("Atn", 1),       function<&Functions::CBool>("CBool", 1),
    function<&Functions::CDbl>("CDbl", 1),     function<&Functions::CLng>("CInt", 1),
    function<&Functions::CLng>("CLng", 1),     function<&Functions::Cos>("Cos", 1),
    function<&Functions::CStr>("CStr", 1),     function<&Functions::Exp>("Exp", 1),
    function<&Functions::Fix>("Fix", 1),       function<&Functions::InStr>("InStr", 2),
    function<&Functions::Int>("Int", 1),       function<&Functions::IsEmpty>("IsEmpty", 1),
    function<&Functions::IsNull>("IsNull", 1), function<&Functions::IsNumeric>("IsNumeric", 1),
    function<&Functions::LCase>("LCase", 1),   function<&Functions::Left>("Left", 2),
    function<&Functions::Len>("Len", 1),       function<&Functions::Log>("Log", 1),
    function<&Functions::LTrim>("LTrim", 1),   function<&Functions::Mid, toTheEnd>("Mid", 2),
    function<&Functions::Right>("Right", 2),   function<&Functions::Round>("Round", 1),
    function<&Functions::RTrim>("RTrim", 1),   function<&Functions::Sgn>("Sgn", 1),
    function<&Functions::Sin>("Sin", 1),       function<&Functions::Sqr>("Sqr", 1),
    function<&Functions::Tan>("Tan", 1),       function<&Functions::Trim>("Trim", 1),
    function<&Functions::UCase>("UCase", 1),   function<&Functions::Asc>("Asc", 1),
    function<&Functions::Chr>("Chr", 1),       function<&Functions::Replace>("Replace", 3),
};

constexpr Class functionsType = {"the language", members};

void require(bool valid, const char* description)
{
    if (!valid)
        throw Error(errors::invalidArgument, description);
}

std::size_t length(int length)
{
    require(length >= 0, "A text can't have a negative length");
    return static_cast<std::size_t>(length);
}

std::size_t position(int position)
{
    require(position >= 1, "Positions in a text count from 1");
    return static_cast<std::size_t>(position) - 1;
}

}

const Functions functions;

const Class& Functions::type()
{
    return functionsType;
}

double Functions::Log(double value) const
{
    require(value > 0, "Only numbers above 0 have a logarithm");
    return std::log(value);
}

double Functions::Round(double value, int decimals) const
{
    require(decimals >= 0, "Round takes no negative number of decimals");
    const double scale = std::pow(10, decimals);
    const double scaled = value * scale;
    if (!(std::abs(scaled) < 1e15))
        return value; // has no digits left to round
    // 2.675 is stored a little below itself: what is a half in its decimal text counts as one.
    const double half = std::floor(scaled) + 0.5;
    const bool isHalf = std::abs(scaled - half) <= std::abs(scaled) * 1e-14;
    return std::nearbyint(isHalf ? half : scaled) / scale;
}

double Functions::Sqr(double value) const
{
    require(value >= 0, "A negative number has no square root");
    return std::sqrt(value);
}

std::int64_t Functions::Len(const std::string& text) const
{
    return static_cast<std::int64_t>(characters(text));
}

std::string Functions::Left(const std::string& text, int length) const
{
    return text.substr(0, offsetOf(text, expression::length(length)));
}

std::string Functions::Right(const std::string& text, int length) const
{
    const std::size_t wanted = expression::length(length);
    const std::size_t present = characters(text);
    return wanted < present ? text.substr(offsetOf(text, present - wanted)) : text;
}

std::string Functions::Mid(const std::string& text, int start, int length) const
{
    const std::string rest = text.substr(offsetOf(text, position(start)));
    return rest.substr(0, offsetOf(rest, expression::length(length)));
}

std::string Functions::LTrim(const std::string& text) const
{
    return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}

std::string Functions::RTrim(const std::string& text) const
{
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

std::int64_t Functions::InStr(Arguments arguments) const
{
    int start = 1;
    if (arguments.size() > 2) {
        start = text::wholeInt(arguments[0].toNumber());
        arguments = arguments.subspan(1);
    }
    require(arguments.size() <= 3, "InStr takes four arguments at the most");
    std::string text = arguments[0].toText();
    std::string part = arguments[1].toText();
    if (arguments.size() == 3 && arguments[2].toBoolean()) {
        text = text::lower(text);
        part = text::lower(part);
    }
    const std::size_t found = text.find(part, offsetOf(text, position(start)));
    if (found == std::string::npos)
        return 0;
    return static_cast<std::int64_t>(characters(std::string_view(text).substr(0, found))) + 1;
}

std::string Functions::Replace(const std::string& text, const std::string& part, const std::string& with,
                               Arguments more) const
{
    require(more.size() <= 3, "Replace takes six arguments at the most");
    const auto option = [more](std::size_t index, int leftOut) {
        return index < more.size() ? text::wholeInt(more[index].toNumber()) : leftOut;
    };
    const std::string rest = text.substr(offsetOf(text, position(option(0, 1))));
    int left = option(1, -1);
    require(left >= -1, "Replace takes no such number of replacements");
    const bool ignoreCase = option(2, 0) != 0;
    const std::string searched = ignoreCase ? text::lower(rest) : rest;
    const std::string wanted = ignoreCase ? text::lower(part) : part;

    // Calls within calls multiply a text's length.
    const std::size_t longest = std::max<std::size_t>(rest.size(), 65535);
    std::string result;
    std::size_t done = 0;
    for (; left != 0 && !wanted.empty(); --left) {
        const std::size_t found = searched.find(wanted, done);
        if (found == std::string::npos)
            break;
        result.append(rest, done, found - done).append(with);
        done = found + wanted.size();
        require(result.size() + rest.size() - done <= longest, "The text becomes too long");
    }
    return result.append(rest, done);
}

std::string Functions::Chr(int code) const
{
    require(code >= 0 && code <= lastCharacter, "Characters are numbered from 0 to 255");
    return text::fromWindows1252(std::string(1, static_cast<char>(code)));
}

int Functions::Asc(const std::string& text) const
{
    require(!text.empty(), "An empty text has no first character");
    constexpr int firstWide = 128; // in UTF-8
    if (static_cast<unsigned char>(text.front()) < firstWide)
        return text.front();
    for (int code = firstWide; code <= lastCharacter; ++code) {
        if (text.starts_with(Chr(code)))
            return code;
    }
    return '?';
}

Value Functions::Array(Arguments items) const
{
    return expression::Array(items.begin(), items.end());
}

bool Functions::IsNumeric(const Value& value) const
{
    if (const std::string* text = value.text())
        return text::isNumeric(*text);
    return value.type() == Type::empty || value.type() == Type::boolean || value.type() == Type::number;
}

}
