#pragma once

#include <string>
#include <string_view>

namespace desktop {

/// Replaces what is on the clipboard.
void copyText(std::string_view text);
std::string copiedText();

}
