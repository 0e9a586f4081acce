#include "platform/text/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

#include "platform/text/Error.h"
#include "platform/text/Magnitude.h"
#include "platform/text/Text.h"

namespace text {

namespace {

constexpr int significantDigits = 15;
constexpr int maximalDecimals = 15;

constexpr double powersOfTen[] = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,  1e8,  1e9,  1e10, 1e11,
                                  1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};

/// A positive number's decimal text: 0.d1d2d3… times ten to the power of `point`, without zeros at the end.
struct Decimal {
    char digits[24];
    int count = 0;
    int point = 0;
};

Decimal read(const char* begin, const char* end)
{
    Decimal decimal;
    const char* at = begin;
    for (; at != end && *at != 'e'; ++at) {
        if (*at != '.')
            decimal.digits[decimal.count++] = *at;
    }
    int exponent = 0;
    at += at[1] == '+' ? 2 : 1;
    std::from_chars(at, end, exponent);
    decimal.point = exponent + 1;
    while (decimal.count > 1 && decimal.digits[decimal.count - 1] == '0')
        --decimal.count;
    return decimal;
}

/// The number as everybody sees it, in 15 significant digits.
Decimal decimalText(double positive)
{
    char buffer[40];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, positive, std::chars_format::scientific).ptr;
    Decimal decimal = read(buffer, end);
    if (decimal.count <= significantDigits)
        return decimal;
    end = std::to_chars(buffer, buffer + sizeof buffer, positive, std::chars_format::scientific, significantDigits - 1)
              .ptr;
    return read(buffer, end);
}

/// Rounds to `decimals` places, halves up. Leaves no digit at all where the number rounds to 0.
void roundText(Decimal& decimal, int decimals)
{
    const int kept = decimal.point + decimals;
    if (kept >= decimal.count)
        return;
    const bool up = kept >= 0 && decimal.digits[kept] >= '5';
    decimal.count = std::max(kept, 0);
    if (!up) {
        while (decimal.count > 0 && decimal.digits[decimal.count - 1] == '0')
            --decimal.count;
        return;
    }
    while (decimal.count > 0 && decimal.digits[decimal.count - 1] == '9')
        --decimal.count;
    if (decimal.count > 0) {
        ++decimal.digits[decimal.count - 1];
        return;
    }
    decimal.digits[0] = '1';
    decimal.count = 1;
    ++decimal.point;
}

/// Rounds a positive number to `decimals` places, and gives the result in units of the last place. Negative where only
/// the decimal text can tell: just below a half, which the text of 15 digits may reach, and for numbers whose 15 digits
/// end near that place.
double units(double positive, int decimals)
{
    const double scaled = positive * powersOfTen[decimals];
    if (!(scaled < 1e13))
        return -1;
    const double nearest = (scaled + 0x1p52) - 0x1p52;
    if (0.5 - std::abs(scaled - nearest) > scaled * 1e-14)
        return nearest;
    // Averages of prices often land on the half itself, or so near that no text of 15 digits puts them below it.
    const auto below = static_cast<double>(static_cast<std::int64_t>(scaled));
    return scaled - below >= 0.5 - scaled * 3e-16 ? below + 1 : -1;
}

double valueOf(const Decimal& decimal)
{
    if (decimal.count == 0)
        return 0;
    char buffer[48];
    buffer[0] = '0';
    buffer[1] = '.';
    std::memcpy(buffer + 2, decimal.digits, decimal.count);
    char* end = buffer + 2 + decimal.count;
    *end++ = 'e';
    end = std::to_chars(end, buffer + sizeof buffer, decimal.point).ptr;
    double value = 0;
    std::from_chars(buffer, end, value);
    return value;
}

/// Kept out of `round`, which seldom needs it and would be slower with it inside.
[[gnu::noinline]] double roundedText(double positive, int decimals)
{
    if (!std::isfinite(positive))
        return positive;
    Decimal decimal = decimalText(positive);
    roundText(decimal, decimals);
    return valueOf(decimal);
}

/// Writes what `units` counted: "1234" with two decimals is 12.34.
char* writeUnits(std::uint64_t units, int wholeDigits, int decimals, char* out)
{
    char text[80];
    char* at = text + sizeof text;
    const auto writeDigit = [&] {
        *--at = static_cast<char>('0' + units % 10);
        units /= 10;
    };
    for (int i = 0; i < decimals; ++i)
        writeDigit();
    if (decimals > 0)
        *--at = '.';
    for (int i = 0; i < wholeDigits || units > 0; ++i)
        writeDigit();
    return std::copy(at, text + sizeof text, out);
}

char* writeDecimal(const Decimal& decimal, int wholeDigits, int decimals, char* out)
{
    const int wholes = decimal.count == 0 ? wholeDigits : std::max(decimal.point, wholeDigits);
    for (int place = decimal.point - wholes; place < decimal.point + decimals; ++place) {
        if (place == decimal.point && decimals > 0)
            *out++ = '.';
        *out++ = place >= 0 && place < decimal.count ? decimal.digits[place] : '0';
    }
    return out;
}

