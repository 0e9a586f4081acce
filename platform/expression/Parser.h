#pragma once
// From a formula's text to the steps that compute it.

#include <string>
#include <string_view>
#include <vector>

#include "platform/expression/Calls.h"
#include "platform/expression/Lexer.h"

namespace expression {

class Parser
{
public:
    /// The last of the scope are the language's own functions.
    Parser(std::string_view text, std::span<const Named> scope) : m_lexer(text), m_scope(scope) { advance(); }

    /// A blank formula is Empty.
    NodePtr formula();

private:
    /// What lies below a new step in the tree.
    struct Below {
        bool literals; // only literals: the step is computed at once
        int height;
    };
    NodePtr finished(NodePtr node, Below below) const;

    NodePtr expression(int least); // with operators that bind at least so strongly
    NodePtr operand();
    NodePtr word();
    NodePtr object(ObjectSource source, std::size_t place);
    NodePtr member(ObjectSource source, std::string_view name, std::size_t place);
    NodePtr behind(NodePtr object); // ".member" and "(arguments)" behind what gives an object
    std::vector<NodePtr> arguments();

    bool at(std::string_view symbol) const { return m_token.kind == TokenKind::symbol && m_token.source == symbol; }
    void expect(std::string_view symbol);
    Token take();
    Token takeWord();
    void advance() { m_token = m_lexer.next(); }
    [[noreturn]] void fail(const std::string& description) const;
    [[noreturn]] void unexpected() const;

    Lexer m_lexer;
    std::span<const Named> m_scope;
    Token m_token;
    int m_depth = 0;
};

}
