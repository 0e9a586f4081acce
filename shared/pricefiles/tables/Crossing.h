#pragma once
// What crossing means: a value stood on one side of a level and now stands on the other. The ways differ in which side
// the level itself belongs to.

namespace crossing {

/// 1 above the level, -1 below it, 0 exactly on it.
template <class Number>
constexpr int side(Number value, Number level)
{
    return (value > level) - (value < level);
}

/// Whether the step from one row's side to the next row's is a crossing.
using Way = bool (*)(int before, int now);

constexpr bool rises(int before, int now)
{
    return before < 0 && now > 0;
}

constexpr bool falls(int before, int now)
{
    return before > 0 && now < 0;
}

constexpr bool reaches(int before, int now) // from below
{
    return before < 0 && now >= 0;
}

constexpr bool leaves(int before, int now) // downwards
{
    return before >= 0 && now < 0;
}

constexpr bool sinksTo(int before, int now)
{
    return before > 0 && now <= 0;
}

}
