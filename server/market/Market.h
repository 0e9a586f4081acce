#pragma once
// The sample market: some 500 invented stocks and indices whose every price follows from the stock, the day and the
// second alone. Nothing here knows the network or the time of day, and nothing changes after it was made, so tests
// build fixtures from it and any number of threads may read it.
//
// A day's bar is what its minute bars come to, a week's what its days come to, and the figures of the data files are
// computed from those bars.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/text/Dates.h"

namespace server {

/// One bar. `date` is a day number, a week number or, for minutes, the minute number at which the bar ends.
struct Bar {
    std::int64_t date = 0;
    double open = 0;
    double high = 0;
    double low = 0;
    double close = 0;
    std::int64_t volume = 0; // shares
};

/// Two bars that follow each other, as one with the first one's date. One without a price adds nothing.
Bar joined(const Bar& first, const Bar& next);

/// A stock's day so far.
struct Quote {
    double open = 0; // 0 when it has not traded
    double high = 0;
    double low = 0;
    double price = 0;
    std::int64_t volume = 0;
    double lastClose = 0;
};

struct Stock {
    std::string name; // as the suite writes it: "ACC", "M&M", "^NIFTY"
    bool index = false;
    bool futures = false; // the lists that it is on
    bool nifty = false;
    bool bank = false;
    bool ban = false;
};

/// Names that tests may rely on.
namespace names {
inline constexpr std::string_view nifty = "^NIFTY";
inline constexpr std::string_view ampersand = "M&M";
inline constexpr std::string_view dear = "SUVARNA";       // above 100,000
inline constexpr std::string_view young = "NAVODAY";      // listed ten trading days before the market's first day
inline constexpr std::string_view neverTraded = "SUPTA";  // no history, no price
inline constexpr std::string_view quietToday = "NIRVANA"; // a history, but no trade on the market's first day
}

class Market
{
public:
    /// `firstDay` is the trading day on which the server's clock starts: the young stock's age counts from it.
    explicit Market(std::int64_t firstDay, int stocks = 0);
    ~Market();
    Market(const Market&) = delete;

    const std::vector<Stock>& stocks() const { return m_stocks; }
    const Stock* find(std::string_view name) const; // nullptr when there is none

    /// How many trading days the market had before that one.
    std::int64_t numberOfDay(std::int64_t day) const;

    /// Completed bars, newest first, up to and with `last` (a day number, a week number); at most `count`.
    std::vector<Bar> days(const Stock& stock, std::int64_t last, int count) const;
    std::vector<Bar> weeks(const Stock& stock, std::int64_t last, int count) const;
    /// The bars of one trading day, minute 1 (ending 09:16) to 375 (ending 15:30). A minute without a trade has volume
    /// 0 and the last price four times. Empty when the stock did not trade that day.
    std::vector<Bar> minutes(const Stock& stock, std::int64_t day) const;
    /// The bars that have ended by a moment of that day, and the one that is under way as it stands.
    std::vector<Bar> minutesUntil(const Stock& stock, Moment when) const;
    /// The state of those same bars at a moment of their day: all zero but the last close before the first trade.
    Quote quote(const Stock& stock, Moment when) const;

private:
    struct Series;
    struct Parts;
    Series& series(const Stock& stock) const;
    std::shared_ptr<const std::vector<Bar>> keptMinutes(const Stock& stock, std::int64_t day) const;

    std::vector<Stock> m_stocks;
    std::unique_ptr<Parts> m;
};

}
