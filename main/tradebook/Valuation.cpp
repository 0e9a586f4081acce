#include "main/tradebook/Valuation.h"

#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "shared/stock/Script.h"

using enum TradeBookLine::Field;

namespace {

double divided(double value, double by)
{
    if (by == 0)
        throw Error(errors::divisionByZero, "Division by zero");
    return value / by;
}

void Calculate(TradeBookLine& trade, Trades which)
{
    auto figure = [&](TradeBookLine::Field field) { return text::strictNumber(trade[field]); };
    const bool bought = trade[Trade] == "BUY";
    const double quantity = double(text::whole(figure(Quantity)));
    const double brokerage = figure(Brokerage) / 10000;
    const double target = figure(TargetGain);
    const double stop = figure(TargetStop);

    const double paid = quantity * figure(bought ? TradePrice : Price);
    const double received = quantity * figure(bought ? Price : TradePrice);
    const double cost = paid + paid * brokerage;
    const double proceeds = received - received * brokerage;
    // A difference of large amounts has fewer good digits than they have, and half a paisa must still round as a half.
    const double gain = text::round2(text::round(proceeds - cost, 7));
    trade[Gain] = text::fixed(gain, 2);
    trade[GainPerc] = text::fixed(text::round((divided(proceeds, cost) - 1) * 100, 10), 2);

    // The price at which the trade gains `wanted`. Empty where none does: a sale can't gain more than it brought.
    auto priceFor = [&](double wanted) {
        const double price =
            (bought ? divided(cost + wanted, 1 - brokerage) : divided(proceeds - wanted, 1 + brokerage)) / quantity;
        return price < 0 ? std::string() : text::fixed(price, 2);
    };
    trade[TargetPrice] = priceFor(target);
    trade[StopPrice] = priceFor(stop);

    if (which == Trades::closed)
        trade[Messages] = tradeState::closed;
    else
        trade[Messages] = stop > gain ? tradeState::stopHit : target < gain ? tradeState::targetHit : tradeState::open;
}

/// The texts for a price that has just crossed an average, or has stayed on its side; the count follows those.
struct TrendTexts {
    std::string_view crossedUp, stayedAbove, crossedDown, stayedBelow;

    std::string of(double price, double average, int days) const
    {
        if (days == 0 || price == average)
            return {};
        const std::string count = text::fromNumber(std::abs(days));
        if (price > average)
            return days < 0 ? std::string(crossedUp) : std::string(stayedAbove) + count;
        return days > 0 ? std::string(crossedDown) : std::string(stayedBelow) + count;
    }
};
constexpr TrendTexts weeklyTrend{"5WMA ++", "5WMA + ", "5WMA --", "5WMA - "};
constexpr TrendTexts dailyTrend{";  5DMA +", ";  5DMA + ", ";  5DMA -", "; 5DMA - "};

}

void RefreshListItem(TradeBookLine& trade, Trades which, double todayPerc, std::int64_t today)
{
    try {
        Calculate(trade, which);
    } catch (const Error&) {
        return; // The list shows how far it got.
    }
    if (const std::optional<Moment> made = text::date(trade[Date])) {
        trade[Days] = text::fromNumber(today - text::days(*made));
        trade[TodayPerc] = text::fixed(todayPerc, 2);
    }
}

std::string BuildTrendText(const Script& stock)
{
    if (stock.Price <= 0)
        return {};
    return weeklyTrend.of(stock.Price, stock.w5DMA, stock.w5DMADays) +
           dailyTrend.of(stock.Price, stock.d5DMA, stock.d5DMADays);
}

std::string CalculateGain(const std::vector<TradeBookLine>& trades)
{
    double invested = 0, value = 0, gain = 0;
    for (const TradeBookLine& trade : trades) {
        auto figure = [&](TradeBookLine::Field field) { return text::number(trade[field]).value_or(0); };
        invested += figure(Quantity) * figure(TradePrice);
        value += figure(Quantity) * figure(Price);
        gain += figure(Gain);
    }
    return "Total Invested: " + text::fixed(invested, 2) + "\nCurrent Value:  " + text::fixed(value, 2) +
           "\nTotal Gain:          " + text::fixed(gain, 2);
}
