#pragma once
// The record of one stock or index: the live values that the feed brings, the figures of the last day and week, and
// what follows from both. Its public names are also the words of the formula language; `formulaClass` lists them.
//
// The layers below it hold the stored fields (ScriptFields) and the past days and weeks (ScriptHistory). They are
// joined by plain single inheritance, without virtual functions, so that the address of a record is also that of each
// layer.
//
// Refresh.cpp takes a new live price, Quotes.cpp asks the outside services, EndOfDay.cpp has the figures of the last
// day and week, Minutes.cpp the day minute by minute, Signals.cpp the signals, DataFiles.cpp the lines of the data
// files, Members.cpp the words of the formula language, and Script.cpp the rest.

#include <optional>
#include <string>
#include <string_view>

#include "platform/events/Task.h"
#include "platform/expression/member.h"
#include "shared/stock/Market.h"
#include "shared/stock/MinuteSeries.h"
#include "shared/stock/history/ScriptHistory.h"

struct FeedRecord;
namespace quotes {
struct Day;
}

class Script : public ScriptHistory
{
public:
    explicit Script(const Market& market) : ScriptHistory(market.primes), m_market(&market) {}

    /// Everything that a formula may name on a record.
    static const expression::Class& formulaClass();

    /// The market's minute at which the price was last known to hold, whoever brought it: the feed, a quote, or the
    /// data files, by when the main program saved them. 0 in the morning's, which have the last close. `PriceTime`
    /// reads it.
    std::int64_t PriceMinute = 0;

    // --- A new live price: store the feed's values, then call Refresh.

    /// Stores the feed's values for the day and the week, all but `dVolume` and `wtVolume`: the caller knows whether
    /// those may fall.
    void take(const FeedRecord& feed);
    /// Recomputes every figure that depends on the price, from `Price` itself; `price` only decides whether to. Where
    /// neither it nor the volume has moved since the last call, nothing is done (unless `Force`).
    void Refresh(double price);
    void OpenPrice(double price); // the day's and the week's open, where there is none yet
    void HighPrice(double price); // raises the day's and the week's high
    void LowPrice(double price);  // lowers the day's and the week's low
    /// Moves the record's memory of high, low and crossings forward, after the notifications have looked at it.
    void RefreshAfterNotifications();
    /// The day's change alone.
    void RefreshPrOPerc();

    // --- The figures of the last completed day and week, which hold until new files come.

    void CalculateEOD();
    void CalcRSI(); // the live RSI

    // --- Quotes of this one stock from outside services (Quotes.cpp). True when the record got one.

    /// Takes the quote that another program fetched within the last six seconds, unless `force`; else asks the service
    /// that `tickSource` names (0 is the setting's). With `updateFile` other programs can take the quote that came.
    /// `known` is when the caller got its last quote: it takes none that is as old. False when none came, or when
    /// nobody knows of which day it would be (only `force` asks then): price, high and low are as before. Until the
    /// stock has traded, the price alone moves.
    Task<bool> Update(int tickSource = 0, bool force = false, bool updateFile = false, Moment known = {});
    Task<bool> UpdateFromGoogleFinanceWI(); // a world index or a currency

    // --- Lines of files

    std::string dailyFilesRow() const;
    std::string weeklyFilesRow() const;
    std::string dRow() const;      // today as a line of a price file
    std::string wRow() const;      // this week
    std::string DBVersion() const; // the stamp of this stock's data in the price database
    void DBVersion(std::string_view version);

    // --- The day minute by minute. A minute is a number from 1 to 375, a clock time from 916 to 1530, or counts back
    // from the current one: -1 is the current minute. A span with one argument is 1 to n, or the last n minutes for -n.

    void RefreshPriceVolumeTree();           // records this tick
    void BackFill(std::string_view txtLine); // the whole day at once: minutes begun by "~", fields separated by "'"
    int LastMin() const { return m_currentMinute; }
    void ResetLastMin() { m_currentMinute = 0; }
    /// Writes the series to a file and opens it.
    Task<void> ShowTicks();

    double Prices(int minute) const;
    double MaxPrices(int first, int last) const;
    double MinPrices(int first, int last) const; // 200000 where nothing was traded
    double PriceAvg(int first, int last) const;
    double PriceGainPerc(int first, int last) const;
    std::int64_t Vol(int minute) const;
    std::int64_t VolSum(int first, int last) const;
    std::int64_t MaxVol(int first, int last) const;
    std::int64_t VolAvg(int first, int last) const;
    double VolGainPerc(int minute) const;
    /// Minutes above the one before, or at or below it: "HigherHigh", "LowerClose".
    template <double Minute::*value, Move move>
    int minuteMoves(int first, int last) const
    {
        return countMinutes(value, move, first, last);
    }
    int xLTT() const; // the end of the current minute as a minute number of the clock
    int LTT() const;  // and as a clock time

