#include "shared/stock/RunningBar.h"

#include <algorithm>

#include "shared/stock/Scripts.h"

namespace {

/// Not every quote service tells the open, and the price may be newer than the high and the low.
RunningBar around(double open, double high, double low, double price, double volume)
{
    RunningBar bar{open > 0 ? open : price, high, low, price, volume};
    bar.high = std::max({bar.high, bar.open, price});
    bar.low = std::min({low > 0 ? low : price, bar.open, price});
    return bar;
}

}

bool hasTraded(const Script& stock)
{
    return stock.Price > 0 && stock.dHigh > 0 && (stock.dVolume > 0 || stock.dHigh != stock.dLow);
}

bool haveTraded(const Scripts& stocks)
{
    return std::ranges::any_of(stocks, hasTraded);
}

std::optional<RunningBar> barOfDay(const Script& stock)
{
    if (!hasTraded(stock))
        return std::nullopt;
    return around(stock.dOpen, stock.dHigh, stock.dLow, stock.Price, stock.dVolume);
}

std::optional<RunningBar> barOfWeek(const Script& stock)
{
    if (stock.Price <= 0 || stock.wHigh <= 0)
        return std::nullopt;
    return around(stock.wOpen, stock.wHigh, stock.wLow, stock.Price, stock.wVolume());
}
