#pragma once
// A stock's bars while prices come. The chart service has the last word on a bar that it knows; a price of now goes
// into the bar of this moment and into no other, so a finished bar never moves, whoever made it.
//
//     showFrom(m_bars.take(fetched));           // each says from which bar on the window has to show them anew
//     showFrom(m_bars.takePrice(*m_stock));

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "shared/pricefiles/dRow.h"

class Script;
class Suite;
struct RunningBar;

class LiveBars
{
public:
    /// `known` are the price file's bars, oldest first: those of the newest day are enough.
    LiveBars(const Suite& suite, int interval, std::vector<dRow> known);

    const std::vector<dRow>& rows() const { return m_rows; }

    // Each of these returns the index of the first row that is new or different, or the number of rows when none is.

    /// Puts the service's bars, oldest first and of whole days, in place of what those days had. Bars after the last
    /// fetched one, which quotes have made, stay: an old answer takes nothing away. Days before the first known one are
    /// left out. With `areLate`, a quote has come since the bars were asked for, and its price stays.
    std::size_t take(std::span<const dRow> fetched, bool areLate = false);
    /// Adds the bars of `before`, which this object replaces, that are newer than the last one here. None if `before`
    /// is of another day's files.
    std::size_t takeLater(const LiveBars& before);
    /// Puts the record's price, a quote of now, into the running bar. Before the bell there is none.
    std::size_t takePrice(const Script& stock);
    /// Puts the bar in place of the last one if both are of the same period, else behind it. An older bar changes
    /// nothing.
    std::size_t put(const dRow& bar);

    /// True once when a bar of minutes has ended, and for all intervals once at the close: the caller fetches the bars
    /// now, before the next one's prices come.
    bool takeTurn();
    /// Whether the market has gone on to another day, whose quotes don't belong in these bars.
    bool dayIsOver() const;
    /// Whether the program has gone on with the files of a later day.
    bool areOfPastFiles() const;
    /// What a window says of these bars once the files of a later day are out; empty until then.
    std::string oldNotice() const;

private:
    std::int64_t dateOfNow() const; // date of the running bar of minutes
    std::int64_t turnOfNow() const; // `dateOfNow()`, and one more from the close on
    std::int64_t periodOf(const dRow& row) const;
    std::size_t putRunning(const std::optional<RunningBar>& bar, std::int64_t date);

    const Suite* m_suite;
    int m_interval;
    std::vector<dRow> m_rows;
    std::int64_t m_firstDay; // the first known bar's; 0 without any
    std::int64_t m_day;      // the market's day on which this object was made
    std::int64_t m_filesDay; // the day of the program's data files then
    std::int64_t m_turn;
};
