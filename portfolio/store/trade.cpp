#include "portfolio/store/trade.h"

#include <cmath>
#include <tuple>

namespace portfolio {

namespace {

double nextHundred(double whole)
{
    return whole + 100 - std::fmod(whole, 100);
}

}

double trade::GainPerc() const
{
    const double risen = Perc(currentPrice(), tradePrice);
    return quantity < 0 ? -risen : risen; // A short trade gains when the price falls.
}

bool trade::isStoredAs(const trade& other) const
{
    const auto stored = [](const trade& t) {
        return std::tie(t.iD, t.Pid, t.iname, t.quantity, t.tradePrice, t.tradeDate, t.tradeID, t.status, t.closePrice,
                        t.closeDays, t.account);
    };
    return stored(*this) == stored(other);
}

double roundedTarget(double tradePrice)
{
    return nextHundred(std::nearbyint(3 * tradePrice));
}

double truncatedTarget(double tradePrice)
{
    return nextHundred(std::trunc(3 * tradePrice));
}

}
