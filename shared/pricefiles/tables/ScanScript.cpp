// The words of the scan language, each a row of the table below.

#include "shared/pricefiles/tables/ScanScript.h"

#include <algorithm>
#include <forward_list>
#include <functional>
#include <tuple>

#include "platform/text/Error.h"
#include "platform/text/Lakh.h"
#include "platform/text/Text.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/pricefiles/tables/Crossing.h"
#include "shared/stock/Script.h"

namespace {

using namespace crossing;
using expression::Arguments;
using expression::ObjectRef;

/// A chart table as a scan sees it. A range of rows is 1 to `a` where `b` is left out, else `a` to `b`.
class Words
{
public:
    Words(const CRows& table, bool withLongAverages) : m_table(table), m_withLongAverages(withLongAverages) {}

    ObjectRef Item(int position) const
    {
        const CRow& row =
            m_withLongAverages ? m_copies.emplace_front(m_table.withLongAverages(position)) : m_table.Item(position);
        return {&row, &CRow::formulaClass()};
    }
    int Count() const { return m_table.Count(); }

    // --- Over the rows of a range. `value` is a field of the row, or one of its functions.

    template <auto value, int start>
    double largest(int a, int b) const
    {
        double result = start;
        eachRow(a, b, [&](const CRow& row, int) { result = std::max(result, std::invoke(value, row)); });
        return result;
    }
    template <auto value>
    double smallest(int a, int b) const
    {
        double result = std::invoke(value, m_table.Item(Range(a, b).first));
        eachRow(a, b, [&](const CRow& row, int) { result = std::min(result, std::invoke(value, row)); });
        return result;
    }
    template <auto value>
    double sum(int a, int b) const
    {
        double result = 0;
        eachRow(a, b, [&](const CRow& row, int) { result += std::invoke(value, row); });
        return result;
    }
    template <auto value>
    double mean(int a, int b) const
    {
        const Range range(a, b);
        return sum<value>(a, b) / (range.last - range.first + 1);
    }
    double HLPerc(int a, int b) const
    {
        return CRows::Perc(largest<&CRow::ihigh, 0>(a, b), smallest<&CRow::ilow>(a, b));
    }
    double PriceGainPerc(int a, int b) const // from the close before the range
    {
        const Range range(a, b);
        return CRows::Perc(m_table.Item(range.first).iclose, m_table.Item(range.last + 1).iclose);
    }
    bool High2Low(int a, int b) const { return highBeforeLow(a, b) > 0; }
    bool Low2High(int a, int b) const { return highBeforeLow(a, b) < 0; }

    // --- Whether a value crossed a level on any row of a range. It must have been there before: the first value of a
    // young stock crosses nothing.

    template <Way way, double CRow::*value, CRow::Part part>
    bool crossed(double level, int a, int b) const
    {
        return turned<part>(a, b, [level](const CRow& before, const CRow& now) {
            return way(side(before.*value, level), side(now.*value, level));
        });
    }
    template <Way way, double CRow::*value>
    bool crossedZero(int a, int b) const
    {
        return crossed<way, value, CRow::call>(0, a, b);
    }
    bool MACDCall(const std::string& call, int a, int b) const
    {
        return turned<CRow::call>(
            a, b, [&](const CRow& before, const CRow& now) { return now.iCall == call && before.iCall != call; });
    }

    // --- The stock

    double Price() const { return m_table.Item(1).iclose; }
    double DayVol() const { return record().dVolume * text::lakh; }
    double WeekVol() const { return record().wVolume() * text::lakh; }
    ObjectRef os() const { return {&record(), &Script::formulaClass()}; }
    bool ExecuteSQL(const std::string& formula) const { return m_table.ExecuteSQL(formula); }

    // --- Over any numbers

