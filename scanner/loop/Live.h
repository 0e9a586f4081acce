#pragma once
// What isn't in the price files yet: the feed's prices, the running day or week, and the market's time.

#include "platform/events/Task.h"
#include "shared/pricefiles/tables/CRows.h"

class Configuration;
class Scripts;

namespace scanner {

/// Whether the data files are behind the market: after the close too, until those of the evening have come.
bool needsLivePrices(const Configuration& config);

enum class Records { keep, reload }; // from the data files, before the prices go in

/// False when the feed brought no price: then the records stay as they are.
Task<bool> fetchLivePrices(Scripts& scripts, Records records = Records::keep);

/// Whether a weekly row is that of the week in which the day lies.
bool isWeekOf(std::int64_t week, std::int64_t day);

// These put the running day or week on top of a table of past ones, unless those reach it. True when they did. A stored
// row of the running week makes way.

bool addLiveDay(CRows& days, const Script& stock, std::int64_t today, CRows::Profile profile = CRows::Profile::full);
bool addLiveWeek(CRows& weeks, const Script& stock, std::int64_t today, CRows::Profile profile = CRows::Profile::full);

int MinutesOfDay(Moment when);

/// The server's clock, which goes on by the computer's while the server doesn't answer.
class MarketClock
{
public:
    explicit MarketClock(Suite& suite);

    Task<void> sync();
    Moment now() const;
    /// Three minutes after the close no more prices come.
    bool isAfterHours() const { return MinutesOfDay(now()) > 933; }

private:
    void read();

    Suite& m_suite;
    Moment m_reading;
    events::milliseconds m_readAt{0};
};

}
