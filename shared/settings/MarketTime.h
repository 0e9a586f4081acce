#pragma once
// The market's time, and what a program may believe of its data by it. No other place decides which day it is or
// whether the market is open: whoever needs to know asks here, and counts nothing.
//
// `Configuration::ServerTime` holds this time's minute for the stock records, the settings file and the started
// programs. Asking here for the time brings it up to date, and a value that somebody else gives it sets this clock.
// During a replay it is the replayed minute, while this clock goes on with the real time.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/events/Clock.h"
#include "platform/events/Task.h"

class Suite;

class MarketTime
{
public:
    explicit MarketTime(Suite& suite);
    MarketTime(const MarketTime&) = delete;

    /// The server's clock, counted on since its last reading.
    Moment now() const;
    std::int64_t minute() const; // rounded to the nearest
    std::int64_t day() const;
    /// The market's time at a moment of the computer's clock, such as a file's. Nothing while the time is in doubt.
    std::optional<Moment> at(Moment computerTime) const;
    /// The minute and the day for what is shown or written down, such as an alert's last day. While the time is in
    /// doubt they go by the computer's clock, so that a sleep counts at once. Never decide by them whether data is
    /// still good.
    std::int64_t likelyMinute() const;
    std::int64_t today() const;
    /// The minute that runs, for a window's clock: "10:31 AM".
    std::string clockText() const;

    /// Before the first reading, and after a sleep of the computer or a change of its clock, until
    /// `Configuration::SyncServerTime` has succeeded. Until then nobody knows whether any data is still of the day.
    bool inDoubt() const;
    /// Asks the server for the time if it is in doubt. False when it stays so.
    Task<bool> confirm() const;

    /// The first minute whose prices are the day's last: until then the last trades come in.
    std::int64_t minuteOfClosingPrices() const;
    bool closingPricesAreOut() const { return minute() >= minuteOfClosingPrices(); }

    enum class Session { before, open, after };
    /// Where the market stands in the day of this program's data. It is open from the minute of its start to that of
    /// its close; the arguments make that time longer.
    Session session(int minutesBefore = 0, int minutesAfter = 0) const;

    /// Whether trading is still to come today. In the morning that holds before the day's files are here, too.
    bool isBeforeBell() const;

    /// Whether prices move now. The main program knows it by its refresh. A started one has that only as it was handed
    /// over, so there the market's hours count too.
    bool isTrading() const;

    /// The time of a quote that a price service gives now: outside a session, the services answer with the last close.
    /// Nothing while that time isn't known.
    std::optional<Moment> timeOfQuotes() const;

    /// Whether the server has the official figures of this program's day, from its evening on.
    bool dayIsFiled() const;

    /// Whether the files of a later day are out, as they are from five minutes before its open. This program's data is
    /// then history: it takes no more prices, and its windows say so. After a sleep over the close and midnight that is
    /// so at once, since its prices stopped in the middle of their day.
    bool dataIsOld() const;
    /// What a window with old data says. `passingNotice` is for one that goes on by itself once the new files are here;
    /// `day` is that of its rows.
    std::string oldDataNotice() const;
    static std::string passingNotice(std::int64_t day);

private:
    friend class Configuration;
    enum class Trust { none, lost, whole };

    /// Takes over a reading of the server's clock, in seconds.
    void set(std::int64_t seconds) const;
    /// Takes over the last reading that another program left in the settings file.
    void takeHandedOver() const;
    void follow() const;
    /// Whether the computer slept, or its clock was set, since `m_computerClock` had this value. If so, the time is in
    /// doubt from now on.
    bool hasJumpedSince(events::milliseconds computerClock) const;
    Moment counted() const;
    std::int64_t stored(std::string_view key) const;
    std::int64_t firstMinuteOfNextFiles() const;

    Suite& m_suite;
    mutable Trust m_trust = Trust::none;
    mutable events::milliseconds m_reading{0};       // the server's clock at the last reading, since 1970
    mutable events::milliseconds m_readAt{0};        // when that was, by `Clock::elapsed`
    mutable events::milliseconds m_computerClock{0}; // how far it is ahead of `Clock::elapsed`
    mutable events::milliseconds m_asleep{0};        // how long the computer slept since the reading
    mutable std::int64_t m_minute = 0;               // the value that `ServerTime` got here last
    mutable bool m_replayed = false;
    mutable bool m_missedClose = false; // a started program slept over its day's close
};
