#include "charttable/common/Quote.h"

#include "shared/settings/Suite.h"
#include "shared/stock/TradedFigures.h"

namespace charttable {

Task<bool> bringQuote(const Suite& suite, Script& stock)
{
    const MarketTime& time = suite.marketTime;
    if (time.inDoubt() || time.dataIsOld())
        co_return false;
    const TradedFigures before(stock);
    const double price = stock.Price;
    if (!co_await stock.Update(0, false, true))
        co_return false;
    const bool mayBeOfAnotherDay = time.inDoubt(); // The computer slept meanwhile.
    if (mayBeOfAnotherDay)
        stock.Price = price;
    if (mayBeOfAnotherDay || TradedFigures::showNoTrade(stock))
        before.putBack(stock);
    stock.wtVolume = stock.dVolume; // Not every service's quote reaches the week's figures by itself.
    co_return !mayBeOfAnotherDay;
}

}
