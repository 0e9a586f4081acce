#include "portfolio/store/trade.h"

#include <cmath>

#include "platform/text/Numbers.h"

namespace portfolio {

namespace {

double nextHundred(double whole)
{
    return whole + 100 - std::fmod(whole, 100);
}

}

double trade::GainPerc() const
{
    return Perc(currentPrice(), tradePrice);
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
