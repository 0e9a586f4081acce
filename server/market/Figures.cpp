#include "server/market/Figures.h"

#include "platform/text/Numbers.h"

namespace server {

double average(const std::vector<Bar>& bars, BarValue value, std::size_t count, std::size_t first)
{
    if (first + count > bars.size())
        return 0;
    double sum = 0;
    for (std::size_t i = first; i < first + count; ++i)
        sum += bars[i].*value;
    return text::round2(sum / static_cast<double>(count));
}

int held(const std::vector<Bar>& bars, BarValue value, std::size_t period)
{
    int count = 0;
    for (std::size_t i = 0; i + period < bars.size(); ++i) {
        const int side = bars[i].close >= average(bars, value, period, i + 1) ? 1 : -1;
        if (count * side < 0)
            break;
        count += side;
    }
    return count;
}

namespace {

constexpr double weight(int period)
{
    return 2.0 / (period + 1);
}

constexpr double fastWeight = weight(12), slowWeight = weight(26), signalWeight = weight(9);

double step(double previous, double value, double weight)
{
    return text::round((1 - weight) * previous + weight * value, 4);
}

}

CallState callState(const std::vector<Bar>& bars)
{
    CallState result;
    double fast = 0, slow = 0, signal = 0;
    for (std::size_t i = bars.size(); i-- > 0;) {
        const Bar& bar = bars[i];
        if (i + 2 >= bars.size()) { // the two oldest bars only start the averages
            fast = slow = bar.close;
            continue;
        }
        fast = step(fast, bar.close, fastWeight);
        slow = step(slow, bar.close, slowWeight);
        const double lead = text::round(fast - slow, 4);
        signal = step(signal, lead, signalWeight);
        const bool buy = text::round(lead - signal, 4) >= 0;
        if (const char* now = buy ? "Buy" : "Sell"; result.call != now) {
            result.call = now;
            result.price = buy ? bar.high : bar.low;
            result.bars = 0;
        }
        ++result.bars;
    }
    if (result.call.empty())
        return result;

    // The next close at which the lead would equal its average.
    const double turn = (signal - (1 - fastWeight) * fast + (1 - slowWeight) * slow) / (fastWeight - slowWeight);
    result.turnsAt = turn > 0 ? text::round2(turn) : 0;
    result.cameIn = result.bars == 1;
    const double close = bars[0].close, before = bars[1].close;
    result.confirmed = result.call == "Buy" ? close >= result.price && before < result.price
                                            : close <= result.price && before > result.price;
    return result;
}

}
