#pragma once
// The layer of the stock record that looks back: its daily, weekly, monthly and yearly bars, and every figure that
// formulas take from them. The layer below stores the fields, the layer above follows the live market.
//
// Formula words come in families that differ in nothing but the series they read. Each family has one function here,
// which takes the series first; members.cpp lists the words.

#include <array>
#include <cmath>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/expression/member.h"
#include "platform/text/Perc.h"
#include "shared/stock/ScriptFields.h"
#include "shared/stock/history/PeriodList.h"

class Primes;

enum class Cycle : std::uint8_t { day, week };
enum class Bar : std::uint8_t { open, high, low, close, volume };

/// The history texts of the record, under the fields' names.
enum class Series : std::uint8_t {
    DayOpens,
    DayHighs,
    DayLows,
    DayCloses,
    DayVolumes,
    WeekOpens,
    WeekHighs,
    WeekLows,
    WeekCloses,
    WeekVolumes,
    YearHighs,
    YearLows,
    MonthHighs,
    MonthLows,
};

constexpr Series series(Cycle cycle, Bar bar)
{
    return static_cast<Series>(static_cast<int>(cycle) * 5 + static_cast<int>(bar));
}

enum class Average : std::uint8_t { simple, exponential };
enum class Extreme : std::uint8_t { lowest, highest };
enum class Move : std::uint8_t { higher, lower };
enum class Level : std::uint8_t { Pi, R1, R2, R3, S1, S2, S3 };

struct ScriptHistory : ScriptFields {
    /// The primes are those of the stock's collection, which outlives its records.
    explicit ScriptHistory(const Primes& primes);

    /// Reads the history texts of the fields (DayOpens … MonthLows). To be called whenever one of them was set; until
    /// then every figure stands on the earlier texts.
    void loadHistory();

    // Percentages and small facts that every layer uses.

    /// How far `Val1` stands above `Val2`, in percent; 0 where one of them isn't there.
    double Perc(double Val1, double Val2) const { return text::Perc(Val1, Val2); }
    /// How far the price stands above a level.
    double PricePerc(double level) const { return level > 0 ? text::round2((Price / level - 1) * 100) : 0; }
    double wVolume() const { return wxVOL + wtVolume; } // this week's, with today's
    bool inIndex() const { return !iName.empty() && iName.front() == '^'; }

    /// A window of periods as formulas give it: signs and order don't matter, and n alone means 1 to n.
    struct Window {
        int first;
        int last;
    };
    static Window OrderRange(int d1, int d2);

    /// The mean of the values above 0, and 0 when there is none.
    static double averageAboveZero(std::span<const double> values);

    // Figures over the history. Periods are counted as in PeriodList.h; `iday` is the newest period of a window and
    // `nbr` or `Param` the number of periods. A period that the history doesn't reach is an error where nothing else is
    // said.

    PeriodList periods(Series series) const;
    /// The period's value; what is no number counts as 0. `valueOrNone` also gives 0 behind the end of the history.
    double value(Series series, int iday) const { return periods(series).number(std::abs(iday)); }
    double valueOrNone(Series series, int iday) const;

    /// An index has no volumes: their averages, sums and extremes are 0. A simple average over a short history is that
    /// of the periods there are; an exponential one needs 61 completed periods.
    double average(Series series, Average kind, int nbr, int iday) const;
    double averageVolumePerc(Series series, Average kind, int nbr, int iday) const; // the live volume in percent of it
    bool AverageCross(Series series, Average kind, double e1, double e2, int d1, int d2) const;

    double pivot(Cycle cycle, Level level, int iday) const;
    double weightedPrice(Cycle cycle, int nbr, int iday) const; // by volume
    /// Whether the bars of all further periods lie inside the first one's.
    template <Cycle cycle>
    bool barsInside(expression::Arguments periods) const
    {
        return barsInsideFirst(cycle, periods);
    }

    double ListRSI(Series series, int Param, int iday) const; // -1 for the volumes of an index
    double ListBarRSI(Cycle cycle, int Param, int iday) const;

    /// Windows are cut where the history ends; one that begins behind it is an error.
    double extreme(Series series, Extreme which, int d1, int d2) const;
    double extremeChangePerc(Series series, Extreme which, int d1, int d2) const;
    double ListSum(Series series, int d1, int d2) const;

    double ListGainPerc(Series series, int d1, int d2) const; // from the oldest period to the newest
    double volumeGrowthPerc(Series series, int d1) const;     // the period's volume as a part of the one before