/// `shift` moves the point: a percentage shows the value times 100.
std::size_t write(double value, int wholeDigits, int decimals, int shift, char* buffer)
{
    char* out = buffer;
    if (!std::isfinite(value))
        return static_cast<std::size_t>(std::to_chars(buffer, buffer + 8, value).ptr - buffer);
    const double positive = std::abs(value);
    const double counted = units(positive, decimals + shift);
    if (counted >= 0) {
        if (value < 0 && counted > 0)
            *out++ = '-';
        return static_cast<std::size_t>(writeUnits(static_cast<std::uint64_t>(counted), wholeDigits, decimals, out) -
                                        buffer);
    }
    Decimal decimal = decimalText(positive);
    decimal.point += shift;
    roundText(decimal, decimals);
    if (value < 0 && decimal.count > 0)
        *out++ = '-';
    return static_cast<std::size_t>(writeDecimal(decimal, wholeDigits, decimals, out) - buffer);
}

constexpr bool isBlank(char c)
{
    return c == ' ' || c == '\t' || c == '\r' || c == '\n';
}

constexpr bool isDigit(char c)
{
    return c >= '0' && c <= '9';
}

/// Reads a number at `at` and returns where it ends, or `at` when there is none.
const char* readNumber(const char* at, const char* end, double& value)
{
    const char* p = at;
    const bool negative = p != end && *p == '-';
    if (p != end && (*p == '-' || *p == '+'))
        ++p;
    const char* const first = p;

    // Most numbers are short: a whole number below 2^53 divided by a power of ten is exact to the last bit.
    std::uint64_t digits = 0;
    for (; p != end && isDigit(*p); ++p)
        digits = digits * 10 + static_cast<std::uint64_t>(*p - '0');
    int count = static_cast<int>(std::min<std::ptrdiff_t>(p - first, 100));
    int decimals = 0;
    if (p != end && *p == '.') {
        const char* const point = p++;
        for (; p != end && isDigit(*p); ++p)
            digits = digits * 10 + static_cast<std::uint64_t>(*p - '0');
        decimals = static_cast<int>(std::min<std::ptrdiff_t>(p - point - 1, 100));
    }
    count += decimals;
    if (count == 0)
        return at;
    if (count <= 15 && (p == end || (*p != 'e' && *p != 'E'))) {
        const double positive = static_cast<double>(digits) / powersOfTen[decimals];
        value = negative ? -positive : positive;
        return p;
    }

    double positive = 0;
    const auto [stop, error] = std::from_chars(first, end, positive);
    if (error == std::errc::result_out_of_range) {
        // No number of the suite is infinite; one too small to hold is 0.
        const std::string_view read(first, static_cast<std::size_t>(stop - first));
        const bool tiny =
            contains(read, "e-") || contains(read, "E-") || read.starts_with("0") || read.starts_with(".");
        if (!tiny)
            return at;
        positive = 0;
    }
    if (positive > largestNumber)
        return at;
    positive = withinBounds(positive);
    value = negative ? -positive : positive;
    return stop;
}

/// What a pattern of a user's column says.
struct ColumnPattern {
    int wholeDigits = 0;
    int decimals = 0;       // at most
    int neededDecimals = 0; // shown even as zeros
    int shift = 0;          // 2 for each "%"
    bool thousands = false;
    std::size_t begin = 0; // of the digits' place among the characters that stand as they are
    std::size_t end = 0;
};

ColumnPattern readPattern(std::string_view pattern)
{
    ColumnPattern result;
    result.begin = std::min(pattern.find_first_of("0#."), pattern.size());
    result.end = result.begin;
    bool point = false;
    for (std::size_t i = result.begin; i < pattern.size(); ++i) {
        const char c = pattern[i];
        if (c == '.' && !point) {
            point = true;
        } else if (c == ',' && !point) {
            result.thousands = true;
        } else if (c == '0' || c == '#') {
            if (point) {
                ++result.decimals;
                if (c == '0')
                    result.neededDecimals = result.decimals;
            } else if (c == '0' || result.wholeDigits > 0) {
                ++result.wholeDigits;
            }
        } else {
            break;
        }
        result.end = i + 1;
    }
    result.shift = 2 * static_cast<int>(std::count(pattern.begin(), pattern.end(), '%'));
    return result;
}

}

double takeNumber(std::string_view& text)
{
    const char* begin = text.data();
    const char* const end = begin + text.size();
    while (begin != end && isBlank(*begin))
        ++begin;
    double value = 0;
    const char* const stop = readNumber(begin, end, value);
    if (stop != begin)
        text.remove_prefix(static_cast<std::size_t>(stop - text.data()));
    return value;
}

double leadingNumber(std::string_view text)
{
    return takeNumber(text);
}

std::optional<double> number(std::string_view text)
{
    const std::size_t before = text.size();
    const double value = takeNumber(text);
    if (text.size() == before || !std::all_of(text.begin(), text.end(), isBlank))
        return std::nullopt;
    return value;
}

