#include "platform/text/Text.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>

namespace text {

namespace {

constexpr std::array<char, 256> makeFolded()
{
    std::array<char, 256> table{};
    for (int i = 0; i < 256; ++i)
        table[i] = static_cast<char>(i >= 'A' && i <= 'Z' ? i + 32 : i);
    return table;
}

constexpr std::array<char, 256> folded = makeFolded();

char fold(char c)
{
    return folded[static_cast<unsigned char>(c)];
}

std::size_t findNoCase(std::string_view text, std::string_view part, std::size_t from)
{
    if (part.empty())
        return from <= text.size() ? from : std::string_view::npos;
    const char first = fold(part[0]);
    for (std::size_t at = from; at + part.size() <= text.size(); ++at) {
        if (fold(text[at]) == first && equalNoCase(text.substr(at, part.size()), part))
            return at;
    }
    return std::string_view::npos;
}

template <class Find>
std::string replaceEach(std::string_view text, std::string_view from, std::string_view to, Find find)
{
    std::string result;
    std::size_t begin = 0;
    if (!from.empty()) {
        for (std::size_t at; (at = find(begin)) != std::string_view::npos; begin = at + from.size())
            result.append(text, begin, at - begin).append(to);
    }
    return result.append(text, begin);
}

void appendUtf8(std::string& text, unsigned code)
{
    if (code < 0x80) {
        text += static_cast<char>(code);
    } else if (code < 0x800) {
        text += static_cast<char>(0xC0 | code >> 6);
        text += static_cast<char>(0x80 | (code & 0x3F));
    } else {
        text += static_cast<char>(0xE0 | code >> 12);
        text += static_cast<char>(0x80 | (code >> 6 & 0x3F));
        text += static_cast<char>(0x80 | (code & 0x3F));
    }
}

// What Windows-1252 holds at 0x80 to 0x9F; the rest of it is Latin-1.
constexpr std::uint16_t windows1252[32] = {
    0x20AC, 0x81,   0x201A, 0x192,  0x201E, 0x2026, 0x2020, 0x2021, 0x2C6,  0x2030, 0x160,
    0x2039, 0x152,  0x8D,   0x17D,  0x8F,   0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x2DC,  0x2122, 0x161,  0x203A, 0x153,  0x9D,   0x17E,  0x178,
};

}

bool equalNoCase(std::string_view a, std::string_view b)
{
    if (a.size() != b.size())
        return false;
    for (std::size_t i = 0; i < a.size(); ++i) {
        if (fold(a[i]) != fold(b[i]))
            return false;
    }
    return true;
}

std::string lower(std::string_view text)
{
    std::string result(text);
    for (char& c : result)
        c = fold(c);
    return result;
}

std::string upper(std::string_view text)
{
    std::string result(text);
    for (char& c : result) {
        if (c >= 'a' && c <= 'z')
            c = static_cast<char>(c - 32);
    }
    return result;
}

std::string_view trim(std::string_view text)
{
    while (!text.empty() && text.front() == ' ')
        text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ')
        text.remove_suffix(1);
    return text;
}

bool contains(std::string_view text, std::string_view part)
{
    return text.find(part) != std::string_view::npos;
}

bool containsNoCase(std::string_view text, std::string_view part)
{
    return findNoCase(text, part, 0) != std::string_view::npos;
}

std::string replace(std::string_view text, std::string_view from, std::string_view to)
{
    return replaceEach(text, from, to, [&](std::size_t begin) { return text.find(from, begin); });
}

std::string replaceNoCase(std::string_view text, std::string_view from, std::string_view to)
{
    return replaceEach(text, from, to, [&](std::size_t begin) { return findNoCase(text, from, begin); });
}

std::string onOneLine(std::string text)
{
    std::ranges::replace(text, '\r', ' ');
    std::ranges::replace(text, '\n', ' ');
    return text;
}

std::vector<std::string_view> split(std::string_view text, std::string_view separator)
{
    std::vector<std::string_view> pieces;
    if (text.empty())
        return pieces;
    std::size_t begin = 0;
    if (!separator.empty()) {
        for (std::size_t at; (at = text.find(separator, begin)) != std::string_view::npos;
             begin = at + separator.size())
            pieces.push_back(text.substr(begin, at - begin));
    }
    pieces.push_back(text.substr(begin));
    return pieces;
}

std::string join(const std::vector<std::string>& pieces, std::string_view separator)
{
    std::string result;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (i > 0)
            result += separator;
        result += pieces[i];
    }
    return result;
}

std::string_view piece(std::string_view text, char separator, int index)
{
    for (; index > 0; --index) {
        const std::size_t at = text.find(separator);
        if (at == std::string_view::npos)
            return {};
        text.remove_prefix(at + 1);
    }
    return index < 0 ? std::string_view() : text.substr(0, text.find(separator));
}

std::size_t NoCaseHash::operator()(std::string_view text) const
{
    // Bit 0x20 is all that tells a capital from its small letter. Ignoring it also merges a few signs, which costs a
    // collision and no more.
    constexpr std::uint64_t caseBits = 0x2020202020202020, factor = 0x9E3779B97F4A7C15;
    std::uint64_t hash = text.size();
    const auto add = [&](std::uint64_t word) {
        hash = (hash ^ (word | caseBits)) * factor;
        hash ^= hash >> 32;
    };
    std::uint64_t word;
    for (; text.size() >= sizeof word; text.remove_prefix(sizeof word)) {
        std::memcpy(&word, text.data(), sizeof word);
        add(word);
    }
    word = 0;
    if (!text.empty())
        std::memcpy(&word, text.data(), text.size());
    add(word);
    return hash;
}

bool isUtf8(std::string_view bytes)
{
    const auto* at = reinterpret_cast<const unsigned char*>(bytes.data());
    const auto* const end = at + bytes.size();
    while (at < end) {
        std::uint64_t word;
        if (end - at >= 8 && (std::memcpy(&word, at, 8), (word & 0x8080808080808080) == 0)) {
            at += 8;
            continue;
        }
        const unsigned lead = *at++;
        if (lead < 0x80)
            continue;
        if (lead < 0xC2 || lead > 0xF4)
            return false;
        const int following = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
        if (end - at < following)
            return false;
        // Refuse longer forms than needed, surrogates, and what lies behind the last character.
        if ((lead == 0xE0 && at[0] < 0xA0) || (lead == 0xED && at[0] > 0x9F) || (lead == 0xF0 && at[0] < 0x90) ||
            (lead == 0xF4 && at[0] > 0x8F))
            return false;
        for (int i = 0; i < following; ++i) {
            if ((*at++ & 0xC0) != 0x80)
                return false;
        }
    }
    return true;
}

std::string fromWindows1252(std::string_view bytes)
{
    std::string text;
    text.reserve(bytes.size() + bytes.size() / 8);
    for (const char c : bytes) {
        const auto byte = static_cast<unsigned char>(c);
        appendUtf8(text, byte >= 0x80 && byte < 0xA0 ? windows1252[byte - 0x80] : byte);
    }
    return text;
}

std::string decode(std::string_view bytes)
{
    if (!isUtf8(bytes))
        return fromWindows1252(bytes);
    return std::string(bytes.starts_with("\xEF\xBB\xBF") ? bytes.substr(3) : bytes);
}

}
