#pragma once
// A stock is held under its symbol and a fund under its long scheme name: only a name's length tells them apart, and
// each purpose has a limit of its own.

#include <string>
#include <string_view>

namespace portfolio {

/// In the boxes, shorter names are stocks and longer ones funds. One of exactly this length is neither.
inline constexpr int boxFundLength = 20;

int characters(std::string_view name);

inline bool isQuotedInBoxes(std::string_view name)
{
    return characters(name) < boxFundLength;
}
inline bool hasFourDecimals(std::string_view name)
{
    return characters(name) >= 16;
}
// In a tracker, names of 15 to 20 characters count as both; the quote service is asked only for those that are no
// funds.
inline bool isStockInTracker(std::string_view name)
{
    return characters(name) <= 20;
}
inline bool isFundInTracker(std::string_view name)
{
    return characters(name) >= 15;
}

/// A broker's symbol without its series: "YATHARTH-BE" is "YATHARTH".
std::string CleanSymbol(std::string_view symbol);

}
