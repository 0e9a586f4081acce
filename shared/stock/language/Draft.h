#pragma once
// A text under rewriting, in which words are found whatever their letters' case.

#include <string>
#include <string_view>

namespace language {

/// One step of a rewriting: every `pattern` is replaced, and then every `second` where there is one.
struct Replacement {
    std::string_view pattern;
    std::string_view replacement;
    std::string_view second = {};
};

class Draft
{
public:
    explicit Draft(std::string_view text);

    /// Replaces every occurrence, from left to right; what is put in isn't searched again. `pattern` is in lower case.
    void replace(std::string_view pattern, std::string_view replacement);
    void replace(const Replacement& row);
    /// `part` is in lower case.
    bool contains(std::string_view part) const { return m_lower.find(part) != std::string::npos; }

    const std::string& text() const { return m_text; }

private:
    std::string m_text;
    std::string m_lower; // the same, as the search sees it
};

}
