#include "server/pages/Page.h"

#include <algorithm>
#include <charconv>

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace server {

std::string_view Call::raw(std::string_view key) const
{
    for (const std::string_view pair : text::split(query, "&"))
        if (pair.size() > key.size() && pair.starts_with(key) && pair[key.size()] == '=')
            return pair.substr(key.size() + 1);
    return {};
}

std::string Call::value(std::string_view key) const
{
    return decoded(raw(key));
}

int Call::number(std::string_view key) const
{
    constexpr double largest = 1e9;
    return static_cast<int>(std::clamp(text::leadingNumber(value(key)), -largest, largest));
}

std::string_view Call::data() const
{
    constexpr std::string_view start = "data=";
    return body.starts_with(start) ? body.substr(start.size()) : std::string_view();
}

std::string decoded(std::string_view text)
{
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned code = 0;
        const char* const digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            result += static_cast<char>(code);
            i += 2;
        } else {
            result += text[i];
        }
    }
    return result;
}

std::string scrambled(std::string_view text, std::string_view key)
{
    std::string result;
    for (const unsigned char byte : text)
        for (const int digit : {byte / 100, byte / 10 % 10, byte % 10})
            result += key[static_cast<std::size_t>(digit)];
    return result;
}

}
