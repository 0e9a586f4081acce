#pragma once

#include <string>
#include <string_view>

namespace http {

/// Encodes what an address can't hold; `%26` and the like stay as they are.
std::string encodeAddress(std::string_view address);

/// Whether it is http or https. Addresses that come from pages and replies could be anything.
bool isWebAddress(const std::string& address);

}
