#pragma once
// What a trade is worth at its Price, with the brokerage of both sides.

#include <string>
#include <vector>

#include "main/tradebook/TradeFile.h"

class Script;

namespace tradeState {
inline constexpr std::string_view stopHit = "STOP PRICE HIT. PLEASE EXIT";
inline constexpr std::string_view targetHit = "TARGET PRICE HIT. PLEASE EXIT";
inline constexpr std::string_view open = "OPEN TRADE";
inline constexpr std::string_view closed = "TRADE CLOSED";
}

/// Fills the computed fields from Gain to Today%, one after the other; those from the first that can't be computed keep
/// their texts. `todayPerc` is the stock's change.
void RefreshListItem(TradeBookLine& trade, Trades which, double todayPerc, std::int64_t today);

/// Where the price stands against the averages of five weeks and of five days.
std::string BuildTrendText(const Script& stock);

/// The three lines of the totals.
std::string CalculateGain(const std::vector<TradeBookLine>& trades);
