#include "platform/expression/Parser.h"

#include <algorithm>
#include <utility>

#include "platform/expression/Functions.h"
#include "platform/expression/Operators.h"
#include "platform/text/Text.h"

namespace expression {

namespace {

// Parsing takes stack for each bracket, evaluating for each operator in a row: both end in an error long before the
// stack does. A list of a thousand names joined by Or still fits.
constexpr int deepestNesting = 200;
constexpr int highestTree = 2500;

struct Literal {
    std::string_view word;
    Value value;
};

const Value* findLiteral(std::string_view word)
{
    static const Literal literals[] = {
        {"True", true}, {"False", false}, {"Empty", Value()}, {"Null", Value::null()}, {"vbTab", std::string("\t")}};
    const auto found = std::find_if(std::begin(literals), std::end(literals),
                                    [&](const Literal& literal) { return text::equalNoCase(literal.word, word); });
    return found == std::end(literals) ? nullptr : &found->value;
}

}

NodePtr Parser::formula()
{
    if (m_token.kind == TokenKind::end)
        return std::make_unique<Constant>(Value(), 0);
    NodePtr node = expression(weakest);
    if (m_token.kind != TokenKind::end)
        unexpected();
    return node;
}

NodePtr Parser::expression(int least)
{
    if (++m_depth > deepestNesting)
        fail("The formula is nested too deeply");
    NodePtr left = operand();
    for (bool compared = false;;) {
        const Operator* next = findOperator(m_token.source);
        if (!next || next->precedence < least)
            break;
        const std::size_t place = take().place;
        NodePtr right = expression(next->precedence + 1);
        if (compared && next->precedence == comparison)
            refuseChain(*next, *right, place);
        compared = next->precedence == comparison;
        const Below below = {left->constant() && right->constant(), std::max(left->height, right->height)};
        left = finished(next->make(std::move(left), std::move(right), place), below);
    }
    --m_depth;
    return left;
}

NodePtr Parser::finished(NodePtr node, Below below) const
{
    if (below.literals) {
        std::vector<const void*> objects(m_scope.size());
        objects.back() = &functions;
        return std::make_unique<Constant>(node->value(objects.data()), node->place);
    }
    node->height = below.height + 1;
    if (node->height > highestTree)
        fail("The formula is too long");
    return node;
}

NodePtr Parser::operand()
{
    const Token token = m_token;
    if (token.kind == TokenKind::word)
        return word();
    if (token.kind == TokenKind::number)
        return std::make_unique<Constant>(take().number, token.place);
    if (token.kind == TokenKind::text)
        return std::make_unique<Constant>(take().unquoted(), token.place);
    if (at("(")) {
        advance();
        NodePtr inner = expression(weakest);
        expect(")");
        return behind(std::move(inner));
    }
    if (at("+")) {
        advance();
        return expression(power);
    }
    if (at("-")) {
        advance();
        NodePtr positive = expression(power);
        const Below below = {positive->constant() != nullptr, positive->height};
        return finished(makeMinus(std::move(positive), token.place), below);
    }
    unexpected();
}

NodePtr Parser::word()
{
    const Token token = take();
    if (text::equalNoCase(token.source, "Not")) {
        NodePtr inner = expression(comparison);
        const Below below = {inner->constant() != nullptr, inner->height};
        return finished(makeNot(std::move(inner), token.place), below);
    }
    if (const Value* literal = findLiteral(token.source))
        return std::make_unique<Constant>(*literal, token.place);
    if (findOperator(token.source))
        throw FormulaError(errors::syntax, "Something is missing before " + quoted(token.source), token.place);

    const auto named = std::find_if(m_scope.begin(), m_scope.end(),
                                    [&](const Named& object) { return text::equalNoCase(object.name, token.source); });
    if (named != m_scope.end())
        return behind(object({named->type, static_cast<std::size_t>(named - m_scope.begin())}, token.place));
    for (std::size_t index = 0; index < m_scope.size(); ++index) {
        const Class* type = m_scope[index].type;
        if (type->find(token.source))
            return behind(member({type, index}, token.source, token.place));
    }
    throw FormulaError(errors::undefinedName, "Unknown word " + quoted(token.source), token.place);
}

/// An object of the scope: itself, or at once its member, which needs no step for the object.
NodePtr Parser::object(ObjectSource source, std::size_t place)
{
    if (at("("))
        return member(std::move(source), {}, place);
    if (!at("."))
        return makeObject(std::move(source), place);
    advance();
    const Token name = takeWord();
    return member(std::move(source), name.source, name.place);
}

NodePtr Parser::behind(NodePtr node)
{
    while ((at("(") || at(".")) && (node->type == Type::object || node->type == Type::any)) {
        const std::size_t place = m_token.place;
        const Class* type = node->objectClass;
        node = object({type, 0, std::move(node)}, place);
    }
    return node;
}

NodePtr Parser::member(ObjectSource source, std::string_view name, std::size_t place)
{
    const Member* known = source.type ? source.type->find(name) : nullptr;
    const bool isObject = known && known->type == Type::object && known->accepted == 0;
    Below below = {source.type == &Functions::type(), source.node ? source.node->height : 0};
    Request request = {name, place};
    if (at("(") && !isObject) { // arguments behind an object are that object's
        request.called = true;
        request.arguments = arguments();
    }
    for (const NodePtr& argument : request.arguments) {
        below.literals = below.literals && argument->constant();
        below.height = std::max(below.height, argument->height);
    }
    return finished(makeMember(std::move(source), std::move(request)), below);
}

std::vector<NodePtr> Parser::arguments()
{
    std::vector<NodePtr> arguments;
    advance();
    if (at(")")) {
        advance();
        return arguments;
    }
    for (;;) {
        arguments.push_back(expression(weakest));
        if (!at(","))
            break;
        advance();
    }
    expect(")");
    return arguments;
}

void Parser::expect(std::string_view symbol)
{
    if (!at(symbol))
        unexpected();
    advance();
}

Token Parser::take()
{
    const Token token = m_token;
    advance();
    return token;
}

Token Parser::takeWord()
{
    if (m_token.kind != TokenKind::word)
        unexpected();
    return take();
}

void Parser::fail(const std::string& description) const
{
    throw FormulaError(errors::syntax, description, m_token.place);
}

void Parser::unexpected() const
{
    if (m_token.kind == TokenKind::end)
        fail("Something is missing at the end of the formula");
    fail(quoted(m_token.source) + " can't stand here");
}

}
