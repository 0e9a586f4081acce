#pragma once

#include "platform/text/Numbers.h"
#include "platform/text/Text.h"

namespace text {

/// Whether the text is a flag: a number, "True" or "False". `flag` takes every other text for false, a damaged one too.
inline bool isFlag(std::string_view text)
{
    return isNumeric(text) || equalNoCase(text, "True") || equalNoCase(text, "False");
}

}