    double Avg(Arguments values) const
    {
        double sum = 0;
        for (const expression::Value& value : values)
            sum += value.toNumber();
        return sum / static_cast<double>(values.size());
    }
    double Max(Arguments values) const // at least 0
    {
        double result = 0;
        for (const expression::Value& value : values)
            result = std::max(result, value.toNumber());
        return result;
    }
    double Min(Arguments values) const
    {
        double result = values[0].toNumber();
        for (const expression::Value& value : values)
            result = std::min(result, value.toNumber());
        return result;
    }
    double Perc(double value, double level) const { return CRows::Perc(value, level); }
    double AddPerc(double value, double percent) const { return value + value * percent / 100; }

private:
    struct Range {
        Range(int a, int b)
        {
            std::tie(first, last) = std::minmax({b == 0 ? 1 : a, b == 0 ? a : b});
            if (first < 1)
                throw Error(errors::invalidArgument, "Rows are counted from 1");
            constexpr int noSuchRow = 1000000; // any higher number might overflow
            first = std::min(first, noSuchRow);
            last = std::min(last, noSuchRow);
        }
        int first;
        int last;
    };

    template <class Visit>
    void eachRow(int a, int b, Visit visit) const
    {
        const Range range(a, b);
        for (int position = range.first; position <= range.last; ++position)
            visit(m_table.Item(position), position);
    }

    template <CRow::Part part, class Holds>
    bool turned(int a, int b, Holds holds) const
    {
        const Range range(a, b);
        for (int position = range.first; position <= range.last; ++position) {
            const CRow& now = m_table.Item(position);
            const CRow& before = m_table.Item(position + 1);
            if (before.has(part) && holds(before, now))
                return true;
        }
        return false;
    }

    /// How many rows the highest high lies before the lowest low.
    int highBeforeLow(int a, int b) const
    {
        int highest = Range(a, b).first;
        int lowest = highest;
        eachRow(a, b, [&](const CRow& row, int position) {
            if (row.ihigh > m_table.Item(highest).ihigh)
                highest = position;
            if (row.ilow < m_table.Item(lowest).ilow)
                lowest = position;
        });
        return highest - lowest;
    }

    const Script& record() const
    {
        if (!m_table.os)
            throw Error(errors::invalidArgument, "The chart table has no stock record");
        return *m_table.os;
    }