    // --- Signals

    std::string GetNotifications() const;  // every signal with its value
    std::string GetNotifications2() const; // the day's, in short
    std::string dCallText() const;         // the call, or "inBuy" and "inSell" where the price has turned it
    std::string wCallText() const;
    std::string dCallForeColor(int GreenColor, int RedColor) const;
    std::string wCallForeColor(int GreenColor, int RedColor) const;
    double LTP() const { return dLTP != 0 ? dLTP : Price; }

    double Diff(double a, double b) const; // by how many percent the larger exceeds the smaller
    bool PriceNear(double level, double range) const { return Diff(Price, level) < range; }
    int HighTime(int first, int last) const; // clock times; of the day's high when both are 0
    int LowTime(int first, int last) const;
    int OpenCrossTime() const;
    std::string BPCrossTime() const;
    std::string SPCrossTime() const;
    int DiffHighLowTime() const { return std::abs(xHighTime - xLowTime); }
    int TimeNow() const;
    bool HighMadeInLast(int minutes) const { return madeInLast(HighTime(0, 0), minutes); }
    bool LowMadeInLast(int minutes) const { return madeInLast(LowTime(0, 0), minutes); }
    /// Whether the day's volume (DVC) or the week's (WVC) has just reached `percent` of the last day's or week's.
    bool DVC(int percent) const { return xdLDVPerc < percent && percent <= dLDVPerc; }
    bool WVC(int percent) const { return xwLDVPerc < percent && percent <= wLDVPerc; }
    bool JCN(double level) const { return xPrice < level && level <= Price; } // the price has just crossed it upwards
    bool JCS(double level) const { return xPrice > level && level >= Price; } // downwards
    bool CROSS(double level) const { return JCN(level) || JCS(level); }
    bool dInBuy() const { return dCall == "Sell" && dCCP > 0 && dCCPPerc >= 0; }
    bool dInSell() const { return dCall == "Buy" && dCCP > 0 && dCCPPerc <= 0; }
    bool InBuy() const { return dCall == "Sell" && dCCPPerc > 0; }
    bool InSell() const { return dCall == "Buy" && dCCPPerc < 0; }
    bool wInBuy() const { return wCall == "Sell" && wCCPPerc > 0; }
    bool wInSell() const { return wCall == "Buy" && wCCPPerc < 0; }
    bool BuyConf() const { return confirmed(dCall, "Buy", dCP, dClose); }
    bool SellConf() const { return confirmed(dCall, "Sell", dCP, dClose); }
    bool wBuyConf() const { return confirmed(wCall, "Buy", wCP, wClose); }
    bool wSellConf() const { return confirmed(wCall, "Sell", wCP, wClose); }

    // --- Formulas, as Scripts::FormatScript has rewritten them. What is wrong with one is an error here.

    bool ExecuteSQL(std::string_view formula) const;
    std::string Eval(std::string_view formula) const;
    /// Whether the formula, with the period's number for each "???", holds in any period of the window, or in all.
    bool ScriptExists(std::string_view formula, int d1, int d2, bool AllExists) const;

private:
    int minuteOf(int minute) const;
    Window minuteRange(int first, int last) const;
    template <class Value>
    double meanOfMinutes(Value Minute::*value, int first, int last) const;
    int countMinutes(double Minute::*value, Move move, int first, int last) const;
    int extremeMinute(double Minute::*value, int side, int first, int last) const;
    bool madeInLast(int time, int minutes) const;
    bool confirmed(const std::string& call, std::string_view wanted, double callPrice, double close) const;

    using Quote = Task<std::optional<quotes::Day>>; // nothing where the service has none
    Quote ask(int tickSource);
    Quote indexQuote() const;
    Quote rediffQuote() const;
    Quote financeQuote() const;
    Quote summaryQuote();
    Quote chartQuote();
    std::optional<quotes::Day> ofThisStock(quotes::Day quote) const;
    void take(const quotes::Day& quote);
    Task<bool> readWorldQuote();
    Task<std::string> financeReply(std::string exchange, std::string wanted, std::string key) const;
    template <class T>
    Task<T> logFailure(Task<T> reading) const; // and give an empty result then

    const Market* m_market; // a pointer, since records are moved over older ones
    MinuteSeries m_minutes;
    mutable int m_currentMinute = 0; // the formula words for the last trade's time set it where no tick has
    struct FeedExtreme {
        double value = 0;
        int looksWithout = 0; // calls of RefreshAfterNotifications since the last feed that had it
    };
    FeedExtreme m_feedExtremes[2]; // the day's high and low, whichever source told them
    double m_refreshedPrice = 0;
    double m_refreshedVolume = 0;
};
