#pragma once
// When a live chart or table needs a new bar. The files of 5 and 15 minutes hold finished bars only, so live
// prices go into a running bar behind them, dated at its end like the finished one that will take its place.

#include <cstdint>

class Suite;

class BarClock
{
public:
    BarClock(const Suite& suite, int interval);

    /// The next day's quotes don't belong in this day's bars.
    bool dayIsOver() const;
    /// Whether a running bar follows the file's newest, of this date: from the day's first bar until its last.
    bool awaitsBarAfter(std::int64_t newest) const;
    /// The minute; that of the day's first bar before the start, of its last after the close.
    std::int64_t endOfPresentBar() const;
    /// Whether a price of now comes too late for the newest bar of 2 minutes, of this date: some after it are missing.
    bool isTooLateFor(std::int64_t newest) const;
    /// True once when a bar of 5 or 15 minutes has ended: time to fetch it, before the next one's prices come.
    bool takeTurn();

private:
    const Suite& m_suite;
    const int m_interval;
    const std::int64_t m_day; // the market's, on which it was made
    std::int64_t m_lastEnd;
};
