#pragma once
// One trade, or all trades of a name as one, with the latest quote of that name.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/text/Perc.h"

namespace portfolio {

inline constexpr std::string_view StatusNames[] = {"Paper", "Open", "Closed"};
inline constexpr std::int64_t usualCloseDays = 1100;

struct trade {
    enum Status { paper = 0, open = 1, closed = 2 };

    std::int64_t iD = 0; // 0: not stored yet, or several trades
    std::int64_t Pid = 0;
    std::string iname;
    double quantity = 0;
    double tradePrice = 0;
    std::int64_t tradeDate = 0;
    std::int64_t tradeID = 0; // the broker's
    int status = paper;
    double closePrice = 0; // a target, until the trade is closed
    std::int64_t closeDays = 0;
    std::string account;

    double LTP = 0; // 0 without a quote
    double ldcPerc = 0;
    std::optional<double> i52Perc;
    std::optional<double> i50Perc;
    std::optional<double> i200Perc;
    std::int64_t priceDay = 0; // that the quote is of; 0 when nobody knows

    /// Whether the gain is known.
    bool isPriced() const { return status == closed || LTP > 0; }
    /// What the gain is measured by. A closed trade no longer follows the market; an open one without a quote counts at
    /// its cost.
    double currentPrice() const { return status == closed ? closePrice : LTP > 0 ? LTP : tradePrice; }
    double Gain() const { return (currentPrice() - tradePrice) * quantity; }
    double GainPerc() const;

    /// Compares the stored fields; the quote is none of them.
    bool isStoredAs(const trade& other) const;
};

using text::Perc;

// The target of a trade is three times its price, raised to the next hundred above. The position dialog rounds the
// threefold price first; imports and corrections drop its fraction.
double roundedTarget(double tradePrice);
double truncatedTarget(double tradePrice);

}
