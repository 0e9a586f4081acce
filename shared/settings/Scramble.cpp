// The routines that make texts unreadable at a glance. They hide, they don't protect.

#include "shared/settings/Scramble.h"

#include <QList>
#include <QString>
#include <algorithm>
#include <array>

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"

namespace {

constexpr std::size_t fillerDigits = 3;

const Error notScrambled(errors::invalidArgument, "Not a scrambled text");

}

std::string settings::reversed(std::string_view text)
{
    std::string result(text.rbegin(), text.rend());
    // The bytes of each UTF-8 character are now in reverse too: they are put right again.
    auto continues = [](char byte) { return (byte & 0xC0) == 0x80; };
    for (auto begin = result.begin(); begin != result.end(); ++begin) {
        auto lead = std::find_if_not(begin, result.end(), continues);
        if (lead == result.end())
            break;
        std::reverse(begin, lead + 1);
        begin = lead;
    }
    return result;
}

std::string Common::ScrambleText(std::string_view text, std::string_view key)
{
    if (key.size() < 10)
        throw Error(errors::invalidArgument, "A scramble key has ten letters");
    std::string result;
    result.reserve(text.size() * 3);
    for (unsigned char byte : text)
        for (int digit : {byte / 100, byte / 10 % 10, byte % 10})
            result += key[static_cast<std::size_t>(digit)];
    return result;
}

std::string Common::UnscrambleText(std::string_view text, std::string_view key)
{
    std::array<int, 256> digits;
    digits.fill(-1);
    for (int value = 0; unsigned char letter : text::lower(key.substr(0, 10)))
        digits[letter] = value++;

    const std::string letters = text::lower(text);
    std::string result;
    result.reserve(text.size() / 3 + 1);
    for (std::size_t i = 0; i < letters.size(); i += 3) {
        int code = 0;
        for (unsigned char letter : letters.substr(i, 3)) {
            int digit = digits[letter];
            if (digit < 0)
                throw notScrambled;
            code = code * 10 + digit;
        }
        if (code > 255)
            throw notScrambled;
        result += static_cast<char>(code);
    }
    return text::isUtf8(result) ? result : text::fromWindows1252(result); // Older files hold 8-bit texts.
}

std::string Common::DecodeText(std::string_view line) const
{
    // Read backwards: filler, the text with each character's code raised, and the filler's length.
    auto characters = QString::fromUtf8(settings::reversed(line)).toUcs4();
    auto length = static_cast<std::size_t>(characters.size());
    const Error notEncoded(errors::invalidArgument, "Not an encoded line");
    if (length < fillerDigits)
        throw notEncoded;
    std::size_t filler = 0;
    for (std::size_t i = length - fillerDigits; i < length; ++i) {
        char32_t digit = characters[static_cast<qsizetype>(i)];
        if (digit < '0' || digit > '9')
            throw notEncoded;
        filler = filler * 10 + (digit - '0');
    }
    if (filler > length - fillerDigits)
        throw notEncoded;

    auto shift = static_cast<char32_t>(text::wholeInt(text::strictNumber(m_suite.config.setting(defaults::LineShift))));
    std::u32string body(characters.begin() + static_cast<qsizetype>(filler), characters.end() - fillerDigits);
    for (char32_t& character : body) {
        if (character < shift)
            throw notEncoded;
        character -= shift;
    }
    return QString::fromStdU32String(body).toStdString();
}

std::string Common::UnscrambleQuotes(std::string text, std::string_view key)
{
    if (key.empty())
        return text;
    constexpr std::string_view plain = "0123456789.";
    constexpr std::string_view separators = "~&'^-.";
    for (std::size_t i = 0; i < key.size() && i < plain.size(); ++i)
        if (separators.find(key[i]) == std::string_view::npos)
            std::replace(text.begin(), text.end(), key[i], plain[i]);
    return text::replace(text::replace(text, "'''", "^"), "''", "&");
}
