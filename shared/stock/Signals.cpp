// What the stock record signals: levels and averages that the price has reached, calls that turned or were confirmed,
// and when it happened.

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "platform/text/Dates.h"
#include "platform/text/Error.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"

namespace {

using S = ScriptFields;

constexpr int closeOfMarket = 1530;

/// A pivot level with its percentage. Prices reach a resistance from below and a support from above.
struct LevelTag {
    std::string_view name;
    double S::*level;
    double S::*percentage;
    int side; // 1 resistance, -1 support
};

constexpr LevelTag levelTags[] = {
    {"dR1", &S::dR1, &S::dR1Perc, 1},  {"wR1", &S::wR1, &S::wR1Perc, 1},  {"dR2", &S::dR2, &S::dR2Perc, 1},
    {"wR2", &S::wR2, &S::wR2Perc, 1},  {"dS1", &S::dS1, &S::dS1Perc, -1}, {"wS1", &S::wS1, &S::wS1Perc, -1},
    {"dS2", &S::dS2, &S::dS2Perc, -1}, {"wS2", &S::wS2, &S::wS2Perc, -1},
};

/// An average that the price has crossed, with how long it had stood on the other side.
struct AverageTag {
    std::string_view name;
    double S::*average;
    int S::*days;
    int side; // 1 upwards, -1 downwards
};

constexpr AverageTag averageTags[] = {
    {"5DMA", &S::d5DMA, &S::d5DMADays, 1},     {"5WMA", &S::w5DMA, &S::w5DMADays, 1},
    {"5DMA", &S::d5DMA, &S::d5DMADays, -1},    {"5WMA", &S::w5DMA, &S::w5DMADays, -1},
    {"5DHMA", &S::d5DHMA, &S::d5DHMADays, 1},  {"5WHMA", &S::w5DHMA, &S::w5DHMADays, 1},
    {"5DHMA", &S::d5DHMA, &S::d5DHMADays, -1}, {"5WHMA", &S::w5DHMA, &S::w5DHMADays, -1},
    {"20DMA", &S::d20DMA, &S::d20DMADays, 1},  {"20DMA", &S::d20DMA, &S::d20DMADays, -1},
    {"20WMA", &S::w20DMA, &S::w20DMADays, 1},  {"20WMA", &S::w20DMA, &S::w20DMADays, -1},
};

/// Whether the price is at the level or beyond it, on that side. A level that isn't there is never reached.
bool reached(double price, double level, int side)
{
    return price > 0 && level > 0 && side * price >= side * level;
}

bool crossedAverage(const Script& record, double average, int days, int side)
{
    return side * days < 0 && reached(record.Price, average, side);
}

std::string callText(const std::string& call, double percentage)
{
    if (call == "Buy" && percentage < 0)
        return "inSell";
    if (call == "Sell" && percentage > 0)
        return "inBuy";
    return call;
}

std::string callForeColor(const std::string& call, double percentage, int green, int red)
{
    return text::fromNumber((call == "Buy" || call == "Sell") && percentage < 0 ? red : green);
}

/// A minute number of the clock as the number HHMM.
int clockTime(std::int64_t minutes)
{
    auto ofDay = static_cast<int>(minutes % 1440);
    return ofDay / 60 * 100 + ofDay % 60;
}

std::string clockText(std::int64_t minutes)
{
    return text::format(text::fromMinutes(minutes), "hhnn");
}

}

std::string Script::GetNotifications() const
{
    std::string line;
    for (const LevelTag& tag : levelTags) {
        double percentage = this->*tag.percentage;
        if (Price > 0 && this->*tag.level > 0 && tag.side * percentage >= 0) {
            line.append(" [").append(tag.name).append("][");
            line.append(text::format(percentage, text::Pattern::decimals2)).append("%]  ");
        }
    }
    for (const AverageTag& tag : averageTags) {
        int days = this->*tag.days;
        if (crossedAverage(*this, this->*tag.average, days, tag.side)) {
            line.append(tag.side > 0 ? " +[" : " -[").append(tag.name).append("][");
            line.append(text::format(std::abs(days), text::Pattern::twoDigits)).append("]  ");
        }
    }

    const std::pair<bool, std::string_view> others[] = {
        {InSell(), " d[InSell]  "},
        {InBuy(), " d[InBuy]  "},
        {BuyConf(), " d[BuyConf]  "},
        {SellConf(), " d[SellConf]  "},
        {wInSell(), " w[InSell]  "},
        {wInBuy(), " w[InBuy]  "},
        {wBuyConf(), " w[BuyConf]  "},
        {wSellConf(), " w[SellConf]  "},
        {dOpen != 0 && dOpen == dLow, " d[Open=Low]  "},
        {dOpen != 0 && dOpen == dHigh, " d[Open=High]  "},
        {wOpen != 0 && wOpen == wLow, " w[Open=Low]  "},
        {wOpen != 0 && wOpen == wHigh, " w[Open=High]  "},
        {reached(Price, d52WH, 1), " +[52WH]  "},
        {reached(Price, d52WL, -1), " -[52WL]  "},
    };
    for (const auto& [holds, tag] : others) {
        if (holds)
            line.append(tag);
    }
    return std::string(text::trim(line));
}

