// Whole bars of past days and weeks: pivot levels, prices weighted by volume, bars inside another one.

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "platform/text/Error.h"
#include "shared/stock/history/ScriptHistory.h"
#include "shared/stock/history/asWritten.h"

namespace {

double levelAround(double pivot, double high, double low, Level level)
{
    switch (level) {
    case Level::Pi:
        return pivot;
    case Level::R1:
        return 2 * pivot - low;
    case Level::R2:
        return pivot + (high - low);
    case Level::R3:
        return pivot + 2 * (high - low);
    case Level::S1:
        return 2 * pivot - high;
    case Level::S2:
        return pivot - (high - low);
    case Level::S3:
        return pivot - 2 * (high - low);
    }
    return 0;
}

}

double ScriptHistory::pivot(Cycle cycle, Level level, int iday) const
{
    const int i = std::abs(iday);
    return remembered(i, Figure::pivot, static_cast<int>(cycle), static_cast<int>(level), i, [&] {
        const double high = value(series(cycle, Bar::high), i);
        const double low = value(series(cycle, Bar::low), i);
        const double close = value(series(cycle, Bar::close), i);
        return asWritten(levelAround(asWritten((high + low + close) / 3), high, low, level));
    });
}

double ScriptHistory::levelOf(Level level, double a, double b, double c, double d)
{
    const double prices[] = {a, b, c, d};
    const double high = std::max({0.0, a, b, c});
    const double low = std::min({a, b, c});
    return asWritten(levelAround(averageAboveZero(prices), high, low, level));
}

double ScriptHistory::weightedPrice(Cycle cycle, int nbr, int iday) const
{
    if (inIndex())
        return 10000000; // above any price, so that no index stands above it
    const Window window = OrderRange(iday, iday + nbr - 1);
    return remembered(window.first, Figure::weightedPrice, static_cast<int>(cycle), window.first, window.last, [&] {
        const PeriodList volumes = periods(series(cycle, Bar::volume));
        double sum = 0;
        double volume = 0;
        for (int i = window.first; i <= window.last; ++i) {
            sum += pivot(cycle, Level::Pi, i) * volumes.strict(i);
            volume += volumes.strict(i);
        }
        if (volume == 0)
            throw Error(errors::divisionByZero, "Nothing was traded in these periods");
        return sum / volume;
    });
}

bool ScriptHistory::barsInsideFirst(Cycle cycle, expression::Arguments given) const
{
    const PeriodList highs = periods(series(cycle, Bar::high));
    const PeriodList lows = periods(series(cycle, Bar::low));
    const auto index = [&](std::size_t i) { return text::wholeInt(std::abs(given[i].toNumber())); };
    for (std::size_t i = 1; i < given.size(); ++i) {
        if (lows.number(index(i)) < lows.number(index(0)) || highs.number(index(i)) > highs.number(index(0)))
            return false;
    }
    return given.size() > 1;
}
