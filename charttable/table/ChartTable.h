#pragma once
// One stock's chart table as its window lists it: loaded from the price file, then moved by live prices and new bars.
// It has no widgets and no timer. Its owner sees to it that no refresh runs during a load.

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "platform/text/Lakh.h"
#include "shared/pricefiles/LivePrices.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/stock/Interval.h"

class Scripts;

namespace charttable {

dRow barOf(const CRow& row);

/// Other programs find an open table by this caption, with or without the mark behind it.
std::string tableCaption(std::string_view name, int interval);
inline constexpr std::string_view liveMark = " - LIVE";

/// A row that is listed, with its marks.
struct Line {
    const CRow* row;
    bool marksPeriod = false; // a day of minutes, or a month, begins here
    int breakout = 0;         // 1: the close is above the four highs before it; -1: below their lows
    bool showsPrimes = false;
    std::optional<std::string_view> gap; // in place of the notifications

    std::string_view notifications() const { return gap.value_or(row->iNotifications); }
};

class ChartTable
{
public:
    /// An interval other than 2, 5, 15, daily and weekly is an error.
    ChartTable(Suite& suite, Scripts& scripts, const std::string& name, int interval);

    enum class Prices {
        update, // the price file is brought up to date first
        anew,   // fetched as a whole
        stored,
    };
    /// Replaces the lines and the parameters in one step, at its end. After an error all is as it was.
    Task<void> load(TechParams params, Prices prices);

    /// The newest first: line 0 is row 1 of `Rows`. Between two loads they come and go at the front only.
    const std::deque<Line>& lines() const { return m_lines; }
    const CRows& Rows() const { return *m_rows; }
    const TechParams& Params() const { return m_rows->tp; }
    const Script* Stock() const { return m_stock; } // null for one that the data files don't have
    int interval() const { return m_interval; }
    bool isIntraday() const { return m_interval < interval::daily; }
    std::string PriceFilePath() const { return m_file.FilePath(m_interval); }
    std::string timeOf(const CRow& row) const;
    double sharesOf(const CRow& row) const { return isIntraday() ? row.ivolume : row.ivolume * text::lakh; }

    // --- Live

    LivePrices& prices() { return *m_prices; }
    const LivePrices& prices() const { return *m_prices; }
    /// Called when lines have come or gone, or look different.
    std::function<void()> onChanged = [] {};

    /// Whether a change of the newest row's notifications, from now on, starts the notifier.
    bool alertsOn = false;

    // --- Marks that last until the next load

    void markPrimes();
    /// "TRUE" where a bar opened above the close before it and never traded lower, "FALSE" for the opposite.
    void markGaps();

private:
    void listRows(std::size_t most);
    bool awaitsBarOfFiles() const;
    void computeFrom(std::size_t bar);
    void showFrom(std::size_t bar);
    void tellChange();
    void notifyOfChange(const CRow& row);
    bool periodsDiffer(std::size_t line) const;
    int breakoutOf(std::size_t line) const;

    Suite& m_suite;
    const Market& m_market;
    Script* m_stock;
    const int m_interval;
    dfile m_file;
    std::unique_ptr<CRows> m_rows;
    std::deque<Line> m_lines;

    std::unique_ptr<LivePrices> m_prices; // with the table's newest rows
    int m_olderRows = 0;                  // rows of the table below those of `m_prices`
    events::milliseconds m_loaded{0};
    std::set<std::pair<std::int64_t, std::string>> m_told; // codes, each with its bar
};

}
