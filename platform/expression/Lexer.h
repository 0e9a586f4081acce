#pragma once
// A formula's text in pieces.

#include <cstdint>
#include <string>
#include <string_view>

namespace expression {

enum class TokenKind : std::uint8_t { end, number, text, word, symbol };

struct Token {
    TokenKind kind = TokenKind::end;
    std::size_t place = 0;
    std::string_view source; // as it stands in the formula
    double number = 0;

    /// What a text in quotes says.
    std::string unquoted() const;
};

class Lexer
{
public:
    explicit Lexer(std::string_view text) : m_text(text) {}
    Token next();

private:
    Token word(std::size_t begin);
    Token number(std::size_t begin);
    Token text(std::size_t begin);

    std::string_view m_text;
    std::size_t m_at = 0;
};

}
