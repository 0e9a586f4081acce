#pragma once

#include <string>
#include <string_view>

namespace settings {

/// The text with its last character first.
std::string reversed(std::string_view text);

}
