// The stock record's day minute by minute: how it is filled, and the formula words that read it.

#include <algorithm>
#include <limits>
#include <utility>
#include <vector>

#include "platform/files/Files.h"
#include "platform/programs/Launch.h"
#include "platform/text/Error.h"
#include "platform/text/Numbers.h"
#include "platform/text/Text.h"
#include "shared/settings/Suite.h"
#include "shared/stock/Script.h"

namespace {

constexpr int lastClockTime = 1531;

/// The volume as a whole number, within bounds that let a day's minutes be added up.
std::int64_t shares(double volume)
{
    constexpr double most = 1e15;
    return text::whole(std::clamp(volume, -most, most));
}

int minuteOfClock(int clockTime)
{
    if (clockTime > lastClockTime)
        throw Error(errors::outOfRange, "There is no such time in the trading day");
    return Common::MinuteIndex(clockTime);
}

/// The open is a price of the first minute, though no tick brings it.
void includeOpen(Minute& first, double open)
{
    if (open <= 0)
        return;
    first.high = std::max(first.high, open);
    first.low = std::min(first.low, open);
}

/// Counts how often a day has broken its high, or its low, and keeps when it last did.
struct Breaks {
    std::int64_t time;
    int count = 0;

    void add(int minute, std::int64_t when)
    {
        if (minute >= 2 && when > time)
            ++count;
        time = when;
    }
};

}

void Script::RefreshPriceVolumeTree()
{
    const Configuration& config = m_market->suite.config;
    auto minute = static_cast<int>(
        std::clamp<std::int64_t>(config.ServerTime - config.Files123OpenTime() + 1, -1, MinuteSeries::lastMinute));
    if (minute < 0)
        return;
    if (!config.Simulating) {
        Minute& now = m_minutes.at(minute);
        now.totalVolume = shares(ActualVolume);
        if (minute == 0)
            return; // Before the open: only the volume counts, as what the first minute starts from.
        std::int64_t before = m_minutes[minute - 1].totalVolume;
        now.volume = before > 0 ? now.totalVolume - before : 0;
        // Without an open the price is still the last day's close, at which nobody may have traded today.
        if (dOpen > 0) {
            now.close = Price;
            now.high = std::max(now.high, Price);
            if (now.low == 0 || now.low > Price)
                now.low = Price;
            if (minute == 1)
                includeOpen(now, dOpen);
        }
    }
    m_currentMinute = minute;
}

void Script::BackFill(std::string_view txtLine)
{
    MinuteSeries day;
    Breaks highs{xHighTime};
    Breaks lows{xLowTime};
    double highest = 0;
    double lowest = std::numeric_limits<double>::infinity();
    int minute = 0;
    for (std::string_view record : text::split(txtLine, "~")) {
        if (record.empty())
            continue;
        if (minute == MinuteSeries::lastMinute)
            break;
        ++minute;
        auto field = [record](int index) { return text::strictNumber(text::piece(record, '\'', index)); };
        Minute& now = day.at(minute);
        now = {field(0), field(1), field(2), shares(field(3)), shares(field(4))};
        std::int64_t when = m_market->suite.config.Files123OpenTime() + minute;
        if (now.high > highest) {
            highest = now.high;
            highs.add(minute, when);
        }
        if (now.low > 0 && now.low < lowest) {
            lowest = now.low;
            lows.add(minute, when);
        }
        if (minute == 1)
            includeOpen(now, dOpen);
    }
    // Only a text that could be read to its end replaces the day.
    m_minutes = std::move(day);
    m_currentMinute = minute;
    HiBC = highs.count;
    LoBC = lows.count;
    xHighTime = static_cast<int>(highs.time);
    xLowTime = static_cast<int>(lows.time);
}

