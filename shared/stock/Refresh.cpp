// What follows from a new live price: every percentage of the stock record, and its memory of the day's extremes and
// crossings.

#include <algorithm>

#include "platform/text/RoundAll.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Feed.h"
#include "shared/stock/Script.h"

namespace {

/// How far one field stands above another, in percent.
struct Percentage {
    double ScriptFields::*result;
    double ScriptFields::*value;
    double ScriptFields::*level;
};

using S = ScriptFields;

constexpr Percentage percentages[] = {
    {&S::dChangePerc, &S::Price, &S::dClose}, {&S::dPiPerc, &S::Price, &S::dPi},
    {&S::dR1Perc, &S::Price, &S::dR1},        {&S::dR2Perc, &S::Price, &S::dR2},
    {&S::dS1Perc, &S::Price, &S::dS1},        {&S::dS2Perc, &S::Price, &S::dS2},
    {&S::d5DMAPerc, &S::Price, &S::d5DMA},    {&S::d5DHMAPerc, &S::Price, &S::d5DHMA},
    {&S::d5DLMAPerc, &S::Price, &S::d5DLMA},  {&S::d20DMAPerc, &S::Price, &S::d20DMA},
    {&S::dCPPerc, &S::Price, &S::dCP},        {&S::dCCPPerc, &S::Price, &S::dCCP},
    {&S::dLDHPerc, &S::Price, &S::dLDH},      {&S::dLDLPerc, &S::Price, &S::dLDL},
    {&S::d52WHPerc, &S::Price, &S::d52WH},    {&S::d52WLPerc, &S::Price, &S::d52WL},
    {&S::dOPPerc, &S::Price, &S::dOpen},      {&S::dHPPerc, &S::Price, &S::dHigh},
    {&S::dLPPerc, &S::Price, &S::dLow},       {&S::dOHPerc, &S::dHigh, &S::dOpen},
    {&S::dOLPerc, &S::dLow, &S::dOpen},       {&S::dOCPerc, &S::dOpen, &S::dClose},
    {&S::dHLPerc, &S::dHigh, &S::dLow},       {&S::CHPerc, &S::dHigh, &S::dClose},
    {&S::CLPerc, &S::dLow, &S::dClose},       {&S::wChangePerc, &S::Price, &S::wClose},
    {&S::wPiPerc, &S::Price, &S::wPi},        {&S::wR1Perc, &S::Price, &S::wR1},
    {&S::wR2Perc, &S::Price, &S::wR2},        {&S::wS1Perc, &S::Price, &S::wS1},
    {&S::wS2Perc, &S::Price, &S::wS2},        {&S::w5DMAPerc, &S::Price, &S::w5DMA},
    {&S::w5DHMAPerc, &S::Price, &S::w5DHMA},  {&S::w5DLMAPerc, &S::Price, &S::w5DLMA},
    {&S::w20DMAPerc, &S::Price, &S::w20DMA},  {&S::wCPPerc, &S::Price, &S::wCP},
    {&S::wCCPPerc, &S::Price, &S::wCCP},      {&S::wLDHPerc, &S::Price, &S::wLDH},
    {&S::wLDLPerc, &S::Price, &S::wLDL},      {&S::wOPPerc, &S::Price, &S::wOpen},
    {&S::wHPPerc, &S::Price, &S::wHigh},      {&S::wLPPerc, &S::Price, &S::wLow},
    {&S::wOHPerc, &S::wHigh, &S::wOpen},      {&S::wOLPerc, &S::wLow, &S::wOpen},
    {&S::wOCPerc, &S::wOpen, &S::wClose},     {&S::wHLPerc, &S::wHigh, &S::wLow},
    {&S::wCHPerc, &S::wHigh, &S::wClose},     {&S::wCLPerc, &S::wLow, &S::wClose},
    {&S::BPPerc, &S::Price, &S::BP},          {&S::SPPerc, &S::Price, &S::SP},
    {&S::LMHPerc, &S::Price, &S::LMH},        {&S::LMLPerc, &S::Price, &S::LML},
};

/// `Perc` for each row, but rounded together: one by one, the rounding would be a third of a whole refresh.
void refreshPercentages(ScriptFields& record)
{
    constexpr std::size_t count = std::size(percentages);
    double exact[count], rounded[count];
#pragma GCC unroll 64
    for (std::size_t i = 0; i < count; ++i) {
        const double value = record.*percentages[i].value, level = record.*percentages[i].level;
        exact[i] = value > 0 && level > 0 ? (value / level - 1) * 100 : 0;
    }
    text::roundAll2(exact, rounded);
#pragma GCC unroll 64
    for (std::size_t i = 0; i < count; ++i)
        record.*percentages[i].result = rounded[i];
}

/// The record's memory of the day's high, and of its low. Each call of `RefreshAfterNotifications` is a look at them.
struct Extreme {
    double ScriptFields::*day;  // as the feed has it
    double ScriptFields::*seen; // as the last look left it
    int ScriptFields::*time;    // of the look that found it
    int ScriptFields::*breaks;  // since the first minutes
    int side;
};
constexpr int longestLag = 10; // looks that the feed's slower source may be behind with an extreme
constexpr Extreme extremes[] = {{&S::dHigh, &S::xHigh, &S::xHighTime, &S::HiBC, 1},
                                {&S::dLow, &S::xlow, &S::xLowTime, &S::LoBC, -1}};

/// A new listing has no close yet, and has not risen by its whole price.
double changeFrom(double close, double price)
{
    return close > 0 ? price - close : 0;
}

}

