#include "portfolio/positions/Position.h"

#include <cmath>

#include "platform/text/Numbers.h"
#include "portfolio/store/Names.h"
#include "shared/settings/Configuration.h"

namespace portfolio {

namespace {

/// Names the levels that the price is above by no more than the day's change: it has crossed them today.
std::string GetNoticeText(const Position& position)
{
    const auto crossed = [](double change, double above) { return above > 0 && change >= above; };
    std::string notice = crossed(position.ldcPerc, position.i50Perc.value_or(0)) ? "50DMA+" : " ";
    if (crossed(position.ldcPerc, position.i200Perc.value_or(0)))
        notice += " 200DMA+";
    if (crossed(position.dayGainPerc(), position.GainPerc()))
        notice += " inGain";
    return notice;
}

}

Position::Position(trade stored) : trade(std::move(stored))
{
    setPrice({LTP, ldcPerc, priceDay});
    if (status == closed)
        mark = Mark::blue;
}

void Position::setPrice(const Quote& quote)
{
    LTP = quote.price;
    ldcPerc = quote.changePerc;
    priceDay = quote.day;
    value = quantity * currentPrice();
    const double atMarket = std::nearbyint(quantity * LTP);
    dayGain = ldcPerc > -100 ? atMarket - atMarket / (1 + ldcPerc / 100) : 0;
}

void Position::setQuote(const Quote& quote)
{
    setPrice(quote);
    dayGain = quantity * quote.change;
    i50Perc = quote.i50Perc;
    i200Perc = quote.i200Perc;
    i52Perc = quote.i52Perc;
    notice = GetNoticeText(*this);
}

void Position::loseQuote()
{
    i50Perc = i200Perc = i52Perc = std::nullopt;
    notice.clear();
}

void findLastDay(std::span<Position> positions, std::int64_t dayInDatabase, const Configuration& config)
{
    // Funds have values of Sundays and holidays too, which must not hide the shares' gain of the day before.
    const auto tradingDay = [&](std::int64_t day) {
        if (day > config.DOxa123Date1 && day < config.Files123Date)
            return config.DOxa123Date1;
        while (text::isWeekend(day))
            --day;
        return day;
    };
    std::int64_t lastDay = 0;
    for (const Position& position : positions)
        lastDay = std::max({lastDay, position.priceDay, isQuotedInBoxes(position.iname) ? dayInDatabase : 0});
    for (Position& position : positions)
        position.isOfLastDay = position.priceDay > 0 && tradingDay(position.priceDay) == tradingDay(lastDay);
}

std::string summaryOf(std::span<const Position> positions)
{
    double invested = 0, value = 0, dayGain = 0, quantities = 0;
    for (const Position& position : positions) {
        invested += position.quantity * position.tradePrice;
        value += position.value;
        if (position.status != trade::closed && position.isOfLastDay)
            dayGain += position.dayGain;
        quantities += position.quantity;
    }
    const auto whole = [](double sum) { return text::format(std::nearbyint(sum), text::Pattern::whole); };
    const double gainPerc = invested > 0 ? text::round2((value / invested - 1) * 100) : 0;
    return text::join({"Invested: " + whole(invested), "Current Value: " + whole(value),
                       "Gain: " + whole(value - invested), "Gain%: " + text::fromNumber(gainPerc) + "%",
                       "DayGain: " + whole(dayGain),
                       "Quantities: " + text::format(quantities, text::Pattern::decimals2),
                       "Count: " + std::to_string(positions.size())},
                      "     ");
}

}
