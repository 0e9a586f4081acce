#include "shared/stock/language/Draft.h"

#include "platform/text/Text.h"

namespace language {

Draft::Draft(std::string_view text) : m_text(text), m_lower(text::lower(text)) {}

void Draft::replace(std::string_view pattern, std::string_view replacement)
{
    std::size_t found = m_lower.find(pattern);
    if (found == std::string::npos)
        return;
    std::string result;
    std::size_t begin = 0;
    for (; found != std::string::npos; found = m_lower.find(pattern, begin)) {
        result.append(m_text, begin, found - begin).append(replacement);
        begin = found + pattern.size();
    }
    m_text = result.append(m_text, begin);
    m_lower = text::lower(m_text);
}

void Draft::replace(const Replacement& row)
{
    replace(text::lower(row.pattern), row.replacement);
    if (!row.second.empty())
        replace(text::lower(row.second), row.replacement);
}

}
