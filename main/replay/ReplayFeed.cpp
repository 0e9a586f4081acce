#include "main/replay/ReplayFeed.h"

#include <algorithm>

#include "shared/stock/Feed.h"
#include "shared/stock/Scripts.h"

std::string GetSimulateInnerString(const Scripts& scripts, int minute)
{
    std::string feed = "OK~";
    for (Script& stock : scripts) {
        stock.RefreshPriceVolumeTree(); // takes the record to this minute, beyond which it tells nothing
        const double price = stock.Prices(minute);
        // Where neither the files nor the server knew the open, the first price stands for it.
        const double open = stock.dOpen > 0 ? stock.dOpen : price;
        const double high = std::max(stock.MaxPrices(minute, 0), open),
                     low = std::min(stock.MinPrices(minute, 0), open);
        feed += feedText({stock.iName, open, high, low, price, double(std::abs(stock.VolSum(minute, 0)))});
    }
    return feed;
}