    /// A value of the period against another one of the same period, or of the period `back` before it.
    double barPerc(Series value, Series against, int back, int iday) const;
    double extremeBarPerc(Series value, Series against, Extreme which, int d1, int d2) const
    {
        return extremePerc(value, against, 0, which, OrderRange(d1, d2));
    }

    int countMoves(Series series, Move move, int d1, int d2) const;

    // Formula words that are no family.

    double RSI(int Param, int iday) const;
    double RSIW(int Param, int iday) const;
    double RSIMA(int iDays, int Param) const;
    double DVPerc(double Val2) const { return Perc(Val2 + dVolume, Val2); }
    double WVPerc(double Val2) const { return Perc(Val2 + wVolume(), Val2); }
    double Max(const expression::Value& arr) const;
    double Min(const expression::Value& arr) const;
    double Avg(const expression::Value& arr) const;
    double sum(const expression::Value& arr) const;
    double IIF2(bool Expression, double TrueValue, double FalseValue) const;
    std::string IF2(bool Expression1, std::string_view TrueValue1, bool Expression2, std::string_view TrueValue2) const;
    double Val2(std::string_view strValue) const { return text::leadingNumber(strValue); }
    bool inStr3(std::string_view inText, const expression::Value& arr) const;
    std::string Join(const expression::Value& arr) const;
    std::string OHLP(double a, double b) const;
    bool Higher(expression::Arguments values) const;
    bool Lower(expression::Arguments values) const;
    bool iNameIn(std::string_view StrNames) const;
    int NumSum(std::string_view str2) const;
    int SumDig(std::string_view str2) const;
    bool Prime(double Value) const;

    // For the tables of words in members.cpp: most are a function above with its first arguments fixed, which checks
    // the periods that the formula gives.

    template <auto function, auto... given>
    auto atPeriod(int iday) const
    {
        return (this->*function)(given..., period(iday));
    }
    template <auto function, auto... given>
    auto overWindow(int first, int second) const
    {
        return (this->*function)(given..., period(first), period(second));
    }
    template <auto function, auto... given>
    bool crossedIn(double e1, double e2, int d1, int d2) const
    {
        return (this->*function)(given..., e1, e2, period(d1), period(d2));
    }
    template <double ScriptFields::*level>
    double priceAgainst() const
    {
        return PricePerc(this->*level);
    }
    template <std::string ScriptFields::*call, bool ScriptFields::*flag, bool buy>
    bool called() const
    {
        return this->*flag && this->*call == (buy ? "Buy" : "Sell");
    }
    /// The level that a bar of these prices gives the next period.
    template <Level level>
    double nextLevel(double a, double b, double c, double d) const
    {
        return levelOf(level, a, b, c, d);
    }

private:
    /// The figures that `remembered` keeps.
    enum class Figure : std::uint8_t { simple = 1, exponential, strength, barStrength, pivot, weightedPrice, extreme };

    /// A figure over a window that begins at period `first`. It is computed once where all of the window is over; the
    /// open period moves with the price.
    template <class Compute>
    double remembered(int first, Figure figure, int subject, int a, int b, Compute compute) const
    {
        if (first < 2)
            return compute();
        const std::uint64_t key = static_cast<std::uint64_t>(figure) << 48 | static_cast<std::uint64_t>(subject) << 32 |
                                  static_cast<std::uint64_t>(static_cast<std::uint16_t>(a)) << 16 |
                                  static_cast<std::uint16_t>(b);
        if (const auto known = m_remembered.find(key); known != m_remembered.end())
            return known->second;
        const double value = compute();
        // A formula that walks through thousands of windows must not fill the memory of every stock with them.
        if (m_remembered.size() >= 4096)
            m_remembered.clear();
        m_remembered.emplace(key, value);
        return value;
    }

    double simpleAverage(Series series, int nbr, int first) const;
    double exponentialAverage(Series series, int nbr, int first) const;
    double extremePerc(Series value, Series against, int back, Extreme which, Window window) const;
    bool barsInsideFirst(Cycle cycle, expression::Arguments given) const;
    bool hasNoVolume(Series series) const;
    /// Where a window that begins with this period finds its first price: the open period has none before its first
    /// trade.
    int firstTraded(Series series, int period) const;
    static double levelOf(Level level, double a, double b, double c, double d);

    /// `given`, or an error where it doesn't fit 16 bits. Formulas may give any number; no history is that long, and
    /// sums of two such numbers can't overflow.
    static int period(int given);

    std::vector<double> m_past;                 // all series, one after the other; NaN where a text is no number
    std::array<std::uint32_t, 15> m_begin = {}; // where each series begins in `m_past`, and the end
    mutable std::unordered_map<std::uint64_t, double> m_remembered;
    const Primes* m_primes;
};
