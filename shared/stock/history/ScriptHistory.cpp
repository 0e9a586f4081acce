#include "shared/stock/history/ScriptHistory.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "platform/text/Error.h"
#include "shared/stock/history/asWritten.h"

namespace {

struct Source {
    std::string ScriptFields::*past;
    double ScriptFields::*live; // nullptr for this week's volume, which is a sum
};

// In the order of Series.
constexpr Source sources[] = {
    {&ScriptFields::DayOpens, &ScriptFields::dOpen},     {&ScriptFields::DayHighs, &ScriptFields::dHigh},
    {&ScriptFields::DayLows, &ScriptFields::dLow},       {&ScriptFields::DayCloses, &ScriptFields::Price},
    {&ScriptFields::DayVolumes, &ScriptFields::dVolume}, {&ScriptFields::WeekOpens, &ScriptFields::wOpen},
    {&ScriptFields::WeekHighs, &ScriptFields::wHigh},    {&ScriptFields::WeekLows, &ScriptFields::wLow},
    {&ScriptFields::WeekCloses, &ScriptFields::Price},   {&ScriptFields::WeekVolumes, nullptr},
    {&ScriptFields::YearHighs, &ScriptFields::TYH},      {&ScriptFields::YearLows, &ScriptFields::TYL},
    {&ScriptFields::MonthHighs, &ScriptFields::TMH},     {&ScriptFields::MonthLows, &ScriptFields::TML},
};

constexpr double noNumber = std::numeric_limits<double>::quiet_NaN();

bool isVolume(Series series)
{
    return series == Series::DayVolumes || series == Series::WeekVolumes;
}

void readList(std::string_view list, std::vector<double>& values)
{
    for (;;) {
        const std::size_t end = list.find('\'');
        values.push_back(text::number(list.substr(0, end)).value_or(noNumber));
        if (end == list.npos)
            return;
        list.remove_prefix(end + 1);
    }
}

}

ScriptHistory::ScriptHistory(const Primes& primes) : m_primes(&primes)
{
    loadHistory();
}

void ScriptHistory::loadHistory()
{
    m_remembered.clear();
    m_past.clear();
    for (std::size_t i = 0; i < std::size(sources); ++i) {
        const std::string& past = this->*sources[i].past;
        m_begin[i] = static_cast<std::uint32_t>(m_past.size());
        // Days and weeks that nobody filled have one empty value; years and months have none.
        if (!past.empty() || i < static_cast<std::size_t>(Series::YearHighs))
            readList(past, m_past);
    }
    m_begin.back() = static_cast<std::uint32_t>(m_past.size());
    m_past.shrink_to_fit();
}

PeriodList ScriptHistory::periods(Series series) const
{
    const auto i = static_cast<std::size_t>(series);
    const double live = sources[i].live ? this->*sources[i].live : wVolume();
    return PeriodList(asWritten(live), m_past.data() + m_begin[i], static_cast<int>(m_begin[i + 1] - m_begin[i]));
}

double ScriptHistory::valueOrNone(Series series, int iday) const
{
    const PeriodList list = periods(series);
    return std::abs(iday) <= list.last() ? list.number(std::abs(iday)) : 0;
}

ScriptHistory::Window ScriptHistory::OrderRange(int d1, int d2)
{
    const auto [first, last] = std::minmax({std::abs(d1), std::abs(d2)});
    // Period 0 is a filler: a window from there begins with the open period. From 0 to 0 it is empty.
    return {std::max(first, 1), last};
}

int ScriptHistory::period(int given)
{
    constexpr int largest = std::numeric_limits<std::int16_t>::max();
    if (given < -largest || given > largest)
        throw Error(errors::overflow, "A number of periods is too large");
    return given;
}

double ScriptHistory::averageAboveZero(std::span<const double> values)
{
    double sum = 0;
    int count = 0;
    for (const double value : values) {
        if (value > 0) {
            sum += value;
            ++count;
        }
    }
    return count ? sum / count : 0;
}

bool ScriptHistory::hasNoVolume(Series series) const
{
    return isVolume(series) && inIndex();
}

int ScriptHistory::firstTraded(Series series, int period) const
{
    if (period != 1 || isVolume(series))
        return period;
    const PeriodList list = periods(series);
    return list.number(1) == 0 && list.last() > 1 && list.has(2) ? 2 : 1;
}
