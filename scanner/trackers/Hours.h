#pragma once
// How each stock moved in each hour of the trading day: the hours that are over from its single minutes, the running
// one from the live price. The figures stand in the stock records.

#include <optional>
#include <unordered_map>

#include "scanner/loop/StockLoop.h"

namespace scanner {

class Hours
{
public:
    /// The minute of the day at which each hour ends, except for the last, which ends with the close.
    static constexpr int marks[] = {570, 600, 660, 720, 780, 840, 900};
    static constexpr int count = std::size(marks) + 1;

    explicit Hours(Scripts& scripts) : m_scripts(scripts) {}

    static bool tracks(const Script& stock);

    /// Works out all hours up to `now` from the price files. A dead network is an error.
    Task<void> compute(Moment now, Show show);
    Failures failures; // of the last `compute`

    enum class Due {
        nothing,
        nextHour,  // one has just ended, so the live price is its close
        computing, // an hour's end was missed, while the computer slept or the feed was silent
    };
    Due dueAt(Moment now) const;
    void takePrices();
    void NextHourColumn();

    bool has(const Script& stock) const { return m_knownFrom.contains(&stock); }
    /// In percent; none for an hour that hasn't begun, or of which nothing is known.
    std::optional<double> change(const Script& stock, int hour) const;

private:
    std::int64_t minuteOf(Moment when) const;
    int hourAt(Moment when) const;
    Task<void> compute(Script& stock, dfile& file);

    Scripts& m_scripts;
    int m_running = 0;
    /// The hour from which on each has its own figure. A stock without minutes has its whole move until then in the
    /// first hour, and none for the hours between.
    std::unordered_map<const Script*, int> m_knownFrom;
};

}
