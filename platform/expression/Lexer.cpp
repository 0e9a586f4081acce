#include "platform/expression/Lexer.h"

#include <charconv>

#include "platform/expression/Characters.h"
#include "platform/expression/Expression.h"
#include "platform/text/Text.h"

namespace expression {

namespace {

bool isDigit(char c)
{
    return c >= '0' && c <= '9';
}

bool isWordPart(char c)
{
    return isDigit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

bool isSpace(char c)
{
    return c == ' ' || (c >= '\t' && c <= '\r');
}

}

std::string Token::unquoted() const
{
    return text::replace(source.substr(1, source.size() - 2), "\"\"", "\"");
}

Token Lexer::next()
{
    while (m_at < m_text.size() && isSpace(m_text[m_at]))
        ++m_at;
    const std::size_t begin = m_at;
    if (begin == m_text.size())
        return {TokenKind::end, begin};

    const char first = m_text[begin];
    const char second = begin + 1 < m_text.size() ? m_text[begin + 1] : '\0';
    if (isDigit(first) || (first == '.' && isDigit(second)))
        return number(begin);
    if (isWordPart(first))
        return word(begin);
    if (first == '"')
        return text(begin);

    using namespace std::string_view_literals;
    for (std::string_view pair : {"<>"sv, "<="sv, ">="sv, "=<"sv, "=>"sv}) {
        if (m_text.substr(begin, 2) == pair) {
            m_at += 2;
            return {TokenKind::symbol, begin, pair};
        }
    }
    if ("^-+*/\\&=<>(),."sv.find(first) == std::string_view::npos)
        throw FormulaError(errors::syntax,
                           "A formula can't contain '" +
                               std::string(m_text.substr(begin, offsetOf(m_text.substr(begin), 1))) + "'",
                           begin);
    ++m_at;
    return {TokenKind::symbol, begin, m_text.substr(begin, 1)};
}

Token Lexer::word(std::size_t begin)
{
    while (m_at < m_text.size() && isWordPart(m_text[m_at]))
        ++m_at;
    return {TokenKind::word, begin, m_text.substr(begin, m_at - begin)};
}

Token Lexer::number(std::size_t begin)
{
    double value = 0;
    const char* const end = m_text.data() + m_text.size();
    const auto read = std::from_chars(m_text.data() + begin, end, value);
    m_at = static_cast<std::size_t>(read.ptr - m_text.data());
    // "5dCall" is one unknown word, which tells more than a 5 with something behind it.
    if (m_at < m_text.size() && isWordPart(m_text[m_at]))
        return word(begin);
    if (read.ec != std::errc())
        throw FormulaError(errors::overflow, "The number is too large or too small", begin);
    return {TokenKind::number, begin, m_text.substr(begin, m_at - begin), value};
}

Token Lexer::text(std::size_t begin)
{
    for (m_at = begin + 1; m_at < m_text.size(); ++m_at) {
        if (m_text[m_at] != '"')
            continue;
        if (m_text.substr(m_at + 1, 1) != "\"") {
            ++m_at;
            return {TokenKind::text, begin, m_text.substr(begin, m_at - begin)};
        }
        ++m_at;
    }
    throw FormulaError(errors::syntax, "The text that begins here has no closing quote", begin);
}

}