Task<void> Script::ShowTicks()
{
    std::string failure;
    try {
        std::vector<std::string> lines;
        for (int i = 1; i <= MinuteSeries::lastMinute; ++i) {
            const Minute& minute = m_minutes[i];
            lines.push_back(text::join({text::fromNumber(i), text::format(minute.close, text::Pattern::decimals2),
                                        text::format(minute.high, text::Pattern::decimals2),
                                        text::format(minute.low, text::Pattern::decimals2),
                                        text::fromNumber(minute.volume), text::fromNumber(minute.totalVolume)},
                                       "\t"));
        }
        std::string path = m_market->suite.config.fireDir() + "ticks.txt";
        files::replaceLines(path, lines);
        programs::openTextFile(path);
    } catch (const std::exception& error) {
        failure = error.what();
    }
    if (!failure.empty())
        co_await m_market->suite.common.ShowMsgBox(failure);
}

// Turns a minute as formulas write it into its number in the series: 1000 is the minute that ends at 10:00, -1 the
// current one, and 1 to 375 are such numbers already.
int Script::minuteOf(int minute) const
{
    if (minute > 915)
        return minuteOfClock(minute);
    return minute < 0 ? std::max(1, m_currentMinute + minute + 1) : minute;
}

ScriptHistory::Window Script::minuteRange(int first, int last) const
{
    if (last == 0)
        last = first > 0 ? 1 : first < 0 ? -1 : 0;
    first = std::min(minuteOf(first), MinuteSeries::lastMinute);
    last = std::min(minuteOf(last), m_currentMinute);
    return {std::min(first, last), std::max(first, last)};
}

double Script::Prices(int minute) const
{
    return m_minutes[std::min(minuteOf(minute), m_currentMinute)].close;
}

double Script::MaxPrices(int first, int last) const
{
    return m_minutes[extremeMinute(&Minute::high, 1, first, last)].high;
}

double Script::MinPrices(int first, int last) const
{
    const int minute = extremeMinute(&Minute::low, -1, first, last);
    return minute > 0 ? m_minutes[minute].low : 200000;
}

/// The mean over those minutes of the span that have a value.
template <class Value>
double Script::meanOfMinutes(Value Minute::*value, int first, int last) const
{
    double sum = 0;
    int count = 0;
    Window span = minuteRange(first, last);
    for (int i = span.first; i <= span.last; ++i) {
        if (m_minutes[i].*value > 0) {
            sum += static_cast<double>(m_minutes[i].*value);
            ++count;
        }
    }
    return count > 0 ? sum / count : 0;
}

double Script::PriceAvg(int first, int last) const
{
    return meanOfMinutes(&Minute::close, first, last);
}

double Script::PriceGainPerc(int first, int last) const
{
    Window span = minuteRange(first, last);
    return Perc(m_minutes[span.last].close, m_minutes[span.first].close);
}

std::int64_t Script::Vol(int minute) const
{
    // A number beyond the day is its last minute here, not a clock time.
    return m_minutes[minute < 0 ? minuteOf(minute) : std::min(minute, MinuteSeries::lastMinute)].volume;
}

std::int64_t Script::VolSum(int first, int last) const
{
    std::int64_t sum = 0;
    Window span = minuteRange(first, last);
    for (int i = span.first; i <= span.last; ++i)
        sum += m_minutes[i].volume;
    return sum;
}

std::int64_t Script::MaxVol(int first, int last) const
{
    std::int64_t largest = 0;
    Window span = minuteRange(first, last);
    for (int i = span.first; i <= span.last; ++i)
        largest = std::max(largest, m_minutes[i].volume);
    return largest;
}

std::int64_t Script::VolAvg(int first, int last) const
{
    return text::whole(meanOfMinutes(&Minute::volume, first, last));
}

double Script::VolGainPerc(int minute) const
{
    return Perc(ActualVolume, static_cast<double>(m_minutes[minute == 915 ? 0 : minuteOf(minute)].totalVolume));
}

// Counts the minutes of the span whose value is above that of the minute before, or for `Move::lower` isn't. A minute
// without a price, before a late start or still to come, has neither risen nor fallen, and the next one has nothing to
// be compared with.
int Script::countMinutes(double Minute::*value, Move move, int first, int last) const
{
    Window span = minuteRange(first, last);
    int count = 0;
    for (int i = span.first == 1 ? 2 : span.first; i <= span.last; ++i) {
        const double now = m_minutes[i].*value;
        const double before = m_minutes[i - 1].*value;
        if (now > 0 && before > 0 && (now > before) == (move == Move::higher))
            ++count;
    }
    return count;
}
