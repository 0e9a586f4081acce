// The relative strength index: how much of all movement went up, from 0 to 100.

#include "platform/text/Error.h"
#include "shared/stock/RelativeStrength.h"
#include "shared/stock/history/ScriptHistory.h"

double ScriptHistory::ListRSI(Series series, int Param, int iday) const
{
    if (hasNoVolume(series))
        return -1;
    return remembered(iday, Figure::strength, static_cast<int>(series), Param, iday, [&] {
        const PeriodList list = periods(series);
        RelativeStrength strength;
        for (int i = iday; i < iday + Param; ++i)
            strength.add(list.strict(i) - list.strict(i + 1));
        return strength.value();
    });
}

double ScriptHistory::ListBarRSI(Cycle cycle, int Param, int iday) const
{
    return remembered(iday, Figure::barStrength, static_cast<int>(cycle), Param, iday, [&] {
        const PeriodList opens = periods(series(cycle, Bar::open));
        const PeriodList closes = periods(series(cycle, Bar::close));
        RelativeStrength strength;
        for (int i = iday; i < iday + Param; ++i)
            strength.add(closes.strict(i) - opens.strict(i));
        return strength.value();
    });
}

// For the usual 14 periods up to now, the refresh has computed the figure already.

double ScriptHistory::RSI(int Param, int iday) const
{
    return Param == 14 && iday == 1 ? dRSI : ListRSI(Series::DayCloses, Param, iday);
}

double ScriptHistory::RSIW(int Param, int iday) const
{
    return Param == 14 && iday == 1 ? wRSI : ListRSI(Series::WeekCloses, Param, iday);
}

double ScriptHistory::RSIMA(int iDays, int Param) const
{
    if (iDays == 0)
        throw Error(errors::divisionByZero, "An average over no period");
    double sum = 0;
    for (int i = 1; i <= iDays; ++i)
        sum += ListRSI(Series::DayCloses, Param, i);
    return sum / iDays;
}
