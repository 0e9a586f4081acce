#include "portfolio/store/Names.h"

#include <algorithm>

#include "platform/text/Text.h"

namespace portfolio {

int characters(std::string_view name)
{
    return static_cast<int>(std::ranges::count_if(name, [](char byte) { return (byte & 0xC0) != 0x80; }));
}

std::string CleanSymbol(std::string_view symbol)
{
    std::string bare(symbol);
    for (std::string_view series : {"-BE", "-BZ", "-T", "-E", "-XC", "-XT", "-X", "-Z"})
        bare = text::replace(bare, series, "");
    return text::upper(text::trim(bare));
}

}
