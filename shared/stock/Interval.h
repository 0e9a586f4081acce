#pragma once
// The intervals of charts and price files, as commands, menus and files number them. Minutes stand for themselves.

namespace interval {
inline constexpr int daily = 100;
inline constexpr int weekly = 200;
}
