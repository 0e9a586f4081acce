// The figures of the last completed day and week, which hold until new files come, and the live RSI, which goes on from
// them.

#include <algorithm>
#include <cmath>

#include "platform/text/Error.h"
#include "shared/stock/RelativeStrength.h"
#include "shared/stock/Script.h"

namespace {

using S = ScriptFields;

constexpr int lastCompleted = 2; // its number in the history, where 1 is the open period
constexpr int changesOfRSI = 14;

template <Level level>
double pivot(const Script& record, Cycle cycle)
{
    return record.pivot(cycle, level, lastCompleted);
}

template <Bar bar>
double last(const Script& record, Cycle cycle)
{
    return record.value(series(cycle, bar), lastCompleted);
}

template <Bar bar, int periods>
double average(const Script& record, Cycle cycle)
{
    return record.average(series(cycle, bar), Average::simple, periods, lastCompleted);
}

double averageVolume(const Script& record, Cycle cycle)
{
    double volumes[5];
    for (int i = 0; i < 5; ++i)
        volumes[i] = record.valueOrNone(series(cycle, Bar::volume), lastCompleted + i);
    return record.averageAboveZero(volumes);
}

/// How many changes the last completed period's RSI counts. A young stock has fewer than usual, and they count all the
/// same: without any, its live RSI would jump between 0 and 100.
int changes(const PeriodList& closes)
{
    return std::min(changesOfRSI, closes.last() - lastCompleted);
}

// The sum of the rises (`sign` 1) or falls (-1) between the last completed periods' closes, as a positive number.
template <int sign>
double moves(const Script& record, Cycle cycle)
{
    PeriodList closes = record.periods(series(cycle, Bar::close));
    double sum = 0;
    for (int i = lastCompleted; i < lastCompleted + changes(closes); ++i)
        sum += std::fmax(0, sign * (closes.number(i) - closes.number(i + 1)));
    return sum;
}

double lastRSI(const Script& record, Cycle cycle)
{
    Series closes = series(cycle, Bar::close);
    int count = changes(record.periods(closes));
    return count > 0 ? record.ListRSI(closes, count, lastCompleted) : 0;
}

struct EndOfDayFigure {
    double S::*daily;
    double S::*weekly;
    double (*compute)(const Script&, Cycle);
};

constexpr EndOfDayFigure figures[] = {
    {&S::dPi, &S::wPi, pivot<Level::Pi>},
    {&S::dR1, &S::wR1, pivot<Level::R1>},
    {&S::dR2, &S::wR2, pivot<Level::R2>},
    {&S::dS1, &S::wS1, pivot<Level::S1>},
    {&S::dS2, &S::wS2, pivot<Level::S2>},
    {&S::dLDO, &S::wLDO, last<Bar::open>},
    {&S::dLDH, &S::wLDH, last<Bar::high>},
    {&S::dLDL, &S::wLDL, last<Bar::low>},
    {&S::dClose, &S::wClose, last<Bar::close>},
    {&S::dLDV, &S::wLDV, last<Bar::volume>},
    {&S::d5DMA, &S::w5DMA, average<Bar::close, 5>},
    {&S::d5DHMA, &S::w5DHMA, average<Bar::high, 5>},
    {&S::d5DLMA, &S::w5DLMA, average<Bar::low, 5>},
    {&S::d20DMA, &S::w20DMA, average<Bar::close, 20>},
    {&S::d4DMA, &S::w4DMA, average<Bar::close, 4>},
    {&S::d5DVMA, &S::w5DVMA, averageVolume},
    {&S::dpSum, &S::wpSum, moves<1>},
    {&S::dnSum, &S::wnSum, moves<-1>},
    {&S::LDRSI, &S::LWRSI, lastRSI},
};

// The RSI of the completed periods' rises and falls with the live change as one more.
double liveRSI(double ups, double downs, double change, double close)
{
    if (close <= 0 && ups <= 0 && downs <= 0)
        return 0; // Without a completed period there is no RSI yet. Such figures are 0; computed, it would be 100.
    RelativeStrength strength{ups, downs};
    strength.add(change);
    return strength.value();
}

}

void Script::CalculateEOD()
{
    for (const EndOfDayFigure& figure : figures) {
        for (Cycle cycle : {Cycle::day, Cycle::week}) {
            try {
                double value = text::round2(figure.compute(*this, cycle));
                this->*(cycle == Cycle::day ? figure.daily : figure.weekly) = value;
            } catch (const Error&) {
                // A gap in the history costs the figure that needs it, not the others.
            }
        }
    }
    if (Price == 0)
        Price = dClose;

    if (dLDL <= 0)
        return; // No last day, so no levels around it.
    double range = dLDH - dLDL;
    H5 = dLDH / dLDL * dClose;
    H4 = dClose + 0.55 * range;
    H3 = dClose + 0.275 * range;
    H2 = dClose + 0.1833 * range;
    H1 = dClose + 0.09167 * range;
    L1 = dClose - 0.09167 * range;
    L2 = dClose - 0.1833 * range;
    L3 = dClose - 0.275 * range;
    L4 = dClose - 0.55 * range;
    H6 = H5 + (H5 - H4) * 1.168;
    L5 = dClose - (H5 - dClose);
    L6 = dClose - (H6 - dClose);
    fiR1 = dPi + 0.382 * range;
    fiR2 = dPi + 0.618 * range;
    fiR3 = dPi + range;
    fiS1 = dPi - 0.382 * range;
    fiS2 = dPi - 0.618 * range;
    fiS3 = dPi - range;
}

void Script::CalcRSI()
{
    dRSI = liveRSI(dpSum, dnSum, dChange, dClose);
    wRSI = liveRSI(wpSum, wnSum, wChange, wClose);
}