std::string Script::GetNotifications2() const
{
    // Each group gives the first of its signals that holds.
    const std::pair<bool, std::string_view> groups[][4] = {
        {{reached(Price, dR2, 1), "R2+"},
         {reached(Price, dR1, 1) && Price > dR1, "R1+"},
         {reached(Price, dS2, -1) && Price < dS2, "S2-"},
         {reached(Price, dS1, -1) && Price < dS1, "S1-"}},
        {{crossedAverage(*this, d5DHMA, d5DHMADays, 1), "  5DHMA+"},
         {crossedAverage(*this, d5DLMA, d5DLMADays, -1), "  5DLMA-"}},
        {{crossedAverage(*this, d20DMA, d20DMADays, 1), "  20DMA+"},
         {crossedAverage(*this, d20DMA, d20DMADays, -1), "  20DMA-"}},
        {{BuyConf(), "  BuyConf"}, {SellConf(), "  SellConf"}},
        {{InSell(), "  InSell"}, {InBuy(), "  InBuy"}},
        {{reached(Price, d52WH, 1), "  52WH+"}, {reached(Price, d52WL, -1), "  52WL-"}},
    };
    std::string line;
    for (const auto& group : groups) {
        for (const auto& [holds, tag] : group) {
            if (holds) {
                line.append(tag);
                break;
            }
        }
    }
    return std::string(text::trim(line));
}

std::string Script::dCallText() const
{
    return callText(dCall, dCCPPerc);
}

std::string Script::wCallText() const
{
    return callText(wCall, wCCPPerc);
}

std::string Script::dCallForeColor(int GreenColor, int RedColor) const
{
    return callForeColor(dCall, dCCPPerc, GreenColor, RedColor);
}

std::string Script::wCallForeColor(int GreenColor, int RedColor) const
{
    return callForeColor(wCall, wCCPPerc, GreenColor, RedColor);
}

double Script::Diff(double a, double b) const
{
    if (a == 0 || b == 0)
        throw Error(errors::divisionByZero, "Division by zero");
    return (std::max(a, b) / std::min(a, b) - 1) * 100;
}

// The first minute of the span with the highest high, or the lowest low; 0 when nothing was traded.
int Script::extremeMinute(double Minute::*value, int side, int first, int last) const
{
    Window span = minuteRange(first, last);
    int found = 0;
    double best = 0;
    for (int i = std::max(span.first, 1); i <= span.last; ++i) {
        const double candidate = m_minutes[i].*value;
        if (candidate > 0 && (found == 0 || side * candidate > side * best)) {
            found = i;
            best = candidate;
        }
    }
    return found;
}

int Script::HighTime(int first, int last) const
{
    if (first == 0 && last == 0)
        return clockTime(xHighTime);
    return clockTime(m_market->suite.config.Files123OpenTime() + extremeMinute(&Minute::high, 1, first, last));
}

int Script::LowTime(int first, int last) const
{
    if (first == 0 && last == 0)
        return clockTime(xLowTime);
    return clockTime(m_market->suite.config.Files123OpenTime() + extremeMinute(&Minute::low, -1, first, last));
}

int Script::OpenCrossTime() const
{
    return clockTime(xOpenBrokenTime);
}

std::string Script::BPCrossTime() const
{
    return clockText(xBPCrossTime);
}

std::string Script::SPCrossTime() const
{
    return clockText(xSPCrossTime);
}

int Script::TimeNow() const
{
    return clockTime(text::minutes(m_market->suite.clock.now()));
}

int Script::xLTT() const
{
    if (m_currentMinute == 0)
        m_currentMinute = MinuteSeries::lastMinute; // No tick was recorded: the day counts as over.
    return static_cast<int>(m_market->suite.config.Files123OpenTime()) + m_currentMinute;
}

int Script::LTT() const
{
    return clockTime(xLTT());
}

// Whether a clock time lies within the last minutes, counted from now or from the close after which nothing happens.
// Highs and lows are stamped by the market's clock; the computer's may be of another time zone.
bool Script::madeInLast(int time, int minutes) const
{
    const Configuration& config = m_market->suite.config;
    const bool running = config.Simulating || m_market->suite.marketTime.isTrading();
    int now = running ? std::min(clockTime(config.ServerTime), closeOfMarket) : closeOfMarket;
    std::int64_t limit = now / 100 * 60 + now % 100 - std::int64_t(minutes);
    return time >= clockTime(std::clamp<std::int64_t>(limit, 0, 1439));
}

/// The call is confirmed once the price passes the one at which it was given, for the first time after the close.
bool Script::confirmed(const std::string& call, std::string_view wanted, double callPrice, double close) const
{
    int side = wanted == "Buy" ? 1 : -1;
    return call == wanted && reached(Price, callPrice, side) && close > 0 && side * close < side * callPrice;
}
