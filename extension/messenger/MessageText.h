#pragma once
// A message's text between the input box and the server, where it lies in one of three forms: "er##" and every
// character raised by a few codes, the character 255 and every code mirrored, or plain.

#include <string>
#include <string_view>

#include "shared/settings/Defaults.h"

namespace defaults {
// The same for all who write to each other.
inline constexpr Setting MessageShift{"Keys", "MessageShift", "3"};
inline constexpr Setting MessageMirror{"Keys", "MessageMirror", "287"};
}

class Configuration;

namespace extension {

/// Raises every Unicode character by `amount` codes; the negative amount undoes that.
std::string ShiftText(std::string_view text, int amount);
std::string MirrorText(std::string_view text, int constant);

/// What was typed as one line, without the server's separator. Empty when nothing but blanks was typed.
std::string cleanMessage(std::string_view typed);
/// Encodes a clean text. The result is one field of one line, whatever the shift makes of it.
std::string encodeMessage(std::string_view text, const Configuration& config);
std::string decodeMessage(std::string_view field, const Configuration& config);

/// The address that a message begins with, up to ">>"; empty when it begins with none.
std::string linkIn(std::string_view message);

}
