#include "platform/expression/Expression.h"

#include <vector>

#include "platform/expression/Functions.h"
#include "platform/expression/Parser.h"

namespace expression {

Expression::Expression(std::string_view text, std::span<const Named> scope)
{
    std::vector<Named> all(scope.begin(), scope.end());
    all.push_back({"", &Functions::type()});
    m_root = Parser(text, all).formula();
}

Expression::Expression(Expression&&) noexcept = default;
Expression& Expression::operator=(Expression&&) noexcept = default;
Expression::~Expression() = default;

bool Expression::holdsFor(const void* const* objects) const
{
    return m_root->truth(objects);
}

Value Expression::valueFor(const void* const* objects) const
{
    return m_root->value(objects);
}

}
