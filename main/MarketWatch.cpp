#include "main/MarketWatch.h"

#include "shared/stock/Script.h"

std::string MarketWatch::selectedName() const
{
    const Script* stock = selected();
    return stock ? stock->iName : std::string();
}
