#pragma once
// The intervals of charts and price files, as commands, menus and files number them. Minutes stand for themselves.

#include <string>

namespace interval {
inline constexpr int daily = 100;
inline constexpr int weekly = 200;
}

constexpr bool isIntraday(int interval)
{
    return interval < interval::daily;
}

/// "5MIN", "DAILY", "WEEKLY", as the captions have it by which programs find each other's windows.
inline std::string intervalText(int interval)
{
    if (isIntraday(interval))
        return std::to_string(interval) + "MIN";
    return interval == interval::daily ? "DAILY" : "WEEKLY";
}
