#pragma once
// The time of the prices that a window shows, and whether new ones have stopped coming. Every record notes the minute
// of its price (`Script::PriceMinute`), so no window keeps one.

#include <cstdint>
#include <string>
#include <string_view>

class Script;
class Scripts;
class Suite;

class PriceTime
{
public:
    PriceTime(const Suite& suite, const Script& stock);
    /// The time of the newest price of all stocks.
    PriceTime(const Suite& suite, const Scripts& stocks);

    /// Whether the records have their day's closing prices.
    bool isFinal() const;
    /// Whether no new price has come for some minutes since the bell. After the close: whether these aren't the closing
    /// prices.
    bool isOld() const;

    /// "Old prices: none since 10:31" while the prices are old, else empty.
    std::string oldNotice() const;
    /// `oldNotice()` while the prices are old. Else their time behind the given words, "Refreshed at 10:31", or "Prices
    /// of the last close".
    std::string notice(std::string_view refreshedAt) const;
    /// "10:31", "10-06 15:30" for another day's; empty before the day's first price.
    std::string text() const;
    /// "10:31 AM"; "10-06 03:30 PM" for another day's.
    std::string stamp() const;

private:
    PriceTime(const Suite& suite, std::int64_t minute);
    bool isOfPastDay() const;
    /// The price's minute as windows show it. Records note the nearest minute, which may still be to come, and prices
    /// that come after the close are of the close.
    std::int64_t shownMinute() const;

    const Suite& m_suite;
    std::int64_t m_minute; // 0 for the last close
};
