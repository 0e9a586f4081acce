#include "main/notifications/Conditions.h"

#include "shared/stock/ScriptFields.h"

namespace {

using S = ScriptFields;
constexpr NotifyCondition::Side north = NotifyCondition::north;
constexpr NotifyCondition::Side south = NotifyCondition::south;
using enum NotifyCondition::Kind;

/// Whether the last day closed on the side that the price comes from, so that it passes the level only today.
bool closedBefore(const S& record, const NotifyCondition& condition)
{
    return condition.side * record.dClose < condition.side * (record.*condition.level);
}

bool stoodBefore(const S& record, const NotifyCondition& condition)
{
    return condition.side * (record.*condition.days) < 0;
}

const std::string& callOf(const S& record, const NotifyCondition& condition)
{
    return condition.weekly() ? record.wCall : record.dCall;
}

bool confirmsCall(const S& record, const NotifyCondition& condition)
{
    return callOf(record, condition) == (condition.side == north ? "Buy" : "Sell") && closedBefore(record, condition);
}

bool turnsCall(const S& record, const NotifyCondition& condition)
{
    return callOf(record, condition) == (condition.side == north ? "Sell" : "Buy");
}

bool turnsCallToday(const S& record, const NotifyCondition& condition)
{
    return turnsCall(record, condition) && closedBefore(record, condition);
}

// A low of 0 is a feed without one.
bool underLastDay(const S& record, const NotifyCondition&)
{
    return record.dLow > 0 && record.dLow < record.dLDL;
}

bool underLastWeek(const S& record, const NotifyCondition&)
{
    return record.dLow > 0 && record.dLow < record.wLDL && record.dChange > 0;
}

bool overLastDay(const S& record, const NotifyCondition&)
{
    return record.dHigh > record.dLDH;
}

bool overLastWeek(const S& record, const NotifyCondition&)
{
    return record.wHigh > record.wLDH && record.dChange < 0;
}

// clang-format off
constexpr NotifyCondition table[] = {
    {1, "MACD  - Call Confirmed Buy", call, north, &S::dCP, "MACD - Confirmed Buy in Daily",
     confirmsCall, nullptr, 0, "Price Just Crossed CP UP"},
    {25, "MACD  - Call Confirmed Buy", call, north, &S::wCP, "MACD - Confirmed Buy in Weekly",
     confirmsCall, nullptr, 0, "Price Just Crossed CP UP"},
    {2, "MACD  - Call Confirmed Sell", call, south, &S::dCP, "MACD - Confirmed Sell in Daily",
     confirmsCall, nullptr, 0, "Price Just Crossed CP DOWN"},
    {26, "MACD  - Call Confirmed Sell", call, south, &S::wCP, "MACD - Confirmed Sell in Weekly",
     confirmsCall, nullptr, 0, "Price Just Crossed CP DOWN"},
    {3, "MACD  - Call Change to Buy", call, north, &S::dCCP, "MACD - Call Change to Buy in Daily", turnsCall},
    {27, "MACD  - Call Change to Buy", call, north, &S::wCCP, "MACD - Call Change to Buy in Weekly", turnsCallToday},
    {4, "MACD  - Call Change to Sell", call, south, &S::dCCP, "MACD - Call Change to Sell in Daily", turnsCall},
    {28, "MACD  - Call Change to Sell", call, south, &S::wCCP, "MACD - Call Change to Sell in Weekly", turnsCallToday},

    {49, "Alert & Notify BP - Price Cross North", tradePrice, north, &S::BP, "BP - Price Cross In North"},
    {50, "Alert & Notify SP - Price Cross South", tradePrice, south, &S::SP, "SP - Price Cross In South"},

    {5, "Pi    - Price Cross North", pivot, north, &S::dPi, "North Cross Daily Pi: ", closedBefore},
    {29, "Pi    - Price Cross North", pivot, north, &S::wPi, "North Cross Weekly Pi: "},
    {6, "R1    - Price Cross North", pivot, north, &S::dR1, "North Cross Daily R1: "},
    {30, "R1    - Price Cross North", pivot, north, &S::wR1, "North Cross Weekly R1: ", closedBefore},
    {7, "R2    - Price Cross North", pivot, north, &S::dR2, "North Cross Daily R2: "},
    {31, "R2    - Price Cross North", pivot, north, &S::wR2, "North Cross Weekly R2: ", closedBefore},
    {8, "5DMA  - Price Cross North", average, north, &S::d5DMA, "North Cross 5DMA: ", stoodBefore, &S::d5DMADays},
    {32, "5WMA  - Price Cross North", average, north, &S::w5DMA, "North Cross 5WMA: ", stoodBefore, &S::w5DMADays},
    {9, "5DHMA - Price Cross North", average, north, &S::d5DHMA, "North Cross 5DHMA: ", stoodBefore, &S::d5DHMADays},
    {33, "5WHMA - Price Cross North", average, north, &S::w5DHMA, "North Cross 5WHMA: ", stoodBefore, &S::w5DHMADays},
    {10, "5DLMA - Price Cross North", average, north, &S::d5DLMA, "North Cross 5DLMA: ", stoodBefore, &S::d5DLMADays},
    {34, "5WLMA - Price Cross North", average, north, &S::w5DLMA, "North Cross 5WLMA: ", stoodBefore, &S::w5DLMADays},
    {11, "20DMA - Price Cross North", average, north, &S::d20DMA, "North Cross 20DMA: ", stoodBefore, &S::d20DMADays},
    {35, "20WMA - Price Cross North", average, north, &S::w20DMA, "North Cross 20WMA: ", stoodBefore, &S::w20DMADays},
    {12, "LDH   - Price Cross North", pivot, north, &S::dLDH, "North Cross LDH: "},
    {36, "LWH   - Price Cross North", pivot, north, &S::wLDH, "North Cross LWH: "},
    {13, "52WH  - Price Cross North", pivot, north, &S::d52WH, "North Cross d52WH: "},
    {37, "52WH  - Price Cross North", pivot, north, &S::d52WH, "North Cross d52WH: ", nullptr, nullptr, 13},

    {14, "Pi    - Price Cross South", pivot, south, &S::dPi, "South Cross Daily P: ", closedBefore},
    {38, "Pi    - Price Cross South", pivot, south, &S::wPi, "South Cross Weekly P: ", closedBefore},
    {15, "S1    - Price Cross South", pivot, south, &S::dS1, "South Cross Daily S1: "},
    {39, "S1    - Price Cross South", pivot, south, &S::wS1, "South Cross Weekly S1: "},
    {16, "S2    - Price Cross South", pivot, south, &S::dS2, "South Cross Daily S2: "},
    {40, "S2    - Price Cross South", pivot, south, &S::wS2, "South Cross Weekly S2: "},
    {17, "5DMA  - Price Cross South", average, south, &S::d5DMA, "South Cross 5DMA: ", stoodBefore, &S::d5DMADays},
    {41, "5WMA  - Price Cross South", average, south, &S::w5DMA, "South Cross 5WMA: ", stoodBefore, &S::w5DMADays},
    {18, "5DHMA - Price Cross South", average, south, &S::d5DHMA, "South Cross 5DHMA: ", stoodBefore, &S::d5DHMADays},
    {42, "5WHMA - Price Cross South", average, south, &S::w5DHMA, "South Cross 5WHMA: ", stoodBefore, &S::w5DHMADays},
    {19, "5DLMA - Price Cross South", average, south, &S::d5DLMA, "South Cross 5DLMA: ", stoodBefore, &S::d5DLMADays},
    {43, "5WLMA - Price Cross South", average, south, &S::w5DLMA, "South Cross 5WLMA: ", stoodBefore, &S::w5DLMADays},
    {20, "20DMA - Price Cross South", average, south, &S::d20DMA, "South Cross 20DMA: ", stoodBefore, &S::d20DMADays},
    {44, "20WMA - Price Cross South", average, south, &S::w20DMA, "South Cross 20WMA: ", stoodBefore, &S::w20DMADays},
    {21, "LDL   - Price Cross South", pivot, south, &S::dLDL, "South Cross LDL: "},
    {45, "LWL   - Price Cross South", pivot, south, &S::wLDL, "South Cross LWL: "},
    {22, "52WL  - Price Cross South", pivot, south, &S::d52WL, "South Cross d52WL: "},
    {46, "52WL  - Price Cross South", pivot, south, &S::d52WL, "South Cross d52WL: ", nullptr, nullptr, 22},

    {23, "Price - Bullish Bar Reversal", reversal, north, &S::dClose, "Daily Bullish Bar Reversal",
     underLastDay, nullptr, 0, "When todays Low lower than LDL and Price above LDC"},
    {47, "Price - Bullish Bar Reversal", reversal, north, &S::wClose, "Weekly Bullish Bar Reversal",
     underLastWeek, nullptr, 0, "When this week Low lower than LWL and Price above LWC"},
    {24, "Price - Bearish Bar Reversal", reversal, south, &S::dClose, "Daily Bearish Bar Reversal",
     overLastDay, nullptr, 0, "When todays High higher than LDH and Price below LDC"},
    {48, "Price - Bearish Bar Reversal", reversal, south, &S::wClose, "Weekly Bearish Bar Reversal",
     overLastWeek, nullptr, 0, "When this week High higher than LWH and Price below LWC"},
};
// clang-format on
static_assert(std::size(table) == NotifyCondition::last);

}

std::span<const NotifyCondition> notifyConditions()
{
    return table;
}
