#pragma once
// The market's time, and what a program may believe of its data by it. No other place decides which day it is or
// whether the market is open: whoever needs to know asks here, and counts nothing.
//
// `Configuration::ServerTime` is this time's minute as it is stored, handed over and replayed. Every question brings it
// up to date; whoever sets it sets this clock. During a replay it is the replayed minute, and this clock goes on
// beneath.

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
    std::int64_t minute() const; // the nearest
    std::int64_t day() const;
    /// At a moment of the computer's clock, such as that of a file. Nothing while it is in doubt.
    std::optional<Moment> at(Moment computerTime) const;
    /// By the computer's clock as long as the time is in doubt: a sleep counts in these at once. They are for what is
    /// told or written down, such as an alert's last day, never for what data is believed.
    std::int64_t likelyMinute() const;
    std::int64_t today() const;
    /// The minute that runs, for a window's clock: "10:31 AM".
    std::string clockText() const;

    /// Before the first reading, and after a sleep of the computer or a change of its clock, until
    /// `Configuration::SyncServerTime` has succeeded. Until then nobody knows whether any data is still of the day.
    bool inDoubt() const;
    /// Asks the server, but only when in doubt. False while it doesn't answer.
    Task<bool> confirm() const;

    /// The first minute whose prices are the day's last: until then the last trades come in.
    std::int64_t minuteOfClosingPrices() const;
    bool closingPricesAreOut() const { return minute() >= minuteOfClosingPrices(); }

    enum class Session { before, open, after };
    /// Where the market stands in the day of this program's data. It is open from the minute of its start to that of
    /// its close, or by these minutes longer.
    Session session(int minutesBefore = 0, int minutesAfter = 0) const;

    /// Whether trading is still to come today. In the morning that holds before the day's files are here, too.
    bool isBeforeBell() const;

    /// Whether prices move now. The main program knows it from the server; a started one has that only of its start.
    bool isTrading() const;

    /// Of when a quote is that a price service gives now: outside a session they answer with the last close.
    /// Nothing while nobody knows.
    std::optional<Moment> timeOfQuotes() const;

    /// Whether the files of a later day are out, five minutes before it opens. This program's data is then history: it
    /// takes no more prices, and its windows say so. After a sleep over the close and midnight that is so at once,
    /// since its prices stopped in the middle of their day.
    bool dataIsOld() const;
    /// What they say; and what one says that goes on by itself once the new files are here, of its rows' day.
    std::string oldDataNotice() const;
    static std::string passingNotice(std::int64_t day);

private:
    friend class Configuration;
    enum class Trust { none, lost, whole };

    /// Takes over a reading of the server's clock, in seconds.
    void set(std::int64_t seconds) const;
    /// From what the settings file has of the other programs' readings.
    void takeHandedOver() const;
    void follow() const;
    /// Whether the computer slept, or its clock was set, since `m_computerClock` was this. Then the time is in doubt.
    bool hasJumpedSince(events::milliseconds computerClock) const;
    Moment counted() const;
    std::int64_t stored(std::string_view key) const;
    std::int64_t firstMinuteOfNextFiles() const;

    Suite& m_suite;
    mutable Trust m_trust = Trust::none;
    mutable events::milliseconds m_reading{0};       // the market's, since 1970
    mutable events::milliseconds m_readAt{0};        // by the time that never jumps
    mutable events::milliseconds m_computerClock{0}; // how far it is ahead of that one
    mutable events::milliseconds m_asleep{0};        // since the reading
    mutable std::int64_t m_minute = 0;               // what `ServerTime` was left at
    mutable bool m_replayed = false;
    mutable bool m_missedClose = false; // a started program, by a sleep
};
