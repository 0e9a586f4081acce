// Moving averages of one series, and whether one of them has crossed another.

#include <algorithm>
#include <cstdlib>

#include "platform/text/Error.h"
#include "shared/stock/history/ScriptHistory.h"

double ScriptHistory::average(Series series, Average kind, int nbr, int iday) const
{
    if (hasNoVolume(series))
        return 0;
    const int first = firstTraded(series, std::max(std::abs(iday), 1));
    return text::round2(kind == Average::simple ? simpleAverage(series, nbr, first)
                                                : exponentialAverage(series, nbr, first));
}

double ScriptHistory::simpleAverage(Series series, int nbr, int first) const
{
    if (nbr == 0)
        throw Error(errors::divisionByZero, "An average over no period");
    return remembered(first, Figure::simple, static_cast<int>(series), nbr, first, [&] {
        const PeriodList list = periods(series);
        const int last = std::min(first + nbr - 1, list.last());
        double sum = 0;
        int count = 0;
        for (int i = first; i <= last; ++i) {
            if (list.has(i)) {
                sum += list.number(i);
                ++count;
            }
        }
        return count ? sum / count : 0;
    });
}

double ScriptHistory::exponentialAverage(Series series, int nbr, int first) const
{
    // Whatever `nbr`, the average runs from period 60 to the first; `nbr` only says how fast it forgets.
    constexpr int oldest = 60;
    if (nbr == -1)
        throw Error(errors::divisionByZero, "An exponential average over -1 periods");
    return remembered(first, Figure::exponential, static_cast<int>(series), nbr, first, [&] {
        const PeriodList list = periods(series);
        const double weight = 2.0 / (nbr + 1);
        // Today's step stands on the average up to the last completed period, which is remembered.
        if (first == 1)
            return list.strict(1) * weight + (1 - weight) * exponentialAverage(series, nbr, 2);

        const double seed[] = {list.number(oldest), list.number(oldest + 1), list.number(oldest + 2)};
        double value = averageAboveZero(seed);
        for (int i = oldest; i >= first; --i)
            value = list.strict(i) * weight + (1 - weight) * value;
        return value;
    });
}

double ScriptHistory::averageVolumePerc(Series series, Average kind, int nbr, int iday) const
{
    const double usual = average(series, kind, nbr, iday);
    return series == Series::DayVolumes ? DVPerc(usual) : WVPerc(usual);
}

bool ScriptHistory::AverageCross(Series series, Average kind, double e1, double e2, int d1, int d2) const
{
    const int fast = period(text::wholeInt(e1));
    const int slow = period(text::wholeInt(e2));
    const Window window = OrderRange(d1, d2 ? d2 : d1);
    if (window.first > window.last)
        return false;
    // Behind the end of the history both averages are the same.
    const int last = std::min(window.last, std::max(window.first, periods(series).last()));

    const auto lead = [&](int i) { return average(series, kind, fast, i) - average(series, kind, slow, i); };
    double now = lead(window.first);
    for (int i = window.first; i <= last; ++i) {
        const double before = lead(i + 1);
        if (now > 0 && before < 0)
            return true;
        now = before;
    }
    return false;
}
