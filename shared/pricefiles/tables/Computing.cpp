// The indicators of a chart table's newest row, from the rows before it. Row 1 is the one being computed.

#include <algorithm>
#include <cmath>
#include <span>

#include "platform/text/Numbers.h"
#include "shared/pricefiles/tables/CRows.h"
#include "shared/stock/RelativeStrength.h"

using text::round2;

namespace {

constexpr int seededRows = 2; // these have no row before them to turn a call

double round4(double value)
{
    return text::round(value, 4);
}

double EMAStep(double before, double value, int period)
{
    const double weight = 2.0 / (period + 1);
    return (1 - weight) * before + weight * value;
}

/// The EMAs of the close, and the call that follows from them. False for the first rows, which only seed the EMAs.
bool updateCall(CRow& row, const CRows& table)
{
    if (!row.has(CRow::call)) {
        row.i12EMA = row.i26EMA = row.i5EMA = row.i20EMA = row.iclose;
        row.iMACD = row.iSignal = 0;
        return false;
    }
    const CRow& before = table.Item(2);
    const auto period = [&table](double TechParams::*field) { return table.tp.period(field); };
    row.iClosePerc = CRows::Perc(row.iclose, before.iclose);

    row.i12EMA = round4(EMAStep(before.i12EMA, row.iclose, period(&TechParams::i12EMA)));
    row.i26EMA = round4(EMAStep(before.i26EMA, row.iclose, period(&TechParams::i26EMA)));
    row.iMACD = round4(row.i12EMA - row.i26EMA);
    row.iSignal = round4(EMAStep(before.iSignal, row.iMACD, period(&TechParams::i9EMA)));
    row.iDivergence = round4(row.iMACD - row.iSignal);
    row.iMACDPerc = row.iMACD - before.iMACD;
    row.iSignalPerc = row.iSignal - before.iSignal;
    row.iDivergencePerc = row.iDivergence - before.iDivergence;

    const bool buy = row.iDivergence >= 0;
    row.iCall = buy ? "Buy" : "Sell";
    row.iCP = row.iCall == before.iCall ? before.iCP : buy ? row.ihigh : row.ilow;
    row.iCPPerc = CRows::Perc(row.iclose, row.iCP);

    row.i5EMA = round2(EMAStep(before.i5EMA, row.iclose, period(&TechParams::i5EMA)));
    row.i20EMA = round2(EMAStep(before.i20EMA, row.iclose, period(&TechParams::i20EMA)));
    row.i520EMAPerc = CRows::Perc(row.i5EMA, row.i20EMA);
    return true;
}

/// Where the close stands between the lowest low and the highest high.
double FastK(const CRows& table)
{
    const auto newest = table.begin();
    double highest = newest->ihigh;
    double lowest = newest->ilow;
    for (auto row = newest, end = newest + table.tp.period(&TechParams::iK); row != end; ++row) {
        highest = std::max(highest, row->ihigh);
        lowest = std::min(lowest, row->ilow);
    }
    return highest > lowest ? round2((newest->iclose - lowest) / (highest - lowest) * 100) : 100;
}

/// The mean of the newest rows, as far as they have stochastics at all.
double slowMean(const CRows& table, double CRow::*value)
{
    int left = table.tp.period(&TechParams::iD);
    double sum = 0;
    int rows = 0;
    for (auto row = table.begin(); left > 0 && row != table.end() && row->has(CRow::stochastics); ++row, --left, ++rows)
        sum += (*row).*value;
    return sum / rows;
}

/// A mean over the rows before the newest one, and how far the close stands from it.
struct MovingAverage {
    double CRow::*average;
    double CRow::*of;
    int rows;
    double CRow::*percentage = nullptr;
    CRow::Part part = CRow::averages;
};

constexpr MovingAverage shortAverages[] = {
    {&CRow::i5DLMA, &CRow::ilow, 5, &CRow::i5DLMAPerc},
    {&CRow::i5DMA, &CRow::iclose, 5, &CRow::i5DMAPerc},
    {&CRow::i5DHMA, &CRow::ihigh, 5, &CRow::i5DHMAPerc},
    {&CRow::i20DMA, &CRow::iclose, 20, &CRow::i20DMAPerc},
};

constexpr MovingAverage trackerAverages[] = {
    {&CRow::i3DMA, &CRow::iclose, 3, nullptr, CRow::last3},
    {&CRow::i4DMA, &CRow::iclose, 4, &CRow::i4DMAPerc, CRow::last4},
    {&CRow::i30DMA, &CRow::iclose, 30, &CRow::i30DMAPerc, CRow::last30},
    {&CRow::i31DMA, &CRow::iclose, 31, nullptr, CRow::last31},
    {&CRow::i50DMA, &CRow::iclose, 50, &CRow::i50DMAPerc, CRow::last50},
    {&CRow::i100DMA, &CRow::iclose, 100, &CRow::i100DMAPerc, CRow::last100},
};

/// Computes the averages over the rows before the one at `position`. Where there are fewer rows than an average takes,
/// it is the mean of those, and the row doesn't gain the average's part.
void updateAverages(CRow& row, const CRows& table, std::span<const MovingAverage> averages, int position = 1)
{
    for (const MovingAverage& average : averages) {
        const int rows = std::min(average.rows, table.Count() - position);
        const auto first = table.begin() + position;
        double sum = 0;
        for (auto before = first; before != first + rows; ++before)
            sum += (*before).*average.of;
        row.*average.average = sum / rows;
        if (average.percentage)
            row.*average.percentage = CRows::Perc(row.iclose, row.*average.average);
        if (rows == average.rows)
            row.parts |= average.part;
    }
}

/// The averages of the moving-average tracker. The longest is the mean close of the 200 days before the row, so there
/// must be a row before it.
void updateLongAverages(CRow& row, const CRows& table, int position)
{
    updateAverages(row, table, trackerAverages, position);
    constexpr int days = 200;
    const auto first = table.begin() + position;
    double sum = 0;
    int rows = 0;
    for (auto before = first; before != table.end() && first->idate - before->idate <= days; ++before, ++rows)
        sum += before->iclose;
    row.i200DMA = sum / rows;
    row.i200DMAPerc = CRows::Perc(row.iclose, row.i200DMA);
    if (first->idate - table.Item(table.Count()).idate >= days)
        row.parts |= CRow::days200;
}

double pivot(const CRow& row)
{
    return (row.ihigh + row.ilow + row.iclose) / 3;
}

void Pivots(CRow& row, const CRow& before)
{
    const double range = before.ihigh - before.ilow;
    row.iPi = pivot(before);
    row.iR1 = 2 * row.iPi - before.ilow;
    row.iR2 = row.iPi + range;
    row.iS1 = 2 * row.iPi - before.ihigh;
    row.iS2 = row.iPi - range;
    row.iPiPerc = CRows::Perc(row.iclose, row.iPi);
    row.iR1Perc = CRows::Perc(row.iclose, row.iR1);
    row.iR2Perc = CRows::Perc(row.iclose, row.iR2);
    row.iS1Perc = CRows::Perc(row.iclose, row.iS1);
    row.iS2Perc = CRows::Perc(row.iclose, row.iS2);
}

/// Prices have a few decimals: a smaller change is the rounding of doubles.
double change(double from, double to)
{
    constexpr double noise = 1e-7;
    return std::abs(to - from) > noise ? to - from : 0;
}

double RSIValue(const CRows& table)
{
    RelativeStrength strength;
    auto row = table.begin();
    for (int changes = table.tp.period(&TechParams::iRSI); changes > 0; --changes, ++row)
        strength.add(change(row[1].iclose, row[0].iclose));
    return strength.value();
}

/// The relative strength of the pivots, each change weighted with the shares traded. The pivots are computed from the
/// prices, since the first rows of a table have none stored.
double MFIValue(const CRows& table)
{
    RelativeStrength strength;
    auto row = table.begin();
    for (int changes = std::min(table.tp.period(&TechParams::iRSI), table.Count() - 2); changes > 0; --changes, ++row)
        strength.add(change(pivot(row[2]), pivot(row[1])) * std::max(1.0, std::nearbyint(row[0].ivolume)));
    return strength.value();
}

}

