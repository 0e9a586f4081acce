#pragma once
// Reads a statement by comparing it with the forms that the suite sends. Its text is never run.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace server {

struct Values {
    std::vector<std::string> texts;
    std::int64_t number = 0;
};

/// Takes a statement of this form off the beginning of `text`, with its ";". In the form, "?" stands for a text in
/// apostrophes (in which these, and backslashes, are doubled), "#" for a whole number, a blank for any number of them.
std::optional<Values> takeStatement(std::string_view& text, std::string_view form);

}