void Script::take(const FeedRecord& feed)
{
    Price = feed.price;
    dOpen = feed.open;
    dHigh = feed.high;
    dLow = feed.low;
    OpenPrice(feed.open); // also the week's
    HighPrice(feed.high);
    LowPrice(feed.low);
    ActualVolume = feed.volume;
}

void Script::Refresh(double price)
{
    // Trades at the same price still move the volumes' percentages, and may have made a high between two looks.
    bool moved = price > 0 && (price != m_refreshedPrice || dVolume != m_refreshedVolume);
    m_refreshedPrice = price;
    m_refreshedVolume = dVolume;
    if (!moved && !Force)
        return;

    refreshPercentages(*this);

    // The day's and the week's volume so far, in percent of a past volume.
    dLDVPerc = DVPerc(dLDV);
    d5DVMAPerc = DVPerc(d5DVMA);
    wLDVPerc = WVPerc(wLDV);
    w5DVMAPerc = WVPerc(w5DVMA);

    dChange = changeFrom(dClose, Price);
    wChange = changeFrom(wClose, Price);
    CalcRSI();
}

void Script::RefreshPrOPerc()
{
    dChange = text::round2(changeFrom(dClose, Price));
    dChangePerc = Perc(Price, dClose);
}

void Script::OpenPrice(double price)
{
    for (double ScriptFields::*open : {&S::dOpen, &S::wOpen}) {
        if (this->*open == 0 || Force)
            this->*open = price;
    }
}

void Script::HighPrice(double price)
{
    for (double ScriptFields::*high : {&S::dHigh, &S::wHigh}) {
        if (price > this->*high || Force)
            this->*high = price;
    }
}

void Script::LowPrice(double price)
{
    for (double ScriptFields::*low : {&S::dLow, &S::wLow}) {
        // A feed without a low (0) must not cost the week's.
        if (Force || (price > 0 && (this->*low == 0 || price < this->*low)))
            this->*low = price;
    }
}

void Script::RefreshAfterNotifications()
{
    const Configuration& config = m_market->suite.config;
    auto now = static_cast<int>(config.ServerTime);
    const std::int64_t open = config.Files123OpenTime();
    // The first minutes make highs and lows all the time; they say nothing.
    bool counting = now > open + 1;

    // A high or low between two looks counts too: the next one must go beyond the day's, seen or not.
    for (const auto& [day, seen, time, breaks, side] : extremes) {
        if (this->*day <= 0)
            continue;
        // The feed's sources take turns, and one may lag behind the other. An extreme that neither has any more was
        // wrong.
        FeedExtreme& feed = m_feedExtremes[side < 0];
        if (feed.value == 0 || side * this->*day >= side * feed.value || ++feed.looksWithout > longestLag)
            feed = {this->*day};
        const bool isFirstLook = this->*seen == 0;
        const double newest = side * std::max(side * feed.value, side * Price); // The price may lie beyond it.
        if (!isFirstLook && side * newest <= side * this->*seen) {
            // What was seen beyond the feed's extreme, and the feed doesn't have after a minute, was wrong too. It must
            // not hide the next high or low.
            if (newest == feed.value && now > this->*time + 1)
                this->*seen = newest;
            continue;
        }
        this->*seen = newest;
        // The files of a day that is over know when its high and low were made.
        if (isFirstLook && this->*time >= open && now > config.Files123CloseTime())
            continue;
        if (!isFirstLook && counting && now > this->*time)
            ++(this->*breaks);
        this->*time = now;
    }

    if ((xPrice < dOpen && dOpen <= Price) || (xPrice > dOpen && dOpen >= Price)) {
        xOpenBroken = true;
        xOpenBrokenTime = now;
    }
    if (BP > 0 && xPrice < BP && BP < Price)
        xBPCrossTime = now;
    if (SP > 0 && xPrice > SP && SP > Price)
        xSPCrossTime = now;
}