    const CRows& m_table;
    bool m_withLongAverages;
    mutable std::forward_list<CRow> m_copies; // of rows, with their long averages
};

/// Whether the scan names a long average. Computing those for every row would double the time of a table, so only such
/// scans pay for them.
bool namesLongAverage(std::string_view scan)
{
#define COLUMN(name, type, form, part) (CRow::part > CRow::allParts && text::containsNoCase(scan, #name)) ||
    return
#include "shared/pricefiles/tables/columns.def"
        false;
#undef COLUMN
}

using expression::function;

constexpr int lowestPercentage = -100000;

constexpr auto RSI = &CRow::checked<&CRow::iRSI, CRow::strength>;
constexpr auto MFI = &CRow::checked<&CRow::iMFI, CRow::strength>;
constexpr auto SK = &CRow::checked<&CRow::iSK, CRow::stochastics>;
constexpr auto ClosePerc = &CRow::checked<&CRow::iClosePerc, CRow::call>;
constexpr auto EMACross = &CRow::checked<&CRow::i520EMAPerc, CRow::call>;

constexpr expression::Member members[] = {
    function<&Words::Item>("Item", 1),
    function<&Words::Item>("CRow", 1),
    function<&Words::Count>("Count"),

    function<&Words::mean<&CRow::iclose>>("CloseAvg", 1),
    function<&Words::mean<&CRow::ivolume>>("VolAvg", 1),
    function<&Words::sum<&CRow::ivolume>>("VolSum", 1),
    function<&Words::largest<&CRow::ihigh, 0>>("MaxHigh", 1),
    function<&Words::largest<&CRow::ilow, 0>>("MaxLow", 1),
    function<&Words::largest<&CRow::ivolume, 0>>("MaxVol", 1),
    function<&Words::largest<RSI, 0>>("MaxRSI", 1),
    function<&Words::largest<MFI, 0>>("MaxMFI", 1),
    function<&Words::largest<SK, 0>>("MaxSK", 1),
    function<&Words::largest<ClosePerc, lowestPercentage>>("MaxClosePerc", 1),
    function<&Words::largest<&CRow::iOPPerc, lowestPercentage>>("MaxOPPerc", 1),
    function<&Words::largest<EMACross, lowestPercentage>>("MaxEMACross", 1),
    function<&Words::smallest<&CRow::ihigh>>("MinHigh", 1),
    function<&Words::smallest<&CRow::ilow>>("MinLow", 1),
    function<&Words::smallest<RSI>>("MinRSI", 1),
    function<&Words::smallest<MFI>>("MinMFI", 1),
    function<&Words::smallest<SK>>("MinSK", 1),
    function<&Words::smallest<ClosePerc>>("MinClosePerc", 1),
    function<&Words::smallest<&CRow::iOPPerc>>("MinOPPerc", 1),
    function<&Words::smallest<EMACross>>("MinEMACross", 1),
    function<&Words::HLPerc>("HLPerc", 1),
    function<&Words::High2Low>("High2Low", 1),
    function<&Words::Low2High>("Low2High", 1),
    function<&Words::PriceGainPerc>("PriceGainPerc", 1),
    function<&Words::PriceGainPerc>("GainPerc", 1),

    function<&Words::crossedZero<reaches, &CRow::iMACD>>("MACDPlus", 1),
    function<&Words::crossedZero<leaves, &CRow::iMACD>>("MACDMinus", 1),
    function<&Words::crossedZero<reaches, &CRow::iSignal>>("SignalPlus", 1),
    function<&Words::crossedZero<leaves, &CRow::iSignal>>("SignalMinus", 1),
    function<&Words::crossed<reaches, &CRow::iRSI, CRow::strength>>("RSIPlus", 2),
    function<&Words::crossed<sinksTo, &CRow::iRSI, CRow::strength>>("RSIMinus", 2),
    function<&Words::crossed<reaches, &CRow::iMFI, CRow::strength>>("MFIPlus", 2),
    function<&Words::crossed<sinksTo, &CRow::iMFI, CRow::strength>>("MFIMinus", 2),
    function<&Words::crossed<reaches, &CRow::iSK, CRow::stochastics>>("SKPlus", 2),
    function<&Words::crossed<sinksTo, &CRow::iSK, CRow::stochastics>>("SKMinus", 2),
    function<&Words::crossed<reaches, &CRow::i520EMAPerc, CRow::call>>("EMACrossPlus", 2),
    function<&Words::crossed<sinksTo, &CRow::i520EMAPerc, CRow::call>>("EMACrossMinus", 2),
    function<&Words::MACDCall>("MACDCall", 2),

    function<&Words::Price>("Price"),
    function<&Words::DayVol>("DayVol"),
    function<&Words::WeekVol>("WeekVol"),
    function<&Words::os>("os"),
    function<&Words::ExecuteSQL>("ExecuteSQL", 1),

    function<&Words::Avg>("Avg", 1),
    function<&Words::Max>("Max", 1),
    function<&Words::Min>("Min", 1),
    function<&Words::Perc>("Perc", 2),
    function<&Words::AddPerc>("AddPerc", 2),
};

std::span<const expression::Named> scope()
{
    static const expression::Class table = {"CRows", members, "Item", &CRow::formulaClass()};
    static const expression::Named names[] = {{"S", &table}, {"rows", &table}};
    return names;
}

}

ScanScript::ScanScript(std::string_view rewritten)
    : m_expression(rewritten, scope()), m_namesLongAverage(namesLongAverage(rewritten))
{
}

bool ScanScript::holds(const CRows& table) const
{
    const Words words(table, m_namesLongAverage);
    return m_expression.holds(words, words);
}
