#pragma once
// Figures as the public sites write them.

#include <algorithm>
#include <cctype>
#include <cmath>
#include <string>

#include "platform/text/Numbers.h"

namespace server {

inline std::string two(double number)
{
    return text::format(number, text::Pattern::decimals2);
}

/// 1234567.5 as 12,34,567.50.
inline std::string grouped(double number, int decimals)
{
    std::string text = decimals == 2 ? two(number) : text::fromNumber(std::round(number));
    const std::size_t point = std::min(text.find('.'), text.size());
    for (std::size_t place = 3; place < point; place += 2)
        if (const std::size_t at = point - place; std::isdigit(static_cast<unsigned char>(text[at - 1])))
            text.insert(at, ",");
    return text;
}

}
