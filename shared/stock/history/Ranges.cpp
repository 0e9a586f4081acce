// What a window of periods has in common: its extremes, its sum, its changes and the moves from one period to the next.

#include <algorithm>
#include <cstdlib>

#include "shared/stock/history/ScriptHistory.h"

namespace {

bool beats(Extreme which, double value, double best)
{
    return which == Extreme::highest ? value > best : value < best;
}

}

double ScriptHistory::extreme(Series series, Extreme which, int d1, int d2) const
{
    if (hasNoVolume(series))
        return 0;
    const PeriodList list = periods(series);
    Window window = OrderRange(d1, d2);
    if (window.last > 1)
        window.first = firstTraded(series, window.first);
    const int last = std::min(window.last, list.last());
    const int subject = static_cast<int>(series) * 2 + static_cast<int>(which);
    return remembered(window.first, Figure::extreme, subject, window.first, last, [&] {
        double best = list.strict(window.first);
        for (int i = window.first + 1; i <= last; ++i) {
            if (beats(which, list.number(i), best))
                best = list.strict(i);
        }
        return best;
    });
}

double ScriptHistory::ListSum(Series series, int d1, int d2) const
{
    if (hasNoVolume(series))
        return 0;
    const PeriodList list = periods(series);
    const Window window = OrderRange(d1, d2);
    double sum = 0;
    for (int i = window.first; i <= std::min(window.last, list.last()); ++i)
        sum += list.number(i);
    return sum;
}

double ScriptHistory::ListGainPerc(Series series, int d1, int d2) const
{
    const PeriodList list = periods(series);
    const Window window = OrderRange(d1, d2);
    return Perc(list.strict(window.first), list.strict(window.last));
}

double ScriptHistory::volumeGrowthPerc(Series series, int d1) const
{
    const PeriodList list = periods(series);
    const double before = list.number(std::abs(d1) + 1);
    return Perc(list.number(std::abs(d1)) + before, before);
}

double ScriptHistory::barPerc(Series value, Series against, int back, int iday) const
{
    return Perc(periods(value).strict(std::abs(iday)), periods(against).strict(std::abs(iday) + back));
}

double ScriptHistory::extremeChangePerc(Series series, Extreme which, int d1, int d2) const
{
    Window window = OrderRange(d1, d2);
    window.last = std::min(window.last, periods(series).last() - 1); // the oldest period has none before it
    return extremePerc(series, series, 1, which, window);
}

double ScriptHistory::extremePerc(Series value, Series against, int back, Extreme which, Window window) const
{
    const PeriodList values = periods(value);
    const PeriodList levels = periods(against);
    const auto perc = [&](int i) { return Perc(values.strict(i), levels.strict(i + back)); };
    double best = perc(window.first);
    for (int i = window.first + 1; i <= window.last; ++i) {
        const double next = perc(i);
        if (beats(which, next, best))
            best = next;
    }
    return best;
}

int ScriptHistory::countMoves(Series series, Move move, int d1, int d2) const
{
    const PeriodList list = periods(series);
    const Window window = OrderRange(d1, d2);
    int count = 0;
    for (int i = window.last; i >= window.first; --i) {
        const double now = list.number(i);
        const bool higher = now > list.number(i + 1);
        count += now != 0 && higher == (move == Move::higher);
    }
    return count;
}
