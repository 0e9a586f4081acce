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
    /// `known` are the file's, oldest first: the newest day is enough.
    LiveBars(const Suite& suite, int interval, std::vector<dRow> known);

    const std::vector<dRow>& rows() const { return m_rows; }

    // Each returns the number of the first row that is new or different: that of all rows when none is.

    /// The service's bars, oldest first and of whole days, in place of what those days had. Bars after the last of
    /// them, which quotes have made, stay: an old answer takes nothing away. Days before the first that was known are
    /// left out. `areLate`: a quote has come since they were asked for, and its price stays.
    std::size_t take(std::span<const dRow> fetched, bool areLate = false);
    /// What has come since the last of these, on the same day, to those that they replace.
    std::size_t takeLater(const LiveBars& before);
    /// The record has a quote of now. Before the bell that makes no bar.
    std::size_t takePrice(const Script& stock);
    /// One bar in place of the last, when that is of its period, or behind it; an older one changes nothing.
    std::size_t put(const dRow& bar);

    /// True once when a bar of minutes has ended, the day's last one too: time to fetch it, before the next one's
    /// prices come.
    bool takeTurn();
    /// The next day's quotes don't belong in this day's bars.
    bool dayIsOver() const;
    /// The program has gone on with the files of a later day.
    bool areOfPastFiles() const;
    /// What a window says of them when the files of a later day are out. Else empty.
    std::string oldNotice() const;

private:
    std::int64_t dateOfNow() const; // of the bar of minutes that runs
    std::int64_t turnOfNow() const; // the same, and one more from the close on
    std::int64_t periodOf(const dRow& row) const;
    std::size_t putRunning(const std::optional<RunningBar>& bar, std::int64_t date);

    const Suite* m_suite;
    int m_interval;
    std::vector<dRow> m_rows;
    std::int64_t m_firstDay; // of the known ones; 0 without any
    std::int64_t m_day;      // the market's, on which it was made
    std::int64_t m_filesDay; // of the program's data then
    std::int64_t m_turn;
};