/// The parts that the newest row has in a table of so many rows, in the full profile.
int CRows::partsOfRow(int rows) const
{
    constexpr int longestAverage = 20;
    int parts = ::CRow::bar;
    if (rows > seededRows)
        parts |= ::CRow::call;
    if (rows > tp.period(&TechParams::iK))
        parts |= ::CRow::stochastics;
    if (rows > longestAverage + 1)
        parts |= ::CRow::averages;
    if (rows > longestAverage + 1 && rows > tp.period(&TechParams::iRSI))
        parts |= ::CRow::strength;
    return parts;
}

void CRows::UpdateCRow(::CRow& row, bool bNotify, double)
{
    row.parts = partsOfRow(Count());
    if (!updateCall(row, *this))
        return;
    if (row.has(::CRow::stochastics)) {
        row.iFK = FastK(*this);
        row.iSK = slowMean(*this, &::CRow::iFK);
        row.iSD = slowMean(*this, &::CRow::iSK);
        row.iSKSDPerc = Perc(row.iSK, row.iSD);
        row.iFKSKPerc = Perc(row.iFK, row.iSK);
    }
    if (row.has(::CRow::averages)) {
        updateAverages(row, *this, shortAverages);
        Pivots(row, Item(2));
    }
    if (row.has(::CRow::strength)) {
        row.iRSI = RSIValue(*this);
        row.iMFI = MFIValue(*this);
    }
    if (bNotify)
        UpdateNotifications(1);
}

void CRows::UpdateCRow2(::CRow& row)
{
    row.parts = ::CRow::bar;
    if (Count() <= seededRows)
        return;
    row.parts |= ::CRow::averages;
    const ::CRow& before = Item(2);
    row.iClosePerc = Perc(row.iclose, before.iclose);
    updateAverages(row, *this, shortAverages);
    updateLongAverages(row, *this, 1);
    row.iPi = (before.ilow + before.iclose + before.iclose + before.ihigh) / 4; // not the pivot of the full profile
    row.iPiPerc = Perc(row.iclose, row.iPi);
}

CRow CRows::withLongAverages(int position) const
{
    ::CRow row = Item(position);
    if (position < Count())
        updateLongAverages(row, *this, position);
    return row;
}

void CRows::UpdateCRow3(::CRow& row)
{
    row.parts = partsOfRow(Count()) & ~::CRow::averages;
    if (!updateCall(row, *this))
        return;
    if (Count() > tp.period(&TechParams::iRSI)) {
        row.parts |= ::CRow::strength;
        row.iRSI = RSIValue(*this);
    }
    if (row.has(::CRow::stochastics)) {
        row.iFK = FastK(*this);
        row.iSK = slowMean(*this, &::CRow::iFK);
    }
}
