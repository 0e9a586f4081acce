#pragma once
// Numbers as the suite reads and writes them: "." as the point in every locale, 15 significant digits, and halves away
// from zero on that decimal text, so that 1.005 shows as 1.01.

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace text {

/// The number that a text begins with (blanks before it allowed), 0 when it begins with none: "12.5 Cr" is 12.5.
double leadingNumber(std::string_view text);

/// The same, moving `text` behind what was read.
double takeNumber(std::string_view& text);

/// The whole text as a number, or nothing. Blanks around it are allowed; the empty text is no number.
std::optional<double> number(std::string_view text);
inline bool isNumeric(std::string_view text)
{
    return number(text).has_value();
}

/// The whole text as a number; anything else is a type mismatch error.
double strictNumber(std::string_view text);

/// To the nearest whole number, halves to even. Out of range is an overflow error.
std::int64_t whole(double value);
int wholeInt(double value);

/// A flag as files hold it: "-1", "1" and "True" (any number but 0) are true.
bool flag(std::string_view text);

/// Up to 15 significant digits, no trailing zeros: 0.1 + 0.2 is "0.3".
std::string fromNumber(double value);
std::string fromNumber(std::int64_t value);
inline std::string fromNumber(int value)
{
    return fromNumber(static_cast<std::int64_t>(value));
}

/// Halves away from zero on the decimal text; never -0.
double round(double value, int decimals);
inline double round2(double value)
{
    return round(value, 2);
}

/// The number patterns of the suite.
enum class Pattern : std::uint8_t {
    whole,      // 0
    twoDigits,  // 00
    decimals2,  // 0.00
    twoDigits2, // 00.00
    decimals4,  // 0.0000
    percent2,   // 0.00%   (the value times 100)
};
std::string format(double value, Pattern pattern);

/// Writes without allocating; returns the length. `buffer` needs 340 bytes for the largest double.
std::size_t format(double value, Pattern pattern, char* buffer);

/// With exactly so many decimals (0 to 15): "0." and as many "0".
std::string fixed(double value, int decimals);

/// By a pattern that users write for their columns: "0" a digit that always shows, "#" one that shows when it counts,
/// "." the point, "," between digits groups thousands, "%" shows hundredths. Other characters stand as they are.
std::string format(double value, std::string_view pattern);

}
