#pragma once
// A trade as a row of a list has it, and what a quote makes of it.

#include <span>

#include "portfolio/quotes/Quotes.h"

class Configuration;

namespace portfolio {

struct Position : trade {
    explicit Position(trade stored);

    /// Takes the price and the change in per cent, from which the day's gain follows.
    void setPrice(const Quote& quote);
    void setQuote(const Quote& quote);
    /// For a name that the service has no quote for: the last price stays.
    void loseQuote();
    bool hasDaysChange() const { return LTP > 0 && isOfLastDay; }
    /// The day's change in per cent: a short trade gains by a falling price.
    double dayGainPerc() const { return quantity < 0 ? -ldcPerc : ldcPerc; }

    enum class Mark { none, blue, green, red };

    double value = 0;
    double dayGain = 0;
    bool isOfLastDay = true; // else the day's change and gain are history
    PriceRange range;        // of all trades of the name
    std::string notice;
    Mark mark = Mark::none;
};

/// Finds out which prices are of the last trading day. That is the day of the newest price here or, unless all rows are
/// funds, in the database: while the market is open, the funds' last values are of the day before.
void findLastDay(std::span<Position> positions, std::int64_t dayInDatabase, const Configuration& config);

/// The totals, for the status bar.
std::string summaryOf(std::span<const Position> positions);

}
