#pragma once
// Of when the prices are that a window shows, and whether they have stopped. Every record notes the minute of its price
// (`Script::PriceMinute`), so no window keeps one.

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
    /// Of the newest one.
    PriceTime(const Suite& suite, const Scripts& stocks);

    /// Whether the records have their day's closing prices.
    bool isFinal() const;
    /// Since the bell none has come for some minutes. After the close: they aren't the closing prices.
    bool isOld() const;

    /// While they are old: "Old prices: none since 10:31". Else empty.
    std::string oldNotice() const;
    /// That, or for a window that reads them now: "Refreshed at 10:31", from its first words.
    std::string notice(std::string_view refreshedAt) const;
    /// "10:31", "10-06 15:30" for another day's; empty before the day's first price.
    std::string text() const;
    /// "10:31 AM"; "10-06 03:30 PM" for another day's.
    std::string stamp() const;

private:
    PriceTime(const Suite& suite, std::int64_t minute);
    bool isOfPastDay() const;
    /// Records have the nearest minute. It may still be to come, and the last trades are of the close.
    std::int64_t shownMinute() const;

    const Suite& m_suite;
    std::int64_t m_minute; // 0 for the last close
};
