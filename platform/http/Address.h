#pragma once

#include <string>
#include <string_view>

namespace http {

/// Encodes what an address can't hold; `%26` and the like stay as they are.
std::string encodeAddress(std::string_view address);

/// Whether it is http or https. Addresses that come from pages and replies could be anything.
bool isWebAddress(const std::string& address);

/// Whether what is meant for the server of `from`, such as its login, may go to `to`: the same scheme, host and port,
/// or the same host after it moved from http to https.
bool sameServer(const std::string& from, const std::string& to);

/// Whether going on to `to` would leave the encryption that `from` has.
bool stepsDown(const std::string& from, const std::string& to);

}
