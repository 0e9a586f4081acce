#pragma once
// Positions in UTF-8 texts as users count them: in characters.

#include <algorithm>
#include <string_view>

namespace expression {

constexpr bool continuesCharacter(char byte)
{
    return (byte & 0xC0) == 0x80;
}

inline std::size_t characters(std::string_view text)
{
    return static_cast<std::size_t>(
        std::count_if(text.begin(), text.end(), [](char c) { return !continuesCharacter(c); }));
}

/// Where character `index` (from 0) begins; the text's end when there are fewer.
inline std::size_t offsetOf(std::string_view text, std::size_t index)
{
    std::size_t at = 0;
    while (at < text.size() && (continuesCharacter(text[at]) || index-- > 0))
        ++at;
    return at;
}

}