double strictNumber(std::string_view text)
{
    if (const auto value = number(text))
        return *value;
    throw Error(errors::typeMismatch, "Type mismatch: \"" + std::string(text.substr(0, 60)) + "\" is not a number");
}

std::int64_t whole(double value)
{
    // 2^63 is a double, the largest whole number below it is not.
    if (!(value >= -0x1p63 && value < 0x1p63))
        throw Error(errors::overflow, "Overflow");
    return std::llrint(value);
}

int wholeInt(double value)
{
    const double rounded = std::nearbyint(value);
    if (!(rounded >= -0x1p31 && rounded < 0x1p31))
        throw Error(errors::overflow, "Overflow");
    return static_cast<int>(rounded);
}

bool flag(std::string_view text)
{
    return leadingNumber(text) != 0 || equalNoCase(trim(text), "true");
}

std::string fromNumber(double value)
{
    char buffer[40];
    char* out = buffer;
    if (value < 0)
        *out++ = '-';

    // Prices have few decimals. What a short decimal text reads back as is written as that text.
    constexpr int decimals = 4;
    const double positive = std::abs(value);
    if (positive < 1e10) {
        const auto units = static_cast<std::uint64_t>(positive * powersOfTen[decimals] + 0.5);
        if (static_cast<double>(units) / powersOfTen[decimals] == positive) {
            out = writeUnits(units, 1, decimals, out);
            while (out[-1] == '0')
                --out;
            return std::string(buffer, out[-1] == '.' ? out - 1 : out);
        }
    }
    if (!std::isfinite(value))
        return std::string(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);

    const Decimal decimal = decimalText(positive);
    const int exponent = decimal.point - 1;
    if (exponent >= -7 && exponent < significantDigits)
        return std::string(buffer, writeDecimal(decimal, 1, std::max(decimal.count - decimal.point, 0), out));

    *out++ = decimal.digits[0];
    if (decimal.count > 1) {
        *out++ = '.';
        out = std::copy(decimal.digits + 1, decimal.digits + decimal.count, out);
    }
    *out++ = 'E';
    *out++ = exponent < 0 ? '-' : '+';
    if (std::abs(exponent) < 10)
        *out++ = '0';
    return std::string(buffer, std::to_chars(out, buffer + sizeof buffer, std::abs(exponent)).ptr);
}

std::string fromNumber(std::int64_t value)
{
    return std::to_string(value);
}

double round(double value, int decimals)
{
    decimals = std::clamp(decimals, 0, maximalDecimals);
    const double positive = std::abs(value);
    const double counted = units(positive, decimals);
    const double rounded = counted >= 0 ? counted / powersOfTen[decimals] : roundedText(positive, decimals);
    return std::copysign(rounded, value) + 0.0; // never -0
}

std::size_t format(double value, Pattern pattern, char* buffer)
{
    switch (pattern) {
    case Pattern::whole:
        return write(value, 1, 0, 0, buffer);
    case Pattern::twoDigits:
        return write(value, 2, 0, 0, buffer);
    case Pattern::decimals2:
        return write(value, 1, 2, 0, buffer);
    case Pattern::twoDigits2:
        return write(value, 2, 2, 0, buffer);
    case Pattern::decimals4:
        return write(value, 1, 4, 0, buffer);
    case Pattern::percent2:
        break;
    }
    const std::size_t length = write(value, 1, 2, 2, buffer);
    buffer[length] = '%';
    return length + 1;
}

std::string format(double value, Pattern pattern)
{
    char buffer[340];
    return std::string(buffer, format(value, pattern, buffer));
}

std::string fixed(double value, int decimals)
{
    char buffer[340];
    return std::string(buffer, write(value, 1, std::clamp(decimals, 0, maximalDecimals), 0, buffer));
}

std::string format(double value, std::string_view pattern)
{
    const ColumnPattern column = readPattern(pattern);
    if (column.begin == column.end)
        return std::string(pattern); // no place for a digit
    const int decimals = std::min(column.decimals, maximalDecimals);
    char buffer[400];
    std::string digits(buffer,
                       write(value, std::min(column.wholeDigits, 40), decimals, std::min(column.shift, 4), buffer));
    if (decimals > 0) {
        std::size_t shown = digits.size();
        for (int i = decimals; i > column.neededDecimals && digits[shown - 1] == '0'; --i)
            --shown;
        if (digits[shown - 1] == '.')
            --shown;
        digits.resize(shown);
    }
    const bool negative = digits.starts_with('-');
    if (negative)
        digits.erase(0, 1);
    if (column.thousands) {
        std::size_t at = std::min(digits.find('.'), digits.size());
        for (; at > 3; at -= 3)
            digits.insert(at - 3, 1, ',');
    }
    std::string result = negative ? "-" : "";
    return result.append(pattern, 0, column.begin).append(digits).append(pattern, column.end);
}

}
