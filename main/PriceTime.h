#pragma once
// Of when the prices are that a window of the main program shows. The records tell: each notes the minute of the last
// feed that had its stock.

#include <cstdint>
#include <string>
#include <string_view>

class Configuration;
class Script;
class Scripts;
class Suite;

/// Whether the day of the records has had a trade. Before it they stand at the last close.
bool haveTraded(const Scripts& stocks);

class PriceTime
{
public:
    PriceTime(const Suite& suite, const Script& stock);
    /// Of the newest one.
    PriceTime(const Suite& suite, const Scripts& stocks);

    /// While the market is open, once no price has come for some minutes: "Old prices: none since 10:31". Else empty.
    std::string oldNotice() const;
    /// That, or for a window that reads them now: "Refreshed at 10:31", from its first words.
    std::string notice(std::string_view refreshedAt) const;

    bool isOld() const;
    /// "10:31"; empty before the day's first price.
    std::string text() const;

private:
    explicit PriceTime(const Suite& suite);
    std::int64_t minuteOf(const Script& stock) const;

    const Configuration& m_config;
    const std::int64_t m_now; // as m_minute by the market's clock, until the close
    const bool m_isPastDay;
    std::int64_t m_minute = 0;
};
